/*
 * Describes the filing of cash rewards: its tables, its checks, and the way its values are shown,
 * read from cells and sent. FaultOf looks at the head first, then at each row against the head,
 * and last at the total against the income, and stops at the first fault. Coded fields hold codes;
 * Entries is the single source for turning them into names for cells and back. Dates stay as typed
 * in the fields and get their uniform form only in what is sent.
 */
#include "Reward.h"

#include "FilingColumns.h"
#include "RowChecks.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/TaxNsrManager.h"
#include "frame/sheets/CellTexts.h"
#include "income/schedules/ScheduleSheet.h"

namespace {

// Rewards count as such for three years after the income.
constexpr int MonthsToPay = 36;

const QString Other = QStringLiteral("99"); // kind of payer, which is told in words

constexpr FilingRows Rows[] = {{"", "KRV_YHBA_KJCGZHXJJLBA_MX", "现金奖励"}};
constexpr FilingTable Tables[] = {
    {"", "科技人员取得职务科技成果转化现金奖励个人所得税备案表", "KRV_YHBA_KJCGZHXJJLBA", Rows}};

QString FaultOf(const TFiling &filing)
{
    const auto &reward = dynamic_cast<const TReward &>(filing);
    FieldChecks checks(filing, Tables[0].columns);
    checks.NeedAll();
    if (reward.KJYWRLX() == Other)
        checks.Need("QT");
    checks.UntilToday("ZHSRSJ");
    if (!checks)
        return checks.message;
    const QString fault =
        FirstRowFault(*filing.List(), QStringLiteral("科技人员取得现金奖励基本情况"),
                      [&](const TFilingRow &row) { return dynamic_cast<const TRewardedPerson &>(row).Fault(reward); });
    // XJJLZE adds up rounded amounts, so the income is rounded as well before the two are
    // compared. Equal amounts pass: 1000 against 1000 is fine, 1000 against 999 is refused.
    if (fault.isEmpty() && reward.XJJLZE() > reward.ZHSRE().Rounded())
        return QStringLiteral("现金奖励总额%1元大于取得转化收入金额%2元。")
            .arg(reward.XJJLZE().ToText(), reward.ZHSRE().ToText());
    return fault;
}

// A day that was typed goes out as yyyy-MM-dd.
QJsonObject WithDate(QJsonObject sent, const QString &property)
{
    // Text that can't be read as a date is left as it is.
    if (const std::optional<QDate> date = CellTexts::Date(sent[property].toString()))
        sent[property] = PropertyText::FromDate(*date);
    return sent;
}

// Pairs of code and name for one property. An empty list means that the property has no codes, and
// SetCellText relies on this to tell coded fields from plain ones.
QList<std::pair<QString, QString>> Entries(const QByteArray &property)
{
    if (property == "ZHFS")
        return {{QStringLiteral("1"), QStringLiteral("转让")}, {QStringLiteral("2"), QStringLiteral("许可使用")}};
    if (property == "KJYWRLX")
        return {{QStringLiteral("01"), QStringLiteral("国家设立的科研机构")},
                {QStringLiteral("02"), QStringLiteral("国家设立的高校")},
                {QStringLiteral("03"), QStringLiteral("民办非营利性科研机构")},
                {QStringLiteral("04"), QStringLiteral("民办非营利性高校")},
                {QStringLiteral("99"), QStringLiteral("其他")}};
    QList<std::pair<QString, QString>> entries;
    if (property != "KJCGLX")
        return entries;
    const Ref<IDYBAJSCGCodeDict> types = GetDYBAJSCGCodeDict();
    for (const QString &code : types->GetCodeList().split(QStringLiteral("\r\n"), Qt::SkipEmptyParts)) {
        if (code != u'0') // none
            entries.emplace_back(code, types->GetNameByCode(code));
    }
    return entries;
}

} // namespace

// There is one table and its name is empty, so newFiling has no use for its argument; newRow
// passes its own on to the row.
const FilingKind Rewards = {
    .code = "KJCGZHXJJLBA",
    .tables = Tables,
    .newFiling = [](const QString &) -> Ref<TFiling> { return MakeRef<TReward>(); },
    .newRow = [](const QString &rows) -> Ref<TFilingRow> { return MakeRef<TRewardedPerson>(rows); },
    .caption =
        [](const TFiling &filing) {
            return QStringLiteral("现金奖励备案【%1】").arg(dynamic_cast<const TReward &>(filing).KJCGMC());
        },
    .fault = FaultOf,
};

QStringList RewardCodes::Names(const char *property)
{
    QStringList names;
    for (const auto &[code, name] : Entries(property))
        names << name;
    return names;
}

// Empty for an unknown code as well as for a property without codes; CellText then falls back to
// the stored text.
QString RewardCodes::NameOf(const char *property, const QString &code)
{
    for (const auto &[found, name] : Entries(property)) {
        if (found == code)
            return name;
    }
    return {};
}

