#pragma once

#include "PayStore.h"
#include "frame/services/BaseFuncs.h"
#include "income/Answers.h"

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

// The accounts of the company, to pay from or to get refunds.
inline void FillAccounts(IItems *list, bool forRefund)
{
    QJsonObject request = CompanyRequest();
    request["yt"] = forRefund ? "2" : "1";
    FillFrom<TPayAccount>(list, Ask("NM008", request));
}
