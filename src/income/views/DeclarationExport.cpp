#include "DeclarationExport.h"

#include "Declaration.h"
#include "DeclareSummary.h"
#include "controls/forms/Exported.h"
#include "frame/TextFiles.h"
#include "frame/Waiting.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/income/IKRV_ExportMgr.h"

namespace {

// Why the month can't go to the tax hall as it is; nothing when it can.
QString FindGap(const IKRV_DeclareInfo &record)
{
    if (record.IsAccepted())
        return {};
    const QString gap = QStringLiteral("申报校验不通过，请核对。");
    if (!std::ranges::all_of(SummarizeDeclaration(record), [](const auto &item) { return item->IsReady(); }))
        return gap;
    if (ThisDeclaration().IsTaxUpToDate && !ThisDeclaration().IsTaxUpToDate())
        return gap + QStringLiteral("税款需要重新计算，请先点击【税款计算】。");
    return {};
}

bool AskTarget(const QString &form, QString &target)
{
    const TExportForms &forms = ThisDeclaration().Exports;
    const QString name = QStringLiteral("%1_%2_%3")
                             .arg(FileNamePart(GlobalKjywrInfo()->KJYWRMC()),
                                  form == HallExport ? forms.Hall : forms.Standard, Declarations()->GetSDYF());
    if (form == StandardExport) {
        target = name;
        return AskExportFile(target, forms.StandardTitle, QStringLiteral("导出Excel文件（*.xls）|*.xls"),
                             QStringLiteral(".xls"));
    }
    if (!GlobalUIService()->Confirm(QStringLiteral("导出的文件请勿修改，否则可能无法在办税服务厅导入。如需修改，请在"
                                                   "Telquin修改完成后再导出。")))
        return false;
    if (forms.Hall.isEmpty())
        return GlobalUIService()->SelectFolder(target, QStringLiteral("选择目录"));
    target = name;
    return AskExportFile(target, QStringLiteral("导出大厅表样"), QStringLiteral("导出zip文件（*.zip）|*.zip"),
                         QStringLiteral(".zip"));
}

} // namespace

bool ExportDeclaration(const QString &form)
{
    IUIService &ui = *GlobalUIService();
    const Ref<IKRV_DeclareInfo> record = Declarations()->GetDeclareInfo();
    if (const TRowsHere rows = record->RowsHere(); rows != rhDeclared) {
        ui.ShowInfo((rows == rhElsewhere
                         ? QStringLiteral("本月由其他电脑或办税服务厅申报，申报的数据不在本机。")
                         : QStringLiteral("本月申报后修改的数据尚未申报，请启动更正后再导出。如需已申报的数据，"))
                    + QStringLiteral("请在【单位申报记录查询】中点击【查看明细】后导出。"));
        return false;
    }
    if (const QString gap = FindGap(*record); !gap.isEmpty()) {
        ui.ShowInfo(gap);
        return false;
    }
    GoOnWithoutAnswer(); // whoever can't reach the tax authority goes to the tax hall
    QString target;
    if (!AskTarget(form, target))
        return false;
    IKRV_ExportMgr *const exports = Categories()->GetExportMgr();
    const int result = form == HallExport
        ? exports->ExportHallExcel(target, QStringLiteral("form=hall;"), ui.GetProgressView())
        : exports->ExportStandardExcel(target, ui.GetProgressView());
    if (result != 0) {
        ui.ShowInfo(exports->GetErrorInfo()->GetMessage());
        return false;
    }
    ShowExported(target,
                 QStringLiteral("导出申报表成功！")
                     + (form == HallExport ? ThisDeclaration().Exports.HallNote : QString()));
    return true;
}
