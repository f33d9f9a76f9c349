/*
 * Calculates and checks one sale of restricted shares. The calculation trims the texts and derives
 * income, cost, taxable income and tax from what was entered; the check then judges entered and
 * derived values alike, and Transfer builds the key by which duplicates are found. The calculation
 * has to run first, because the other two rely on its trimmed texts and the check also on its
 * sums.
 */
#include "SharesRow.h"

#include "frame/ErrorInfo.h"
#include "interfaces/taxpayer/INsrItem.h"
#include "law/TaxLaw.h"

#include <limits>

// What income can't be, so that its check refuses it.
constexpr qint64 TooMuch = 10'000'000'000'000 * Money::Scale;

// Built once, on the first call, and shared by all rows. Readers and exports look fields up by
// these names, so a changed name has to be changed there as well.
const PropertyTable &TKRV_FLSD_XSGItem::Properties() const
{
    using T = TKRV_FLSD_XSGItem;
    static const auto table = PropertyTable(RowProperties())
                                  .Field<&T::m_ZQZH>("ZQZH")
                                  .Field<&T::m_GPDM>("GPDM")
                                  .Field<&T::m_GPMC>("GPMC")
                                  .Field<&T::m_MGJSJG>("MGJSJG")
                                  .Field<&T::m_ZRGFS>("ZRGFS")
                                  .Field<&T::m_SRE>("SRE")
                                  .Field<&T::m_SFTGCCYZPZ>("SFTGCCYZPZ")
                                  .Field<&T::m_XSGYZ>("XSGYZ")
                                  .Field<&T::m_HLSF>("HLSF")
                                  .Field<&T::m_XSGYZHHLSFXJ>("XSGYZHHLSFXJ")
                                  .Field<&T::m_YNSSDE>("YNSSDE")
                                  .Field<&T::m_SL>("SL")
                                  .Field<&T::m_YNSE>("YNSE")
                                  .Field<&T::m_YINGKJSE>("YINGKJSE")
                                  .Field<&T::m_YKJSE>("YKJSE")
                                  .Field<&T::m_YBTSE>("YBTSE");
    return table;
}

QString TKRV_FLSD_XSGItem::Transfer() const
{
    // Upper case makes accounts a1 and A1 the same. Share count, income and cost take no part, so
    // two sales that differ only in these count as one.
    return QStringList{NSRID(), m_ZQZH, m_GPDM, m_MGJSJG.ToText(), QString::number(m_SFTGCCYZPZ)}.join(u'|').toUpper();
}

int TKRV_FLSD_XSGItem::GetSLList(QString &list, int &defaultIndex)
{
    // The month decides the rate and there is only one, so the default is the first entry.
    list = QString::number(TaxLaw::SharesTax.In(m_SDYF).rate);
    defaultIndex = 0;
    return 0;
}

int TKRV_FLSD_XSGItem::DoCalcTax(const QString &)
{
    for (QString *text : {&m_ZQZH, &m_GPDM, &m_GPMC})
        *text = text->trimmed(); // or one transfer could be entered twice
    // Price units times shares can exceed 64 bits, hence the wider type.
    const __int128 product = static_cast<__int128>(m_MGJSJG.count) * m_ZRGFS;
    // Brings the limit to the unit of the product, which counts in the price's six decimals. A
    // larger product is cut to TooMuch before it is narrowed, so it can't wrap round to a harmless
    // sum.
    constexpr __int128 limit = static_cast<__int128>(TooMuch) / Money::Scale * SixDecimals::Scale;
    m_SRE = product >= limit ? Money::FromCount(TooMuch)
        : product <= 0       ? Money()
                             : CentsOfQuotient(product, SixDecimals::Scale / Money::Scale);
    m_SREHS = m_SRE;
    m_XSGYZ = m_XSGYZ.Rounded();
    m_HLSF = m_HLSF.Rounded();
    const TaxLaw::RestrictedShares &law = TaxLaw::SharesTax.In(m_SDYF);
    // With proof the entered cost and fees count, otherwise a percentage of the income. If the law
    // gave 15 for the cost and 20 for the rate, an income of 1000 without proof would leave 850
    // taxable and a tax of 170.
    m_XSGYZHHLSFXJ = m_SFTGCCYZPZ == 1 ? m_XSGYZ + m_HLSF : CentsOf(m_SRE, law.unprovedCost);
    // Cost above the income gives zero and not a negative base.
    m_YNSSDE = std::max(Money(), m_SRE - m_XSGYZHHLSFXJ);
    m_SL = law.rate;
    m_YNSE = m_YINGKJSE = m_YBTSE = CentsOf(m_YNSSDE, law.rate);
    m_YKJSE = {};
    return 0;
}