QString RewardCodes::CodeOf(const char *property, const QString &name)
{
    for (const auto &[code, found] : Entries(property)) {
        if (found == name)
            return code;
    }
    return {};
}

const PropertyTable &TReward::Fields() const
{
// Spells the member and its property name from one word, so that they can't differ: FIELD(QT)
// becomes .Field<&TReward::m_QT>("QT").
#define FIELD(Name) .Field<&TReward::m_##Name>(#Name)
    // clang-format off
    static const auto table = PropertyTable(BaseProperties())
        FIELD(KJYWRLX) FIELD(QT) FIELD(KJCGMC) FIELD(KJCGLX) FIELD(FZBM) FIELD(KJCGZSBH) FIELD(ZHFS) FIELD(JSHTDJJG)
        FIELD(JSHTBH) FIELD(JSHTXMMC) FIELD(ZHSRE) FIELD(ZHSRSJ) FIELD(GSJGWJH) FIELD(GSJGWJMC);
    // clang-format on
#undef FIELD
    return table;
}

QJsonObject TReward::Sent() const
{
    return WithDate(TFiling::Sent(), QStringLiteral("ZHSRSJ"));
}

void TReward::Tidy()
{
    // QT belongs to kind 99 alone, the only one for which FaultOf demands it; a text left from an
    // earlier choice is dropped.
    if (m_KJYWRLX != Other)
        m_QT.clear();
}

QString TReward::CellText(const PropertyInfo &field) const
{
    const QString name = RewardCodes::NameOf(field.name.toLatin1(), Text(field));
    return name.isEmpty() ? Text(field) : name;
}

void TReward::SetCellText(const PropertyInfo &field, const QString &caption, const QString &text)
{
    if (RewardCodes::Names(field.name.toLatin1()).isEmpty())
        return TFiling::SetCellText(field, caption, text);
    // A coded field accepts names only. For ZHFS the text 转让 is stored as 1, while a cell that
    // holds 1 itself is refused.
    const QString code = RewardCodes::CodeOf(field.name.toLatin1(), text);
    code.isEmpty() ? RefuseText(caption, text) : field.parse(*this, code);
}

Money TReward::XJJLZE() const
{
    Money sum;
    // Each amount is rounded before it is added, so the total agrees with the rounded amounts of
    // the rows.
    for (const TFilingRow *row : Rows())
        sum += dynamic_cast<const TRewardedPerson &>(*row).XJJLJE().Rounded();
    return sum;
}

const PropertyTable &TRewardedPerson::Fields() const
{
    static const auto table = PropertyTable(BaseProperties())
                                  .Field<&TRewardedPerson::m_XJJLJE>("XJJLJE")
                                  .Field<&TRewardedPerson::m_XJJLQDSJ>("XJJLQDSJ");
    return table;
}

const PropertyTable &TRewardedPerson::Properties() const
{
    static const PropertyTable table = WithPerson(Fields());
    return table;
}

QJsonObject TRewardedPerson::Sent() const
{
    return WithDate(TFilingRow::Sent(), QStringLiteral("XJJLQDSJ"));
}

INsrItem *TRewardedPerson::Person() const
{
    if (INsrItem *const person = TFilingRow::Person())
        return person;
    if (!m_nobody) {
        m_nobody = GetTaxNsrManager()->NewNsrItem();
        m_nobody->SetZZLX(GetZZLXCodeDict()->GetCode201());
    }
    return m_nobody.Get();
}

QString TRewardedPerson::Fault(const TReward &filing) const
{
    // Asks for the ID because Person() returns an object even when nobody is chosen.
    if (PersonID().isEmpty())
        return QStringLiteral("请选择人员。");
    FieldChecks checks(*this, Rows[0].columns);
    checks.NeedAll();
    checks.UntilToday("XJJLQDSJ");
    // The day of the income belongs to the head, so it is read with the head's columns and checks
    // of its own. If it isn't valid, both comparisons below are skipped and the row isn't blamed
    // for it.
    const QDate paid = checks.Date("XJJLQDSJ"), earned = FieldChecks(filing, Tables[0].columns).Date("ZHSRSJ");
    if (checks && earned.isValid() && paid < earned)
        checks.Refuse("XJJLQDSJ", QStringLiteral("【%1】不能早于【取得转化收入时间】。"));
    // The last day still counts: income of 15 March may be paid out up to 15 March three years
    // later, and the 16th is too late. From 29 February, addMonths arrives at 28 February.
    if (checks && earned.isValid() && paid > earned.addMonths(MonthsToPay))
        return QStringLiteral("现金奖励应在取得转化收入之日起36个月内发放。");
    return checks.message;
}
