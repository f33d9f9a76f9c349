/*
 * Describes the filing for the conversion of scientific achievements: its tables, two lists of
 * rows, caption and checks, gathered in one FilingKind record. The Fields methods tie column names
 * to members on top of what the base class lists. Checking goes from the filing's own fields to
 * the awarded persons and then to the achievements, and the first fault found is the one reported.
 */
#include "Achievement.h"

#include "FilingColumns.h"
#include "RowChecks.h"
#include "frame/Error.h"
#include "income/schedules/ScheduleSheet.h"

namespace {

// These must equal the first entries of the rows below, since newRow and List choose by them.
const QString Persons = QStringLiteral("HJRY"), Items = QStringLiteral("JBQK");

// The order counts: the checks take index 0 for the persons and index 1 for the achievements.
constexpr FilingRows Rows[] = {{"HJRY", "KRV_YHBA_KJCGBA_HJRY", "奖励人员基本情况"},
                               {"JBQK", "KRV_YHBA_KJCGBA_JBQK", "科技成果基本情况"}};
constexpr FilingTable Tables[] = {{"", "科技成果转化暂不征收个人所得税备案表", "KRV_YHBA_KJCGBA", Rows}};

QString FaultOf(const TFiling &filing)
{
    FieldChecks checks(filing, Tables[0].columns);
    checks.NeedAll();
    // The lists are looked at only once the filing's own fields pass.
    if (!checks)
        return checks.message;
    const QString fault = FirstRowFault(
        *filing.List(Persons), QString::fromUtf8(Rows[0].sheet),
        [](const TFilingRow &row) { return dynamic_cast<const TAwardedPerson &>(row).Fault(); },
        QStringLiteral("奖励人员"));
    return !fault.isEmpty()
        ? fault
        : FirstRowFault(
            *filing.List(Items), QString::fromUtf8(Rows[1].sheet),
            [](const TFilingRow &row) { return dynamic_cast<const TAchievementItem &>(row).Fault(); },
            QStringLiteral("科技成果"));
}

QString CaptionOf(const TFiling &filing)
{
    const auto *const first = filing.List(Items)->At<TAchievementItem>(0);
    // Without a first row the brackets in the caption stay empty.
    return QStringLiteral("科技成果转化备案【%1】").arg(first ? first->KJCGMC() : QString());
}

// A fraction with six decimals is a percentage with four.
Percentage PercentOf(FilingDecimal fraction)
{
    // The count passes unchanged, so nothing is rounded: 0.125 is the count 125000, which reads as
    // 12.5000 with four decimals.
    return {Money::FromCount(fraction.value.count)};
}

} // namespace

const FilingKind Achievements = {
    .code = "KJCGBA",
    .tables = Tables,
    .newFiling = [](const QString &) -> Ref<TFiling> { return MakeRef<TAchievement>(); },
    .newRow = [](const QString &rows) -> Ref<TFilingRow> {
        // Any name other than that of the achievements gives an awarded person.
        return rows == Items ? Ref<TFilingRow>(MakeRef<TAchievementItem>(rows)) : MakeRef<TAwardedPerson>(rows);
    },
    .caption = CaptionOf,
    .fault = FaultOf,
};

const PropertyTable &TAchievement::Fields() const
{
    // Built at the first call and then shared by all objects of the class.
    static const auto table = PropertyTable(BaseProperties())
                                  .Field<&TAchievement::m_DZ>("DZ")
                                  .Field<&TAchievement::m_LXR>("LXR")
                                  .Field<&TAchievement::m_LXDH>("LXDH");
    return table;
}

IItems *TAchievement::List(const QString &rows) const
{
    // Only the achievements are kept in this class; the persons' list comes from the base.
    return rows == Items ? m_achievements.Get() : TFiling::List(rows);
}

const PropertyTable &TAwardedPerson::Fields() const
{
    static const auto table = PropertyTable(BaseProperties())
                                  .Field<&TAwardedPerson::m_ZW>("ZW")
                                  .Field<&TAwardedPerson::m_HJSJ>("HJSJ")
                                  .Property<&TAwardedPerson::GFSL, &TAwardedPerson::SetGFSL>("GFSL")
                                  .Field<&TAwardedPerson::m_CZBL>("CZBL")
                                  .Field<&TAwardedPerson::m_SJDWMC>("SJDWMC")
                                  .Field<&TAwardedPerson::m_HJJE>("HJJE");
    return table;
}

const PropertyTable &TAwardedPerson::Properties() const
{
    static const PropertyTable table = WithPerson(Fields());
    return table;
}

QString TAwardedPerson::CellText(const PropertyInfo &field) const
{
    // CZBL is stored as a fraction but shown as a percentage; SetCellText does the reverse.
    return field.name == u"CZBL" ? PropertyKind<Percentage>::Text(PercentOf(m_CZBL)) : TFilingRow::CellText(field);
}

void TAwardedPerson::SetCellText(const PropertyInfo &field, const QString &caption, const QString &text)
{
    if (field.name != u"CZBL")
        return TFilingRow::SetCellText(field, caption, text);
    try {
        // One percent sign at the end is optional: 12.5% and 12.5 both give the count 125000,
        // which is the fraction 0.125.
        const QString percent = text.endsWith(u'%') ? text.chopped(1) : text;
        // Parse throws before the assignment, so a refused text leaves the old value in place.
        m_CZBL.value.count = PropertyKind<Percentage>::Parse(percent).value.Count();
    } catch (const Error &) {
        RefuseText(caption, text);
    }
}

QString TAwardedPerson::Fault() const
{
    // Without a person the other columns are not checked at all.
    if (PersonID().isEmpty())
        return QStringLiteral("请选择人员。");
    FieldChecks checks(*this, Rows[0].columns);
    checks.NeedAll();
    checks.UntilToday("HJSJ");
    // One of the two is enough; the row is refused only when both are zero.
    if (m_GFSL.IsZero() && m_CZBL == FilingDecimal())
        checks.Refuse("GFSL", QStringLiteral("【股份数量】和【出资比例】至少填写一项。"));
    // Scale is the count of the fraction 1, so exactly 100% passes and 1.000001 is refused.
    if (m_CZBL.value.count > SixDecimals::Scale)
        checks.Refuse("CZBL", QStringLiteral("【出资比例】不能大于100%。"));
    return checks.message;
}

const PropertyTable &TAchievementItem::Fields() const
{
    static const auto table = PropertyTable(BaseProperties())
                                  .Field<&TAchievementItem::m_KJCGMC>("KJCGMC")
                                  .Field<&TAchievementItem::m_JBQKSM>("JBQKSM");
    return table;
}

QString TAchievementItem::Fault() const
{
    // The columns must come from the entry for achievements, index 1.
    FieldChecks checks(*this, Rows[1].columns);
    checks.NeedAll();
    return checks.message;
}
