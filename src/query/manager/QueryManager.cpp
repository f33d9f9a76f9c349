#include "QueryManager.h"

#include "frame/Ask.h"
#include "frame/Base64.h"
#include "frame/DelimitedList.h"
#include "frame/Module.h"
#include "frame/SaveFile.h"
#include "frame/TextFiles.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IProgressView.h"
#include "interfaces/frame/IExportInfo.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/INetManager.h"

#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>

static const QString Unreadable = QStringLiteral("税务局返回的数据无法读取，请稍后重试。");

static QString Member(const QJsonValue &object, const char *name)
{
    return GetBaseFuncs()->GetJsonStr(object.toObject(), QString::fromLatin1(name));
}

static QString Body(const QJsonObject &object)
{
    return QString::fromUtf8(QJsonDocument(object).toJson(QJsonDocument::Compact));
}

// Codes are compared as they stand, so a code of another sort finds nothing.
static const ReportKind *FindKind(const QString ReportKind::*code, const QString &value)
{
    for (const ReportKind &kind : ReportKinds()) {
        if (kind.*code == value)
            return &kind;
    }
    return nullptr;
}

QString TKRV_QueryManager::GetYZPZZLDMByBBLB(const QString &kind)
{
    const ReportKind *const found = FindKind(&ReportKind::kind, kind);
    return found ? found->form : QString();
}

QString TKRV_QueryManager::GetReportCodeByBBLB(const QString &kind)
{
    const ReportKind *const found = FindKind(&ReportKind::kind, kind);
    return found ? found->report : QString();
}

QString TKRV_QueryManager::GetBBLBByReportName(const QString &name)
{
    const ReportKind *const found = FindKind(&ReportKind::name, name);
    return found ? found->kind : QString();
}

QString TKRV_QueryManager::GetReportNameByBBLB(const QString &kind)
{
    const ReportKind *const found = FindKind(&ReportKind::kind, kind);
    return found ? found->name : QStringLiteral("汇总");
}

QString TKRV_QueryManager::GetBBLBByReportCode(const QString &reportCode)
{
    const ReportKind *const found = FindKind(&ReportKind::report, reportCode);
    return found ? found->kind : QString();
}

QString TKRV_QueryManager::GetFormName(const QString &form)
{
    if (form == u"BDA0010003")
        return QStringLiteral("加收滞纳金通知书");
    const ReportKind *const found = FindKind(&ReportKind::form, form);
    return found ? found->name : QString();
}

Ref<INetInfo> TKRV_QueryManager::Post(const char *code, const QString &request)
{
    INetManager *const manager = GlobalNetManagerCloud();
    Ref<INetInfo> exchange = manager->NewNetInfo(QString::fromLatin1(code));
    exchange->SetRequestText(request);
    if (manager->HttpPost(exchange.Get()) != 0)
        throw Refusal(manager->GetErrorInfo());
    return exchange;
}

// The reply to a query, which has data.
QJsonObject TKRV_QueryManager::Query(const char *code, const QString &request, QByteArray *reply, bool mayBeNull)
{
    const QByteArray text = Post(code, request)->ResponseText().toUtf8();
    const QJsonObject answer = QJsonDocument::fromJson(text).object();
    if (Member(answer, "errorCode") == u"10042")
        throw Refusal(ecMessage, QStringLiteral("查询失败，查询结果未处理完，请重试。"));
    const bool isNothing = mayBeNull && answer["data"].isNull() && Member(answer, "type") == u"SUCCESS";
    if (!isNothing && Member(answer, "data").isEmpty()) {
        const QString reason = Member(answer, "errorMessage");
        throw Refusal(ecMessage, reason.isEmpty() ? Unreadable : reason);
    }
    if (reply)
        *reply = text;
    return answer;
}

// Gives {"data": [...]}.
int TKRV_QueryManager::QueryList(const char *operation, const char *code, const QString &prompt,
                                 const QString &condition, QByteArray &result, IProgressView *view)
{
    const Progress progress(view, prompt);
    result.clear();
    return Run(operation, [&] {
        const QJsonObject answer = Query(code, condition);
        if (!answer["data"].isArray())
            throw Refusal(ecMessage, Unreadable);
        result = "{\"data\":" + Member(answer, "data").toUtf8() + '}';
    });
}

ResultCode TKRV_QueryManager::QuerySBInfos(const QString &condition, QByteArray &result, IProgressView *view)
{
    return QueryList("QuerySBInfos", "NQ006", QStringLiteral("正在查询申报信息，请稍候"), condition, result, view);
}

ResultCode TKRV_QueryManager::QueryCZLSMx(const QString &condition, QByteArray &result, IProgressView *view)
{
    return QueryList("QueryCZLSMx", "NQ009", QStringLiteral("正在查询操作流水信息，请稍候"), condition, result, view);
}

ResultCode TKRV_QueryManager::QueryGRSBInfos(const QString &condition, QByteArray &result, IProgressView *view)
{
    return Run("QueryGRSBInfos", [&] {
        if (condition.isEmpty())
            throw Reason(QStringLiteral("查询条件不能为空。"));
        const Progress progress(view, QStringLiteral("正在查询申报信息，请稍候"));
        result.clear();
        if (!Query("NQ005", condition, &result)["data"].isObject())
            throw Refusal(ecMessage, Unreadable);
    });
}

