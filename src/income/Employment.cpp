#include "Employment.h"

#include "Statements.h"
#include "frame/Dates.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/taxpayer/INsrItem.h"

namespace {

constexpr int January = 1, December = 12;

// Months are numbers here, 202401: each person of a large company is asked about. 0 without a day.
int MonthOf(const QDate &day)
{
    return HasDate(day) ? day.year() * 100 + day.month() : 0;
}

// The months of a year up to the last one that come after the first, which is included.
Employment::Months Between(int first, int last, int year)
{
    Employment::Months months;
    for (int month = January; month <= December; ++month) {
        const int number = year * 100 + month;
        months[static_cast<size_t>(month - 1)] = first <= number && number <= last;
    }
    return months;
}

// The employment that an income taxed over the year is paid for; 0 for other incomes.
int KindOfItem(const QString &sdxm)
{
    return sdxm == u"0402" ? 21 : sdxm == u"0403" ? 22 : sdxm == u"0489" ? 23 : sdxm.startsWith(u"01") ? 10 : 0;
}

// Whether a month that somebody was paid for, as NSRID, SDXM, RZSGRQ and RZSGLX tell, was before his present
// employment, if only its first days: then he was paid for other work.
bool IsBefore(IDBRecord &paid, const QString &month)
{
    const int hired = MonthOf(paid.Value(2)->AsDate()), number = month.toInt();
    return number < hired
        || (number == hired && paid.Value(2)->AsDate().day() > 1
            && KindOfItem(paid.Value(1)->AsText()) != paid.Value(3)->AsInteger());
}

} // namespace

QString Employment::End::Describe() const
{
    if (!HasLeft())
        return QStringLiteral("自%1起为【%2】")
            .arg(first.toString(Qt::ISODate), GetRZSGCYLXCodeDict()->GetNameByCode(QString::number(kind)));
    return MonthOf(last) != 0 ? QStringLiteral("已于%1离职").arg(last.toString(Qt::ISODate))
                              : QStringLiteral("的状态为【非正常】");
}

QString Employment::End::Question() const
{
    return QStringLiteral("该人员%1，是否继续保存？").arg(Describe());
}

Employment::Months Employment::Of(const INsrItem &person, const QString &sdxm) const
{
    const Months earlier = Earlier(person, sdxm);
    const std::optional<Post> former = Former(person, sdxm);
    const int kind = KindOfItem(sdxm);
    const bool isOver = former ? m_isWholeYear && !former->last.isValid() : kind != 0 && kind != person.RZSGLX();
    if (isOver)
        return earlier;
    const int last = !former ? LastMonthOf(person) : former->last.isValid() ? MonthOf(former->last) : m_last;
    return earlier | Between(MonthOf(former ? former->first : person.RZSGRQ()), std::min(last, m_last), m_last / 100);
}

Employment::Months Employment::Earlier(const INsrItem &person, const QString &sdxm) const
{
    const Paid *const paid = Find(person);
    if (!paid)
        return {};
    if (!m_isFormerRead)
        ReadFormer();
    const int year = m_last / 100, december = year * 100 + December;
    const QList<Post> posts = m_former.value(person.NSRID());
    Months months;
    for (auto ofItem = paid->cbegin(); ofItem != paid->cend(); ++ofItem) {
        if (!sdxm.isEmpty() && sdxm != ofItem.key())
            continue;
        Months worked = ofItem->Months();
        for (const Post &post : posts) { // the first wage may have come a month later, as well as the last
            if (post.kind != KindOfItem(ofItem.key()) || !post.last.isValid())
                continue;
            const int first = MonthOf(post.first), last = std::min(MonthOf(post.last), m_last);
            worked = (worked & ~Between(first, december, year)) | Between(first, last, year);
        }
        months |= worked;
    }
    const std::optional<Post> former = Former(person, sdxm);
    return months & ~Between(MonthOf(former ? former->first : person.RZSGRQ()), december, year);
}

std::optional<Employment::Post> Employment::Former(const INsrItem &person, const QString &sdxm) const
{
    const int kind = KindOfItem(sdxm);
    if (kind == 0 || kind == person.RZSGLX())
        return std::nullopt;
    if (const Post *const post = LastPost(person, kind))
        return *post;
    // Only another computer has kept it. Then the last month that he was paid for it tells, and he went on until he did
    // other work, unless a whole month lies between.
    const Paid *const paid = Find(person);
    const Months months = paid ? paid->value(kind == 10 ? QStringLiteral("0101") : sdxm).Months() : Months();
    int month = December;
    while (month > 0 && !months[static_cast<size_t>(month - 1)])
        --month;
    if (month == 0)
        return std::nullopt;
    const QDate first(m_last / 100, month, 1), last = person.RZSGRQ().addDays(-1);
    const bool wentOn = MonthOf(first.addMonths(1)) >= std::min(MonthOf(last), m_last);
    return Post{kind, first, wentOn ? last : first.addMonths(1).addDays(-1)};
}

