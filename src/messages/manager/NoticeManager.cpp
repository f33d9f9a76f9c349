/*
 * Serves the notices and confirmations of the current company. New notices are fetched from the
 * server, turned into records and merged into the store, from which the other calls load, count
 * and mark them. The confirmation calls check their arguments and hand the work to Confirmations.
 * Methods run inside a guard that turns errors into a result code, and GetNotices may also run on
 * a thread other than the main one, so it keeps its own error info there.
 */
#include "NoticeManager.h"

#include "Confirmation.h"
#include "Confirmations.h"
#include "NoticeInfo.h"
#include "NoticeStore.h"
#include "frame/Dates.h"
#include "frame/Module.h"
#include "frame/services/BaseFuncs.h"
#include "income/Statements.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/INetManager.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/globals/IUserConfig.h"

#include <QCoreApplication>
#include <QJsonDocument>
#include <QThread>

namespace {

// Ordered from year to second with leading zeros, so such times sort correctly as text.
const QString TimeFormat = QStringLiteral("yyyy-MM-dd hh:mm:ss");

// Turns one message of the answer into a notice. Some members are read only for certain types, and
// the others keep their defaults.
Ref<TNoticeInfo> FromServer(const QJsonObject &message, const QString &asked)
{
    const Ref<TNoticeInfo> info = MakeRef<TNoticeInfo>();
    const QString type = message["xxlx"].toString();
    const QString text = message["xxnr"].toString();
    const QJsonObject extra = message["ywkzzd"].toObject();
    // Read through a variant, because the value may come as a number, a flag or a text.
    const QString top = extra["isTop"].toVariant().toString();
    const QString subTitle = extra["subTitle"].toString();
    // A zero is appended to the server's number: 123 becomes 1230. A message without a number gets
    // 0.
    info->SetID((message["xxid"].toVariant().toString() + QLatin1Char('0')).toLongLong());
    info->SetBT(message["xxbt"].toString());
    info->SetXXLX(type);
    // Only this type carries its text in Base64; all others are taken as they come.
    info->SetNR(type == u"ZYSS" ? QString::fromUtf8(QByteArray::fromBase64(text.toLatin1())) : text);
    info->SetFBGXSJ(message["xxfssj"].toString());
    // An object is stored as compact JSON text. Anything else is kept only if it is a text
    // already.
    info->SetYWKZZD(extra.isEmpty() ? message["ywkzzd"].toString()
                                    : QString::fromUtf8(QJsonDocument(extra).toJson(QJsonDocument::Compact)));
    info->SetCREATETIME(QDateTime::currentDateTime().toString(TimeFormat));
    info->SetQUERYSERVERTIME(asked);
    if (type == u"FXTS")
        info->SetYXQZ(extra["_expireTime"].toString());
    if (type == u"TZGG") {
        bool isNumber = false;
        const int pops = top.toInt(&isNumber);
        // Missing or "null" gives 0, "3" gives 3, and any other text, such as "true", gives 1.
        info->SetSFTC(top.isEmpty() || top == u"null" ? 0 : isNumber ? pops : 1);
        // The server may send the word "null" as a text, which must not be shown as a subtitle.
        info->SetFUBT(subTitle == u"null" ? QString() : subTitle);
    }
    return info;
}

void CheckDeclared(const QDateTime &time)
{
    // Runs before any request, as the time decides what is asked or sent.
    if (!HasDate(time.date()))
        throw AskError({}, QStringLiteral("参数异常：申报时间不能为空。"));
}

} // namespace

// Each record on its own: one that can't be written doesn't take the others with it. False when there was such a one.
static bool WriteEach(int count, IErrorInfo &error, const std::function<void(int index)> &write)
{
    // One transaction spans all records, with a savepoint around each.
    IDBMechanism *const database = GlobalDKDJMechanism();
    Transaction transaction(database);
    bool isWritten = true;
    for (int index = 0; index < count; ++index) {
        Savepoint savepoint(database);
        try {
            write(index);
            // Reached only when the write has succeeded.
            savepoint.Keep();
        } catch (const Refusal &refusal) {
            // Only a Refusal is passed over. Another exception leaves the loop before the commit
            // below.
            error.SetError(refusal.code, refusal.Message());
            isWritten = false;
        }
    }
    // Also reached after refusals, so the records that could be written are kept.
    Commit(transaction);
    return isWritten;
}

