/*
 * Works out and checks the tax on a non-resident's income from work, one class for each kind of
 * income. CalcTax_HS follows one path in each: sum the deductions, take them from the income, find
 * the rate, compute the tax, and then derive what is still due, mostly through Settle. The kinds
 * differ in how they spread income over months, in what counts as costs and in what is exempt.
 * DoVerify judges the fields which that calculation left behind, so it belongs after it. Kinds
 * paid by days must apportion their income before anything reads m_SRE.
 */
#include "OtherComputers.h"
#include "TaxItem.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "income/Employment.h"
#include "income/Statements.h"
#include "income/rows/Exemption.h"
#include "interfaces/globals/ISysConfig.h"

#include <algorithm>

// The rows of income from work.

PropertyTable TKRV_FJM_TaxItemByDays::WithDays(PropertyTable table)
{
    using T = TKRV_FJM_TaxItemByDays;
    // Takes the caller's table by value and extends that copy, so the common table stays as it
    // was. GZTS and SRZE are computed by methods and can therefore only be read.
    return table.Field<&T::m_SYGS>("SYGS")
        .Field<&T::m_JNTS>("JNTS")
        .Field<&T::m_JWTS>("JWTS")
        .Field<&T::m_JNZF>("JNZF")
        .Field<&T::m_JWZF>("JWZF")
        .ReadOnly<&T::GZTS>("GZTS")
        .ReadOnly<&T::SRZE>("SRZE");
}

// Income and days depend on each other, so the state before the entry is kept and FollowEntry
// compares it with the state after. Both snapshots must be taken before the base class writes the
// new text.
void TKRV_FJM_TaxItemByDays::SetPropValueByName(const QString &name, const QString &text)
{
    const Money income = m_SRE;
    const ForeignPay before = Pay();
    TKRV_FJM_TaxItem::SetPropValueByName(name, text);
    ForeignPay pay = Pay();
    m_SRE = pay.FollowEntry(before, income, m_SRE);
    // FollowEntry works on a local copy of the pay, so what it changed there has to be written
    // back field by field.
    std::tie(m_SYGS, m_JNTS, m_JWTS, m_JNZF, m_JWZF) =
        std::tie(pay.formula, pay.daysHere, pay.daysAbroad, pay.paidHere, pay.paidAbroad);
}

void TKRV_FJM_TaxItemByDays::ApportionIncome()
{
    // Without a result from the formula, m_SRE stays as entered. With one, it is replaced, so
    // callers must not use m_SRE before this point.
    if (const std::optional<Money> taxed = Pay().TaxedIncome())
        m_SRE = *taxed;
    m_SREHS = m_SRE;
}

// Concerns only apportioned pay whose total is zero or less. The total itself cannot be edited, so
// the same message is put at both amounts it is made of.
void TKRV_FJM_TaxItemByDays::VerifyTotal(Findings &found) const
{
    if (!Pay().IsApportioned() || SRZE() > 0)
        return;
    for (const char *property : {"JNZF", "JWZF"})
        found.Error(true, property, QStringLiteral("项目[收入总额]不能小于等于零，请检查。"));
}

// Normal wages

TKRV_FJM_TaxItemWJRZCGZXJ::TKRV_FJM_TaxItemWJRZCGZXJ() : TKRV_FJM_TaxItemByDays("TKRV_FJM_TaxItemWJRZCGZXJ")
{
    // The deduction is set when the row is created. CalcTax_HS reads it but does not fetch it
    // again.
    m_JCFY = GetZHCSCodeDict()->GetWZSFYKCS();
}

const PropertyTable &TKRV_FJM_TaxItemWJRZCGZXJ::Properties() const
{
    // Built at the first call and then shared by all rows of this class, so it must not depend on
    // the state of one row.
    static const PropertyTable table = WithDays(CommonProperties());
    return table;
}