bool Employment::HasEarlier(const INsrItem &person) const
{
    return Find(person) != nullptr || LastPost(person) != nullptr;
}

bool Employment::IsPresent(const INsrItem &person) const
{
    return MonthOf(person.RZSGRQ()) <= m_last;
}

int Employment::LastMonthOf(const INsrItem &person)
{
    constexpr int goesOn = 999912;
    if (MonthOf(person.LZRQ()) != 0)
        return person.LZRQ() < person.RZSGRQ() ? goesOn : MonthOf(person.LZRQ()); // he came back since
    // Who is abnormal without a day of leaving has left before any month that is still open.
    const int open = GlobalSystemBusinessInfo()->KJYF().toInt(), afterDecember = 89;
    return person.NSRZT() == 0 ? goesOn : open - (open % 100 == January ? afterDecember : 1);
}

QList<int> Employment::KindsOf(const INsrItem &person) const
{
    if (!m_isFormerRead)
        ReadFormer();
    QList<int> kinds;
    for (const Post &post : m_former.value(person.NSRID())) {
        if (MonthOf(post.first) <= m_last && MonthOf(post.last) >= m_last)
            kinds += post.kind;
    }
    const Paid *const paid = Find(person);
    for (const QString &item : paid ? paid->keys() : QStringList()) {
        if (Of(person, item)[static_cast<size_t>(m_last % 100 - 1)])
            kinds += KindOfItem(item);
    }
    if (IsPresent(person) && LastMonthOf(person) >= m_last)
        kinds += person.RZSGLX();
    return kinds;
}

QList<int> Employment::FormerKinds(const INsrItem &person) const
{
    if (!m_isFormerRead)
        ReadFormer();
    QList<int> kinds = m_paidAs.value(person.NSRID());
    for (const Post &post : m_former.value(person.NSRID())) {
        if (MonthOf(post.first) <= m_last)
            kinds += post.kind;
    }
    const Paid *const paid = Find(person);
    for (const QString &item : paid ? paid->keys() : QStringList())
        kinds += KindOfItem(item);
    return kinds;
}

std::optional<Employment::End> Employment::EndOf(const INsrItem &person, const QString &sdxm) const
{
    const bool isHere = IsPresent(person) && LastMonthOf(person) >= m_last;
    if (const std::optional<Post> former = Former(person, sdxm)) {
        if (MonthOf(former->last) >= m_last)
            return std::nullopt;
        return isHere ? End{former->last, person.RZSGLX(), person.RZSGRQ()}
                      : End{former->last.isValid() ? former->last : person.LZRQ()};
    }
    if (IsPresent(person))
        return isHere ? std::nullopt : std::optional(End{person.LZRQ()});
    const Post *const post = LastPost(person);
    return post && MonthOf(post->last) < m_last ? std::optional(End{post->last}) : std::nullopt;
}

const Employment::Post *Employment::LastPost(const INsrItem &person, int kind) const
{
    if (!m_isFormerRead)
        ReadFormer();
    const auto posts = m_former.constFind(person.NSRID());
    if (posts == m_former.constEnd())
        return nullptr;
    const auto last = std::find_if(posts->crbegin(), posts->crend(), [&](const Post &post) {
        return MonthOf(post.first) <= m_last && (kind == 0 || post.kind == kind);
    });
    return last == posts->crend() ? nullptr : &*last;
}

const Employment::Paid *Employment::Find(const INsrItem &person) const
{
    if (MonthOf(person.RZSGRQ()) <= m_last / 100 * 100 + January)
        return nullptr; // the register knows the whole year
    if (!m_isPaidRead)
        ReadPaid();
    const auto paid = m_paid.constFind(person.NSRID());
    return paid == m_paid.constEnd() ? nullptr : &*paid;
}

