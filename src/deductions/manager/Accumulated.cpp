#include "Accumulated.h"

#include "Law.h"
#include "Store.h"
#include "frame/Dates.h"
#include "frame/Painting.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/TaxNsrManager.h"

namespace {

constexpr int Portion = 2000; // rows of one query: small ones stay in the processor's memory
enum Slot { OfLoan, OfRent, OfElders, OfDegree, OfQualification, OfChild };

// "yyyy-MM-dd" to its month, without a detour over a date: there may be 200,000
// rows.
int MonthIn(const QByteArray &text)
{
    const auto digit = [&](int place) { return text[place] - '0'; };
    if (text.size() < 7)
        return 0;
    const int year = digit(0) * 1000 + digit(1) * 100 + digit(2) * 10 + digit(3);
    return year < 1900 ? 0 : MonthNumber(year, digit(5) * 10 + digit(6));
}

Money Part(Money amount, Money percent)
{
    return Money::FromCount(amount.Count() * percent.Count() / (100 * Money::Scale)).Rounded();
}

} // namespace

// The columns that matter, in the order of the statement.
class RowValues {
public:
    explicit RowValues(IDBRecord &record, int count)
    {
        for (int column = 0; column < count; ++column)
            m_values.push_back(record.Value(column));
    }
    QDate Date(int column) const { return m_values[static_cast<size_t>(column)]->AsDate(); }
    QString Text(int column) const { return m_values[static_cast<size_t>(column)]->AsText(); }
    Money Amount(int column) const { return m_values[static_cast<size_t>(column)]->AsMoney(); }
    int Month(int column) const { return MonthIn(m_values[static_cast<size_t>(column)]->AsBytes()); }
    Months Window(int column) const { return {Month(column), Month(column + 1)}; }
    qint64 Number(int column) const { return m_values[static_cast<size_t>(column)]->AsInteger(); }

private:
    std::vector<IDBValue *> m_values;
};

// Reads a table in portions, in the order of the persons.
template <class Take>
static void ReadTable(const char *table, const QString &columns, const QString &condition, int kjywrid, int year,
                      Take &&take)
{
    const QString sql = QStringLiteral("SELECT NSRID,ROWID,%1 FROM %2 WHERE KJYWRID=? AND BSND=? "
                                       "AND (NSRID,ROWID)>(?,?)%3 ORDER BY NSRID,ROWID LIMIT %4")
                            .arg(columns, QString::fromLatin1(table), condition)
                            .arg(Portion);
    QString nsrid;
    qint64 row = -1;
    for (int count = Portion; count == Portion;) {
        const Ref<IDBQuery> query = Select(sql, {kjywrid, QString::number(year), nsrid, row});
        count = query->RecordCount();
        if (count == 0)
            return;
        for (const RowValues values(*query->Record(), query->FieldCount()); !query->Eof(); query->Next()) {
            nsrid = values.Text(0);
            row = values.Number(1);
            take(nsrid, values);
        }
        PaintNowAndThen();
    }
}

void DeductionYear::Follow(int kjywrid, int year)
{
    const quint64 changes = DeductionStore::Changes();
    if (m_isRead && kjywrid == m_kjywrid && year == m_year && changes == m_changes)
        return;
    DeductionYear read; // what is painted meanwhile may ask for it as well
    read.m_kjywrid = kjywrid;
    read.m_year = year;
    read.m_changes = changes;
    read.Read();
    read.m_isRead = !GlobalDKDJMechanism()->InTransaction(); // what is open may still be undone
    *this = std::move(read);
}

void DeductionYear::Read()
{
    for (int group = 0; group < DeductionGroups; ++group)
        ReadHeaders(DeductionGroup(group));
    for (const QString &nsrid : DeductionStore::WhoHadSome(m_kjywrid, QString::number(m_year))) {
        if (!m_persons.contains(nsrid)) {
            m_persons.insert(nsrid, static_cast<int>(m_all.size()));
            m_all.emplace_back().nsrid = nsrid;
        }
    }
    for (const auto &[nsrid, spouse] : m_couples) { // it is enough that one of them has named the other
        const auto one = m_persons.constFind(nsrid), other = m_persons.constFind(spouse);
        if (other == m_persons.constEnd())
            continue;
        m_all[static_cast<size_t>(*one)].spouse = *other;
        m_all[static_cast<size_t>(*other)].spouse = *one;
    }
    for (int group = 0; group < DeductionGroups; ++group) {
        const DeductionGroupInfo &info = InfoOf(DeductionGroup(group));
        if (info.kind == TDeductionKind::DBYL) // only in the annual settlement
            continue;
        ReadRows(info.kind, DeductionGroup(group));
        if (info.otherKind == TDeductionKind::FXLJY)
            ReadRows(info.otherKind, DeductionGroup(group));
    }
    std::stable_sort(m_entries.begin(), m_entries.end(),
                     [](const Entry &a, const Entry &b) { return a.person < b.person; });
    for (size_t entry = 0; entry < m_entries.size(); ++entry) {
        Person &person = m_all[static_cast<size_t>(m_entries[entry].person)];
        if (person.end == 0)
            person.first = entry;
        person.end = entry + 1;
    }
    for (Entry &school : m_entries) {
        if (school.kind == TDeductionKind::ZNJY)
            AddSummer(school);
    }
}

