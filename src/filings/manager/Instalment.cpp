/*
 * Checks, completes and describes the filings for paying income tax on shares in instalments, in
 * three kinds: options, awards and capital made from profits and reserves. One class serves as
 * head and another as row for all of them, and Kind(), read from a code, picks the rules. Complete
 * works out amounts that are still zero, the two Verify methods judge head and row by themselves,
 * and FaultOf runs both before it compares the rows with the head. A row's plan is judged with the
 * month taken over in SetFiling.
 */
#include "Instalment.h"

#include "FilingColumns.h"
#include "RowChecks.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

namespace {

// What a high-tech company has to be to count as small or medium-sized.
constexpr Money HighestSales = 200000000, HighestAssets = 200000000;
constexpr int MostStaff = 500;

// In the order of the codes 1 to 4, so CellText takes one off to find the place.
constexpr const char *PriceMethods[] = {"上市公司股票", "净资产法", "类比法", "其他合理方法"};
constexpr int OtherMethod = 4;

// The codes "1" to "3" are what Kind() reads as a number, in the head and in the rows.
constexpr FilingRows OptionRows[] = {{"1", "KRV_YHBA_FQBA1_MX", "分期缴税信息"}};
constexpr FilingRows AwardRows[] = {{"2", "KRV_YHBA_FQBA2_MX", "分期缴税信息"}};
constexpr FilingRows CapitalRows[] = {{"3", "KRV_YHBA_FQBA3_MX", "分期缴税信息"}};
constexpr FilingTable Tables[] = {
    {"1", "股票期权或认购股票个人所得税分期缴纳备案表", "KRV_YHBA_FQBA1", OptionRows},
    {"2", "股权奖励个人所得税分期缴纳备案表", "KRV_YHBA_FQBA2", AwardRows},
    {"3", "转增股本个人所得税分期缴纳备案表", "KRV_YHBA_FQBA3", CapitalRows},
};

// To the cent, halves up. What nobody can mean gives nothing.
Money PartOf(Money amount, Money percent)
{
    if (percent < Money() || percent > 100)
        return {};
    constexpr qint64 whole = qint64(100) * Money::Scale * 100; // ten-thousandths of a percent in a cent
    const qint64 count = amount.Count(), rate = percent.Count();
    // Split so that the products stay within 64 bits: the remainder is below 100000000 and the
    // rate at most 1000000. For 33.3333% of 1000.00 the count is 10000000 and the rate 333333,
    // which gives 33333 cents, or 333.33.
    const qint64 cents = count / whole * rate + (count % whole * rate + whole / 2) / whole;
    return Money::FromCount(cents * 100);
}

// Keeps the four decimals of the price; a product that overflows gives zero instead of a wrapped
// number.
Money Times(Money price, qint64 shares)
{
    qint64 count = 0;
    return __builtin_mul_overflow(price.Count(), shares, &count) ? Money() : Money::FromCount(count);
}

QString KindNameOf(const TFiling &filing)
{
    return GetFQBALXCodeDict()->GetNameByCode(filing.record.table);
}

// Goes from the head to each row and then to the rows together. The first fault is returned, so
// the later steps can count on rows that are in order by themselves.
QString FaultOf(const TFiling &filing)
{
    const auto &instalment = dynamic_cast<const TInstalment &>(filing);
    QString message, property;
    if (!instalment.Verify(message, property))
        return message;
    const std::vector<TFilingRow *> rows = filing.Rows();
    if (rows.empty())
        return QStringLiteral("没有明细数据");
    Money taxed;
    for (const TFilingRow *item : rows) {
        const auto &row = dynamic_cast<const TInstalmentRow &>(*item);
        if (!row.Verify(message, property))
            return row.Person() ? row.XM() + QStringLiteral("：") + message : message;
        taxed += row.JSJG();
    }
    // Each row is rounded for itself.
    const Money most = instalment.Transferred() + Money::FromCount(100 * static_cast<qint64>(rows.size()));
    // Two rows with 50% of 100.01 come to 50.01 each and 100.02 together; a cent allowed for each
    // row lifts the limit to 100.03.
    if (instalment.Kind() == ikCapital && taxed > most)
        return QStringLiteral("计税金额合计【%1】大于转增股本金额【%2】。")
            .arg(taxed.ToText(), instalment.Transferred().ToText());
    std::vector<const TFilingRow *> former;
    std::ranges::copy_if(rows, std::back_inserter(former), [&](const TFilingRow *row) {
        return !dynamic_cast<const TInstalmentRow &>(*row).FitsFiling(instalment);
    });
    // Options can't be among these, since FitsFiling is true for them, so two texts are enough.
    if (!former.empty())
        return (instalment.Kind() == ikAwards
                    ? QStringLiteral("以下人员的计税金额不是每股价格与股份数之积，请修改：%1")
                    : QStringLiteral("以下人员的计税金额不是转增股本金额与持股比例之积，请修改：%1"))
            .arg(NamesIn(former));
    return {};
}

} // namespace

