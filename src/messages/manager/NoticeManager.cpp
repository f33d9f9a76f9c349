#include "NoticeManager.h"

#include "Confirmation.h"
#include "Confirmations.h"
#include "NoticeInfo.h"
#include "NoticeStore.h"
#include "frame/Ask.h"
#include "frame/Guarded.h"
#include "frame/Module.h"
#include "frame/Transaction.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/globals/IUserConfig.h"

#include <QJsonArray>
#include <QJsonDocument>

namespace {

const QString TimeFormat = QStringLiteral("yyyy-MM-dd hh:mm:ss");

NoticeStore CurrentStore()
{
    return NoticeStore(GetGlobalVars()->GetKjywrInfo()->KJYWRID());
}

Ref<TNoticeInfo> FromServer(const QJsonObject &message, const QString &asked)
{
    const Ref<TNoticeInfo> info = MakeRef<TNoticeInfo>();
    const QString type = message["xxlx"].toString();
    const QString text = message["xxnr"].toString();
    const QJsonObject extra = message["ywkzzd"].toObject();
    const QString top = extra["isTop"].toVariant().toString();
    const QString subTitle = extra["subTitle"].toString();
    info->SetID((message["xxid"].toVariant().toString() + QLatin1Char('0')).toLongLong());
    info->SetBT(message["xxbt"].toString());
    info->SetXXLX(type);
    info->SetNR(type == u"ZYSS" ? QString::fromUtf8(QByteArray::fromBase64(text.toLatin1())) : text);
    info->SetFBGXSJ(message["xxfssj"].toString());
    info->SetYWKZZD(extra.isEmpty() ? message["ywkzzd"].toString()
                                    : QString::fromUtf8(QJsonDocument(extra).toJson(QJsonDocument::Compact)));
    info->SetCREATETIME(QDateTime::currentDateTime().toString(TimeFormat));
    info->SetQUERYSERVERTIME(asked);
    if (type == u"FXTS")
        info->SetYXQZ(extra["_expireTime"].toString());
    if (type == u"TZGG") {
        bool isNumber = false;
        const int pops = top.toInt(&isNumber);
        info->SetSFTC(top.isEmpty() || top == u"null" ? 0 : isNumber ? pops : 1);
        info->SetFUBT(subTitle == u"null" ? QString() : subTitle);
    }
    return info;
}

void CheckDeclared(const QDateTime &time)
{
    if (!time.isValid() || time.date().year() < 1900)
        throw AskError({}, QStringLiteral("参数异常：申报时间不能为空。"));
}

} // namespace

template <class Body>
int TNoticeManager::Attempt(const char *operation, int failure, Body &&body)
{
    const QMutexLocker lock(&m_mutex);
    return Guarded(operation, GetErrorInfo(), failure, body);
}

// For what the user waits for: the reason of the tax authority is for the user too.
template <class Body>
int TNoticeManager::AskAttempt(const char *operation, Body &&body)
{
    return Attempt(operation, -1, [&] {
        GetErrorInfo()->Clear();
        try {
            body();
            return 0;
        } catch (const AskError &error) {
            GetErrorInfo()->SetError(ecMessage, error.Message());
            return -1;
        }
    });
}

Ref<INoticeQuery> TNoticeManager::NewNoticeQuery()
{
    return MakeRef<TNoticeQuery>();
}

Ref<INoticeInfo> TNoticeManager::NewNoticeInfo()
{
    return MakeRef<TNoticeInfo>();
}

Ref<INoticeInfos> TNoticeManager::NewNoticeInfos()
{
    return MakeRef<TNoticeInfos>();
}

// An authority that can't be reached is no failure: there is just nothing new.
ResultCode TNoticeManager::GetNotices(const QString &)
{
    const QString djxh = GetGlobalVars()->GetKjywrInfo()->DJXH();
    const int company = GetGlobalVars()->GetKjywrInfo()->KJYWRID();
    const NoticeStore store = CurrentStore(); // the company may change meanwhile
    const QDate today = QDate::currentDate();
    QString since;
    if (Attempt("TNoticeManager.GetNotices", -1, [&] { return since = store.LastQueryTime(), 0; }) != 0)
        return -1;
    if (since.isEmpty())
        since = QDateTime(QDate(today.year(), today.month(), 1).addMonths(-2), QTime(0, 0)).toString(TimeFormat);

    const QString asked = QDateTime::currentDateTime().toString(TimeFormat);
    QJsonArray messages;
    try {
        messages = Ask("NO003", {{"qydjxh", djxh}, {"schqsj", since}}, QStringLiteral("IgnoreToken=true;")).toArray();
    } catch (const AskError &error) {
        constexpr int unreachable = 1000001;
        const QMutexLocker lock(&m_mutex);
        const QString reason =
            error.mayHaveArrived ? QStringLiteral("网络异常，未收到局端反馈信息，请稍后重试") : error.Message();
        LogMessage(QStringLiteral("[TNoticeManager.GetServerNotices]") + reason);
        GetErrorInfo()->SetError(unreachable, reason);
    }
    if (GetGlobalVars()->GetKjywrInfo()->DJXH() != djxh)
        return 0; // the answer may be the new company's, which asks again by itself
    return Attempt("TNoticeManager.GetNotices", -1, [&] {
        GlobalUserConfig()->WriteValue(QStringLiteral("Notices%1").arg(company), QStringLiteral("UpdataTime"), asked);
        IDBMechanism *database = GlobalDKDJMechanism();
        Transaction transaction(database);
        for (const QJsonValue &message : std::as_const(messages))
            store.Merge(*FromServer(message.toObject(), asked));
        if (!transaction.Commit())
            throw Error(database->LastError());
        return 0;
    });
}