// The holidays between two schools count as well when the next one begins by September.
void DeductionYear::AddSummer(Entry &school)
{
    const int june = MonthNumber(m_year, 6), september = MonthNumber(m_year, 9);
    if (school.months.last < june - 1 || school.months.last >= september - 1)
        return;
    const Person &person = m_all[static_cast<size_t>(school.person)];
    const auto isNext = [&](const Entry &other) {
        return other.kind == school.kind && AreForTheSame(school, other) && other.months.first > school.months.last
            && other.months.first <= september;
    };
    const auto begin = m_entries.begin();
    if (std::any_of(begin + static_cast<std::ptrdiff_t>(person.first), begin + static_cast<std::ptrdiff_t>(person.end),
                    isNext))
        school.months.last = september - 1;
}

void DeductionYear::ReadHeaders(DeductionGroup group)
{
    const bool isOfElders = group == DeductionGroup::SYLR;
    const Money onlyChild = DeductionLaw::Of(m_year).SYLR;
    ReadTable(InfoOf(group).table,
              QStringLiteral("CJLY,DJYF,HASPO,POZZLX,POZZHM")
                  + (isOfElders ? QStringLiteral(",NSRSF,FTFS,YKCJE") : QString()),
              {}, m_kjywrid, m_year, [&](const QString &nsrid, const RowValues &header) {
                  auto place = m_persons.find(nsrid);
                  if (place == m_persons.end()) {
                      place = m_persons.insert(nsrid, static_cast<int>(m_all.size()));
                      m_all.emplace_back().nsrid = nsrid;
                  }
                  if (header.Number(4) != 0)
                      FindSpouse(nsrid, header);
                  Person &person = m_all[static_cast<size_t>(*place)];
                  person.collected |= (header.Text(2) == QLatin1String("0")) << static_cast<int>(group);
                  if (const QString frozen = header.Text(3); frozen.size() == 6)
                      person.frozenFrom = MonthNumber(frozen.left(4).toInt(), frozen.mid(4).toInt());
                  if (isOfElders && header.Text(7) == QLatin1String("10"))
                      person.elders = onlyChild;
                  else if (isOfElders && !header.Text(8).isEmpty()) // without a way of sharing nothing is settled
                      person.elders = header.Amount(9).Rounded();
              });
}

void DeductionYear::FindSpouse(const QString &nsrid, const RowValues &header)
{
    const INsrItem *const spouse = GetTaxNsrManager()->FindNsrByCertificate(header.Text(5), header.Text(6));
    if (spouse && spouse->NSRID() != nsrid)
        m_couples.emplace_back(nsrid, spouse->NSRID());
}

// A masked number is that of many, and says something only together with the name.
void DeductionYear::TakeChild(const RowValues &row, Entry &entry)
{
    const auto numbered = [&](const QString &key) {
        int &number = m_children[key];
        return number > 0 ? number : number = static_cast<int>(m_children.size());
    };
    const QString document = row.Text(7) + u'\n' + row.Text(8), name = row.Text(9) + u'\n' + row.Text(10);
    const bool isCertain = !row.Text(8).isEmpty() && !document.contains(u'*');
    entry.document = numbered(isCertain ? document : document + u'\n' + name);
    entry.name = isCertain && !HasDate(row.Date(10)) ? 0 : numbered(name);
}

// Employer and parents may each know a child by another document. One of them alone has two children under one name.
bool DeductionYear::AreForTheSame(const Entry &entry, const Entry &other)
{
    if (entry.slot != other.slot || entry.slot != OfChild || entry.document == other.document)
        return entry.slot == other.slot;
    const bool haveOneCollector = entry.person == other.person && entry.isOfTaxpayer == other.isOfTaxpayer;
    return entry.name > 0 && entry.name == other.name && !haveOneCollector;
}