ResultCode TKRV_FLSD_XSGItem::Verify(QString &propName, const QString &params)
{
    Findings found(*this, propName, params);
    // Returns whether there was a fault, so the chain below stops at the first one. The caption is
    // filled in only where one is given, because QString::arg warns about a text without a place
    // marker.
    const auto refuse = [&](bool condition, const char *property, const char *message, const char *caption = "") {
        const QString text = QString::fromUtf8(message);
        return found.Error(condition, property, *caption ? text.arg(QString::fromUtf8(caption)) : text);
    };
    constexpr char empty[] = "项目[%1]不能为空！";
    constexpr char nothing[] = "项目[%1]不能小于等于0！";
    constexpr char tooLarge[] = "项目[%1]数据超过了最大范围，请检查！";
    constexpr char unproved[] = "未提供原值凭证时，不允许填写限售股原值和合理税费。";
    // Compared with 0 to 9 directly, as QChar::isDigit would also accept digits of other scripts.
    const bool isCode =
        m_GPDM.size() == 6 && std::ranges::all_of(m_GPDM, [](QChar c) { return c >= u'0' && c <= u'9'; });
    const bool isProved = m_SFTGCCYZPZ == 1;

    // The order matters: a missing code is reported as empty before its form is judged, and an
    // answer other than 0 or 1, such as the -1 of a sheet, as not given. Nothing of this runs when
    // Findings already holds a fault.
    if (found.Result() == 0 && !refuse(m_ZQZH.isEmpty(), "ZQZH", empty, "证券账户号")
        && !refuse(m_GPDM.isEmpty(), "GPDM", empty, "股票代码") && !refuse(m_GPMC.isEmpty(), "GPMC", empty, "股票名称")
        && !refuse(!isProved && m_SFTGCCYZPZ != 0, "SFTGCCYZPZ", empty, "是否提供原值凭证")
        && !refuse(!isCode, "GPDM", "股票代码应为6位数字。")
        && !refuse(m_MGJSJG.count <= 0, "MGJSJG", nothing, "每股计税价格")
        && !refuse(m_ZRGFS <= 0, "ZRGFS", nothing, "转让股数")
        && !refuse(m_SRE <= Money(), "SRE", nothing, "转让收入额")
        && !refuse(m_XSGYZ < Money(), "XSGYZ", "项目[%1]不能小于零！", "限售股原值")
        && !refuse(m_HLSF < Money(), "HLSF", "项目[%1]不能小于零！", "合理税费")
        && !refuse(m_ZRGFS > std::numeric_limits<int>::max(), "ZRGFS", tooLarge, "转让股数")
        && !found.TooLarge(m_SRE, "SRE", "转让收入额") && !found.TooLarge(m_XSGYZ, "XSGYZ", "限售股原值")
        && !found.TooLarge(m_HLSF, "HLSF", "合理税费") && !refuse(!isProved && !m_XSGYZ.IsZero(), "XSGYZ", unproved)
        && !refuse(!isProved && !m_HLSF.IsZero(), "HLSF", unproved)) {
        // Comes last, when all the rest is right, and is passed over when the row has no person
        // attached.
        refuse(GetNsr() && GetNsr()->IsVirtual(), "XM", "限售股转让所得不可进行汇总申报。");
    }
    return found.Result();
}
