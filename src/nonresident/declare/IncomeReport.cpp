/*
 * Writes two XML files of the monthly declaration: the income report, with a row for each stored
 * payment and the totals after them, and the treaty schedule. The Amounts table drives the income
 * report: it supplies the query's columns, the elements of each row and the totals, all by the
 * same index. IncomeReport goes through the work table and then the other one, adding up as it
 * writes, so the totals can only follow the rows. The treaty schedule is read from its manager
 * instead and gives no file when the month has no items.
 */
#include "IncomeReport.h"

#include "frame/services/CodeDictService.h"
#include "frame/services/NonResidents.h"
#include "income/Dictionaries.h"
#include "income/declare/ReportParts.h"
#include "income/declare/ScheduleReports.h"
#include "interfaces/taxpayer/INsrItem.h"

#include <QHash>

namespace {

// The amounts of a row in the order of their elements, by what a table of income from work has for them and what the
// other one has, and the elements of their totals.
constexpr struct {
    const char *element;
    // An expression of 0 stands for an amount that the table doesn't have, which keeps the column
    // positions alike for both tables.
    const char *work;
    const char *other;
    // Null for an amount whose total the form doesn't ask for; it is still added up but not
    // written.
    const char *total;
} Amounts[] = {
    {"sre", "SRE+IFNULL(LJXQSR,0)", "SRE", "hjSre"},
    {"fy", "FY", "0", "hjFy"},
    {"mssr", "MSSD", "MSSD", "hjMssr"},
    {"ccyz", "0", "CCYZ", "hjCcyz"},
    {"yxkcdsf", "YXKCSF", "YXKCSF", "hjYxkcdsf"},
    {"qtje", "QT+ZYCB", "QT+IFNULL(TZDK,0)", "hjQtje"},
    {"sqkcxmhj", "SQKCXMHJ", "SQKCXMHJ", "hjSqkcxmhj"},
    {"jcfy", "JCFY", "JCFY", "hjJcfy"},
    {"zykcdjze", "ZYKCDJZE", "ZYKCDJZE", "hjZykcdjze"},
    {"ynssde", "YNSSDE", "YNSSDE", "hjYnssde"},
    {"sskcs", "SSKCS", "0", nullptr},
    {"ynse", "YNSE", "YNSE", "hjYnse"},
    {"jmse", "IFNULL(XDJM,0)+JMSE", "IFNULL(XDJM,0)+JMSE", "hjJmse"},
    {"yikjse", "YKJSE", "YKJSE", "hjYikjse"},
    {"ybtse", "YBTSE", "YBTSE", "hjYbtse"},
};
// Positions in Amounts, counted from 0: 1 is fy and 9 is ynssde. Write also uses 0, 11 and 14 for
// sre, ynse and ybtse. An entry put in or moved has to be followed in all of these.
constexpr size_t Fee = 1;
constexpr size_t RateAfter = 9;

// Tests the first two digits, so 0400 and 0401 alike have a fee.
bool HasFee(const QString &sdxm)
{
    return sdxm.startsWith(u"04") || sdxm.startsWith(u"05") || sdxm.startsWith(u"06");
}

class IncomeReport {
public:
    IncomeReport(const IKRV_DeclareInfo &record, const QString &folder)
        : m_record(record),
          m_xml(folder, QStringLiteral("A061005020"), "fjmdkdjbgbYwbw", "TaxMLBd_A061005020_v1.1.xsd", true),
          m_items(GetSDXMCodeDict())
    { }

    // The elements are nested, so each Close has to match the last one left open.
    DeclareReport Write()
    {
        WriteReportHead(m_xml, m_record, true);
        m_xml.Open("body");
        m_xml.Open("fjmdkdjbgbMxLb");
        // Both tables go into one list, work first, and the row numbers run on from one to the
        // other.
        WriteTable(true);
        WriteTable(false);
        m_xml.Close("fjmdkdjbgbMxLb");
        m_xml.Open("fjmdkdjbgbMxHj");
        for (size_t index = 0; index < std::size(Amounts); ++index) {
            if (Amounts[index].total)
                m_xml.Write(Amounts[index].total, m_totals[index], 2);
        }
        m_xml.Close("fjmdkdjbgbMxHj");
        m_xml.Close("body");
        m_xml.Write("bodyAffix", "text");
        // Gives the file along with the sums of sre, ynse, YINGKJSE and ybtse. They are complete
        // only because both tables have been written by now.
        return {{m_xml.Finish()}, m_totals[0], m_totals[11], m_withheld, m_totals[14]};
    }

private:
    void WriteTable(bool isWork)
    {
        // WriteRow reads these by position, one further on than they stand here, because the rows
        // come with an integer in front: NSRID is 1, SDXM 2, SL 4 and JJBL 7, and the amounts
        // start at 8. A column added here moves the amounts and the 8 in WriteRow.
        QStringList columns{QStringLiteral("NSRID,SDXM,BZ,SL,XDSL,YINGKJSE"),
                            isWork ? QStringLiteral("0") : QStringLiteral("JJBL")};
        for (const auto &amount : Amounts)
            columns += QLatin1String(isWork ? amount.work : amount.other);
        MonthRows rows(isWork ? QStringLiteral("KRV_FJM_LDSDB") : QStringLiteral("KRV_FJM_FLDSDB"), columns.join(u','),
                       {m_record.KJYWRID(), m_record.SDYF()});
        while (const Ref<IDBQuery> page = rows.NextPage()) {
            for (IDBRecord *const row = page->Record(); !page->Eof(); page->Next()) {
                // The paging has to be told of each row by the integer in its first column, so
                // this call must stay inside the loop.
                rows.Passed(row->Value(0)->AsInteger());
                WriteRow(*row);
            }
        }
    }