void DeductionYear::ReadRows(TDeductionKind kind, DeductionGroup group)
{
    using enum TDeductionKind;
    QString columns = QStringLiteral("JLID,CJLY,KCYXQQ,KCYXQZ");
    if (kind == ZNJY || kind == YYZH)
        columns += QStringLiteral(",FPBL,ZNZZLX,ZNZZHM,ZNXM,ZNCSNY");
    else if (kind == ZFDK)
        columns += QStringLiteral(",KCBL,GJJ_KCYXQQ,GJJ_KCYXQZ,SYD_KCYXQQ,SYD_KCYXQZ");
    else if (kind == ZFZJ)
        columns += QStringLiteral(",GZCS");
    else if (kind == FXLJY)
        columns += QStringLiteral(",ZSQDSJ");
    const DeductionLaw &law = DeductionLaw::Of(m_year);
    const Ref<IZFZJDKJECodeDict> cities = GetZFZJDKJECodeDict();
    ReadTable(InfoOf(kind).table, columns, QStringLiteral(" AND CZBZ<>2 AND ifnull(FKXX,'')=''"), m_kjywrid, m_year,
              [&](const QString &nsrid, const RowValues &row) {
                  const auto place = m_persons.constFind(nsrid);
                  if (place == m_persons.constEnd())
                      return;
                  const Person &person = m_all[static_cast<size_t>(*place)];
                  Entry entry{*place, kind, row.Text(3) == QLatin1String("0"), OfElders, row.Window(4), {}};
                  const bool isTakenOver = person.collected >> static_cast<int>(group) & 1;
                  if (isTakenOver && !entry.isOfTaxpayer && row.Text(2).isEmpty())
                      return;
                  const auto add = [&](const Months &months, int slot, Money amount) {
                      entry.months = months;
                      entry.slot = slot;
                      entry.amount = amount;
                      if (months.first > 0 && !months.IsEmpty())
                          m_entries.push_back(entry);
                  };
                  switch (kind) {
                  case ZNJY:
                  case YYZH:
                      TakeChild(row, entry);
                      add(entry.months, OfChild, Part(kind == ZNJY ? law.ZNJY : law.YYZH, row.Amount(6)));
                      break;
                  case XLJY:
                      add(entry.months, OfDegree, law.XLJY);
                      break;
                  case FXLJY: // from the month of issue on
                      add({row.Month(6), entry.months.last}, OfQualification, law.FXLJY);
                      break;
                  case ZFDK: {
                      const Money amount = Part(law.ZFDK, row.Amount(6));
                      const Months fund = row.Window(7), commercial = row.Window(9);
                      if (fund.first == 0 && commercial.first == 0) // told without its loans
                          add(entry.months, OfLoan, amount);
                      add(fund, OfLoan, amount);
                      add(commercial, OfLoan, amount);
                      break;
                  }
                  case ZFZJ:
                      entry.city = row.Text(6).toInt();
                      add(entry.months, OfRent, cities->GetAmountByCode(row.Text(6)));
                      break;
                  case SYLR:
                      add(entry.months, OfElders, person.elders);
                      break;
                  case GTSYR:
                  case DBYL:
                  case Count: // aren't read
                      break;
                  }
              });
}

// What a couple can't deduct both: a home, or more than the whole of a child.
bool DeductionYear::AreOnlyForOne(const Entry &entry, const Entry &spouses) const
{
    if (entry.slot != spouses.slot)
        return std::min(entry.slot, spouses.slot) == OfLoan && std::max(entry.slot, spouses.slot) == OfRent;
    if (entry.slot == OfRent)
        return entry.city == spouses.city;
    const DeductionLaw &law = DeductionLaw::Of(m_year);
    if (entry.slot == OfLoan)
        return entry.amount + spouses.amount > law.ZFDK;
    return AreForTheSame(entry, spouses) && entry.slot == OfChild
        && entry.amount + spouses.amount > (entry.kind == TDeductionKind::ZNJY ? law.ZNJY : law.YYZH);
}

// One of several entries for the same thing: the taxpayer knows best, then the
// later one. What his spouse has entered herself holds as well.
bool DeductionYear::CountsIn(const Entry &entry, const Person &person, int month) const
{
    if (!entry.months.Has(month))
        return false;
    for (const Entry &other : EntriesOf(person)) {
        if (&other == &entry || !AreForTheSame(entry, other) || !other.months.Has(month))
            continue;
        const auto rank = [](const Entry &e) { return std::tuple(e.isOfTaxpayer, e.months.first, &e); };
        if (rank(other) > rank(entry))
            return false;
    }
    return entry.isOfTaxpayer || person.spouse < 0
        || std::ranges::none_of(EntriesOf(m_all[static_cast<size_t>(person.spouse)]), [&](const Entry &other) {
               return other.isOfTaxpayer && other.months.Has(month) && AreOnlyForOne(entry, other);
           });
}

