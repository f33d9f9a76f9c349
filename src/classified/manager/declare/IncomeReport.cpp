/*
 * Writes the month's classified income as the XML report for the tax authority and returns its
 * file with the totals. Write opens the document, reads the rows page by page, lets WritePage
 * write and add up each row, and closes with the totals. The Amounts table drives the columns
 * selected, the elements written and the totals, which share its index. Rows with an unusable
 * person are collected as faults, and a single Refusal names them together at the end. The totals
 * grow with each row, so an object serves for one report.
 */
#include "IncomeReport.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "income/IncomeMonth.h"
#include "income/declare/ReportParts.h"
#include "interfaces/taxpayer/INsrItem.h"

namespace {

// The amounts of a row in the order of its elements, and the elements of their totals.
constexpr struct {
    // Reordering the entries changes the query, the row elements and the sums together, but
    // RateAfter, TotalOrder and the indexes returned by Write are fixed numbers and have to follow
    // by hand.
    const char *element;
    const char *column;
    const char *total;
} Amounts[] = {
    {"sre", "SRE", "hjSre"},
    {"mssr", "MSSD", "hjMssr"},
    {"ccyz", "CCYZ", "hjCcyz"},
    {"yxkcdsf", "YXKCSF", "hjYxkcdsf"},
    {"tzdk", "TZDK", "hjTzdk"},
    {"qtje", "QT", "hjQtje"},
    {"sqkcxmhj", "SQKCXMHJ", "hjSqkcxmhj"},
    {"jcfy", "JCFY", "hjJcfy"},
    {"zykcdjze", "ZYKCJZE", "hjZykcdjze"},
    {"ynssde", "YNSSDE", "hjYnssde"},
    {"ynse", "YNSE", "hjYnse"},
    {"jmse", "JMSE", "hjJmse"},
    {"yingkjse", "YINGKJSE", "hjYingkjse"},
    {"yikjse", "YKJSE", "hjYikjse"},
    {"ybtse", "YBTSE", "hjYbtse"},
};
// Index 9 is ynssde, so the rate is written between the taxable income and the tax, ynse.
constexpr size_t RateAfter = 9;
// The totals have their own order: hjJcfy, index 7, comes third, while a row has jcfy only after
// sqkcxmhj.
constexpr size_t TotalOrder[] = {0, 1, 7, 2, 3, 4, 5, 6, 8, 9, 10, 11, 12, 13, 14};

class IncomeReport {
public:
    IncomeReport(const IKRV_DeclareInfo &record, const QString &folder)
        : m_record(record),
          m_xml(folder, QStringLiteral("A061005018"), "flsddkdjbgbYwbw", "TaxMLBd_A061005018_v1.1.xsd", true),
          m_items(GetSDXMCodeDict())
    { }

    DeclareReport Write()
    {
        WriteReportHead(m_xml, m_record);
        m_xml.Open("body");
        m_xml.Open("flsddkdjbgbMxLb");
        QStringList columns{QStringLiteral("NSRID,SDXM,SL,BZ,JJBL")};
        for (const auto &amount : Amounts)
            columns.append(QLatin1String(amount.column));
        // A row number comes before the selected columns, so NSRID is at place 1, JJBL at 5 and
        // the first amount at 6.
        MonthRows rows(QStringLiteral("KRV_FLSD_MXB"), columns.join(QLatin1Char(',')),
                       {m_record.KJYWRID(), m_record.SDYF()});
        while (const Ref<IDBQuery> page = rows.NextPage())
            WritePage(page.Get(), rows);
        m_xml.Close("flsddkdjbgbMxLb");
        m_xml.Open("flsddkdjbgbMxHj");
        for (const size_t index : TotalOrder)
            m_xml.Write(Amounts[index].total, m_totals[index].ToText());
        m_xml.Close("flsddkdjbgbMxHj");
        m_xml.Close("body");
        m_xml.Write("bodyAffix", "text");
        const QString file = m_xml.Finish();
        // Checked after the last row, so that the user sees every fault at once and not one per
        // attempt.
        if (!m_faults.isEmpty())
            throw Refusal(ecMessage, m_faults.join(QStringLiteral("\r\n")));
        // The indexes pick the totals of SRE, YNSE, YINGKJSE and YBTSE.
        return {{file}, m_totals[0], m_totals[10], m_totals[12], m_totals[14]};
    }

private:
    void WritePage(IDBQuery *page, MonthRows &rows)
    {
        // The record and its values are looked up once per page and show the current row after
        // each Next.
        IDBRecord *const row = page->Record();
        IDBValue *const number = row->Value(0);
        IDBValue *const nsrid = row->Value(1);
        IDBValue *const sdxm = row->Value(2);
        constexpr int firstAmount = 6;
        std::array<IDBValue *, std::size(Amounts)> amounts;
        for (size_t index = 0; index < amounts.size(); ++index)
            amounts[index] = row->Value(firstAmount + static_cast<int>(index));

        for (; !page->Eof(); page->Next()) {
            // Reported before the person is checked, so that a row skipped for a fault counts as
            // passed too.
            rows.Passed(number->AsInteger());
            const INsrItem *const person = FindItemPerson(nsrid->AsText());
            const QString item = sdxm->AsText();
            // A missing person has to give a fault here, as the code below dereferences the
            // pointer. A faulty row is neither written nor added to the totals.
            if (const QString fault = PersonFault(person, nsrid->AsText()); !fault.isEmpty()) {
                LogMessage(fault);
                m_faults.append(fault);
                continue;
            }
            const Money rate = ReportedRate(row->Value(3)->AsMoney(), *person);

            m_xml.Open("flsddkdjbgbMx");
            // Counts the rows written, from 1, so skipped rows leave no gap.
            m_xml.Write("xh", ++m_rowCount);
            m_xml.Write("sfmxsb", person->IsVirtual() ? "0" : "1");
            m_xml.WritePerson("nsrxm", person->IsVirtual() ? nullptr : person);
            m_xml.Write("sdxmdm", m_items->GetNewCodeByCode(item));
            m_xml.Write("sdxmmc", m_items->GetNameByCode(item));
            for (size_t index = 0; index < amounts.size(); ++index) {
                const Money amount = amounts[index]->AsMoney();
                m_totals[index] += amount;
                m_xml.Write(Amounts[index].element, amount);
                // The rate isn't an amount and has no total, so it is slipped in here instead of
                // being in the table.
                if (index == RateAfter)
                    m_xml.Write("sl1", rate);
            }
            m_xml.Write("bz", row->Value(4)->AsText());
            WriteTaxedPart(m_xml, item, row->Value(5)->AsMoney());
            m_xml.Close("flsddkdjbgbMx");
        }
    }

    const IKRV_DeclareInfo &m_record;
    TaxML m_xml;
    const Ref<ISDXMCodeDict> m_items;
    int m_rowCount = 0;
    std::array<Money, std::size(Amounts)> m_totals;
    QStringList m_faults;
};

} // namespace

DeclareReport WriteIncomeReport(const IKRV_DeclareInfo &record, const QString &folder)
{
    return IncomeReport(record, folder).Write();
}
