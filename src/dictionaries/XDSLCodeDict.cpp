#include "CodeDict.h"
#include "TextList.h"
#include "interfaces/dictionaries/IXDSLCodeDict.h"

namespace {

// Rates that a tax treaty may set for these income items.
constexpr struct {
    const char *items;
    const char *rates;
} Treaties[] = {
    {"0600", "5.00,6.00,7.00,7.50,8.00,9.00,10.00,12.50,15.00,25.00"},
    {"0701,0702,0703,0704,0705,0706,0707,0708,0709,0799", "0.00,5.00,7.00,7.50,8.00,10.00,15.00,20.00"},
};

} // namespace

class TXDSLCodeDict final : public TCodeDict, public IXDSLCodeDict {
public:
    TXDSLCodeDict() : TCodeDict("协定税率", "ssxdGz") { }

    void ClearDict() override
    {
        TCodeDict::ClearDict();
        m_rates.clear();
    }

    // The rates hold in every period.
    QString GetRatesCommaText(const QString &itemCode, const QString &) const override
    {
        const auto rates = m_rates.constFind(itemCode);
        return rates == m_rates.constEnd() ? QString() : rates->join(QLatin1Char(','));
    }
    QString GetRatesText(const QString &itemCode, const QString &) const override
    {
        const auto rates = m_rates.constFind(itemCode);
        return rates == m_rates.constEnd() ? QString() : JoinLines(*rates);
    }
    int IndexOfRate(const QString &rate, const QString &itemCode, const QString &) const override
    {
        return static_cast<int>(m_rates.value(itemCode).indexOf(rate));
    }

protected:
    int DoUpdateDict(int) override
    {
        for (const auto &treaty : Treaties) {
            const QStringList rates = QString::fromLatin1(treaty.rates).split(QLatin1Char(','));
            for (const QString &item : QString::fromLatin1(treaty.items).split(QLatin1Char(',')))
                m_rates.insert(item, rates);
        }
        return 0;
    }

private:
    QHash<QString, QStringList> m_rates;
};

Ref<IXDSLCodeDict> NewXDSLCodeDict()
{
    return MakeRef<TXDSLCodeDict>();
}
