/*
 * Repeats a fetch until it returns 0 or the user declines another try; the list is then left with
 * the failure text or with the text for an empty list.
 */
#include "FetchList.h"

#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"

bool FetchList(TVSTGridViewer &grid, const QString &subject, const QString &nothing, const IErrorInfo *error,
               const std::function<ResultCode()> &fetch)
{
    while (fetch() != 0) {
        grid.SetEmptyText(QStringLiteral("未能获取%1，请重试。").arg(subject));
        if (!WantsToFetchAgain(subject, error))
            return false;
    }
    grid.SetEmptyText(nothing);
    return true;
}

bool WantsToFetchAgain(const QString &subject, const IErrorInfo *error)
{
    constexpr int again = 1;
    // Without a message the sentence just ends in a full stop; otherwise a colon and the reason
    // follow.
    const QString reason = error->GetMessage().isEmpty() ? QStringLiteral("。") : u'：' + error->GetMessage();
    return GlobalUIService()->ShowButtons(QStringLiteral("提示"), QStringLiteral("未能获取%1").arg(subject) + reason,
                                          QStringLiteral("重试;关闭;"))
        == again;
}
