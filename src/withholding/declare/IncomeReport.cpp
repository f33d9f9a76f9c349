#include "IncomeReport.h"

#include "frame/services/GlobalVars.h"
#include "income/Dictionaries.h"
#include "income/IncomeMonth.h"
#include "income/declare/ReportParts.h"
#include "interfaces/taxpayer/INsrItem.h"
#include "withholding/items/TaxItemColumns.h"
#include "withholding/items/TaxItemGroup.h"

namespace {

// Special additional deductions are stored since January: the month's own are what came to those of the row before.
#define OF_MONTH(column) "r." #column "-IFNULL(b." #column ",0)"

// The amounts of a row in the order of their elements, from the row "r" and the person's row before it in the year,
// "b". Items that aren't taxed on the income since January have the month's own amount there.
constexpr struct {
    const char *element;
    const char *value;
    const char *otherwise = nullptr;
    const char *total = nullptr;
} Amounts[] = {
    {"bqsre", "r.SRE", nullptr, "hjBqsre"},
    {"ljsre", "r.LJSRE", "r.LJSRE+r.SRE", "hjLjsre"},
    {"bqfy", "r.FY"},
    {"bqmssr", "r.MSSD"},
    {"ljmssr", "r.LJMSSR", "r.MSSD"},
    {"yjbjcfy", "r.JCFY"},
    {"ljjbjcfy", "r.LJJCFY", "r.JCFY"},
    {"jbylbxf", "r.JBYLAOBXF"}, // pension
    {"jbyilbxf", "r.JBYLBXF"}, // medical
    {"sybxf", "r.SYBXF"},
    {"zfgjj", "r.ZFGJJ"},
    {"bqzxkcHj", "r.BQZXKCHJ"},
    {"ljzxkcHj", "r.LJZXKC", "r.BQZXKCHJ"},
    {"nj", "r.NJ"},
    {"syjkbx", "r.SYJKBX"},
    {"syylbx", "r.SYYLBX"},
    {"qtje", "r.QT+r.ZYCB"},
    {"bqqtkcHj", "r.BQQTKCHJ"},
    {"ljqtkcHj", "r.LJQTKC", "r.BQQTKCHJ"},
    {"znjyzc", OF_MONTH(ZNJYZC)},
    {"sylrzc", OF_MONTH(SYLRZC)},
    {"zfdklxzc", OF_MONTH(ZFDKLXZC)},
    {"zfzjzc", OF_MONTH(ZFZJZC)},
    {"jxjyzc", OF_MONTH(JXJYZC)},
    {"bqzxfjkcHj", OF_MONTH(LJZXFJKCHJ)},
    {"ljznjyzc", "r.ZNJYZC"},
    {"ljsylrzc", "r.SYLRZC"},
    {"ljzfdklxzc", "r.ZFDKLXZC"},
    {"ljzfzjzc", "r.ZFZJZC"},
    {"ljjxjyzc", "r.JXJYZC"},
    {"ljzxfjkcHj", "r.LJZXFJKCHJ"},
    {"bqzykcdjze", "r.ZYKCDJZE"},
    {"ljzykcdjze", "r.LJZYKCDJZE", "r.ZYKCDJZE"},
    {"ljynssde", "r.YNSSDE", nullptr, "hjLjynssde"},
    {"sl1", "r.SL/100.0"},
    {"sskcs", "r.SSKCS"},
    {"ljynse", "r.YNSE", nullptr, "hjLjynse"},
    {"bqjmse", "r.JMSE"},
    {"ljjmse", "r.LJJMSE", "r.JMSE", "hjLjjmse"},
    {"ljyingkjse", "r.YINGKJSE", nullptr, "hjLjyingkjse"},
    {"bqyiyujse", "0"},
    {"ljyiyujse", "r.YKJSE", nullptr, "hjLjyiyujse"},
    {"ybtse", "r.YBTSE", nullptr, "hjYbtse"},
    {"ljfy", "r.LJFY", "r.FY"},
    {"yxkcdsf", "r.YXKCDSF"},
    {"yyezhzc", OF_MONTH(YYZHZC)},
    {"ljyyezhzc", "r.YYZHZC"},
    {"ljgrylj", "r.GRYLJ"},
};
constexpr size_t AmountCount = std::size(Amounts);
constexpr size_t RemarkAfter = [] {
    size_t place = 0;
    while (std::string_view(Amounts[place].element) != "ybtse")
        ++place;
    return place;
}();

const QString SummaryTable = QStringLiteral("KRV_YKYJ_HZXMB");

template <class Amount>
QString ValueOf(const Amount &amount, bool isSummary)
{
    QString value = QLatin1String(amount.value);
    for (const char *row : {"r.", "b."}) // no column of its own
        value.replace(QLatin1StringView(row) + QLatin1StringView("LJZXFJKCHJ"),
                      u'(' + TaxItemColumns::SumOf(TaxItemColumns::SpecialAdditional, QLatin1StringView(row)) + u')');
    if (isSummary && value == QLatin1String("r.YINGKJSE"))
        return QStringLiteral("r.YNSE-r.JMSE");
    if (!amount.otherwise)
        return value;
    QStringList cumulative;
    for (const TaxItemGroup *group : TaxItemGroups::All())
        cumulative += group->cumulative ? group->Codes() : QStringList();
    return QStringLiteral("CASE WHEN r.SDXM IN ('%1') THEN %2 ELSE %3 END")
        .arg(cumulative.join(QStringLiteral("','")), value, QLatin1String(amount.otherwise));
}

QString ColumnsOf(bool isSummary)
{
    QStringList columns{QStringLiteral("r.NSRID,r.SDXM,r.BZ")};
    for (const auto &amount : Amounts)
        columns += ValueOf(amount, isSummary);
    return columns.join(u',');
}

QString RowBefore(const QString &table)
{
    return QStringLiteral("LEFT JOIN %1 b ON b.ROWID=(SELECT p.ROWID FROM %1 p WHERE p.KJYWRID=r.KJYWRID AND %2 AND "
                          "p.SDXM=r.SDXM AND p.SDYF>=SUBSTR(r.SDYF,1,4)||'01' AND p.SDYF<r.SDYF ORDER BY p.SDYF DESC "
                          "LIMIT 1)")
        .arg(table, table == SummaryTable ? QStringLiteral("p.SL=r.SL") : QStringLiteral("p.NSRID=r.NSRID"));
}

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
        for (size_t index = 0; index < AmountCount; ++index) {
            if (Amounts[index].total)
                m_xml.Write(Amounts[index].total, m_totals[index], 2);
        }
        m_xml.Close("zhsdykyjbgbLjMxHj");
        m_xml.Close("body");
        m_xml.Write("bodyAffix", "text");
        const QString file = m_xml.Finish();
        if (!m_faults.isEmpty())
            throw Refusal(ecMessage, m_faults.join(QStringLiteral("\r\n")));
        return {{file}, TotalOf("bqsre"), TotalOf("ljynse"), TotalOf("ljyingkjse"), TotalOf("ybtse")};
    }