// With m_SRE 10000, m_MSSD 1000, m_QT 200, m_JCFY 5000 and no m_ZYKCJZE, m_MSXMHJ is 6200,
// m_KCJJCXMHJ 5200 and the taxable m_YNSSDE 3800. Income below the deductions gives zero, not a
// negative base.
int TKRV_FJM_TaxItemWJRZCGZXJ::CalcTax_HS(const QString &)
{
    ApportionIncome();
    m_SQKCXMHJ = m_QT;
    m_MSXMHJ = m_MSSD + m_SQKCXMHJ + m_JCFY + m_ZYKCJZE;
    m_KCJJCXMHJ = m_MSXMHJ - m_MSSD;
    m_YNSSDE = std::max(Money(), m_SRE - m_MSXMHJ);
    if (!TakeRate(m_SDXM, m_YNSSDE, m_YNSE))
        return -1;
    Settle();
    // Stands after Settle so that this value is the one that remains.
    m_YINGKJSE = m_YNSE - m_JMSE;
    return 0;
}

void TKRV_FJM_TaxItemWJRZCGZXJ::DoVerify(Findings &found)
{
    VerifyCommon(found);
    VerifyForeignPay(found, Pay());
    VerifyWorkDays(found, Pay());
}

// A bonus for several months: each of six takes a part of it

const PropertyTable &TKRV_FJM_TaxItemWJRYSYJJ::Properties() const
{
    using T = TKRV_FJM_TaxItemWJRYSYJJ;
    static const PropertyTable table = WithDays(PropertyTable(CommonProperties()).Field<&T::m_YXKCSF>("YXKCSF"));
    return table;
}

// Serves both as divisor for finding the rate and as factor for the quick deduction, here and for
// the equity incentives. The two uses must keep the same number.
static constexpr int BonusMonths = 6;

// The rate is looked up for a sixth of the taxable income but applied to all of it. For 60000 the
// lookup uses 10000; if that gives 10 % with a quick deduction of 210, the tax is 6000 - 6 * 210 =
// 4740. The tax of the single month, ofMonth, is not used.
int TKRV_FJM_TaxItemWJRYSYJJ::CalcTax_HS(const QString &)
{
    ApportionIncome();
    m_SQKCXMHJ = m_QT + m_YXKCSF;
    m_MSXMHJ = m_MSSD + m_ZYKCJZE + m_SQKCXMHJ;
    m_KCJJCXMHJ = m_MSXMHJ - m_MSSD;
    m_YNSSDE = std::max(Money(), m_SRE - m_MSXMHJ);
    Money ofMonth;
    if (!TakeRate(m_SDXM, Money::FromDouble(m_YNSSDE.ToDouble() / BonusMonths), ofMonth))
        return -1;
    // With nothing taxable the tax is zero at once, since subtracting quick deductions from zero
    // could only go below it.
    m_YNSE = m_YNSSDE > 0 ? CentsOf(m_YNSSDE, m_SL) - m_SSKCS * BonusMonths : Money();
    Settle();
    return 0;
}

// m_ZYKCJZE is not subtracted here, although CalcTax_HS does deduct it. m_SQKCXMHJ comes from the
// last calculation.
Money TKRV_FJM_TaxItemWJRYSYJJ::IncomeForDonations() const
{
    return m_SRE - m_MSSD - m_SQKCXMHJ;
}

void TKRV_FJM_TaxItemWJRYSYJJ::DoVerify(Findings &found)
{
    VerifyCommon(found);
    found.NotNegative(m_YXKCSF, "YXKCSF", "允许扣除的税费");
    VerifyTotal(found);
    VerifyForeignPay(found, Pay());
    // VerifyTotal looks at the whole pay, this line at the part of it that is taxed. Either can be
    // zero without the other.
    found.Error(m_SRE <= 0, "SRE", QStringLiteral("项目[当月取得数月奖金额]不能小于等于零，请检查。"));
    VerifyOnlyOne(found);
}

// A compensation for the end of a contract

const PropertyTable &TKRV_FJM_TaxItemJCLDHTYCXBC::Properties() const
{
    using T = TKRV_FJM_TaxItemJCLDHTYCXBC;
    // Both names lead to m_SJGZNXS, so a value set under one is read under the other.
    static const auto table = PropertyTable(CommonProperties())
                                  .Field<&T::m_SJGZNXS>("SJGZNXS")
                                  .Field<&T::m_SJGZNXS>("GZNX"); // as the table has it
    return table;
}

// Entry 0 is the prompt, and entry n stands for n half years: entry 3 reads "1.50" and the last,
// 24, reads "12.00". The caller gets one string separated by commas.
int TKRV_FJM_TaxItemJCLDHTYCXBC::GetSJGZNXSList(QString &list, int &defaultIndex)
{
    QStringList years{QStringLiteral("－请选择－")};
    for (int halves = 1; halves <= 24; ++halves)
        years += QString::number(halves / 2.0, 'f', 2);
    list = years.join(u',');
    defaultIndex = 0;
    return 0;
}

