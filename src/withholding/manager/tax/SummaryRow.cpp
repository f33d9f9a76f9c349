#include "SummaryRow.h"

#include "frame/Guarded.h"

namespace {

constexpr int MonthlyDeduction = 5000;

} // namespace

TKRV_YKYJ_TaxItemHZXM::TKRV_YKYJ_TaxItemHZXM()
{
    SetXM(QStringLiteral("汇总申报"));
}

const PropertyTable &TKRV_YKYJ_TaxItemHZXM::Properties() const
{
    static const auto table =
        PropertyTable(TKRV_YKYJ_TaxItem::Properties()).ReadOnly<&TKRV_YKYJ_TaxItemHZXM::YJCFY>("YJCFY");
    return table;
}

void TKRV_YKYJ_TaxItemHZXM::AssignFrom(IBusinessObject *source)
{
    TKRV_YKYJ_TaxItem::AssignFrom(source);
    if (const auto *row = dynamic_cast<const TKRV_YKYJ_TaxItemHZXM *>(source))
        m_taxed = row->m_taxed;
}

Money TKRV_YKYJ_TaxItemHZXM::YJCFY() const
{
    static const QStringList deducting{QStringLiteral("0101"), QStringLiteral("0107"), QStringLiteral("0111"),
                                       QStringLiteral("0402"), QStringLiteral("0403"), QStringLiteral("0489")};
    return deducting.contains(m_SDXM) ? MonthlyDeduction : 0;
}

QStringList TKRV_YKYJ_TaxItemHZXM::Rates(const QString &sdxm)
{
    const TaxItemGroup *const group = TaxItemGroups::Find(sdxm);
    const char *const rates = !group || sdxm == QLatin1String("0404")               ? ""
        : group == &TaxItemGroups::DeferredPension                                  ? "10"
        : group == &TaxItemGroups::Labour                                           ? "20 30 40"
        : group == &TaxItemGroups::AuthorsPay || group == &TaxItemGroups::Royalties ? "20"
                                                                                    : "3 10 20 25 30 35 45";
    return QString::fromLatin1(rates).split(u' ', Qt::SkipEmptyParts);
}

int TKRV_YKYJ_TaxItemHZXM::GetSLList(QString &list, int &defaultIndex)
{
    list = Rates(m_SDXM).join(QStringLiteral("\r\n"));
    defaultIndex = 0;
    return 0;
}

int TKRV_YKYJ_TaxItemHZXM::DoCalcTax(const QString &)
{
    return Guarded("TKRV_YKYJ_TaxItemHZXM.DoCalcTax", GetErrorInfo(), -1, [&] {
        const auto notNegative = [](Money amount) { return std::max(Money(), amount); };
        for (Money *amount : {&m_SRE,        &m_FY,       &m_JBYLAOBXF, &m_JBYLBXF,  &m_SYBXF,  &m_ZFGJJ,  &m_NJ,
                              &m_YXKCDSF,    &m_QT,       &m_ZNJYZC,    &m_ZFDKLXZC, &m_ZFZJZC, &m_JXJYZC, &m_SYLRZC,
                              &m_YYZHZC,     &m_ZYKCDJZE, &m_LJSRE,     &m_LJFY,     &m_LJJCFY, &m_LJZXKC, &m_LJQTKC,
                              &m_LJZYKCDJZE, &m_YNSE,     &m_JMSE,      &m_YKJSE})
            *amount = amount->Rounded();
        m_JCFY = YJCFY();
        m_BQZXKCHJ = m_JBYLAOBXF + m_JBYLBXF + m_SYBXF + m_ZFGJJ;
        m_BQQTKCHJ = m_NJ + m_YXKCDSF + m_QT;
        m_KCJJCHJ = m_BQZXKCHJ + m_BQQTKCHJ + m_ZYKCDJZE;

        if (Group().cumulative) {
            m_YNSSDE = m_LJSRE - m_LJFY - m_LJJCFY - m_LJZXKC - LJZXFJKCHJ() - m_LJQTKC - m_LJZYKCDJZE;
        } else {
            const Money earlier = &Group() == &TaxItemGroups::ShareIncentives ? m_LJSRE : Money();
            m_YNSSDE = earlier + m_SRE - m_FY - m_LJJCFY - m_KCJJCHJ;
        }
        m_YNSSDE = notNegative(m_YNSSDE);
        const TaxRates::Rate rate = TaxRates(m_SDYF).OfPercent(m_SDXM, m_SL);
        m_SSKCS = rate.quickDeduction;
        // A sum over several persons has several quick deductions: what the user entered instead stays.
        if (m_taxed != std::pair(m_YNSSDE, m_SL))
            m_YNSE = notNegative(CentsOf(m_YNSSDE, m_SL) - m_SSKCS);
        KeepTax();
        m_YINGKJSE = notNegative(m_YNSE - m_JMSE);
        m_YBTSE = notNegative(m_YINGKJSE - m_YKJSE);
        return 0;
    });
}