const FilingKind Instalments = {
    .code = "FQBA",
    .tables = Tables,
    .newFiling = [](const QString &table) -> Ref<TFiling> { return MakeRef<TInstalment>(table); },
    .newRow = [](const QString &rows) -> Ref<TFilingRow> { return MakeRef<TInstalmentRow>(rows); },
    .caption = KindNameOf,
    .fault = FaultOf,
};

// It starts with what the controls show when nobody has touched them.
TInstalment::TInstalment(const QString &table) : TFiling(Instalments, table)
{
    if (Kind() == ikOptions)
        m_FQJSLB = QStringLiteral("1");
    if (Kind() == ikAwards)
        m_GQJGQDFF.value = 1;
}

const PropertyTable &TInstalment::Fields() const
{
#define FIELD(Name) .Field<&TInstalment::m_##Name>(#Name)
    // clang-format off
    static const auto table = PropertyTable(BaseProperties())
        FIELD(GXJSQYZSBH) FIELD(DZ) FIELD(LXR) FIELD(DH) FIELD(GBZE) FIELD(FQJSLB) FIELD(MGJG) FIELD(GQJGQDFF)
        FIELD(GQJGQDFFXX) FIELD(NXSE) FIELD(ZCZE) FIELD(YGRS) FIELD(WFPLRZZJE) FIELD(YYGJZZJE) FIELD(ZBGJZZJE);
    // clang-format on
#undef FIELD
    return table;
}

QString TInstalment::CellText(const PropertyInfo &field) const
{
    // A number outside 1 to 4, such as the 0 of a method not chosen, falls through to the plain
    // text.
    if (field.name == u"GQJGQDFF" && GQJGQDFF() >= 1 && GQJGQDFF() <= OtherMethod)
        return QString::fromUtf8(PriceMethods[GQJGQDFF() - 1]);
    if (field.name == u"FQJSLB")
        return m_FQJSLB == u"1"
            ? QStringLiteral("上市公司高管人员取得股票行权时纳税确有困难分期缴税")
            : QStringLiteral("个人认购股票等有价证券而从雇主取得折扣或补贴收入纳税确有困难分期纳税");
    return Text(field);
}

QString TInstalment::KindName() const
{
    return KindNameOf(*this);
}

bool TInstalment::Verify(QString &message, QString &property) const
{
    FieldChecks checks(*this, Table().columns);
    checks.NeedAll();
    if (Kind() == ikAwards && GQJGQDFF() == OtherMethod)
        checks.Need("GQJGQDFFXX");
    // Exactly 200000000 or 500 still passes.
    if (Kind() == ikCapital) {
        const QString fault = QStringLiteral("【%1】超过中小高新技术企业的标准。");
        if (m_NXSE > HighestSales)
            checks.Refuse("NXSE", fault);
        if (m_ZCZE > HighestAssets)
            checks.Refuse("ZCZE", fault);
        if (m_YGRS.value > MostStaff)
            checks.Refuse("YGRS", fault);
    }
    message = checks.message;
    property = checks.property;
    return message.isEmpty();
}

TInstalmentRow::TInstalmentRow(const QString &kind) : TFilingRow(kind), m_month(GlobalSystemBusinessInfo()->SDYF()) { }

