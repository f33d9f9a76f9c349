#include "NoticeManager.h"

#include "NoticeInfo.h"
#include "NoticeStore.h"
#include "frame/Ask.h"
#include "frame/Guarded.h"
#include "frame/Module.h"
#include "frame/Transaction.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/IKjywrInfo.h"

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

} // namespace

template <class Body>
int TNoticeManager::Attempt(const char *operation, int failure, Body &&body)
{
    const QMutexLocker lock(&m_mutex);
    return Guarded(operation, GetErrorInfo(), failure, body);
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
int TNoticeManager::GetNotices(const QString &)
{
    const QString djxh = GetGlobalVars()->GetKjywrInfo()->DJXH();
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
    } catch (const std::exception &exception) {
        const QMutexLocker lock(&m_mutex);
        ReportFailure(QStringLiteral("TNoticeManager.GetServerNotices"), QString::fromUtf8(exception.what()),
                      GetErrorInfo());
        return 0;
    }
    return Attempt("TNoticeManager.GetNotices", -1, [&] {
        IDBMechanism *database = GlobalDKDJMechanism();
        Transaction transaction(database);
        for (const QJsonValue &message : std::as_const(messages))
            store.Merge(*FromServer(message.toObject(), asked));
        if (!transaction.Commit())
            throw Error(database->LastError());
        return 0;
    });
}

int TNoticeManager::LoadNotices(INoticeQuery *query, Ref<INoticeInfos> &infos)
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

int TNoticeManager::SaveNotices(INoticeInfos *infos)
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

int TNoticeManager::MarkedNoticeRead()
{
    return Attempt("TNoticeManager.MarkedNoticeRead", -1, [] {
        CurrentStore().MarkRead(QStringLiteral("TZGG"));
        return 0;
    });
}

static const ServiceRegistration<INoticeManager, TNoticeManager> registration;