// The whole taxable amount goes into the yearly rate table at once, without being divided by the
// years worked, so the quick deduction is subtracted only once. Without a person the method stops
// before it changes a field.
int TKRV_FJM_TaxItemJCLDHTYCXBC::CalcTax_HS(const QString &)
{
    constexpr int ofTaxableIncome = 3;
    if (!GetNsr())
        return -1;
    m_SREHS = m_SRE;
    m_SQKCXMHJ = m_QT;
    m_MSXMHJ = m_SQKCXMHJ + m_MSSD + m_ZYKCJZE;
    m_KCJJCXMHJ = m_MSXMHJ - m_MSSD;
    m_YNSSDE = std::max(Money(), m_SRE - m_MSXMHJ);
    const Ref<IJSGSCodeDict> formulas = GetJSGSCodeDict();
    if (!formulas->GetYearTaxRate(ofTaxableIncome, m_SDYF, m_YNSSDE.ToDouble(), m_SL, m_SSKCS)) {
        // The dictionary keeps an error object of its own. Its message is copied because callers
        // look at the error of the row.
        GetErrorInfo()->SetError(ecMessage, formulas->GetErrorInfo()->GetMessage());
        return -1;
    }
    m_YNSE = std::max(Money(), CentsOf(m_YNSSDE, m_SL) - m_SSKCS);
    Settle();
    return 0;
}

void TKRV_FJM_TaxItemJCLDHTYCXBC::DoVerify(Findings &found)
{
    VerifyCommon(found);
    // The upper limit for exempt income depends on the month of the row, so the same amount may
    // pass in one month and fail in another.
    found.Error(m_MSSD > ExemptCompensation(SDYF()), "MSSD", QStringLiteral("超出免税收入上限！"));
}

// Equity incentives: taxed with what the year has brought so far

const PropertyTable &TKRV_FJM_TaxItemGPQQXQSR::Properties() const
{
    using T = TKRV_FJM_TaxItemGPQQXQSR;
    static const PropertyTable table = WithDays(PropertyTable(CommonProperties())
                                                    .Field<&T::m_LJXQSR>("LJXQSR")
                                                    .Field<&T::m_GDYFS>("GDYFS")
                                                    .Field<&T::m_BCYNSSDE>("BCYNSSDE"));
    return table;
}

// Entry 0 is the prompt and entries 1 to 13 are the month counts in words. Unlike the list of
// years above, this one is separated by line breaks, and the reader must split it accordingly.
int TKRV_FJM_TaxItemGPQQXQSR::GetGDYFSList(QString &list, int &defaultIndex)
{
    QStringList captions{QStringLiteral("－请选择－")};
    for (int months = 1; months <= 13; ++months)
        captions += CGYFSToCaption(months);
    list = captions.join(QStringLiteral("\r\n"));
    defaultIndex = 0;
    return 0;
}

// Taxes the year so far, not just this month. With m_SRE 40000, m_LJXQSR 30000 and m_MSXMHJ 10000,
// 60000 is taxable and the rate is that for 10000. The resulting tax therefore also covers the
// earlier income.
int TKRV_FJM_TaxItemGPQQXQSR::CalcTax_HS(const QString &)
{
    m_SQKCXMHJ = m_QT;
    m_MSXMHJ = m_SQKCXMHJ + m_MSSD + m_ZYKCJZE;
    m_KCJJCXMHJ = m_MSXMHJ - m_MSSD;
    // Must come before the next two lines, which read the m_SRE it may replace. The sums above do
    // not depend on it.
    ApportionIncome();
    m_BCYNSSDE = m_SRE;
    m_YNSSDE = std::max(Money(), m_SRE + m_LJXQSR - m_MSXMHJ);
    Money ofMonth;
    if (!TakeRate(m_SDXM, Money::FromDouble(m_YNSSDE.ToDouble() / BonusMonths), ofMonth))
        return -1;
    m_YNSE = std::max(Money(), CentsOf(m_YNSSDE, m_SL) - m_SSKCS * BonusMonths);
    Settle();
    // The same base as for the tax but without m_ZYKCJZE, so that this amount does not shrink with
    // the deduction itself.
    m_ZYKCJZE_SX = std::max(Money(), m_LJXQSR + m_SRE - m_MSSD - m_QT);
    return 0;
}