private:
    void WriteTable(const QString &table)
    {
        const bool isSummary = table == SummaryTable;
        MonthRows rows(table, ColumnsOf(isSummary), {m_record.KJYWRID(), m_record.SDYF()}, RowBefore(table));
        while (const Ref<IDBQuery> page = rows.NextPage())
            WritePage(page.Get(), rows, isSummary);
    }

    void WritePage(IDBQuery *page, MonthRows &rows, bool isSummary)
    {
        IDBRecord *const row = page->Record();
        IDBValue *const number = row->Value(0);
        constexpr int firstAmount = 4;
        std::array<IDBValue *, AmountCount> amounts;
        for (size_t index = 0; index < AmountCount; ++index)
            amounts[index] = row->Value(firstAmount + static_cast<int>(index));

        for (; !page->Eof(); page->Next()) {
            rows.Passed(number->AsInteger());
            const QString nsrid = row->Value(1)->AsText();
            const QString sdxm = row->Value(2)->AsText();
            const INsrItem *const person = isSummary ? nullptr : FindItemPerson(nsrid);
            if (const QString fault = isSummary ? QString() : PersonFault(person, nsrid); !fault.isEmpty()) {
                m_faults.append(fault);
                continue;
            }
            m_xml.Open("zhsdykyjbgbLjMx");
            m_xml.Write("xh", ++m_rowCount);
            m_xml.Write("sfmxsb", isSummary ? "0" : "1");
            m_xml.WritePerson("nsrxm", person);
            m_xml.Write("sdxmdm", sdxm);
            m_xml.Write("sdxmmc", ItemName(sdxm));
            for (size_t index = 0; index < AmountCount; ++index) {
                const Money amount = amounts[index]->AsMoney().Rounded();
                m_totals[index] += amount;
                m_xml.Write(Amounts[index].element, amount, 2);
                if (index == RemarkAfter) {
                    m_xml.Write("bz", row->Value(3)->AsText());
                    m_xml.Write("bqsbsjbz", 1);
                }
            }
            m_xml.Close("zhsdykyjbgbLjMx");
        }
    }

    Money TotalOf(const char *element) const
    {
        const auto amount = std::ranges::find_if(
            Amounts, [&](const auto &entry) { return QLatin1StringView(entry.element) == QLatin1StringView(element); });
        return m_totals[static_cast<size_t>(amount - std::begin(Amounts))];
    }

    const IKRV_DeclareInfo &m_record;
    TaxML m_xml;
    int m_rowCount = 0;
    std::array<Money, AmountCount> m_totals;
    QStringList m_faults;
};

} // namespace

DeclareReport WriteYKYJReport(const IKRV_DeclareInfo &record, const QString &folder)
{
    return IncomeReport(record, folder).Write();
}

QString ReportedValue(const char *element, bool isSummary)
{
    const auto amount = std::ranges::find_if(
        Amounts, [&](const auto &entry) { return QLatin1StringView(entry.element) == QLatin1StringView(element); });
    if (amount == std::end(Amounts))
        throw Error(QStringLiteral("The report has no %1").arg(QLatin1String(element)));
    return ValueOf(*amount, isSummary);
}
