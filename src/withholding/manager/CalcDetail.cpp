#include "CalcItems.h"
#include "Public.h"
#include "frame/ErrorInfo.h"
#include "income/Refusal.h"
#include "interfaces/withholding/IYKYJUnevenTaxManager.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

namespace {

class TYKYJCalcDetail final : public TInterfacedObject, public IYKYJCalcDetail {
public:
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }

    ResultCode GetDetail(IYKYJCalcItem *item, QString &json) override
    {
        return GuardedOrRefused("TYKYJCalcDetail.GetDetail", m_error.Get(), -1, [&] {
            m_error->Clear();
            json.clear();
            const auto *const shown = dynamic_cast<const TYKYJCalcItem *>(item);
            if (!shown)
                throw Refusal(ecMessage, QStringLiteral("没有可查看的计税明细。"));
            json = QString::fromUtf8(QJsonDocument(QJsonArray{Amounts(shown->Row())}).toJson(QJsonDocument::Compact));
            return 0;
        });
    }

private:
    static QJsonObject Amounts(const TKRV_YKYJ_TaxItem &row)
    {
        QJsonObject amounts;
        for (const TaxItemColumn &column : TaxItemColumns::All()) {
            const QLatin1StringView name(column.name);
            const bool isSpecialAdditional = QLatin1StringView(column.group) == TaxItemColumns::SpecialAdditional;
            amounts[isSpecialAdditional ? name + QLatin1StringView("LJ") : QString(name)] =
                row.GetPropValueByName(name).toDouble();
        }
        // Of the earlier months alone.
        const bool isOfYear = row.Group().cumulative;
        amounts[QStringLiteral("LJSRE")] = (isOfYear ? row.LJSRE() - row.SRE() : row.LJSRE()).ToDouble();
        amounts[QStringLiteral("LSMSSR")] = (isOfYear ? row.LJMSSR() - row.MSSD() : Money()).ToDouble();
        return amounts;
    }

    Ref<IErrorInfo> m_error = CreateErrorInfo();
};

} // namespace

Ref<IYKYJCalcDetail> NewCalcDetail()
{
    return MakeRef<TYKYJCalcDetail>();
}
