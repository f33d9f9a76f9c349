#include "DetailRows.h"
#include "QueryManager.h"
#include "frame/RowReader.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "income/Statements.h"
#include "income/declare/DeclareInfo.h"
#include "income/declare/QueryFile.h"
#include "interfaces/basefuncs/IProgressView.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/income/IKRV_DeclareManager.h"

#include <QFile>
#include <QJsonDocument>
#include <QScopeGuard>

// Where the rows of a declaration come from: the enciphered copy of its report that this computer keeps, which can be
// written anew as long as the month's rows are still those that were sent.

static const QString NotHere = QStringLiteral(
    "系统本地未查询到明细数据，请确认是否已通过其他渠道进行申报和更正。或者，您也可以前往办税服务厅进行查询。");
static const QString Amended =
    QStringLiteral("系统本地未查询到明细数据，请确认是否已进行更正。或者，您也可以前往办税服务厅进行查询。");

Ref<IKRV_DeclareInfo> TKRV_QueryManager::QueryDeclareInfo(const ReportKind &kind, const QString &sblsh, bool isAmended)
{
    IKRV_DeclareManager *const manager = kind.Declarations();
    if (!manager) // a kind that isn't installed has no table either
        return nullptr;
    // A record with the count 0 stands only for a declaration from elsewhere that is being voided, and what was taken
    // over, or changed since it was sent, has rows here that were never declared.
    const Ref<IDBQuery> query = Select(
        QStringLiteral("SELECT * FROM %1 d WHERE %2=? AND KJYWRID=? AND SBCS>0 AND %3='' ORDER BY SBCS")
            .arg(kind.table, isAmended ? QStringLiteral("YSBLSH") : QStringLiteral("SBLSH"), RowsHereSQL(kind.kind)),
        {sblsh, GlobalKjywrInfo()->KJYWRID()});
    if (query->Eof())
        return nullptr;
    Ref<IKRV_DeclareInfo> declaration = manager->NewDeclareInfo();
    auto &record = *As<TBusinessObject>(declaration.Get());
    for (const RowReader reader(query.Get(), record.Properties()); !query->Eof(); query->Next())
        reader.Read(record);
    return declaration;
}

ResultCode TKRV_QueryManager::CheckSBLSHExist(const QString &kindCode, const QString &sblsh)
{
    return Run("CheckSBLSHExist", [&] {
        const ReportKind *const kind = FindReportKind(kindCode);
        if (!kind || kind->kind != kindCode)
            throw Refusal(ecMessage, QStringLiteral("报表类别错误。"));
        if (sblsh.isEmpty())
            throw Refusal(ecMessage, QStringLiteral("申报流水号为空。"));
        const Ref<IKRV_DeclareInfo> declaration = QueryDeclareInfo(*kind, sblsh);
        // An amendment may have changed the rows since, and a computer that was set up from a backup has no copy.
        if (!declaration || !(QFile::exists(GetQueryFileName(*declaration)) || HasRowsOf(*kind, *declaration)))
            throw Refusal(ecMessage,
                          QStringLiteral("系统本地未查询到明细数据，请确认是否已通过其他渠道进行申报或更正。或者，您"
                                         "也可以前往办税服务厅进行查询。"));
    });
}

// The rows in the database are those of the month's newest record, so no other can be written anew.
bool TKRV_QueryManager::HasRowsOf(const ReportKind &kind, const IKRV_DeclareInfo &declaration)
{
    const Ref<IDBQuery> newest =
        Select(QStringLiteral("SELECT MAX(SBCS) FROM %1 WHERE KJYWRID=? AND SDYF=?").arg(kind.table),
               {declaration.KJYWRID(), declaration.SDYF()});
    return newest->Record()->Value(0)->AsInteger() == declaration.SBCS() && declaration.SBBZ() == dsSent
        && declaration.ZFBZ() != vsVoided && !QueryDeclareInfo(kind, declaration.SBLSH(), true);
}

