#include "QueryReport.h"

#include "controls/forms/DeclarationDownload.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/LogManager.h"
#include "frame/services/QueryManager.h"
#include "income/declare/QueryFile.h"
#include "interfaces/globals/IKjywrInfo.h"

#include <QJsonArray>
#include <QJsonDocument>

// Before the details of a declaration can be seen: whether this computer has them, or can get them.

namespace {

void startHotTrack(const TDeclareReportInfo &record)
{
    Handle("TFrm_QueryReport.startHotTrack", [&] {
        const QJsonObject event = {{"eventid", "TELQUINP111010000001"},
                                   {"time", QString::number(QDateTime::currentMSecsSinceEpoch())},
                                   {"nsrdah", GlobalKjywrInfo()->DJXH()},
                                   {"kzzd", "1"},
                                   {"kzzd1", record.Month},
                                   {"kzzd2", record.SBQD}};
        if (ILogManager *const log = GetLogManager())
            log->SendEvents(QString::fromUtf8(QJsonDocument(QJsonArray{event}).toJson(QJsonDocument::Compact)));
    });
}

} // namespace

bool TFrm_QueryReport::IsGone(const TDeclareReportInfo &record)
{
    TReportDataProvider now;
    if (now.LoadData(record.Month, record.Month) != 0)
        return false; // who asks for its details hears why
    for (int index = 0; index < now.Count(); ++index) {
        if (std::ranges::any_of(now.GetInfo(index)->Records, [&](const Ref<TDeclareReportInfo> &declared) {
                return declared->SBLSH == record.SBLSH;
            }))
            return false;
    }
    return true;
}

void TFrm_QueryReport::ShowDetail(const TDeclareReportInfo &record)
{
    if (record.SFYZ != u"1")
        return ShowInfo(
            QStringLiteral("不支持查看该笔申报记录（一般支持查看正常申报时申报日期为2019年9月及之后的申报明细）。"));
    const bool isHere = GetQueryManager()->CheckSBLSHExist(record.BBLB, record.SBLSH) == 0
        || HasDownloadedQueryFile(record.BBLB, record.Month, record.SBLSH);
    if (!isHere) {
        if (record.BBLB.isEmpty())
            return ShowInfo(QStringLiteral("该业务类型报表不支持下载！"));
        if (IsGone(record)) {
            ShowInfo(QStringLiteral("该笔申报已作废或已更正，没有可查看的明细，列表将重新查询。"));
            return DoQuery();
        }
        const QJsonObject declaration = {{"SBLX", record.SBLX == QStringLiteral("更正申报") ? 1 : 0},
                                         {"SBLSH", record.SBLSH},
                                         {"WYSBH", ""},
                                         {"SDYF", record.Month},
                                         {"BBLB", record.BBLB}};
        if (DownloadDeclaration(declaration, record.ReportCode, [&] { startHotTrack(record); }) != TDownload::Done)
            return;
    }
    OpenShowQueryView(record);
}

void TFrm_QueryReport::ShowOperationLog(const TDeclareReportInfo &record)
{
    if (!record.BMBH.isEmpty())
        return ShowInfo(
            QStringLiteral("该笔申报是以分部门（部门编号：%1）方式申报的，不支持查询操作流水。").arg(record.BMBH));
    if (GlobalKjywrInfo()->FBMSBSFQY())
        return ShowInfo(QStringLiteral("您已开通【分部门申报】功能，不支持查询操作流水。"));
    OpenShowQueryReportCZLSView(record);
}