    void WriteRow(IDBRecord &row)
    {
        const QString nsrid = row.Value(1)->AsText();
        const INsrItem *const person = FindItemPerson(nsrid);
        // A row without a person stops the whole declaration. The log gets the ID, while the user
        // sees a general message.
        if (!person) {
            LogMessage(QStringLiteral("纳税人ID【%1】无对应的人员信息。").arg(nsrid));
            throw Refusal(ecMessage, QStringLiteral("组织申报文件失败，明细数据中查询不到对应的人员信息。"));
        }
        const QString sdxm = row.Value(2)->AsText();
        const Money rate = ReportedRate(row.Value(4)->AsMoney(), *person);
        const Money treatyRate = row.Value(5)->AsMoney();
        // NULL and -1 both mean that no treaty rate applies; 0 is a real rate and is written.
        const bool hasTreaty = !row.Value(5)->IsNull() && treatyRate != Money::FromDouble(-1);

        m_xml.Open("fjmdkdjbgbMx");
        m_xml.Write("xh", ++m_rowCount);
        // A virtual person is written as none at all, though the row and its amounts still count.
        m_xml.WritePerson("nsrxm", person->IsVirtual() ? nullptr : person);
        // 0400 is reported as 0401 and other items by their new code. The name below is still that
        // of the stored code.
        m_xml.Write("sdxmdm", sdxm == u"0400" ? QStringLiteral("0401") : m_items->GetNewCodeByCode(sdxm));
        m_xml.Write("sdxmmc", m_items->GetNameByCode(sdxm));
        for (size_t index = 0; index < std::size(Amounts); ++index) {
            const Money amount = row.Value(8 + static_cast<int>(index))->AsMoney();
            // Added before the choice below, so the totals cover every row, whatever is written
            // for it.
            m_totals[index] += amount;
            // Without a fee the element stays in place but empty, which differs from a fee of 0.
            if (index == Fee && !HasFee(sdxm))
                m_xml.Write(Amounts[index].element, QString());
            else
                m_xml.Write(Amounts[index].element, amount);
            // The rate belongs between ynssde and sskcs. It is written from within the loop
            // because it isn't an amount and must not be added up.
            if (index == RateAfter)
                m_xml.Write("sl1", rate);
        }
        // YINGKJSE has no element of its own in the row; its sum is only handed back with the
        // report.
        m_withheld += row.Value(6)->AsMoney();
        m_xml.Write("bz", row.Value(3)->AsText());
        // Stored as a percentage and written as a fraction, so 10 becomes 0.1.
        if (hasTreaty)
            m_xml.Write("xdsl", Money::FromDouble(treatyRate.ToDouble() / 100));
        else
            m_xml.Write("xdsl", QString());
        WriteTaxedPart(m_xml, sdxm, row.Value(7)->AsMoney());
        m_xml.Close("fjmdkdjbgbMx");
    }

    // Only a reference is kept, so the record must outlive the report, as it does in
    // WriteFJMReport, where the report is gone by the end of the return statement.
    const IKRV_DeclareInfo &m_record;
    TaxML m_xml;
    const Ref<ISDXMCodeDict> m_items;
    int m_rowCount = 0;
    std::array<Money, std::size(Amounts)> m_totals;
    Money m_withheld;
};

// The form has a number for each legal basis.
QString BasisNumber(const QString &basis)
{
    static const QHash<QString, QString> numbers = {{QStringLiteral("第二条"), QStringLiteral("0")},
                                                    {QStringLiteral("第三条第（一）项"), QStringLiteral("1")},
                                                    {QStringLiteral("第三条第（二）项"), QStringLiteral("2")},
                                                    {QStringLiteral("第四条"), QStringLiteral("3")},
                                                    {QStringLiteral("其他"), QStringLiteral("9")}};
    // The text must match a key in full, brackets included; any other one gives an empty number.
    return numbers.value(basis);
}

} // namespace