QString TKRV_QueryManager::MakeQueryFile(const ReportKind &kind, IKRV_DeclareInfo &declaration, IProgressView *progress)
{
    if (!HasRowsOf(kind, declaration))
        throw Refusal(ecMessage, Amended);
    IKRV_DeclareManager *const manager = kind.Declarations();
    if (progress)
        progress->SetPosition(20);
    if (QString archive; !manager || !manager->GenerateQueryFile(&declaration, archive, 0))
        throw Reason(manager ? manager->GetErrorInfo()->GetMessage() : NotHere);
    return GetQueryFileName(declaration);
}

QString TKRV_QueryManager::FindQueryFile(const QJsonObject &condition, IProgressView *progress)
{
    const auto text = [&](const char *name) { return condition[QLatin1StringView(name)].toString(); };
    const ReportKind *const kind = FindReportKind(text("yzpzzlDm"));
    if (!kind)
        throw Reason({});
    const Ref<IKRV_DeclareInfo> declaration = QueryDeclareInfo(*kind, text("sblsh"));
    if (!declaration) {
        if (!HasDownloadedQueryFile(text("bblb"), text("sdyf"), text("sblsh")))
            throw Reason(NotHere);
        return GetQueryFileName(text("bblb"), text("sdyf"), 0);
    }
    if (progress)
        progress->SetPosition(10);
    const QString file = GetQueryFileName(*declaration);
    return QFile::exists(file) ? file : MakeQueryFile(*kind, *declaration, progress);
}

// After a copy that can't be read: the next try finds one written anew, or may download it again.
void TKRV_QueryManager::ReplaceQueryFile(const QJsonObject &condition)
{
    const auto text = [&](const char *name) { return condition[QLatin1StringView(name)].toString(); };
    const ReportKind *const kind = FindReportKind(text("yzpzzlDm"));
    try {
        if (const Ref<IKRV_DeclareInfo> declaration = QueryDeclareInfo(*kind, text("sblsh")))
            MakeQueryFile(*kind, *declaration, nullptr);
        else
            NoteDownloadedQueryFile(text("bblb"), text("sdyf"), {});
    } catch (const Error &error) {
        LogMessage(QStringLiteral("[TKRV_QueryManager.ReplaceQueryFile]") + error.Message());
    }
}

ResultCode TKRV_QueryManager::QuerySBMx(const QString &conditionText, QByteArray &result, IProgressView *progress)
{
    result.clear();
    if (progress) {
        progress->ShowProgress(QStringLiteral("正在查询申报明细，请稍候"), 100, QStringLiteral("进度"));
        progress->SetPosition(1);
    }
    const auto hide = qScopeGuard([&] {
        if (progress)
            progress->Hide();
    });
    // These are shown at once.
    const auto tell = [](const QString &message) {
        GlobalUIService()->ShowInfo(message);
        return -1;
    };
    return GuardedOrRefused("TKRV_QueryManager.QuerySBMx", m_error.Get(), -1, [&] {
        const QJsonObject condition = QJsonDocument::fromJson(conditionText.toUtf8()).object();
        const QString file = FindQueryFile(condition, progress);
        if (!QFile::exists(file))
            return tell(QStringLiteral("尚未找到反馈文件。"));
        const QString plain =
            GlobalDKDJSubAppInfo()->TempPath() + GetBaseFuncs()->NewGUIDStr() + QStringLiteral("_SBMX_Decrypt.dat");
        const auto remove = qScopeGuard([&] { QFile::remove(plain); });
        if (!DecryptQueryFile(file, plain)) {
            ReplaceQueryFile(condition);
            return tell(QStringLiteral("系统异常，解密失败。"));
        }
        QFile report(plain);
        if (!report.open(QIODevice::ReadOnly))
            return tell(QStringLiteral("系统异常，未找到反馈文件。"));
        if (progress)
            progress->BeginSubRange(50, 100);
        const auto end = qScopeGuard([&] {
            if (progress)
                progress->EndSubRange();
        });
        result = ReadDetails(report, condition, progress);
        return 0;
    });
}
