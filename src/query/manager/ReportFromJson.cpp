#include "ReportFromJson.h"

#include "QueryManager.h"
#include "frame/Base64.h"
#include "frame/Painting.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/IdentityManager.h"
#include "income/declare/QueryFile.h"
#include "income/declare/ReportWriter.h"
#include "income/declare/WorkFolder.h"
#include "interfaces/basefuncs/IProgressView.h"
#include "interfaces/globals/INetInfo.h"
#include "interfaces/income/IKRV_DeclareInfo.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QScopeGuard>

static const ReportLayout *FindLayout(const QString &kind)
{
    const auto layout = std::ranges::find_if(
        ReportLayouts, [&](const ReportLayout &layout) { return kind == QLatin1StringView(layout.kind); });
    return layout == std::end(ReportLayouts) ? nullptr : layout;
}

// The member as text; days come as milliseconds.
static QString ValueOf(const QJsonObject &object, const ReportMember &member)
{
    const QJsonValue value = object[QLatin1StringView(member.source)];
    if (member.form == ReportMember::Date)
        return QDateTime::fromMSecsSinceEpoch(value.toVariant().toLongLong()).date().toString(Qt::ISODate);
    return value.isString() ? value.toString() : value.toVariant().toString();
}

QString TReportFileGeneratorFromJson::WriteReport(const QString &folder, const QJsonObject &declaration,
                                                  const QJsonObject &details, IProgressView *progress) const
{
    const ReportLayout *const layout = FindLayout(declaration["BBLB"].toString());
    if (!layout)
        throw Refusal(ecMessage, QStringLiteral("该业务类型报表不支持下载！"));
    ReportWriter report(folder, *layout);
    report.WriteHead(declaration["SBLX"].toVariant().toInt(),
                     [&](const ReportMember &member) { return ValueOf(details, member); });
    const QJsonArray rows = details["mxList"].toArray();
    if (progress)
        progress->ShowProgress(QStringLiteral("正在解析..."), static_cast<int>(rows.size()), QStringLiteral("进度"));
    const auto hide = qScopeGuard([&] {
        if (progress)
            progress->Hide();
    });
    int count = 0;
    for (const QJsonValue &value : rows) {
        if (progress && ++count % 1000 == 0)
            progress->SetPosition(count);
        const QJsonObject row = value.toObject();
        report.WriteRow([&](const ReportMember &member) { return ValueOf(row, member); });
    }
    return report.Finish();
}

bool TReportFileGeneratorFromJson::GenerateQueryFile(const QJsonObject &declaration, const QJsonObject &details,
                                                     IProgressView *progress)
{
    return GuardedOrRefused("TReportFileGeneratorFromJson.GenerateQueryFile", m_error.Get(), false, [&] {
        const WorkFolder folder(QStringLiteral("details"));
        const QString report = WriteReport(folder.Path(), declaration, details, progress);
        const QString kind = declaration["BBLB"].toString(), month = declaration["SDYF"].toString();
        const int count = declaration["SBCS"].toInt();
        if (QString reason; EncryptToQueryFile(GetQueryFileName(kind, month, count), report, reason, false) != 0)
            throw Refusal(ecMessage, reason);
        if (count == 0 && !NoteDownloadedQueryFile(kind, month, declaration["SBLSH"].toString()))
            throw Refusal(ecMessage, QStringLiteral("系统异常，加密报文失败。"));
        return true;
    });
}

ResultCode TKRV_QueryManager::downloadSbbmxxx(QJsonObject &declaration, const QString &code, const QString &reportCode,
                                              IProgressView *progress)
{
    const auto hide = qScopeGuard([&] {
        if (progress)
            progress->Hide();
    });
    return Run("downloadSbbmxxx", [&] {
        if (GetBBLBByReportCode(reportCode).isEmpty())
            throw Reason(QStringLiteral("该业务类型报表不支持下载！"));
        m_error->Clear();
        if (progress)
            progress->ShowProgress(QStringLiteral("正在处理，请稍候"), 100, QStringLiteral("进度"));
        const QString sblsh = declaration["SBLSH"].toString();
        QJsonObject details;
        {
            const QJsonObject request = {{"code", code},
                                         {"zrrdah", GetIdentityManager()->ArchiveNumber()},
                                         {"sblsh", sblsh},
                                         {"ywlxdm", reportCode}};
            // Nothing of it goes to the log: it has the names and numbers of everybody.
            const Ref<INetInfo> answer =
                Post("NQ003", QString::fromUtf8(QJsonDocument(request).toJson(QJsonDocument::Compact)));
            QJsonObject reply;
            QString data;
            PaintDuring([&] {
                reply = answer->ResponseJson().object();
                data = GetBaseFuncs()->GetJsonStr(reply, QStringLiteral("data"));
                details = QJsonDocument::fromJson(Base64DecodeString(data)).object();
            });
            if (data.isEmpty()) {
                const QString reason = GetBaseFuncs()->GetJsonStr(reply, QStringLiteral("errorMessage"));
                throw Reason(reason.isEmpty() ? QStringLiteral("反馈报文中无申报明细数据") : reason);
            }
            if (!details["mxList"].isArray()) {
                LogMessage(
                    QStringLiteral("[TKRV_QueryManager.downloadSbbmxxx]%1 characters, no details").arg(data.size()));
                throw Reason(QStringLiteral("反馈报文中无申报明细数据"));
            }
        }
        const ReportKind *const kind = FindReportKind(reportCode);
        const Ref<IKRV_DeclareInfo> held = QueryDeclareInfo(*kind, sblsh);
        declaration["SBCS"] = held ? held->SBCS() : 0;
        if (TReportFileGeneratorFromJson generator; !generator.GenerateQueryFile(declaration, details, progress))
            throw Refusal(generator.GetErrorInfo());
    });
}