ResultCode TKRV_YKYJ_TaxItemHZXM::Verify(QString &propName, const QString &params)
{
    return Guarded("TKRV_YKYJ_TaxItemHZXM.Verify", GetErrorInfo(), -1, [&] {
        Findings found(*this, propName, params);
        struct Amount {
            Money value;
            const char *property;
            const char *caption;
        };
        for (const Amount &amount : {
                 Amount{m_SRE, "SRE", "本期收入"},
                 Amount{m_LJSRE, "LJSRE", "累计收入"},
                 Amount{m_FY, "FY", "本期费用"},
                 Amount{m_LJFY, "LJFY", "累计费用"},
                 Amount{m_LJJCFY, "LJJCFY", "累计减除费用"},
                 Amount{m_JBYLAOBXF, "BQZXKC.JBYLAOBXF", "基本养老保险费"},
                 Amount{m_JBYLBXF, "BQZXKC.JBYLBXF", "基本医疗保险费"},
                 Amount{m_SYBXF, "BQZXKC.SYBXF", "失业保险费"},
                 Amount{m_ZFGJJ, "BQZXKC.ZFGJJ", "住房公积金"},
                 Amount{m_NJ, "BQQTKC.NJ", "年金"},
                 Amount{m_YXKCDSF, "BQQTKC.YXKCDSF", "允许扣除的税费"},
                 Amount{m_QT, "BQQTKC.QT", "其他"},
                 Amount{m_ZNJYZC, "LJZXFJKC.ZNJYZC", "子女教育"},
                 Amount{m_ZFDKLXZC, "LJZXFJKC.ZFDKLXZC", "住房贷款利息"},
                 Amount{m_ZFZJZC, "LJZXFJKC.ZFZJZC", "住房租金"},
                 Amount{m_JXJYZC, "LJZXFJKC.JXJYZC", "继续教育"},
                 Amount{m_SYLRZC, "LJZXFJKC.SYLRZC", "赡养老人"},
                 Amount{m_YYZHZC, "LJZXFJKC.YYZHZC", "3岁以下婴幼儿照护"},
                 Amount{m_ZYKCDJZE, "ZYKCDJZE", "本期准予扣除的捐赠额"},
                 Amount{m_LJZXKC, "LJZXKC", "累计专项扣除"},
                 Amount{m_LJQTKC, "LJQTKC", "累计其他扣除"},
                 Amount{m_LJZYKCDJZE, "LJZYKCDJZE", "累计准予扣除的捐赠额"},
                 Amount{m_YNSE, "YNSE", "应纳税额"},
                 Amount{m_JMSE, "JMSE", "减免税额"},
                 Amount{m_YKJSE, "YKJSE", "已缴税额"},
             }) {
            found.NotNegative(amount.value, amount.property, amount.caption);
            found.TooLarge(amount.value, amount.property, amount.caption);
        }
        found.Error(m_SRE.IsZero() && m_LJSRE.IsZero(), "SRE", QStringLiteral("收入不能小于等于零，请检查。"));
        found.Error(Group().cumulative && m_LJSRE < m_SRE, "LJSRE",
                    QStringLiteral("累计收入不能小于本期收入，请检查。"));
        found.Error(!Rates(m_SDXM).contains(QString::number(m_SL.ToDouble())), "SL",
                    QStringLiteral("请选择税率/预扣率。"));
        found.Error(m_JMSE > m_YNSE, "JMSE", QStringLiteral("减免税额不能大于应纳税额。"));
        return found.Result();
    });
}
