#include "Employment.h"

#include "Statements.h"
#include "interfaces/taxpayer/INsrItem.h"

namespace {

// yyyyMM; empty without a day.
QString MonthOf(const QDate &day)
{
    return day.isValid() && day.year() > 1900 ? day.toString(QStringLiteral("yyyyMM")) : QString();
}

// The months of a year up to the last one that come after the first, which is included.
Employment::Months Between(const QString &first, const QString &last, const QString &year)
{
    Employment::Months months;
    for (int month = 1; month <= 12; ++month) {
        const QString name = year + QStringLiteral("%1").arg(month, 2, 10, QLatin1Char('0'));
        months[static_cast<size_t>(month - 1)] = first <= name && name <= last;
    }
    return months;
}

} // namespace

Employment::Months Employment::Of(const INsrItem &person, const QString &sdxm) const
{
    const QString hired = MonthOf(person.RZSGRQ());
    const QString left = MonthOf(person.LZRQ());
    const bool isOver = !left.isEmpty() && left >= hired; // else he came back since
    return Earlier(person, sdxm)
        | Between(hired, isOver ? std::min(left, m_month.month) : m_month.month, m_month.month.left(4));
}

Employment::Months Employment::Earlier(const INsrItem &person, const QString &sdxm) const
{
    const Paid *const paid = Find(person);
    if (!paid)
        return {};
    Months months = paid->value(sdxm).Months();
    if (sdxm.isEmpty()) {
        for (const DeductedMonths &ofItem : *paid)
            months |= ofItem.Months();
    }
    return months & ~Between(MonthOf(person.RZSGRQ()), QStringLiteral("999999"), m_month.month.left(4));
}

bool Employment::HasEarlier(const INsrItem &person) const
{
    return Find(person) != nullptr;
}

const Employment::Paid *Employment::Find(const INsrItem &person) const
{
    if (MonthOf(person.RZSGRQ()) <= m_month.month.left(4) + QStringLiteral("01"))
        return nullptr; // the register knows the whole year
    if (!m_isRead)
        Read();
    const auto paid = m_paid.constFind(person.NSRID());
    return paid == m_paid.constEnd() ? nullptr : &*paid;
}

// The persons come first: few of them were paid before the register's first day.
void Employment::Read() const
{
    const QString &last = m_month.month;
    const QString january = last.left(4) + QStringLiteral("01");
    const QString yearBefore = QString::number(last.toInt() - 100);
    const QString hired = QStringLiteral("SUBSTR(p.RZSGRQ,1,4)||SUBSTR(p.RZSGRQ,6,2)");
    const QString persons = QStringLiteral("SELECT r.NSRID,r.SDXM,r.%1 FROM KRV_NSRJCXXZB p CROSS JOIN %2 r ON "
                                           "r.KJYWRID=p.KJYWRID AND r.NSRID=p.NSRID WHERE p.KJYWRID=?1 AND %3>?2 AND "
                                           "r.SDXM IN ('0101','0402','0403','0489') AND ");
    // The newest sums, which know of every declaration before them.
    const Ref<IDBQuery> sums =
        Select(persons.arg(QStringLiteral("FFYF,%1,p.RZNDJYQK").arg(hired), QStringLiteral("KRV_YKYJ_WQLJB"), hired)
                   + QStringLiteral("r.SDYF=(SELECT MAX(SDYF) FROM KRV_YKYJ_JSB WHERE KJYWRID=?1 AND SDYF>=?2 AND "
                                    "SDYF<?3 AND XZSJ<>'')"),
               {m_month.company, january, last});
    IDBRecord *const sum = sums->Record();
    for (; !sums->Eof(); sums->Next()) {
        const QString firstMonth = sum->Value(3)->AsText();
        Months months;
        for (const QString &month : sum->Value(2)->AsText().split(u',', Qt::SkipEmptyParts)) {
            const int number = QStringView(month).mid(4).toInt();
            if (month < firstMonth && number >= 1 && number <= 12)
                months.set(static_cast<size_t>(number - 1));
        }
        // What is deducted for a first job counts from January, but nobody worked here then.
        const auto before = static_cast<size_t>(firstMonth.mid(4).toInt() - 1);
        const bool isFirstJob = !sum->Value(4)->AsText().isEmpty() && months.count() == before;
        if (months.any() && !isFirstJob)
            m_paid[sum->Value(0)->AsText()].insert(sum->Value(1)->AsText(), DeductedMonths(months));
    }
    // Rows go on from there; those of another computer may be missing.
    for (const char *table : {"KRV_YKYJ_GZXJB", "KRV_YKYJ_FGZXJB"}) {
        const Ref<IDBQuery> rows =
            Select(persons.arg(QStringLiteral("SDYF,r.LJJCFY"), QLatin1StringView(table), hired)
                       + QStringLiteral("r.SDYF BETWEEN ?3 AND ?4 AND r.SDYF<%1 ORDER BY r.SDYF").arg(hired),
                   {m_month.company, january, yearBefore, last});
        IDBRecord *const row = rows->Record();
        for (; !rows->Eof(); rows->Next()) {
            Paid &paid = m_paid[row->Value(0)->AsText()];
            const QString month = row->Value(2)->AsText();
            if (month >= january) // before that he was here, which is all that matters
                paid[row->Value(1)->AsText()].Add(month, row->Value(3)->AsMoney());
        }
    }
    m_isRead = true;
}
