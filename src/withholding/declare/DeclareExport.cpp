/*
 * Builds the lines of the month's export for comprehensive income, for the hall's workbook and for
 * the standard one. NewYKYJExportManager describes both as data: templates, sheets and the
 * functions that supply their lines. The two general forms share LinesOf and differ only in the
 * function that writes the first seven columns. The Amounts table drives the query, the cells and
 * the totals alike, so its order has to match the columns of the form.
 */
#include "IncomeReport.h"
#include "frame/Painting.h"
#include "frame/services/CodeDictService.h"
#include "income/Dictionaries.h"
#include "income/Statements.h"
#include "income/declare/ReportParts.h"
#include "income/exports/ScheduleSheets.h"
#include "interfaces/taxpayer/INsrItem.h"
#include "withholding/items/TaxItemGroup.h"
#include "withholding/manager/Public.h"

namespace {

const QString SummaryTable = QStringLiteral("KRV_YKYJ_HZXMB");

// The amounts of the general form from its column 7 on, by the elements of the report; empty: always 0.
constexpr const char *Amounts[] = {
    "bqsre",    "bqfy",       "bqmssr",   "yjbjcfy",  "jbylbxf",   "jbyilbxf",  "sybxf",    "zfgjj",    "nj",
    "syjkbx",   "syylbx",     "",         "yxkcdsf",  "qtje",      "ljsre",     "ljjbjcfy", "ljzxkcHj", "ljznjyzc",
    "ljsylrzc", "ljzfdklxzc", "ljzfzjzc", "ljjxjyzc", "ljyyezhzc", "ljgrylj",   "ljqtkcHj", "",         "ljzykcdjze",
    "ljynssde", "sl1",        "sskcs",    "ljynse",   "ljjmse",    "ljyiyujse", "ybtse"};
// These are places in Amounts, counted from 0; the column of the form is the place plus 7, so Part
// is column 32. An element put in or taken out before them shifts them all.
constexpr size_t IncomeOfYear = 14; // and what follows up to Part: only items that are taxed since January have it
constexpr size_t Part = 25; // how much of the income is taxed: all of it
constexpr size_t Rate = 28;
constexpr size_t QuickDeduction = 29;

// Goes through the month's rows: head gives the first columns of a line from the person, null for a row of the
// company's summary, and the income item.
template <class Head>
ExportLines LinesOf(const IncomeMonth &month, Head head)
{
    ExportLines lines;
    // The summary comes last, so the company's totals stand below the persons.
    for (const QString &table : TaxItemTables() + QStringList(SummaryTable)) {
        const bool isSummary = table == SummaryTable;
        QStringList columns{QStringLiteral("r.NSRID,r.SDXM,r.BZ")};
        // An empty element still takes up a column of the query, as 0, so that places and columns
        // stay in step.
        for (const char *element : Amounts)
            columns += *element ? ReportedValue(element, isSummary) : QStringLiteral("0");
        // Two values more, which get no cells of their own: they only go into the income of the
        // year.
        for (const char *element : {"ljfy", "ljmssr"})
            columns += ReportedValue(element, isSummary);
        MonthRows rows(table, columns.join(u','), month);
        while (const Ref<IDBQuery> page = rows.NextPage()) {
            for (IDBRecord *const row = page->Record(); !page->Eof(); page->Next()) {
                PaintNowAndThen();
                rows.Passed(row->Value(0)->AsInteger());
                // A person is required here, so null can only mean a row of the summary to head.
                const INsrItem *const person = isSummary ? nullptr : &RequirePerson(row->Value(1)->AsText());
                const QString sdxm = row->Value(2)->AsText();
                const TaxItemGroup *const group = TaxItemGroups::Find(sdxm);
                // An item without a group counts as one that isn't taxed over the year.
                const bool isOfYear = group && group->cumulative;
                // Column 0 is the row's number, 1 to 3 are person, item and remark, and the
                // amounts start at 4. The 34 elements end at column 37, so costs, place 34, is
                // column 38 and exempt is column 39.
                const auto amount = [&](size_t index) { return row->Value(4 + static_cast<int>(index))->AsMoney(); };
                constexpr size_t costs = std::size(Amounts), exempt = costs + 1;
                ExportLine line = head(person, sdxm);
                for (size_t index = 0; index < std::size(Amounts); ++index) {
                    // The order of the branches matters. The rates are written as plain numbers,
                    // not as money. The test for other items comes before the one for
                    // IncomeOfYear, so places 14 to 24 are zero for them and ShownIncomeOfYear is
                    // only asked about items of the year. From place 26 on, all items show their
                    // amounts.
                    if (index == Part)
                        line.emplace_back(QStringLiteral("100%"));
                    else if (index == Rate || index == QuickDeduction)
                        line.emplace_back(amount(index).ToDouble());
                    else if (index >= IncomeOfYear && index < Part && !isOfYear)
                        line.emplace_back(Money());
                    else if (index == IncomeOfYear)
                        line.emplace_back(ShownIncomeOfYear(sdxm, amount(index), amount(costs), amount(exempt)));
                    else
                        line.emplace_back(amount(index));
                }
                // The remark follows the amounts in column 41, as long as head has filled exactly
                // seven columns.
                line.emplace_back(row->Value(3)->AsText());
                lines.push_back(std::move(line));
            }
        }
    }
    return lines;
}

ExportLines HallLines(const IncomeMonth &month)
{
    const FormTexts texts;
    return LinesOf(month, [&](const INsrItem *person, const QString &sdxm) {
        ExportLine line{{}, person ? QStringLiteral("是") : QStringLiteral("汇总申报")};
        if (person)
            texts.AddPerson(line, *person);
        // A summary line has only two cells so far and is padded here, so that the income item
        // lands in column 6 for it too.
        line.resize(6);
        line.emplace_back(texts.IncomeItem(sdxm));
        return line;
    });
}

ExportLines StandardLines(const IncomeMonth &month)
{
    const Ref<IZZLXCodeDict> documents = GetZZLXCodeDict();
    return LinesOf(month, [&](const INsrItem *person, const QString &sdxm) {
        ExportLine line{{}, person ? person->XM() : QStringLiteral("汇总申报")};
        if (person)
            line.insert(line.end(), {documents->GetNameByCode(person->ZZLX()), person->ZZHM(), person->NSRSBH()});
        // Name and three details make five cells with the empty first one; a summary line is
        // padded to the same length, which keeps the next two in columns 5 and 6.
        line.resize(5);
        line.emplace_back(QStringLiteral("否")); // a resident
        line.emplace_back(ItemName(sdxm));
        return line;
    });
}

// The policies or accounts of a month, behind their persons.
ExportLines InsuranceLines(const IncomeMonth &month, const char *table, const char *texts)
{
    // The list in texts serves twice: it goes into the query as it is, and its parts are counted
    // to tell texts from amounts. With "SYSBM,BDSXRQ" columns 1 and 2 are read as text and 3 to 5
    // as money. The names become part of the SQL, so they have to be fixed ones from the program.
    const FormTexts forms;
    const QStringList columns = QString::fromLatin1(texts).split(u',');
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT NSRID,%1,NDBF,YDBF,BQKCJE FROM %2 WHERE KJYWRID=? AND SDYF=? ORDER BY ROWID")
                   .arg(QLatin1String(texts), QLatin1String(table)),
               {month.company, month.month}, ecMessage);
    ExportLines lines;
    for (IDBRecord *const row = query->Record(); !query->Eof(); query->Next()) {
        // Each line starts with one empty cell, before the person.
        ExportLine &line = lines.emplace_back(1);
        forms.AddPerson(line, RequirePerson(row->Value(0)->AsText()));
        const int count = static_cast<int>(columns.size());
        for (int column = 1; column <= count; ++column)
            line.emplace_back(row->Value(column)->AsText());
        for (int column = count + 1; column <= count + 3; ++column)
            line.emplace_back(row->Value(column)->AsMoney());
    }
    return lines;
}

