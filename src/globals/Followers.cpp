/*
 * Reloads the code dictionaries and forgets the month rows only if that succeeded; a failure
 * leaves those rows alone.
 */
#include "Followers.h"

#include "frame/services/CodeDictService.h"
#include "frame/services/MonthRows.h"
#include "interfaces/frame/IErrorInfo.h"

bool UpdateFollowers(IErrorInfo *error)
{
    ICodeDictService *dictionaries = GetCodeDictService();
    if (dictionaries->UpdateAllDict(0) != 0) {
        error->Assign(dictionaries->GetErrorInfo());
        return false;
    }
    ForgetMonthRows();
    return true;
}