// What the register has kept. Where it doesn't know since when somebody does other work, what he got last month tells
// what he did until then.
void Employment::ReadFormer() const
{
    const Ref<IDBQuery> posts = Select(
        QStringLiteral("SELECT f.NSRID,f.RZSGLX,f.RZSGRQ,IFNULL(NULLIF(f.LZRQ,''),DATE(IFNULL((SELECT MIN(n.RZSGRQ) "
                       "FROM KRV_NSRRZLSB n WHERE n.KJYWRID=f.KJYWRID AND n.NSRID=f.NSRID AND n.RZSGRQ>f.RZSGRQ),"
                       "p.RZSGRQ),'-1 day')) FROM KRV_NSRRZLSB f JOIN KRV_NSRJCXXZB p ON p.KJYWRID=f.KJYWRID AND "
                       "p.NSRID=f.NSRID WHERE f.KJYWRID=? ORDER BY f.RZSGRQ"),
        {m_month.company});
    for (IDBRecord *const post = posts->Record(); !posts->Eof(); posts->Next()) {
        const QDate first = post->Value(2)->AsDate(), last = post->Value(3)->AsDate();
        m_former[post->Value(0)->AsText()].append(
            {static_cast<int>(post->Value(1)->AsInteger()), first, last < first ? QDate() : last});
    }
    QStringList rows;
    for (const char *table : {"KRV_YKYJ_GZXJB", "KRV_YKYJ_FGZXJB", "KRV_FJM_LDSDB"}) {
        rows += QStringLiteral("SELECT NSRID,CASE SDXM WHEN '0101' THEN 10 WHEN '0102' THEN 10 WHEN '0402' THEN 21 "
                               "WHEN '0403' THEN 22 WHEN '0489' THEN 23 ELSE 29 END FROM %1 WHERE KJYWRID=?1 AND "
                               "SDYF=?2 AND (SDXM IN ('0101','0102') OR SUBSTR(SDXM,1,2)='04')")
                    .arg(QLatin1StringView(table));
    }
    const Ref<IDBQuery> paid =
        Select(rows.join(QStringLiteral(" UNION ")), {m_month.company, GetBaseFuncs()->PrevPeriod(m_month.month)});
    for (IDBRecord *const row = paid->Record(); !paid->Eof(); paid->Next())
        m_paidAs[row->Value(0)->AsText()].append(static_cast<int>(row->Value(1)->AsInteger()));
    m_isFormerRead = true;
}

// The persons come first: few of them were paid before the register's first day.
void Employment::ReadPaid() const
{
    const QString &last = m_month.month;
    const QString january = last.left(4) + QStringLiteral("01");
    const QString yearBefore = QString::number(last.toInt() - 100);
    const QString hired = QStringLiteral("SUBSTR(p.RZSGRQ,1,4)||SUBSTR(p.RZSGRQ,6,2)");
    const QString persons =
        QStringLiteral("SELECT r.NSRID,r.SDXM,p.RZSGRQ,p.RZSGLX,r.%1 FROM KRV_NSRJCXXZB p CROSS JOIN %2 r ON "
                       "r.KJYWRID=p.KJYWRID AND r.NSRID=p.NSRID WHERE p.KJYWRID=?1 AND %3>?2 AND "
                       "r.SDXM IN ('0101','0402','0403','0489') AND ");
    // The newest sums, which know of every declaration before them.
    const Ref<IDBQuery> sums =
        Select(persons.arg(QStringLiteral("FFYF"), QStringLiteral("KRV_YKYJ_WQLJB"), hired)
                   + QStringLiteral("r.SDYF=(SELECT MAX(SDYF) FROM KRV_YKYJ_JSB WHERE KJYWRID=?1 AND SDYF>=?2 AND "
                                    "SDYF<?3 AND XZSJ<>'')"),
               {m_month.company, january, last});
    IDBRecord *const sum = sums->Record();
    for (; !sums->Eof(); sums->Next()) {
        Months months;
        for (const QString &month : sum->Value(4)->AsText().split(u',', Qt::SkipEmptyParts)) {
            const int number = QStringView(month).mid(4).toInt();
            if (IsBefore(*sum, month) && number >= 1 && number <= 12)
                months.set(static_cast<size_t>(number - 1));
        }
        if (months.any())
            m_paid[sum->Value(0)->AsText()].insert(sum->Value(1)->AsText(), WorkedMonths(months));
    }
    // Rows tell more of their months; those of another computer may be missing.
    QHash<QString, int> lastRows; // by person and item
    for (const char *table : {"KRV_YKYJ_GZXJB", "KRV_YKYJ_FGZXJB"}) {
        const Ref<IDBQuery> rows =
            Select(persons.arg(QStringLiteral("SDYF,r.LJJCFY"), QLatin1StringView(table), hired)
                       + QStringLiteral("r.SDYF BETWEEN ?3 AND ?4 AND r.SDYF<=%1 ORDER BY r.SDYF").arg(hired),
                   {m_month.company, january, yearBefore, last});
        IDBRecord *const row = rows->Record();
        for (; !rows->Eof(); rows->Next()) {
            const QString month = row->Value(4)->AsText();
            if (!IsBefore(*row, month))
                continue;
            const QString nsrid = row->Value(0)->AsText(), item = row->Value(1)->AsText();
            Paid &paid = m_paid[nsrid];
            if (month < january) // he was here, which is all that matters
                continue;
            WorkedMonths &worked = paid[item];
            const Money deducted = row->Value(5)->AsMoney();
            // Behind a month that only the sums know, the whole deduction tells whether he was paid late.
            const int first = january.toInt(), number = month.toInt(), year = first / 100;
            const Months before = worked.Months() & Between(first, number - 1, year);
            int &lastRow = lastRows[nsrid + item];
            if ((before & ~Between(first, lastRow, year)).none()
                || deducted != TaxLaw::BasicDeduction.In(month) * static_cast<int>(before.count())) {
                worked.Add(month, deducted);
                lastRow = number;
            }
        }
    }
    m_isPaidRead = true;
}