Money TKRV_FJM_TaxItemGPQQXQSR::IncomeForDonations() const
{
    return m_LJXQSR + TKRV_FJM_TaxItem::IncomeForDonations();
}

// Reductions, exempt income and paid tax are totals of the year here, so they are compared with
// the tax and income of the whole year, not with those of the month.
void TKRV_FJM_TaxItemGPQQXQSR::DoVerify(Findings &found)
{
    VerifyCommon(found);
    found.NotNegative(m_LJXQSR, "LJXQSR", "本年度累计行权收入");
    found.Error(
        m_MSSD > m_SRE + m_LJXQSR, "MSSD",
        QStringLiteral("本年累计免税收入不能大于%1 + 本年累计股权激励收入（不含本月），请检查。").arg(GetSRECaption()));
    found.Error(m_JMSE > m_YNSE, "JMSE", QStringLiteral("本年累计减免税额不能大于应纳税额！"));
    found.Error(m_YKJSE > m_YINGKJSE, "YKJSE", QStringLiteral("本年累计已缴税额不能大于应扣缴税额"));
    HintAtOthers(found, "LJXQSR", QStringLiteral("请核对本年累计股权激励收入（不含本月）和本年累计已缴税额。"));
    VerifyTotal(found);
    VerifyForeignPay(found, Pay());
}

// What a fifth of the income is deducted from as costs. The rates are those of wages.

QString TKRV_FJM_TaxItemWithCosts::RateItem() const
{
    return GetSDXMCodeDict()->GetCode0102();
}

Money TKRV_FJM_TaxItemWithCosts::IncomeForDonations() const
{
    return TKRV_FJM_TaxItem::IncomeForDonations() - Costs();
}

// Costs come off first, so only the rest can be exempt: of an income of 10000 with costs of 2000,
// at most 8000.
void TKRV_FJM_TaxItemWithCosts::VerifyExempt(Findings &found) const
{
    found.Error(m_MSSD > m_SRE - Costs(), "MSSD", QStringLiteral("免税收入不能大于（收入-费用），请检查。"));
}

// Labour remuneration

const PropertyTable &TKRV_FJM_TaxItemLWBC::Properties() const
{
    using T = TKRV_FJM_TaxItemLWBC;
    static const auto table = PropertyTable(CommonProperties())
                                  .ReadOnly<&T::FY>("FY")
                                  .Field<&T::m_YXKCSF>("YXKCSF")
                                  .Field<&T::m_ZYCB>("ZYCB");
    return table;
}

// Item 0404 has no costs. CalcTax_HS declares its whole income exempt, and VerifyExempt would
// refuse that if costs were still subtracted.
Money TKRV_FJM_TaxItemLWBC::Costs() const
{
    return Is(GetSDXMCodeDict()->GetCode0404()) ? Money() : TKRV_FJM_TaxItemWithCosts::Costs();
}

// Costs are subtracted apart from the other deductions and are not part of m_MSXMHJ. For a
// commission of 10000 with costs of 2000 and a rate of 25 % for m_ZYCB, m_ZYCB is 2000 and 6000
// remains taxable if nothing else is deducted.
int TKRV_FJM_TaxItemLWBC::CalcTax_HS(const QString &)
{
    const Ref<ISDXMCodeDict> items = GetSDXMCodeDict();
    m_SREHS = m_SRE;
    m_JCFY = {};
    const Money costs = Costs();
    if (Is(items->GetCode0404())) // an allowance for legal aid is exempt
        m_MSSD = m_SRE;
    const bool isCommission = Is(items->GetCode0402()) || Is(items->GetCode0403());
    // Replaces whatever was entered at each calculation, and clears it when the item is no
    // commission.
    m_ZYCB = isCommission ? CentsOf(m_SRE - costs, TaxLaw::CommissionCosts.In(SDYF())) : Money();
    m_SQKCXMHJ = m_QT + m_YXKCSF + m_ZYCB;
    m_MSXMHJ = m_MSSD + m_ZYKCJZE + m_SQKCXMHJ;
    m_KCJJCXMHJ = m_MSXMHJ - m_MSSD;
    m_YNSSDE = std::max(Money(), m_SRE - costs - m_MSXMHJ);
    TakeMonthRate();
    m_YNSE = CentsOf(m_YNSSDE, m_SL) - m_SSKCS;
    Settle(m_XDJM);
    return 0;
}