ResultCode TNoticeManager::LoadNotices(INoticeQuery *query, Ref<INoticeInfos> &infos)
{
    return Attempt("TNoticeManager.LoadNotices", -1, [&] {
        if (!query)
            return -1;
        if (!infos)
            infos = NewNoticeInfos();
        CurrentStore().Load(*query, *infos);
        return 0;
    });
}

ResultCode TNoticeManager::SaveNotices(INoticeInfos *infos)
{
    return Attempt("TNoticeManager.SaveNotices", -1, [&] {
        IDBMechanism *database = GlobalDKDJMechanism();
        Transaction transaction(database);
        for (int index = 0; infos && index < infos->Count(); ++index)
            CurrentStore().Save(*infos->Get(index));
        if (!transaction.Commit())
            throw Error(database->LastError());
        return 0;
    });
}

int TNoticeManager::UpdateXHDState()
{
    return Attempt("TNoticeManager.UpdateXHDState", 0, [] { return CurrentStore().UnreadCount(); });
}

ResultCode TNoticeManager::MarkedNoticeRead()
{
    return Attempt("TNoticeManager.MarkedNoticeRead", -1, [] {
        CurrentStore().MarkRead(QStringLiteral("TZGG"));
        return 0;
    });
}

ResultCode TNoticeManager::MarkCurrentNoticeRead()
{
    return Attempt("TNoticeManager.UpdateXHDState", -1, [this] {
        CurrentStore().MarkRead(m_currentNotice);
        return 0;
    });
}

// Confirmations

Ref<IDeclareConfirmationItem> TNoticeManager::NewDeclareConfirmationItem()
{
    return MakeRef<TDeclareConfirmationItem>();
}

Ref<IDeclareConfirmationItems> TNoticeManager::NewDeclareConfirmationItems()
{
    return MakeRef<TDeclareConfirmationItems>();
}

ResultCode TNoticeManager::GetObjectionAppealData(IDeclareConfirmationItems *items, IProgressView *progress,
                                                  bool byPeriod)
{
    return AskAttempt("TNoticeManager.GetObjectionAppealData", [&] {
        const Progress shown(progress, QStringLiteral("正在处理，请稍候"));
        Confirmations::Load(*items, byPeriod ? GlobalSystemBusinessInfo()->SDYF() : QString());
    });
}

ResultCode TNoticeManager::QueryZyssQrzt4Declare(const QString &month, const QStringList &persons,
                                                 Ref<IDeclareConfirmationItems> &items, const QDateTime &declared,
                                                 IProgressView *progress)
{
    return AskAttempt("TNoticeManager.QueryZyssQrzt4Declare", [&] {
        if (persons.isEmpty())
            throw AskError({}, QStringLiteral("参数异常，当前未填写收入。"));
        CheckDeclared(declared);
        if (!items)
            items = NewDeclareConfirmationItems();
        const Progress shown(progress, QStringLiteral("正在处理，请稍候"));
        Confirmations::LoadForDeclaration(*items, month, persons, declared);
    });
}

ResultCode TNoticeManager::SendConfirmationInvitation(IDeclareConfirmationItems *items, IProgressView *progress)
{
    return AskAttempt("TNoticeManager.SendConfirmationInvitation",
                      [&] { Confirmations::Invite(*items, {}, *GetErrorInfo(), progress); });
}

ResultCode TNoticeManager::SendConfirmationInvitationEx(const QString &businessCode, const QString &month,
                                                        IDeclareConfirmationItems *items, const QDateTime &declared,
                                                        IProgressView *progress)
{
    return AskAttempt("TNoticeManager.SendConfirmationInvitationEx", [&] {
        CheckDeclared(declared);
        const auto time = [](const QDateTime &value) { return QString::number(value.toMSecsSinceEpoch()); };
        QJsonObject details{{"ywlxDm", businessCode}, {"sbrq", time(declared)}};
        if (!month.isEmpty()) {
            details["skssqq"] = time(GetBaseFuncs()->StartOfPeriod(month));
            details["skssqz"] = time(GetBaseFuncs()->EndOfPeriod(month));
        }
        Confirmations::Invite(*items, details, *GetErrorInfo(), progress);
    });
}

static const ServiceRegistration<INoticeManager, TNoticeManager> registration;
