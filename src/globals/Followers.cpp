#include "Followers.h"

#include "frame/Module.h"
#include "frame/services/CodeDictService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/income/IMonthRows.h"

bool UpdateFollowers(IErrorInfo *error)
{
    ICodeDictService *dictionaries = GetCodeDictService();
    if (dictionaries->UpdateAllDict(0) != 0) {
        error->Assign(dictionaries->GetErrorInfo());
        return false;
    }
    // A manager that nobody has asked for yet holds no rows.
    for (const char *guid : IMonthRows::Managers) {
        const Ref<IInterface> manager = GetServiceFactory()->FindInstance(QString::fromLatin1(guid));
        if (auto *rows = As<IMonthRows>(manager))
            rows->ReSet();
    }
    return true;
}