// Kind 0 is for the sheet of reduced tax, kind 1 for that of exempt income.
ExportLines Reductions(const IncomeMonth &month, int kind)
{
    return ReductionLines(month, QStringLiteral("KRV_YKYJ_JMMXB"), kind, FormTexts());
}

// Columns 7 to 40 hold the 34 amounts. A share, a rate or a quick deduction makes no sense as a
// sum, so columns 32, 35 and 36 are left out and 31 remain.
std::vector<int> TotalledColumns()
{
    std::vector<int> columns;
    for (int column = 7; column < 41; ++column) {
        const auto place = static_cast<size_t>(column - 7);
        if (place != Part && place != Rate && place != QuickDeduction)
            columns.push_back(column);
    }
    return columns;
}

} // namespace

Ref<IKRV_ExportMgr> NewYKYJExportManager()
{
    constexpr int rows = 5000;
    // A sheet's function gets nothing but the month, so the lambdas add the kind, the table or the
    // columns. The named members have to stay in the order in which ExportKind declares them, or
    // this doesn't compile.
    return MakeRef<TExportManager>(ExportKind{
        .manager = "TYKYJExportMgr",
        .declarations = &YKYJDeclareManager,
        .hall = {.title = QStringLiteral("综合所得申报"),
                 .workbook = QStringLiteral("Help/zy/zhsdykyjsbb_template.xls"),
                 .head = &HallHead,
                 .totals = TotalledColumns(),
                 .sheets = {{QStringLiteral("个人所得税扣缴申报表"), 9, rows, &HallLines},
                            {QStringLiteral("减免事项报告表（减免税额明细）"), 3, rows,
                             [](const IncomeMonth &month) { return Reductions(month, 0); }},
                            {QStringLiteral("减免事项报告表（免税收入明细）"), 3, rows,
                             [](const IncomeMonth &month) { return Reductions(month, 1); }},
                            {QStringLiteral("商业健康保险税前扣除情况明细表"), 3, rows,
                             [](const IncomeMonth &month) {
                                 return InsuranceLines(month, "KRV_YKYJ_SYJKBXMXB", "SYSBM,BDSXRQ");
                             }},
                            {QStringLiteral("税延型商业养老保险税前扣除明细表"), 3, rows,
                             [](const IncomeMonth &month) {
                                 // Four texts here, so the three amounts are read from columns 5
                                 // to 7.
                                 return InsuranceLines(month, "KRV_YKYJ_SYYLBXMXB", "SYYLZHBH,SBKCYF_Q,SBKCYF_Z,BSJYM");
                             }},
                            {QStringLiteral("捐赠扣除明细"), 3, rows,
                             [](const IncomeMonth &month) {
                                 return DonationLines(month, dkComprehensive, FormTexts());
                             }}}},
        .standard = {.workbook = QStringLiteral("Help/zy/企业名称_综合所得申报_yyyymm.xls"), .lines = &StandardLines},
    });
}
