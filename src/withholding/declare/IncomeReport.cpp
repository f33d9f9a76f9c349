/*
 * Writes the month's declaration of comprehensive income as XML and returns the file with its
 * totals. ReportedValue turns each element into SQL over a row "r" and the row before it, "b";
 * WriteTable selects these values page by page, from the item tables first and the summary table
 * last. WritePage writes the rows and adds their amounts to m_totals, so the closing totals can
 * only be written after all tables. Rows of persons with faults are left out and their reasons
 * collected, and one Refusal at the end names them all.
 */
#include "IncomeReport.h"

#include "frame/services/GlobalVars.h"
#include "income/Dictionaries.h"
#include "income/IncomeMonth.h"
#include "income/declare/ReportParts.h"
#include "interfaces/query/ReportMembers.h"
#include "interfaces/taxpayer/INsrItem.h"
#include "withholding/items/TaxItemColumns.h"
#include "withholding/items/TaxItemGroup.h"

namespace {

// Whether a row of the report has the element.
constexpr bool IsReported(std::string_view element, TaxLaw::Since = 0)
{
    return std::ranges::any_of(ReportMembers(ReportMember::Comprehensive),
                               [&](const ReportMember &member) { return member.element == element; });
}
// Each line of the .def becomes a check at compile time: a column that names an element unknown to
// ReportMembers stops the build. Columns without an element expand to nothing. IsReported takes
// the optional month as well, just so that both arguments can be passed on.
#define AMOUNT(Name, Group, Use, Caption, Items, ...)                                                                  \
    __VA_OPT__(static_assert(IsReported(__VA_ARGS__), #Name " needs a line in ReportMembers.def");)
#define COUNT AMOUNT
#define TEXT AMOUNT
#define SHARED AMOUNT
#include "interfaces/withholding/TaxItemColumns.def"

// Elements that no column has as they are, from the row "r" and the person's row before it in the year, "b". Items that
// aren't taxed on the income since January have the month's own amount there.
constexpr struct {
    const char *element;
    // Used for items taxed on the income since January, and for all items when otherwise is null.
    const char *value;
    // For the remaining items. ljsre adds the month here: LJSRE 20000 and SRE 5000 are reported as
    // 25000.
    const char *otherwise = nullptr;
} Computed[] = {
    {"ljsre", "r.LJSRE", "r.LJSRE+r.SRE"},
    {"ljfy", "r.LJFY", "r.FY"},
    {"ljmssr", "r.LJMSSR", "r.MSSD"},
    {"ljjbjcfy", "r.LJJCFY", "r.JCFY"},
    {"ljzxkcHj", "r.LJZXKC", "r.BQZXKCHJ"},
    {"qtje", "r.QT+r.ZYCB"},
    {"ljqtkcHj", "r.LJQTKC", "r.BQQTKCHJ"},
    {"bqzxfjkcHj", "r.LJZXFJKCHJ-IFNULL(b.LJZXFJKCHJ,0)"},
    {"ljzxfjkcHj", "r.LJZXFJKCHJ"},
    {"ljzykcdjze", "r.LJZYKCDJZE", "r.ZYKCDJZE"},
    {"sl1", "r.SL/100.0"},
    {"ljjmse", "r.LJJMSE", "r.JMSE"},
    {"ljyingkjse", "r.YINGKJSE"},
    {"bqyiyujse", "0"},
    {"bz", "r.BZ"},
    {"bqsbsjbz", "1"},
};

// Each name has to be an amount in Elements, where TotalOf looks up its place.
constexpr const char *Totals[] = {"bqsre", "ljsre", "ljynssde", "ljynse", "ljjmse", "ljyingkjse", "ljyiyujse", "ybtse"};

// What a row has behind its person and income item.
constexpr std::span<const ReportMember> Elements = [] {
    const std::span<const ReportMember> members = ReportMembers(ReportMember::Comprehensive);
    size_t first = 0;
    // The elements before bqsre are written one by one in WritePage, the rest by a loop over this
    // span. This runs at compile time, so a table without bqsre would fail to build.
    while (std::string_view(members[first].element) != "bqsre")
        ++first;
    return members.subspan(first);
}();

const QString SummaryTable = QStringLiteral("KRV_YKYJ_HZXMB");

// The amount of a column that names the element. Special additional deductions are stored since January: the month's
// own are what came to those of the row before.
QString ColumnOf(QLatin1StringView element)
{
    for (const TaxItemColumn &column : TaxItemColumns::All()) {
        const QLatin1StringView own(column.element);
        if (own == element)
            return QStringLiteral("r.%1").arg(QLatin1StringView(column.name));
        // The element is the month's part of a column kept since January, whose own element has
        // "lj" in front. With 3000 in this row and 2000 in the row before, the month has 1000.
        // IFNULL lets the first row of a year count from 0.
        if (column.use == TaxItemColumn::EnteredOfYear && own == QStringLiteral("lj") + element)
            return QStringLiteral("r.%1-IFNULL(b.%1,0)").arg(QLatin1StringView(column.name));
    }
    throw Error(QStringLiteral("The report has no %1").arg(element));
}

// Joins the latest earlier row of the same company, item and year, which needn't be the month just
// before: with rows in January and March, May gets March. A January row finds none, and all of "b"
// is null. Summary rows are matched by their rate SL instead of a person.
QString RowBefore(const QString &table)
{
    return QStringLiteral("LEFT JOIN %1 b ON b.ROWID=(SELECT p.ROWID FROM %1 p WHERE p.KJYWRID=r.KJYWRID AND %2 AND "
                          "p.SDXM=r.SDXM AND p.SDYF>=SUBSTR(r.SDYF,1,4)||'01' AND p.SDYF<r.SDYF ORDER BY p.SDYF DESC "
                          "LIMIT 1)")
        .arg(table, table == SummaryTable ? QStringLiteral("p.SL=r.SL") : QStringLiteral("p.NSRID=r.NSRID"));
}

// Good for one call of Write, since the row numbers, totals and faults run on through all tables.
// The record is held by reference and must outlive it.
class IncomeReport {
public:
    IncomeReport(const IKRV_DeclareInfo &record, const QString &folder)
        : m_record(record),
          m_xml(folder, QStringLiteral("A061005019"), "zhsdykyjbgbYwbw", " TaxMLBd_A061005019_v1.1.xsd", true)
    { }

    DeclareReport Write()
    {
        WriteReportHead(m_xml, m_record, true, "zgswjg");
        m_xml.Open("body");
        m_xml.Open("zhsdykyjbgbLjMxLb");
        for (const QString &table : TaxItemTables())
            WriteTable(table);
        WriteTable(SummaryTable);
        m_xml.Close("zhsdykyjbgbLjMxLb");
        m_xml.Open("zhsdykyjbgbLjMxHj");
        for (const char *element : Totals) { // hjBqsre
            QByteArray name(element);
            name[0] = static_cast<char>(name[0] - 'a' + 'A');
            m_xml.Write(("hj" + name).constData(), TotalOf(element), 2);
        }
        m_xml.Close("zhsdykyjbgbLjMxHj");
        m_xml.Close("body");
        m_xml.Write("bodyAffix", "text");
        const QString file = m_xml.Finish();
        // Rows with faults were skipped, so the finished file and its totals are incomplete. The
        // Refusal keeps both from being returned.
        if (!m_faults.isEmpty())
            throw Refusal(ecMessage, m_faults.join(QStringLiteral("\r\n")));
        return {{file}, TotalOf("bqsre"), TotalOf("ljynse"), TotalOf("ljyingkjse"), TotalOf("ybtse")};
    }

private:
    void WriteTable(const QString &table)
    {
        const bool isSummary = table == SummaryTable;
        QStringList columns{QStringLiteral("r.NSRID,r.SDXM")};
        for (const ReportMember &member : Elements)
            columns += ReportedValue(member.element, isSummary);
        MonthRows rows(table, columns.join(u','), {m_record.KJYWRID(), m_record.SDYF()}, RowBefore(table));
        while (const Ref<IDBQuery> page = rows.NextPage())
            WritePage(page.Get(), rows, isSummary);
    }

    void WritePage(IDBQuery *page, MonthRows &rows, bool isSummary)
    {
        IDBRecord *const row = page->Record();
        IDBValue *const number = row->Value(0);
        // The row's number is column 0, and columns 1 and 2 are NSRID and SDXM as WriteTable lists
        // them. The elements follow in the order of Elements, so both places must change together.
        constexpr int first = 3;
        std::array<IDBValue *, Elements.size()> values;
        for (size_t index = 0; index < values.size(); ++index)
            values[index] = row->Value(first + static_cast<int>(index));

        for (; !page->Eof(); page->Next()) {
            // Comes before the row can be skipped, so that paging also moves past rows with
            // faults.
            rows.Passed(number->AsInteger());
            const QString nsrid = row->Value(1)->AsText();
            const QString sdxm = row->Value(2)->AsText();
            const INsrItem *const person = isSummary ? nullptr : FindItemPerson(nsrid);
            // A summary row stands for no single person: nothing is checked and WritePerson gets
            // null.
            if (const QString fault = isSummary ? QString() : PersonFault(person, nsrid); !fault.isEmpty()) {
                m_faults.append(fault);
                continue;
            }
            m_xml.Open("zhsdykyjbgbLjMx");
            // Counted after the check, so the numbers have no gaps, and they run on from one table
            // to the next.
            m_xml.Write("xh", ++m_rowCount);
            m_xml.Write("sfmxsb", isSummary ? "0" : "1");
            m_xml.WritePerson("nsrxm", person);
            m_xml.Write("sdxmdm", sdxm);
            m_xml.Write("sdxmmc", ItemName(sdxm));
            for (size_t index = 0; index < values.size(); ++index) {
                const ReportMember &member = Elements[index];
                if (member.form == ReportMember::Text) {
                    m_xml.Write(member.element, values[index]->AsText());
                } else if (member.form == ReportMember::Integer) {
                    m_xml.Write(member.element, values[index]->AsInteger());
                } else {
                    // Rounded before it is added, so that the totals match the printed rows: two
                    // amounts of 1.004 print as 1.00 each and give 2.00, not 2.01.
                    const Money amount = values[index]->AsMoney().Rounded();
                    m_totals[index] += amount;
                    m_xml.Write(member.element, amount, 2);
                }
            }
            m_xml.Close("zhsdykyjbgbLjMx");
        }
    }

    Money TotalOf(std::string_view element) const
    {
        // m_totals shares its indexes with Elements. Text and integer elements are never added up,
        // so asking for one gives just the initial value.
        const auto member = std::ranges::find(Elements, element, &ReportMember::element);
        return m_totals[static_cast<size_t>(member - Elements.begin())];
    }

    const IKRV_DeclareInfo &m_record;
    TaxML m_xml;
    int m_rowCount = 0;
    std::array<Money, Elements.size()> m_totals;
    QStringList m_faults;
};

} // namespace

DeclareReport WriteYKYJReport(const IKRV_DeclareInfo &record, const QString &folder)
{
    return IncomeReport(record, folder).Write();
}

QString ReportedValue(const char *element, bool isSummary)
{
    const auto computed = std::ranges::find(Computed, std::string_view(element),
                                            [](const auto &each) { return std::string_view(each.element); });
    // Computed is searched first, so an entry there takes precedence over a column with the same
    // element.
    if (computed == std::end(Computed))
        return ColumnOf(QLatin1StringView(element));
    QString value = QLatin1String(computed->value);
    // LJZXFJKCHJ becomes the sum of the entered special additional deductions. With two such
    // columns A and B, r.LJZXFJKCHJ turns into (r.A+r.B), and the second pass does the same for
    // "b.".
    for (const char *row : {"r.", "b."}) // no column of its own
        value.replace(QLatin1StringView(row) + QLatin1StringView("LJZXFJKCHJ"),
                      u'(' + TaxItemColumns::SumOf(TaxItemColumns::SpecialAdditional, QLatin1StringView(row)) + u')');
    // Summary rows get the tax less its reduction instead: YNSE 500 and JMSE 100 give 400.
    if (isSummary && value == QLatin1String("r.YINGKJSE"))
        return QStringLiteral("r.YNSE-r.JMSE");
    if (!computed->otherwise)
        return value;
    // Gathers the codes of the cumulative groups, 0101, 0402, 0403 and 0489, for the IN list
    // below. A new cumulative group joins it through its flag alone.
    QStringList cumulative;
    for (const TaxItemGroup *group : TaxItemGroups::All())
        cumulative += group->cumulative ? group->Codes() : QStringList();
    return QStringLiteral("CASE WHEN r.SDXM IN ('%1') THEN %2 ELSE %3 END")
        .arg(cumulative.join(QStringLiteral("','")), value, QLatin1String(computed->otherwise));
}
