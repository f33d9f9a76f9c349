#pragma once

#include "frame/Accessor.h"
#include "interfaces/messages/INoticeManager.h"

// Null, with the reason in the log, when the module of the messages is missing.
inline INoticeManager *GetNoticeManager()
{
    static Accessor<INoticeManager> accessor("NoticeManager", "创建消息中心管理接口失败！");
    return accessor.Find();
}
