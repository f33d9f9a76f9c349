#pragma once

#include "PayStore.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "income/Refusal.h"
#include "interfaces/globals/IKjywrInfo.h"

// What the managers of payments share: how they ask, and the objects that only show what an answer said.

#define GETTER(Type, Name, expression)                                                                                 \
    Type Name() const override                                                                                         \
    {                                                                                                                  \
        return expression;                                                                                             \
    }

class TAnswered : public TBusinessObject {
protected:
    explicit TAnswered(const QJsonValue &data) : m_data(data.toObject()) { }
    QString Text(const char *member) const { return m_data[QLatin1String(member)].toVariant().toString(); }

    const QJsonObject m_data;
};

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

inline QJsonObject CompanyRequest()
{
    return {{"djxh", GlobalKjywrInfo()->DJXH()}};
}

inline PayStore::Payables PayablesIn(const IItems *items)
{
    PayStore::Payables payables;
    for (int index = 0; index < items->GetCount(); ++index)
        payables.emplace_back(items->At<IPayable>(index));
    return payables;
}

template <class Range>
void Fill(IItems *list, const Range &items)
{
    list->Clear();
    for (const auto &item : items)
        list->Add(item.Get());
}

template <class Item>
void FillFrom(IItems *list, const QJsonValue &answer)
{
    list->Clear();
    for (const QJsonValue &data : answer["list"].toArray())
        list->Add(MakeRef<Item>(data).Get());
}

// The accounts of the company, to pay from or to get refunds.
inline void FillAccounts(IItems *list, bool forRefund)
{
    QJsonObject request = CompanyRequest();
    request["yt"] = forRefund ? "2" : "1";
    FillFrom<TPayAccount>(list, Ask("NM008", request));
}

// A user is told what the authority said, whatever the operation was.
template <class Body>
int Run(const char *operation, IErrorInfo *error, Body &&body)
{
    error->Clear();
    return GuardedOrRefused(operation, error, -1, [&] {
        try {
            return body();
        } catch (const AskError &failure) {
            throw Refusal(ecMessage, failure.Message());
        }
    });
}
