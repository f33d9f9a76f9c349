#include "Amendment.h"

#include "DeclarationDownload.h"
#include "Handlers.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/income/IDeclaredElsewhere.h"
#include "interfaces/income/IKRV_DeclareManager.h"

static QString NumberThere(IKRV_DeclareManager &declarations, const QString &month)
{
    for (const TDeclaredMonth &declared : declarations.DeclaredMonths(month.left(4))) {
        if (declared.SDYF == month)
            return declared.SBLSH;
    }
    return {};
}

bool BeginAmendment(IKRV_DeclareManager &declarations, IKRV_DeclareInfo *record, const QString &reportCode,
                    const std::function<bool(const QString &notice)> &ask)
{
    IProgressView *const progress = GlobalUIService()->GetProgressView();
    auto *const others = As<IDeclaredElsewhere>(&declarations);
    const bool isElsewhere = others && others->IsDeclaredElsewhere(record, progress);
    if (!ask(isElsewhere
                 ? QStringLiteral("\r\n\r\n本月由其他电脑或办税服务厅申报，更正前将从税务局获取申报明细，并替换本机"
                                  "本月已填写的数据。")
                 : QString()))
        return false;
    int result = isElsewhere ? others->AmendDeclared(record, progress) : declarations.StartAmend(record, progress);
    if (isElsewhere && result == NeedsDetails) {
        const QString month = record->SDYF();
        const bool isDownloaded = DownloadDeclaration({{"SBLX", record->SBLX()},
                                                       {"SBLSH", NumberThere(declarations, month)},
                                                       {"WYSBH", ""},
                                                       {"SDYF", month},
                                                       {"BBLB", record->GetBBLB()}},
                                                      reportCode);
        if (isDownloaded)
            result = others->AmendDeclared(record, progress);
    }
    if (result != 0)
        ShowErrorInfo(declarations.GetErrorInfo());
    return result == 0;
}