// Who is employed gets wages, and each of the two professions has a commission of its own.
void TKRV_FJM_TaxItemLWBC::VerifyEmployment(Findings &found) const
{
    // Employment is compared as it stands now, so rows of past months are not judged by it.
    const INsrItem *const person = GetNsr();
    if (!person || IsPastMonth())
        return;
    const Ref<ISDXMCodeDict> items = GetSDXMCodeDict();
    const Ref<IRZSGCYLXCodeDict> kinds = GetRZSGCYLXCodeDict();
    const bool isCommission = Is(items->GetCode0402()) || Is(items->GetCode0403());
    // The kind that does not fit the commission: a securities broker for item 0402, an insurance
    // agent otherwise. It is only used when the row is a commission.
    const QString other = Is(items->GetCode0402()) ? kinds->GetSecuritiesBrokerCode() : kinds->GetInsuranceAgentCode();
    const auto isWrong = [&](int employment) {
        const QString kind = QString::number(employment);
        return kind == kinds->GetEmployeeCode() || (isCommission && kind == other);
    };
    // He may still be paid for what he did before.
    if (!isWrong(person->RZSGLX())
        || !std::ranges::all_of(Employment(IncomeMonth::Current()).FormerKinds(*person), isWrong))
        return;
    const QString refused = isCommission
        ? items->GetNameByCode(m_SDXM)
        : items->GetNameByCode(items->GetCode0401()) + u'、' + items->GetNameByCode(items->GetCode0499());
    found.Error(true, "SDXM",
                QStringLiteral("任职受雇从业类型为【%1】不可填写%2。")
                    .arg(kinds->GetNameByCode(QString::number(person->RZSGLX())), refused));
}

void TKRV_FJM_TaxItemLWBC::DoVerify(Findings &found)
{
    const Ref<ISDXMCodeDict> items = GetSDXMCodeDict();
    const bool isLegalAid = Is(items->GetCode0404());
    VerifyCommon(found);
    found.Error(isLegalAid && !TaxLaw::LegalAid.HoldsIn(m_SDYF), "SDXM",
                QStringLiteral("当前属期不允许填写%1。").arg(items->GetNameByCode(items->GetCode0404())));
    VerifyEmployment(found);
    // Tax already paid is checked only where the configuration lets it be edited.
    if (GlobalSysConfig()->CanEditLWBCYSBSE())
        found.Error(m_YKJSE > m_YNSE - m_JMSE, "YKJSE", QStringLiteral("已缴税额不能大于应扣缴税额"));
    VerifyExempt(found);
    // The treaty's relief is tested alone and then together with m_JMSE, so that the message
    // appears at the property that goes too far.
    found.Error(m_YNSE < m_XDJM, "XDJM", QStringLiteral("协定减免不能大于应纳税额。"));
    found.Error(m_YNSE < m_JMSE + m_XDJM, "JMSE", QStringLiteral("协定减免和减免税额的合计不能大于应纳税额。"));
    found.NotNegative(m_ZYCB, "ZYCB", "展业成本");
    found.TooLarge(m_ZYCB, "ZYCB", "展业成本");
    found.NotNegative(m_YXKCSF, "YXKCSF", "允许扣除的税费");
    found.TooLarge(m_YXKCSF, "YXKCSF", "允许扣除的税费");
    found.Error(isLegalAid && m_JMSE > 0, "JMSE", QStringLiteral("法律援助补贴免税，不能填写减免税额。"));
}

// Author's pay: 30 % of it is exempt after the costs

const PropertyTable &TKRV_FJM_TaxItemGCSD::Properties() const
{
    static const auto table = PropertyTable(CommonProperties()).ReadOnly<&TKRV_FJM_TaxItemGCSD::FY>("FY");
    return table;
}