const PropertyTable &TInstalmentRow::Fields() const
{
#define FIELD(Name) .Field<&TInstalmentRow::m_##Name>(#Name)
    // clang-format off
    static const auto table = PropertyTable(BaseProperties())
        FIELD(YJZQZL) FIELD(YJZQMC) FIELD(YJZQDM) FIELD(XQRGSJ) FIELD(XQRGJG) FIELD(XQRGSL) FIELD(SCJG) FIELD(GQJLSJ)
        FIELD(CGFS) FIELD(CGBL) FIELD(JSJG) FIELD(YNSSDE) FIELD(FQYS)
        FIELD(JXJNSJ_1) FIELD(JXJNSE_1) FIELD(JXJNSJ_2) FIELD(JXJNSE_2) FIELD(JXJNSJ_3) FIELD(JXJNSE_3)
        FIELD(JXJNSJ_4) FIELD(JXJNSE_4) FIELD(JXJNSJ_5) FIELD(JXJNSE_5);
    // clang-format on
#undef FIELD
    return table;
}

const PropertyTable &TInstalmentRow::Properties() const
{
    static const PropertyTable table = WithPerson(Fields());
    return table;
}

void TInstalmentRow::SetFiling(const IFiling *filing)
{
    TFilingRow::SetFiling(filing);
    // PlanFault may count from this month, so it has to follow the filing, which must not be null
    // here.
    m_month = filing->SDYF();
}

// Fills in only what is zero, so figures entered already stay.
void TInstalmentRow::Complete(const TFiling &filing)
{
    const auto &head = dynamic_cast<const TInstalment &>(filing);
    // Prices of 12.50 and 10.00 with a number of 1000 give 2500; without a gain nothing is filled
    // in.
    if (Kind() == ikOptions && m_YNSSDE.IsZero() && m_SCJG > m_XQRGJG)
        m_YNSSDE = Times(m_SCJG - m_XQRGJG, m_XQRGSL.value);
    if (Kind() == ikAwards && m_JSJG.IsZero())
        m_JSJG = Times(head.MGJG(), m_CGFS.value);
    // Has to come before the tax, which is taken from this amount: 10% of 500000 gives 50000, and
    // 20% of that 10000.
    if (Kind() == ikCapital && m_JSJG.IsZero())
        m_JSJG = PartOf(head.Transferred(), m_CGBL.value);
    if (Kind() == ikCapital && m_YNSSDE.IsZero())
        m_YNSSDE = PartOf(m_JSJG, 20);
}

bool TInstalmentRow::FitsFiling(const TInstalment &filing) const
{
    constexpr Money cent = Money::FromCount(100), halfCent = Money::FromCount(50), lastDigit = Money::FromCount(1);
    Money amount, slack; // what the user has worked out himself, he did with an exact price or rate
    if (Kind() == ikAwards && m_CGFS.value > 0) {
        amount = Times(filing.MGJG(), m_CGFS.value);
        // Half a cent a share, for a price that was rounded: 300 shares at 10.33 give 3099.00 with
        // a slack of 1.51, so 3099.99, worked out from 10.3333, still fits.
        slack = Times(halfCent, m_CGFS.value) + cent;
    } else if (Kind() == ikCapital) {
        amount = PartOf(filing.Transferred(), m_CGBL.value);
        // The rate may be off by its last digit, 0.0001%. Of 1000000 that is 1.00, and 1.01 with
        // the cent for rounding.
        slack = PartOf(filing.Transferred(), lastDigit) + cent;
    } else {
        // Options, and awards without a number of shares, have nothing here to be compared with.
        return true;
    }
    return m_JSJG >= amount - slack && m_JSJG <= amount + slack;
}

QString TInstalmentRow::Key() const
{
    if (!Person() || Kind() == ikOptions)
        return {};
    // With the day in the key, one person can have awards of different days; in a capital filing a
    // second row is a duplicate.
    return Kind() == ikAwards ? PersonID() + u'/' + PropertyText::FromDate(m_GQJLSJ.value) : PersonID();
}

