#pragma once

#include "PayStore.h"
#include "frame/services/BaseFuncs.h"
#include "income/Answers.h"
#include "interfaces/transport/IHttpClient.h"

#include <QUrl>
#include <QUrlQuery>

// What the managers of payments share.

class TPayAccount final : public TAnswered, public IPayAccount {
public:
    explicit TPayAccount(const QJsonValue &data) : TAnswered(data) { }

    GETTER(QString, FKRMC, Text("hm"))
    GETTER(QString, FKRZH, Text("zh"))
    GETTER(QString, KHYHMC, Text("yhmc"))
    GETTER(QString, KHYHDM, Text("yhdm"))
    GETTER(QString, KHYHWD, Text("wdmc"))
    GETTER(QString, WDDM, Text("wddm"))
    GETTER(bool, IsCompany, PlainName(FKRMC()) == PlainName(GlobalKjywrInfo()->KJYWRMC()))

private:
    // Without what different keyboards write differently.
    static QString PlainName(QString name)
    {
        return name.remove(u' ').remove(u'\u3000').replace(u'（', u'(').replace(u'）', u')').toLower();
    }
};

inline PayStore::Payables PayablesIn(const IItems *items)
{
    PayStore::Payables payables;
    for (int index = 0; index < items->GetCount(); ++index)
        payables.emplace_back(items->At<IPayable>(index));
    return payables;
}

// Of the server that the requests go to.
inline QUrl PageAddress(const QString &path)
{
    return QUrl(GlobalCloudHttpClient()->BaseAddress()).resolved(QUrl(path));
}

// Where an order is paid in a browser; the content is its key.
inline QString PageToPay(const QString &content)
{
    QUrl address = PageAddress(QStringLiteral("/dkdj/api/scjy/yljkPage"));
    QUrlQuery query;
    query.addQueryItem(QStringLiteral("content"), QString::fromLatin1(QUrl::toPercentEncoding(content)));
    address.setQuery(query);
    return address.toString(QUrl::FullyEncoded);
}

// Without this member there is no page to pay on.
inline QJsonObject PageIn(const PayStore::Outcome &outcome, const char *member)
{
    if (outcome.state == PayStore::Failed)
        throw Refusal(ecMessage, outcome.reason);
    if (outcome.state == PayStore::Unanswered || outcome.answer[QLatin1String(member)].toString().isEmpty())
        throw Refusal(ecMessage, QStringLiteral("未收到答复，请稍后重试。"));
    return outcome.answer;
}

// The accounts of the company, to pay from or to get refunds.
inline void FillAccounts(IItems *list, bool forRefund)
{
    QJsonObject request = CompanyRequest();
    request["yt"] = forRefund ? "2" : "1";
    FillFrom<TPayAccount>(list, Ask("NM008", request));
}