int TKRV_FJM_TaxItemGCSD::CalcTax_HS(const QString &params)
{
    m_SREHS = m_SRE;
    m_JCFY = {};
    const Money costs = Costs();
    const Money exempt = CentsOf(m_SRE - costs, TaxLaw::AuthorsPayReduction.In(SDYF()));
    // The computed exemption is the least that applies, and a higher entry is kept while it fits.
    // With income 10000, costs 2000 and 30 %, it is 2400: an entry of 3000 stays, 1000 becomes
    // 2400, and 9000, being more than 8000, falls back to 2400. New income discards the entry too.
    m_MSSD = HasNewIncome(params) || m_MSSD > m_SRE - costs ? exempt : std::max(exempt, m_MSSD);
    m_MSXMHJ = m_MSSD + m_ZYKCJZE;
    m_KCJJCXMHJ = m_MSXMHJ - m_MSSD;
    m_YNSSDE = std::max(Money(), m_SRE - costs - m_MSXMHJ);
    TakeMonthRate();
    m_YNSE = CentsOf(m_YNSSDE, m_SL) - m_SSKCS;
    Settle();
    return 0;
}

void TKRV_FJM_TaxItemGCSD::DoVerify(Findings &found)
{
    VerifyCommon(found);
    found.NotNegative(m_YKJSE, "YKJSE", "累计已纳税额");
    found.Error(m_JMSE > m_YNSE, "JMSE", QStringLiteral("减免税额不能大于应纳税额"));
    found.Error(m_YKJSE > m_YNSE - m_JMSE, "YKJSE", QStringLiteral("累计已纳税额不能大于应纳税额 - 减免税额"));
    VerifyExempt(found);
}

// Royalties

const PropertyTable &TKRV_FJM_TaxItemTXQSYFSD::Properties() const
{
    using T = TKRV_FJM_TaxItemTXQSYFSD;
    static const auto table = PropertyTable(CommonProperties()).Field<&T::m_XDSL>("XDSL").ReadOnly<&T::FY>("FY");
    return table;
}

int TKRV_FJM_TaxItemTXQSYFSD::CalcTax_HS(const QString &)
{
    m_SREHS = m_SRE;
    m_JCFY = {};
    m_MSXMHJ = m_MSSD + m_ZYKCJZE;
    m_KCJJCXMHJ = m_MSXMHJ - m_MSSD;
    m_YNSSDE = std::max(Money(), m_SRE - Costs() - m_MSXMHJ);
    TakeMonthRate();
    m_YNSE = CentsOf(m_YNSSDE, m_SL) - m_SSKCS;
    // Needs the tax of the line above and must be known before Settle, which takes it into
    // account.
    m_XDJM = TreatyRate::Relief(m_YNSSDE, m_YNSE, m_XDSL);
    Settle(m_XDJM);
    return 0;
}

void TKRV_FJM_TaxItemTXQSYFSD::DoVerify(Findings &found)
{
    VerifyCommon(found);
    VerifyExempt(found);
    found.Error(m_JMSE + m_XDJM > m_YNSE, "JMSE", QStringLiteral("协定减免和减免税额的合计不能大于应纳税额。"));
    // Whether a treaty rate is allowed depends on the item and the month together, so changing
    // either can make a stored rate invalid.
    found.Error(!TreatyRate::Allows(m_SDXM, m_SDYF, m_XDSL), "XDSL", TreatyRate::Refusal(m_XDSL));
}

// The bonus of a year. What the month's wages leave of their deduction counts here

const PropertyTable &TKRV_FJM_TaxItemQNJ::Properties() const
{
    using T = TKRV_FJM_TaxItemQNJ;
    static const auto table = PropertyTable(CommonProperties())
                                  .Field<&T::m_YXKCSF>("YXKCSF")
                                  .Field<&T::m_DYGZ>("DYGZ")
                                  .Field<&T::m_DYGZJCFY>("DYGZJCFY")
                                  .Field<&T::m_YGZXJSDYJCFYECE>("YGZXJSDYJCFYECE");
    return table;
}

// Reads the wages of the same person, company and month. Without such a row all amounts become
// zero, which also wipes what an earlier call had stored. The column numbers below follow the
// order in the SELECT.
bool TKRV_FJM_TaxItemQNJ::TakeWages()
{
    const Ref<IDBQuery> wages = Select(QStringLiteral("SELECT SRE,JCFY,SQKCXMHJ,MSSD FROM KRV_FJM_LDSDB WHERE "
                                                      "KJYWRID=? AND NSRID=? AND SDYF=? AND SDXM=? LIMIT 1"),
                                       {m_KJYWRID, NSRID(), m_SDYF, GetSDXMCodeDict()->GetCode0102()});
    const bool exist = !wages->Eof();
    const auto amount = [&](int column) { return exist ? wages->Record()->Value(column)->AsMoney() : Money(); };
    m_DYGZ = amount(0);
    m_DYGZJCFY = amount(1);
    // The part of the deductions that the wages did not use up. Wages of 4000 with 5000 in
    // m_DYGZJCFY, 300 in SQKCXMHJ and 100 exempt leave 1400; higher wages leave zero.
    m_YGZXJSDYJCFYECE = std::max(Money(), amount(2) + m_DYGZJCFY - m_DYGZ + amount(3));
    m_JCFY = m_YGZXJSDYJCFYECE;
    return exist;
}

