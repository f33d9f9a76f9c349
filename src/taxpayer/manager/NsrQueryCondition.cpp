/*
 * Decides whether a person passes a query. The constructor parses dates and states once, and the
 * call operator then tests person by person, going into MatchesAdvanced only when the advanced
 * query is on. Throughout, an unset criterion lets everybody pass: a negative number, an empty
 * text or an empty date.
 */
#include "NsrQueryCondition.h"

#include "NsrRules.h"
#include "frame/Dates.h"
#include "frame/TextOrder.h"
#include "interfaces/taxpayer/INsrItem.h"

namespace {

bool Accepts(int wanted, int value)
{
    // Flags are compared as 0 and 1, so a wanted 0 means no and -1 means either.
    return wanted < 0 || wanted == value;
}

int State(const QString &text)
{
    // Text that isn't a number becomes 0, which is a state to look for and not a wildcard.
    return text.isEmpty() ? -1 : text.toInt();
}

int AgeOn(const QDate &day, const QDate &born)
{
    // Born 2000-06-15, one is 23 on 2024-06-14 and 24 the day after. Someone born on 29 February
    // grows older on 1 March in common years.
    const bool hadBirthday = std::pair(day.month(), day.day()) >= std::pair(born.month(), born.day());
    return day.year() - born.year() - (hadBirthday ? 0 : 1);
}

} // namespace

void TNsrQueryCondition::Reset()
{
    TQueryCondition::Reset();
    m_RZYF.clear();
    m_LZYF.clear();
    m_AdvancedQuery = true;
}

NsrFilter::NsrFilter(const IQueryCondition &condition)
    : m_condition(condition), m_precise(condition.PreciseQuery()), m_verifyState(State(condition.RZZT())),
      m_submitState(State(condition.SBZT())), m_changedFrom(QDate::fromString(condition.GXSJ_Q(), Qt::ISODate)),
      m_changedTo(QDate::fromString(condition.GXSJ_Z(), Qt::ISODate))
{
    // A condition without this interface keeps the defaults: advanced criteria are applied, the
    // months stay open.
    if (const auto *persons = dynamic_cast<const INsrQueryCondition *>(&condition)) {
        m_advanced = persons->AdvancedQuery();
        m_hiredIn = persons->RZYF();
        m_leftIn = persons->LZYF();
    }
}

bool NsrFilter::Matches(const QString &value, const QString &wanted) const
{
    if (wanted.isEmpty())
        return true;
    // Case is ignored either way; a precise query needs the whole text, otherwise a part is
    // enough.
    return m_precise ? value.compare(wanted, Qt::CaseInsensitive) == 0 : value.contains(wanted, Qt::CaseInsensitive);
}

bool NsrFilter::operator()(const INsrItem &person) const
{
    return Accepts(m_condition.NSRZT(), person.NSRZT()) && Accepts(m_condition.SFWJR(), person.SFWJR())
        && Accepts(m_verifyState, person.RZZT()) && Accepts(m_submitState, person.SBZT())
        && (m_condition.ZZLX().isEmpty() || m_condition.ZZLX() == person.ZZLX())
        && Matches(person.GH(), m_condition.GH()) && Matches(person.XM(), m_condition.XM())
        && Matches(person.ZZHM(), m_condition.ZZHM()) && Matches(person.NSRSBH(), m_condition.NSRSBH())
        && (!m_advanced || MatchesAdvanced(person));
}

bool NsrFilter::MatchesAdvanced(const INsrItem &person) const
{
    const bool isProtected = person.SFCJ() || person.SFGL() || person.SFLS();
    if (!Accepts(m_condition.SFCJLSGL(), isProtected) || !Accepts(m_condition.SFGDTZZ(), person.GRTZE() > Money())
        || !Accepts(m_condition.SFGY(), person.RZSGLX()) || !Accepts(m_condition.XB(), person.XB())
        || !Accepts(m_condition.SBFS(), person.SBFS()))
        return false;
    if (!m_condition.GJ().isEmpty() && m_condition.GJ() != person.GJ())
        return false;

    // The range 0 to 300 means no limit, and persons without a birth date pass. With a limit such
    // as 0 to 60 they are refused, because their age is unknown.
    if (m_condition.AGE_Q() > 0 || m_condition.AGE_Z() < 300) {
        const int age = AgeOn(QDate::currentDate(), person.CSNY());
        if (!HasDate(person.CSNY()) || age < m_condition.AGE_Q() || age > m_condition.AGE_Z())
            return false;
    }
    // Both sides are wrapped, so the ends of the range follow the order of TextThenNumber and not
    // that of plain text.
    const auto number = [](const QString &text) { return TextThenNumber(text); };
    if ((!m_condition.GH_Q().isEmpty() && number(person.GH()) < number(m_condition.GH_Q()))
        || (!m_condition.GH_Z().isEmpty() && number(person.GH()) > number(m_condition.GH_Z())))
        return false;

    // An open end comes as the empty date.
    if ((HasDate(m_changedFrom) && person.GXSJ() < m_changedFrom)
        || (HasDate(m_changedTo) && person.GXSJ() > m_changedTo))
        return false;
    // 2024-03-09 becomes 202403, the form the wanted month must have. An invalid date becomes an
    // empty text and so matches no wanted month.
    const auto month = [](const QDate &date) { return date.toString(QStringLiteral("yyyyMM")); };
    return (m_hiredIn.isEmpty() || month(person.RZSGRQ()) == m_hiredIn)
        && (m_leftIn.isEmpty() || month(person.LZRQ()) == m_leftIn);
}