NoticeStore TNoticeManager::Store()
{
    // Made anew for each call, so it follows a change of the company.
    return NoticeStore(GetGlobalVars()->GetKjywrInfo()->KJYWRID());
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

// An authority that can't be reached is no failure: there is just nothing new. The error info says so to who asked on
// the main thread; what the news thread couldn't do only stands in the log, or it would be taken for the user's. That
// one may wait for the database while the main thread goes on.
ResultCode TNoticeManager::GetNotices(const QString &)
{
    const bool isForUser = QThread::currentThread() == qApp->thread();
    // The shared error info is used on the main thread only; another thread gets one of its own.
    const Ref<IErrorInfo> error = isForUser ? m_error : CreateErrorInfo();
    // Copied now and compared after the request, to notice a change of the company in between.
    const QString djxh = GetGlobalVars()->GetKjywrInfo()->DJXH();
    const int company = GetGlobalVars()->GetKjywrInfo()->KJYWRID();
    const NoticeStore store = Store(); // the company may change meanwhile
    // Runs the work under the guard and gives 0 when it went through, -1 otherwise.
    const auto attempt = [&](const std::function<void()> &work) {
        return GuardedOrRefused("TNoticeManager.GetNotices", error.Get(), -1, [&] { return work(), 0; });
    };
    QString since;
    if (attempt([&] {
            error->Clear();
            // Only what came after the newest stored notice is asked for.
            since = store.NewestTime();
        })
        != 0)
        return -1;
    if (since.isEmpty()) {
        const QDate today = QDate::currentDate();
        // With an empty store, the first day of the month two months back: on 15 January 2024 that
        // is 2023-11-01 00:00:00.
        since = QDateTime(QDate(today.year(), today.month(), 1).addMonths(-2), QTime(0, 0)).toString(TimeFormat);
    }
    // Taken once before the request, so all notices of this round carry the same time.
    const QString asked = QDateTime::currentDateTime().toString(TimeFormat);
    // Stays empty when the request fails, and then no record is merged below.
    QJsonArray messages;
    const auto ask = [&] {
        messages = Ask("NO003", {{"qydjxh", djxh}, {"schqsj", since}}, QStringLiteral("IgnoreToken=true;")).toArray();
    };
    try {
        if (isForUser) // who can read what has come before
            GlobalNetManagerCloud()->AskBriefly(ask);
        else
            ask();
    } catch (const AskError &failure) {
        const QString reason = failure.Message();
        LogMessage(QStringLiteral("[TNoticeManager.GetServerNotices]") + reason);
        // No return here: a failed request still ends with 0, and the reason stands in the error
        // info.
        error->SetError(ecException, reason);
    }
    // Has to come before anything is written, or notices of one company could end up with another.
    if (GetGlobalVars()->GetKjywrInfo()->DJXH() != djxh)
        return 0; // the answer may be the new company's, which asks again by itself
    return attempt([&] {
        GlobalUserConfig()->WriteValue(QStringLiteral("Notices%1").arg(company), QStringLiteral("UpdataTime"), asked);
        (void)WriteEach(static_cast<int>(messages.size()), *error, [&](int index) { // the others can be shown
            // Uses the store made at the start, which belongs to the company that was asked for.
            store.Merge(*FromServer(messages[index].toObject(), asked));
        });
    });
}

ResultCode TNoticeManager::LoadNotices(INoticeQuery *query, Ref<INoticeInfos> &infos)
{
    return Attempt("TNoticeManager.LoadNotices", -1, [&] {
        // Without a query there is nothing to choose by, so this fails before the store is
        // touched.
        if (!query)
            return -1;
        // A list passed in is used again; a new one is made only for an empty reference.
        if (!infos)
            infos = NewNoticeInfos();
        Store().Load(*query, *infos);
        return 0;
    });
}

ResultCode TNoticeManager::SaveNotices(INoticeInfos *infos)
{
    return Attempt("TNoticeManager.SaveNotices", -1, [&] {
        const auto save = [infos](int index) { Store().Save(*infos->Get(index)); };
        // No list counts as an empty one and succeeds. One refused record makes the result -1,
        // though the others are saved.
        return WriteEach(infos ? infos->Count() : 0, *m_error, save) ? 0 : -1;
    });
}

int TNoticeManager::UpdateXHDState()
{
    // If the count can't be read, 0 is returned, just as when nothing is unread.
    return Attempt("TNoticeManager.UpdateXHDState", 0, [] { return Store().UnreadCount(); });
}

ResultCode TNoticeManager::MarkedNoticeRead()
{
    return Attempt("TNoticeManager.MarkedNoticeRead", -1, [] {
        // Marks by type, so all notices of this one are meant, while MarkCurrentNoticeRead marks
        // by number.
        Store().MarkRead(QStringLiteral("TZGG"));
        return 0;
    });
}

ResultCode TNoticeManager::MarkCurrentNoticeRead()
{
    return Attempt("TNoticeManager.MarkCurrentNoticeRead", -1, [this] {
        // Relies on Opened having been called with the message before.
        Store().MarkRead(m_currentNotice);
        return 0;
    });
}

void TNoticeManager::Opened(qint64 xxid)
{
    // -1 stands for no message and leaves the last one opened in place.
    if (xxid != -1)
        m_currentNotice = xxid;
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
        // The items must exist already. Without byPeriod the month stays empty and answers of any
        // time count.
        Confirmations::Load(*items, byPeriod ? GlobalSystemBusinessInfo()->SDYF() : QString());
    });
}

ResultCode TNoticeManager::QueryZyssQrzt4Declare(const QString &month, const QStringList &persons,
                                                 Ref<IDeclareConfirmationItems> &items, const QDateTime &declared,
                                                 IProgressView *progress)
{
    return AskAttempt("TNoticeManager.QueryZyssQrzt4Declare", [&] {
        // Must be refused here: further down, an empty list of persons means no filter and would
        // bring in everybody who objected.
        if (persons.isEmpty())
            throw AskError({}, QStringLiteral("参数异常，当前未填写收入。"));
        CheckDeclared(declared);
        // A list passed in is reused, and LoadForDeclaration clears it first.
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
        // Milliseconds since 1970 as text: midnight UTC on 1 January 2024 gives "1704067200000".
        // The query for answers sends ISO dates instead.
        const auto time = [](const QDateTime &value) { return QString::number(value.toMSecsSinceEpoch()); };
        QJsonObject details{{"ywlxDm", businessCode}, {"sbrq", time(declared)}};
        // Without a month the request carries no period at all.
        if (!month.isEmpty()) {
            details["skssqq"] = time(GetBaseFuncs()->StartOfPeriod(month));
            details["skssqz"] = time(GetBaseFuncs()->EndOfPeriod(month));
        }
        // Given details, even without a period, make Invite send an object instead of the bare
        // list of persons.
        Confirmations::Invite(*items, details, *GetErrorInfo(), progress);
    });
}

// Constructed during static initialisation, it ties the interface to this class without any call
// from here.
static const ServiceRegistration<INoticeManager, TNoticeManager> registration;