int TKRV_FJM_TaxItemQNJ::CheckGzxjExist(QString &message)
{
    // Emptied first so that a failure with no message can be told from missing wages; DoVerify
    // relies on this.
    message.clear();
    return Run("CheckGzxjExist", [&] {
        if (TakeWages())
            return 0;
        message = QStringLiteral("检测到该人员不存在工资薪金数据，请先填写。");
        return -1;
    });
}

// The rate is that for a twelfth, but the quick deduction is subtracted once, not twelve times.
// For 60000 the lookup uses 5000; with 10 % and 210 the tax is 6000 - 210 = 5790.
int TKRV_FJM_TaxItemQNJ::CalcTax_HS(const QString &)
{
    constexpr int months = 12;
    m_SREHS = m_SRE;
    // Must precede the sums, which use the unused deduction it sets. Its result is ignored:
    // missing wages count as nothing left over, and DoVerify reports them.
    TakeWages();
    m_SQKCXMHJ = m_QT + m_YXKCSF;
    m_MSXMHJ = m_SQKCXMHJ + m_MSSD + m_ZYKCJZE + m_YGZXJSDYJCFYECE;
    m_KCJJCXMHJ = m_MSXMHJ - m_MSSD;
    m_YNSSDE = std::max(Money(), m_SREHS - m_MSXMHJ);
    Money ofMonth;
    if (!TakeRate(RateItem(), Money::FromDouble(m_YNSSDE.ToDouble() / months), ofMonth))
        return -1;
    m_YNSE = std::max(Money(), CentsOf(m_YNSSDE, m_SL) - m_SSKCS);
    m_YINGKJSE = m_YNSE - m_JMSE;
    // Only the tax due is kept from going below zero. If more was paid than is due, the result is
    // negative: 100 due and 300 paid give -200.
    m_YBTSE = std::max(Money(), m_YINGKJSE) - m_YKJSE;
    return 0;
}

QString TKRV_FJM_TaxItemQNJ::RateItem() const
{
    return GetSDXMCodeDict()->GetCode0101();
}

Money TKRV_FJM_TaxItemQNJ::IncomeForDonations() const
{
    return m_SRE - m_MSSD - m_SQKCXMHJ - m_YGZXJSDYJCFYECE;
}

void TKRV_FJM_TaxItemQNJ::DoVerify(Findings &found)
{
    QString message;
    // The common checks run only when wages exist. The call also reads the wage fields anew, so
    // they are current for the checks.
    if (CheckGzxjExist(message) == 0)
        VerifyCommon(found);
    else
        found.Error(true, "", message.isEmpty() ? GetErrorInfo()->GetMessage() : message);
    VerifyOnlyOne(found);
}

// A deferred commercial pension: a quarter is exempt

int TKRV_FJM_TaxItemSSDYXSYYLJ::CalcTax_HS(const QString &)
{
    if (!GetNsr())
        return -1;
    m_SREHS = m_SRE;
    // The computed exemption is a lower limit, and a higher entry is kept.
    m_MSSD = std::max(m_MSSD, CalcMSSD());
    m_SQKCXMHJ = m_QT;
    m_MSXMHJ = m_MSSD + m_SQKCXMHJ + m_ZYKCJZE;
    m_KCJJCXMHJ = m_MSXMHJ - m_MSSD;
    m_YNSSDE = std::max(Money(), m_SRE - m_MSXMHJ);
    // One fixed rate applies whatever the amount, so no table is consulted and the quick deduction
    // is cleared. An income of 1000 with 250 exempt is taxed on 750.
    m_SL = Rate();
    m_SSKCS = {};
    m_YNSE = CentsOf(m_YNSSDE, m_SL);
    Settle();
    return 0;
}