ResultCode TKRV_QueryManager::queryTaxPayRecord(const QString &firstMonth, const QString &lastMonth, QByteArray &result,
                                                IProgressView *)
{
    return Run("queryTaxPayRecord", [&] {
        result.clear();
        const auto milliseconds = [](const QDateTime &time) { return QString::number(time.toMSecsSinceEpoch()); };
        const QJsonObject answer = Query("NQ008",
                                         Body({{"jkrqq", milliseconds(GetBaseFuncs()->StartOfPeriod(firstMonth))},
                                               {"jkrqz", milliseconds(GetBaseFuncs()->EndOfPeriod(lastMonth))}}),
                                         nullptr, true);
        if (!answer["data"].isArray() && !answer["data"].isNull())
            throw Refusal(ecMessage, Unreadable);
        result = answer["data"].isNull() ? "[]" : Member(answer, "data").toUtf8(); // nothing was paid
    });
}

ResultCode TKRV_QueryManager::LoadDZSPHM(const QString &sbxh, QString &numbers, IProgressView *view)
{
    return Run("LoadDZSPHM", [&] {
        numbers.clear();
        const Progress progress(view, QStringLiteral("正在下载电子税票号信息..."));
        const Ref<INetInfo> exchange =
            Post("NM002",
                 Body({{"nsrlxDm", "1"}, {"btzdwdjxh", ""}, {"nsrdah", GlobalKjywrInfo()->DJXH()}, {"sbxh", sbxh}}));
        QStringList paid;
        for (const QJsonValue &ticket : exchange->ResponseJson()["data"]["spList"].toArray()) {
            const QString number = Member(ticket, "dzsphm");
            if (Member(ticket, "jsztDm") == u"A2" && !number.isEmpty() && !paid.contains(number))
                paid += number;
        }
        if (paid.isEmpty())
            throw Refusal(ecMessage,
                          QStringLiteral("没有查询到缴款信息，请确认该笔申报的税款已缴纳。如确认已缴纳，请稍后再试。"));
        numbers = paid.join(u',');
    });
}

ResultCode TKRV_QueryManager::WSZMOpening(const QString &numbers, QStringList &images, IProgressView *view)
{
    return Run("WSZMOpening", [&] {
        if (numbers.isEmpty())
            throw Refusal(ecMessage, QStringLiteral("电子税票号码不能为空。"));
        images.clear();
        const Progress progress(view, QStringLiteral("正在开具完税证明..."));
        const auto failure = [](const QString &reason) {
            return Refusal(ecMessage, QStringLiteral("完税证明开具失败，失败原因为【%1】。").arg(reason));
        };
        for (const QString &number : DelimitedList(numbers, u',')) {
            Ref<INetInfo> exchange;
            try {
                exchange = Post("NM009",
                                Body({{"nsrlxDm", "1"},
                                      {"dzsphm", number},
                                      {"nsrdah", GlobalKjywrInfo()->DJXH()},
                                      {"jyqdDm", "13"},
                                      {"suffix", "png"}}));
            } catch (const Refusal &refusal) {
                throw failure(refusal.Message());
            }
            const QJsonObject answer = exchange->ResponseJson().object();
            if (Member(answer, "data").isEmpty())
                throw failure(Member(answer, "errorMessage"));
            images += Member(answer["data"], "mxList");
        }
    });
}

ResultCode TKRV_QueryManager::ExportWSZM(IExportInfo *info, const QStringList &images, IProgressView *progress)
{
    m_error->Clear();
    if (images.isEmpty())
        return -1;
    if (progress)
        progress->ShowProgress(QStringLiteral("正在导出"), static_cast<int>(images.size()), QStringLiteral("导出进度"));
    const int result = Run("ExportWSZM", [&] {
        const QString name = FileNamePart(GetBaseFuncs()->GetValue(info->ReportCode(), QStringLiteral("ExportName")));
        const QString folder = QDir(info->FileName()).path() + u'/';
        int saved = 0;
        for (qsizetype index = 0; index < images.size(); ++index) {
            if (progress)
                progress->SetPosition(static_cast<int>(index));
            for (const QJsonValue &ticket : QJsonDocument::fromJson(images[index].toUtf8()).array()) {
                for (const QJsonValue &image : ticket["imgBase64List"].toArray()) {
                    const QByteArray bytes = Base64DecodeString(image.toString());
                    if (bytes.isEmpty())
                        continue;
                    if (const QString reason = SaveNumbered(folder, name, bytes); !reason.isEmpty())
                        throw Refusal(ecMessage, reason);
                    ++saved;
                }
            }
        }
        if (saved == 0)
            throw Refusal(ecMessage, QStringLiteral("未获取到完税证明，请稍后再试。"));
    });
    if (progress)
        progress->Hide();
    return result;
}

static const ServiceRegistration<IKRV_QueryManager, TKRV_QueryManager> registration;