bool TInstalmentRow::Verify(QString &message, QString &property) const
{
    property.clear();
    message = Person() ? QString() : QStringLiteral("请选择人员。");
    if (!message.isEmpty())
        return false;
    FieldChecks checks(*this, Instalments.Table(code).rows.front().columns);
    checks.NeedAll();
    checks.NotAfter("XQRGSJ", FilingDay());
    checks.NotAfter("GQJLSJ", FilingDay());
    if (Kind() == ikAwards)
        checks.NeedOneOf("CGFS", "CGBL");
    checks.AtMostAll("CGBL");
    if (Kind() == ikOptions && m_FQYS.value > 6)
        checks.Refuse("FQYS", QStringLiteral("【%1】不能大于6。"));
    // The tax may be a cent off the computed one: for 50000, anything from 9999.99 to 10000.01
    // passes.
    const Money difference = m_YNSSDE.Rounded() - PartOf(m_JSJG, 20);
    constexpr Money cent = Money::FromCount(100);
    if (Kind() == ikCapital && (difference > cent || difference < -cent))
        checks.Refuse("YNSSDE", QStringLiteral("应缴个人所得税应为计税金额的20%。"));
    if (Kind() == ikAwards && m_YNSSDE.Rounded() > PartOf(m_JSJG, 45))
        checks.Refuse("YNSSDE", QStringLiteral("应缴个人所得税不能大于计税金额的45%。"));
    message = checks.message;
    property = checks.property;
    // Comes last, since the plan is added up against the tax checked above; options are not asked
    // for one.
    if (message.isEmpty() && Kind() != ikOptions)
        message = PlanFault(property);
    return message.isEmpty();
}

// The plan is the taxpayer's: a line a year, within five calendar years, for the whole tax.
QString TInstalmentRow::PlanFault(QString &property) const
{
    const QString days[] = {m_JXJNSJ_1, m_JXJNSJ_2, m_JXJNSJ_3, m_JXJNSJ_4, m_JXJNSJ_5};
    const Money amounts[] = {m_JXJNSE_1, m_JXJNSE_2, m_JXJNSE_3, m_JXJNSE_4, m_JXJNSE_5};
    // Other than for awards, the count starts on the first of the month: 202403 becomes 20240301.
    const QDate start =
        Kind() == ikAwards ? m_GQJLSJ.value : QDate::fromString(m_month + QStringLiteral("01"), u"yyyyMMdd");
    QDate last;
    Money total;
    for (int line = 0; line < Years; ++line) {
        const QDate day = QDate::fromString(days[line], Qt::ISODate);
        // Only a wholly blank line is skipped, wherever it stands; text that is no date goes on to
        // the refusal below.
        if (!day.isValid() && amounts[line].IsZero() && days[line].isEmpty())
            continue;
        // Set ahead of the checks, so that each return in the loop leaves the line at fault in it.
        property = QStringLiteral("JXJNSJ_%1").arg(line + 1);
        if (!day.isValid() || amounts[line] <= Money())
            return QStringLiteral("第%1年的计划缴税时间和金额应同时填写。").arg(line + 1);
        if (last.isValid() && day.year() <= last.year())
            return QStringLiteral("第%1年的计划缴税时间应在上一次的下一年度或以后。").arg(line + 1);
        if (day < start)
            return QStringLiteral("【第%1年计划缴税时间】不能早于%2。").arg(line + 1).arg(start.toString(Qt::ISODate));
        // The year of the start is the first of the five: from March 2024 the last day is 31
        // December 2028.
        if (day.year() >= start.year() + Years)
            return QStringLiteral("分期缴税不能超过5个公历年度，最晚为%1年12月31日。").arg(start.year() + Years - 1);
        last = day;
        total += amounts[line].Rounded();
    }
    property = QStringLiteral("JXJNSJ_1");
    if (!last.isValid())
        return QStringLiteral("请填写分期缴税计划。");
    if (total != m_YNSSDE.Rounded())
        return QStringLiteral("计划缴税金额合计【%1】与应缴个人所得税【%2】不一致。")
            .arg(total.ToText(), m_YNSSDE.ToText());
    // Otherwise a plan in order would still point to its first line.
    property.clear();
    return {};
}