DeclareReport WriteFJMReport(const IKRV_DeclareInfo &record, const QString &folder)
{
    return IncomeReport(record, folder).Write();
}

QString WriteTreaties(const QString &month, const QString &folder)
{
    IKRV_FJM_JMXXManager *const manager = KRV_FJM_JMXXManager();
    // The manager is shared and Init changes its month, so the callback can put it on another one.
    // The result is held until the function returns and is made before the Init below, so it is
    // there for a refusal as well.
    const auto back = GoBackFrom(month, [&](const QString &current) { (void)manager->Init(current, {}); });
    if (manager->Init(month, QStringLiteral("FORCEUPDATE")) != 0)
        throw Refusal(manager->GetErrorInfo());
    const IKRV_FJM_SSXDItems *const items = manager->GetSSXDItems();
    // Returns before the XML is begun, and the caller leaves an empty name out of the files.
    if (items->GetCount() == 0)
        return {};
    const Ref<ISDXMCodeDict> incomeItems = GetSDXMCodeDict();
    const Ref<IGJDQCodeDict> countries = GetGJDQCodeDict();
    const Ref<IJMXXCodeDict> treaties = GetJMXXCodeDict();
    TaxML xml(folder, QStringLiteral("A061001055"), "ssxdbgbYwbw", "TaxMLBd_A061001055_v1.1.xsd");
    xml.Open("ssxdlb");
    for (int index = 0; index < items->GetCount(); ++index) {
        const IKRV_FJM_SSXDItem &item = *items->GetItem(index);
        // Writes a property, looked up by its name, as it is stored; values that need a code or a
        // lookup are written directly.
        const auto text = [&](const char *element, const char *property) {
            xml.Write(element, item.GetPropValueByName(QLatin1String(property)));
        };
        const QString content = item.XDNR();

        xml.Open("ssxdMx");
        xml.Write("xh", index + 1);
        xml.WritePerson("xm", item.GetNsr(), item.GetPropValueByName(QStringLiteral("JMG_DQ")));
        xml.Write("sdxmdm", incomeItems->GetNewCodeByCode(item.SDXM()));
        xml.Write("sdxmmc", ItemName(item.SDXM()));
        xml.Write("sdlxDm", content);
        xml.Write("sdlxmc", treaties->GetContentName(content));
        xml.Write("xdgjhdqDm", item.XDGJDM());
        xml.Write("xdgjhdqmc", Known(countries->GetNameByCode(item.XDGJDM()), *countries));
        xml.Write("ssxdDm", item.SSXDDM());
        xml.Write("ssxdmc", item.SSXDMCJTK());
        text("ssxdtk", "SSXDTK");
        xml.Write("jmse", item.JMSE());
        // The item and legal basis of the reduction are derived from the income content, so one
        // code settles these four elements.
        xml.Write("jmsxDm", treaties->GetContentItemCode(content));
        xml.Write("jmsxmc", treaties->GetContentItemName(content));
        xml.Write("jmxzDm", treaties->GetContentBasisCode(content));
        xml.Write("jmxzmc", treaties->GetContentBasisName(content));
        text("zwxm", "ZWMC");
        // The item may have no person, in which case the number is written empty.
        xml.Write("zzgdnsrsbh", item.GetNsr() ? item.GetNsr()->NSRSBH() : QString());
        for (const auto &[element, property] : std::initializer_list<std::pair<const char *, const char *>>{
                 {"zzgdlxdh", "LXDH"},
                 {"zzgdyzbm", "YZBM"},
                 {"zzgdlxdz", "LXDZ_XXDZ"},
                 {"zjmgdqmc", "JMG_MC"},
                 {"zjmgdqnsrsbh", "JMG_NSRSBH"},
                 {"zjmgdqlxdh", "JMG_LXDH"},
                 {"zjmgdqyzbm", "JMG_YZBM"},
                 {"zjmgdqlxdz", "JMG_LXDZ"},
                 {"dzyx", "DZYX"},
             })
            text(element, property);
        xml.Write("xsxddysdje", item.SRE());
        text("fjmsfqdssjmsfzm", "SFQDZM");
        // The stored basis is a text, and the form takes its number: 第四条 is written as 3.
        xml.Write("fjmnszcyj", BasisNumber(item.GetPropValueByName(QStringLiteral("ZCBH"))));
        text("qsm", "SM");
        xml.Close("ssxdMx");
    }
    xml.Close("ssxdlb");
    return xml.Finish();
}