ZXFJKCAmounts DeductionYear::Sum(const QString &nsrid, const Employment &employment) const
{
    ZXFJKCAmounts sums;
    const auto place = m_persons.constFind(nsrid);
    const INsrItem *const nsr = GetTaxNsrManager()->FindNsrByID(nsrid);
    if (place == m_persons.constEnd() || !nsr)
        return sums;
    const Person &person = m_all[static_cast<size_t>(*place)];
    const Employment::Months employed = employment.AsEmployee(*nsr);
    const int january = MonthNumber(m_year, 1);
    const auto works = [&](int when) {
        return employed[static_cast<size_t>(when - january)] && (person.frozenFrom == 0 || when < person.frozenFrom);
    };
    int last = january + 11;
    while (last >= january && !works(last))
        --last;
    if (last < january)
        return sums;

    const auto covers = [&](int slot, int when) {
        return std::any_of(m_entries.begin() + static_cast<std::ptrdiff_t>(person.first),
                           m_entries.begin() + static_cast<std::ptrdiff_t>(person.end),
                           [&](const Entry &entry) { return entry.slot == slot && entry.months.Has(when); });
    };
    bool isQualified = false;
    for (size_t at = person.first; at < person.end; ++at) {
        const Entry &entry = m_entries[at];
        if (entry.slot == OfQualification) { // once in a year, however many and
                                             // whenever he joined
            if (!isQualified && entry.months.first <= last)
                sums.JXJY += entry.amount;
            isQualified = isQualified || entry.months.first <= last;
            continue;
        }
        const Months months = entry.months.Cut({january, last});
        int count = 0;
        for (int when = months.first; when <= months.last; ++when) {
            if (!works(when) || !CountsIn(entry, person, when))
                continue;
            // A home is either bought or rented; with both nobody can say which.
            const bool isDoubtful =
                (entry.slot == OfLoan && covers(OfRent, when)) || (entry.slot == OfRent && covers(OfLoan, when));
            count += !isDoubtful;
        }
        const Money amount = entry.amount * count;
        switch (entry.kind) {
        case TDeductionKind::ZNJY:
            sums.ZNJY += amount;
            break;
        case TDeductionKind::YYZH:
            sums.YYZH += amount;
            break;
        case TDeductionKind::XLJY:
            sums.JXJY += amount;
            break;
        case TDeductionKind::ZFDK:
            sums.ZFDK += amount;
            break;
        case TDeductionKind::ZFZJ:
            sums.ZFZJ += amount;
            break;
        case TDeductionKind::SYLR:
            sums.SYLR += amount;
            break;
        case TDeductionKind::FXLJY:
        case TDeductionKind::GTSYR:
        case TDeductionKind::DBYL:
        case TDeductionKind::Count: // add nothing by the month
            break;
        }
    }
    return sums;
}

QStringList DeductionYear::Conflicts(const QString &nsrid) const
{
    QStringList conflicts;
    const Person person = m_all.empty() || !Knows(nsrid) ? Person() : m_all[static_cast<size_t>(m_persons[nsrid])];
    for (size_t first = person.first; first < person.end; ++first) {
        for (size_t second = first + 1; second < person.end; ++second) {
            const Entry &a = m_entries[first], &b = m_entries[second];
            if (a.months.Cut(b.months).Cut(YearOf(m_year)).IsEmpty())
                continue;
            if (a.kind == b.kind && a.isOfTaxpayer != b.isOfTaxpayer && AreForTheSame(a, b))
                conflicts.append(QStringLiteral("%1同时存在纳税人和扣缴义务人采集的信息")
                                     .arg(QString::fromUtf8(InfoOf(a.kind).caption)));
            else if (std::min(a.slot, b.slot) == OfLoan && std::max(a.slot, b.slot) == OfRent)
                conflicts.append(QStringLiteral("同一月份同时存在住房贷款和住房租金"));
        }
    }
    if (person.spouse >= 0) {
        const Person &spouse = m_all[static_cast<size_t>(person.spouse)];
        const INsrItem *const known = GetTaxNsrManager()->FindNsrByID(spouse.nsrid);
        for (const Entry &own : EntriesOf(person)) {
            for (const Entry &other : EntriesOf(spouse)) {
                if (!own.months.Cut(other.months).Cut(YearOf(m_year)).IsEmpty() && AreOnlyForOne(own, other))
                    conflicts.append(
                        QStringLiteral("%1与配偶【%2】的扣除信息冲突，请检查")
                            .arg(QString::fromUtf8(InfoOf(own.kind).caption), known ? known->XM() : spouse.nsrid));
            }
        }
    }
    conflicts.removeDuplicates();
    return conflicts;
}
