#include "SummaryRow.h"

#include "frame/Guarded.h"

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
    return Group().Has(u"JCFY") ? TaxLaw::BasicDeduction.In(m_SDYF) : 0;
}

QStringList TKRV_YKYJ_TaxItemHZXM::Rates(const QString &sdxm, const QString &month)
{
    const TaxItemGroup *const group = TaxItemGroups::Find(sdxm);
    return group && group->SummaryCodes().contains(sdxm) ? group->Rates(month) : QStringList();
}

int TKRV_YKYJ_TaxItemHZXM::GetSLList(QString &list, int &defaultIndex)
{
    list = Rates(m_SDXM, m_SDYF).join(QStringLiteral("\r\n"));
    defaultIndex = 0;
    return 0;
}

int TKRV_YKYJ_TaxItemHZXM::DoCalcTax(const QString &)
{
    return Guarded("TKRV_YKYJ_TaxItemHZXM.DoCalcTax", GetErrorInfo(), -1, [&] {
        const auto notNegative = [](Money amount) { return std::max(Money(), amount); };
        for (const Column &column : Columns()) {
            if (column.amount)
                this->*column.amount = (this->*column.amount).Rounded();
        }
        m_JCFY = YJCFY();
        const bool isPartlyExempt =
            &Group() == &TaxItemGroups::AuthorsPay || &Group() == &TaxItemGroups::DeferredPension;
        m_MSSD = isPartlyExempt ? StatutoryMSSD() : Money();
        m_BQZXKCHJ = SumOf("BQZXKC");
        m_BQQTKCHJ = SumOf("BQQTKC");
        m_KCJJCHJ = m_BQZXKCHJ + m_BQQTKCHJ + m_ZYKCDJZE;

        if (Group().cumulative) {
            m_YNSSDE = m_LJSRE - m_LJFY - m_LJJCFY - m_LJZXKC - LJZXFJKCHJ() - m_LJQTKC - m_LJZYKCDJZE;
        } else {
            const Money earlier = &Group() == &TaxItemGroups::ShareIncentives ? m_LJSRE : Money();
            m_YNSSDE = earlier + m_SRE - m_FY - m_MSSD - m_LJJCFY - m_KCJJCHJ;
        }
        m_YNSSDE = notNegative(m_YNSSDE);
        m_SSKCS = {};
        for (const TaxLaw::Bracket &bracket : Group().rates.In(m_SDYF)) {
            if (m_SL == bracket.percent)
                m_SSKCS = bracket.quickDeduction;
        }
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
        const auto check = [&](Money amount, const char *property, const char *caption) {
            found.NotNegative(amount, property, caption);
            found.TooLarge(amount, property, caption);
        };
        check(m_SRE, "SRE", "本期收入");
        check(m_LJSRE, "LJSRE", "累计收入");
        check(m_FY, "FY", "本期费用");
        check(m_ZYKCDJZE, "ZYKCDJZE", "本期准予扣除的捐赠额");
        for (const Column &column : Columns()) {
            const bool isDeduction = *column.group && column.IsEntered();
            const bool isSum =
                column.use == TaxItemColumn::CalculatedOfYear && column.name != std::string_view("LJSRE");
            if (column.amount && (isDeduction || isSum) && !IsTooEarly(found, column))
                check(this->*column.amount, column.Path(), column.caption);
        }
        check(m_YNSE, "YNSE", "应纳税额");
        check(m_JMSE, "JMSE", "减免税额");
        check(m_YKJSE, "YKJSE", "已缴税额");
        found.Error(m_SRE.IsZero() && m_LJSRE.IsZero(), "SRE", QStringLiteral("收入不能小于等于零，请检查。"));
        found.Error(Group().cumulative && m_LJSRE < m_SRE, "LJSRE",
                    QStringLiteral("累计收入不能小于本期收入，请检查。"));
        found.Error(!Rates(m_SDXM, m_SDYF).contains(QString::number(m_SL.ToDouble())), "SL",
                    QStringLiteral("请选择税率/预扣率。"));
        for (const auto &[costs, income, property] : {std::tuple(m_FY, m_SRE, "FY"), {m_LJFY, m_LJSRE, "LJFY"}})
            found.Error(costs > income, property, QStringLiteral("费用不能大于收入，请检查。"));
        // Only where there are several rates do several persons have several quick deductions.
        const Money due = CentsOf(m_YNSSDE, m_SL);
        found.Hint(Rates(m_SDXM, m_SDYF).size() == 1 && m_YNSE != due, "YNSE",
                   QStringLiteral("应纳税额与按税率%1%计算的%2元不一致，请核对。")
                       .arg(QString::number(m_SL.ToDouble()), due.ToText()));
        found.Error(m_JMSE > m_YNSE, "JMSE", QStringLiteral("减免税额不能大于应纳税额。"));
        return found.Result();
    });
}
