#pragma once

#include "frame/Accessor.h"
#include "interfaces/dictionaries/ICodeDictService.h"

inline ICodeDictService *GetCodeDictService()
{
    static Accessor<ICodeDictService> accessor("CodeDictService", "创建编码字典访问接口失败！");
    return accessor.Get();
}

// Short ways to the dictionaries: GetZZLXCodeDict()->GetNameByCode(code).
#define CODE_DICT(name, atMonthSwitch)                                                                                 \
    inline Ref<I##name##CodeDict> Get##name##CodeDict()                                                                \
    {                                                                                                                  \
        return GetCodeDictService()->Get##name##CodeDict();                                                            \
    }
#include "interfaces/dictionaries/CodeDictionaries.def"
