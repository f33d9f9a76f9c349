/*
 * Turns a month's stored income and schedules into the cells of two workbooks, the hall one with a
 * sheet for each table and the standard one with income alone. HallLines and StandardLines both
 * read through ForEachRow, which gives the rows of the two income tables the same columns. They
 * then append cell after cell, so the order of the appends is the column layout. Treaties come
 * from their own manager, which must be put on the month first, and the other schedules from
 * shared line builders. NewFJMExportManager ties these functions to their sheets.
 */
#include "DeclareManager.h"
#include "frame/Painting.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CZYManager.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/NonResidents.h"
#include "income/Dictionaries.h"
#include "income/Refusal.h"
#include "income/Statements.h"
#include "income/declare/ReportParts.h"
#include "income/exports/ScheduleSheets.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/taxpayer/INsrItem.h"

namespace {

const QString Title = QStringLiteral("非居民个人所得税代扣代缴申报表");
const QString Equity = QStringLiteral("0109");

// Passed on as a function, so the declaration manager is looked up through the category manager
// when it is called and not while the export manager is being made.
IKRV_DeclareManager *Declarations()
{
    return KRV_FJM_CategoryManager()->GetDeclareManager();
}

QString ShortText(Money rate) // 0.2
{
    return QString::number(rate.ToDouble());
}

// A row of either table, with what the other one has as 0.
struct Row {
    // Both references point at what the running query and the person lookup hold. The record moves
    // on with the next row, so a visitor has to copy what it needs before it returns.
    IDBRecord &record;
    const INsrItem &person;
    QString sdxm;
    // Already passed through ReportedRate with the person, so it can differ from the SL of the
    // record.
    Money rate;

    Money Amount(const char *column) const { return record.Value(QLatin1String(column))->AsMoney(); }
    QString Text(const char *column) const { return record.Value(QLatin1String(column))->AsText(); }
};

// Goes through the month's rows by income item, those from work first.
template <class Visit>
void ForEachRow(const IncomeMonth &month, Visit visit)
{
    // Each entry ends the select list and names its table. The aliases must match in both, since
    // Row reads columns by name. IFNULL keeps a missing part from turning a whole sum into NULL.
    // The sums for QT, ZYCB in one table and TZDK in the other, are the same as in the Amounts
    // table of the income report, and the two have to change together.
    constexpr const char *tables[] = {
        "IFNULL(LJXQSR,0) AS LJXQSR,0 AS CCYZ,QT+ZYCB AS QT,SSKCS,IFNULL(FY,0) AS FY,0 AS JJBL FROM KRV_FJM_LDSDB",
        "0 AS LJXQSR,CCYZ,QT+IFNULL(TZDK,0) AS QT,0 AS SSKCS,0 AS FY,JJBL FROM KRV_FJM_FLDSDB",
    };
    for (const char *const table : tables) {
        // NSRID and SDXM stay first because they are read by position below. ROWID breaks ties
        // between rows of one income item, which keeps their order the same from one export to the
        // next.
        const Ref<IDBQuery> query =
            Select(QStringLiteral("SELECT NSRID,SDXM,SRE,MSSD,YXKCSF,SQKCXMHJ,JCFY,ZYKCDJZE,YNSSDE,SL,YNSE,JMSE+"
                                  "IFNULL(XDJM,0) AS JMSE,YKJSE,YBTSE,BZ,XDSL,%1 WHERE KJYWRID=? AND SDYF=? ORDER BY "
                                  "SDXM,ROWID")
                       .arg(QLatin1String(table)),
                   {month.company, month.month}, ecMessage);
        for (IDBRecord *const row = query->Record(); !query->Eof(); query->Next()) {
            PaintNowAndThen();
            const INsrItem &person = RequirePerson(row->Value(0)->AsText());
            visit(Row{*row, person, row->Value(1)->AsText(),
                      ReportedRate(row->Value(QStringLiteral("SL"))->AsMoney(), person)});
        }
    }
}

std::vector<ExportText> Head(const IKRV_DeclareInfo &record)
{
    const IKjywrInfo *const company = GetGlobalVars()->GetKjywrInfo();
    ICZYManager *const operators = GetCZYManager();
    // ISO dates come out as year-month-day, such as 2020-01-31 for the last day of a January.
    const auto day = [](const QDate &date) { return date.toString(Qt::ISODate); };
    // The last text stays empty if there is no operator manager.
    std::vector<ExportText> texts{{3, 2, company->KJYWRBM()},
                                  {5, 2, company->KJYWRMC()},
                                  {8, 2, day(GetBaseFuncs()->PeriodFirstDay(record.SDYF()))},
                                  {11, 2, day(GetBaseFuncs()->PeriodLastDay(record.SDYF()))},
                                  {15, 2, day(QDate::currentDate())},
                                  {19, 2, operators ? operators->Name() : QString()}};
    // The branch's number and name are added only when the declaring unit is a branch, next to a
    // yes; otherwise a single no stands in their place.
    if (company->FBMSBSFQY()) {
        texts.insert(texts.end(), {{3, 3, QStringLiteral("是")}, {5, 3, company->BMBH()}, {8, 3, company->BMMC()}});
    } else {
        texts.push_back({3, 3, QStringLiteral("否")});
    }
    return texts;
}

// Cells count from 0 here, and the totals listed in NewFJMExportManager refer to these positions:
// 6 is the income, 13 is JCFY and 23 is YBTSE. A cell put in or taken out shifts those after it,
// so that list has to follow.
ExportLines HallLines(const IncomeMonth &month)
{
    const FormTexts texts(FormTexts::CodeFirst);
    ExportLines lines;
    ForEachRow(month, [&](const Row &row) {
        // A line starts with one cell that is left blank, which puts the person's first text at
        // position 1.
        ExportLine &line = lines.emplace_back(1);
        if (!row.person.IsVirtual())
            texts.AddPerson(line, row.person);
        // A virtual person adds no texts, so the line is filled up with blanks to five cells and
        // the income item lands at position 5 in either case.
        line.resize(5);
        const QString item = texts.IncomeItem(row.sdxm);
        // 0400 is shown as 0401, as in the report file. The brackets further on still use the text
        // of the stored item.
        line.emplace_back(row.sdxm == u"0400" ? texts.IncomeItem(QStringLiteral("0401")) : item);
        line.emplace_back(row.Amount("SRE") + row.Amount("LJXQSR"));
        for (const char *column : {"FY", "MSSD", "CCYZ", "YXKCSF", "QT", "SQKCXMHJ", "JCFY"})
            line.emplace_back(row.Amount(column));
        // The blank cell is added first and filled only for items taxed in part, so the line keeps
        // its length. A JJBL of 30 is written as 0.3.
        line.emplace_back();
        if (IsTaxedInPart(row.sdxm))
            line.back() = row.Amount("JJBL").ToDouble() / 100;
        line.emplace_back(row.Amount("ZYKCDJZE"));
        line.emplace_back(row.Amount("YNSSDE"));
        // Codes compare as text, so 0109 and 0400 come before 07 and count as work, while 0700
        // does not.
        const bool isWork = row.sdxm < u"07";
        // The brackets after the rate hold SSKCS for work and the item's text for the rest, which
        // have 0 as SSKCS.
        line.emplace_back(
            QStringLiteral("%1(%2)").arg(ShortText(row.rate), isWork ? row.Amount("SSKCS").ToText() : item));
        line.emplace_back(row.Amount("SSKCS"));
        line.emplace_back(row.Amount("YNSE"));
        const QString treaty = row.Text("XDSL");
        line.emplace_back();
        // An empty text or -1 means that no treaty rate applies and leaves the cell blank. A rate
        // of 0 does count and is shown. The stored value is a percentage: 10 becomes 0.1 before
        // the item in brackets.
        if (!treaty.isEmpty() && treaty.toDouble() != -1)
            line.back() = QStringLiteral("%1(%2)").arg(ShortText(Money::FromDouble(treaty.toDouble() / 100)), item);
        for (const char *column : {"JMSE", "YKJSE", "YBTSE"})
            line.emplace_back(row.Amount(column));
        line.emplace_back(row.Text("BZ"));
    });
    return lines;
}

// Equity incentives are taxed since January, so their amounts stand among those of the year.
ExportLines StandardLines(const IncomeMonth &month)
{
    const FormTexts texts;
    const Ref<IZZLXCodeDict> documents = GetZZLXCodeDict();
    const ExportCell none = QStringLiteral("-");
    ExportLines lines;
    ForEachRow(month, [&](const Row &row) {
        const bool isEquity = row.sdxm == Equity;
        // Gives a dash for equity incentives in the columns of the month, as their amounts go into
        // the yearly block below.
        const auto amount = [&](const char *column) -> ExportCell {
            return isEquity ? none : ExportCell(row.Amount(column));
        };
        ExportLine &line = lines.emplace_back(1);
        if (!row.person.IsVirtual())
            line.insert(
                line.end(),
                {row.person.XM(), documents->GetNameByCode(row.person.ZZLX()), row.person.ZZHM(), row.person.NSRSBH()});
        // The four texts of a real person already make five cells, so this only fills up the line
        // of a virtual one.
        line.resize(5);
        line.emplace_back(QStringLiteral("是")); // not a resident
        line.emplace_back(texts.IncomeItem(row.sdxm));
        // Equity incentives show the month's income alone, since what came before is added in the
        // yearly block. With SRE 1000 and LJXQSR 5000 this cell is 1000 for them and 6000 for any
        // other item.
        line.emplace_back(isEquity ? row.Amount("SRE") : row.Amount("SRE") + row.Amount("LJXQSR"));
        for (const char *column : {"FY", "MSSD", "JCFY"})
            line.push_back(amount(column));
        line.insert(line.end(), 7, isEquity ? none : Money()); // insurances and pensions
        for (const char *column : {"CCYZ", "YXKCSF", "QT"})
            line.push_back(amount(column));
        // Both branches must add eleven cells, 1 + 9 + 1 against 11, or the columns from the taxed
        // share on would move for one kind of row.
        if (isEquity) {
            // Income since January less MSSD: 1000 this month, 5000 before and 600 of MSSD give
            // 5400.
            line.emplace_back(row.Amount("SRE") + row.Amount("LJXQSR") - row.Amount("MSSD"));
            line.insert(line.end(), 9, Money());
            line.emplace_back(row.Amount("QT"));
        } else {
            line.insert(line.end(), 11, none);
        }
        // The share is a text with a percent sign here, 30 giving 30%, and items taxed in full say
        // 100%, where the hall sheet leaves the cell blank.
        line.emplace_back(IsTaxedInPart(row.sdxm) ? ShortText(row.Amount("JJBL")) + u'%' : QStringLiteral("100%"));
        line.emplace_back(row.Amount("ZYKCDJZE"));
        line.emplace_back(row.Amount("YNSSDE"));
        line.emplace_back(row.rate.ToDouble());
        line.emplace_back(row.Amount("SSKCS").ToDouble());
        for (const char *column : {"YNSE", "JMSE", "YKJSE", "YBTSE"})
            line.emplace_back(row.Amount(column));
        line.emplace_back(row.Text("BZ"));
    });
    return lines;
}

// Kind 0 selects the reductions of tax and kind 1 the exempt income, as the two sheets below use
// them.
ExportLines Reductions(const IncomeMonth &month, int kind)
{
    return ReductionLines(month, QStringLiteral("KRV_FJM_JMMXB"), kind, FormTexts(FormTexts::CodeFirst));
}

ExportLines Treaties(const IncomeMonth &month)
{
    IKRV_FJM_JMXXManager *const manager = KRV_FJM_JMXXManager();
    // The manager holds the items of one month, so it must be put on this month before
    // GetSSXDItems is called. A result other than 0 ends the export with the manager's own
    // message.
    if (manager->Init(month.month, {}) != 0)
        throw Refusal(manager->GetErrorInfo());
    const FormTexts texts(FormTexts::CodeFirst);
    const Ref<IJMXXCodeDict> treaties = GetJMXXCodeDict();
    const Ref<IGJDQCodeDict> countries = GetGJDQCodeDict();
    const QString mark = QStringLiteral("__");
    const IKRV_FJM_SSXDItems *const items = manager->GetSSXDItems();
    ExportLines lines;
    for (int index = 0; index < items->GetCount(); ++index) {
        const IKRV_FJM_SSXDItem &item = *items->GetItem(index);
        const INsrItem &person = RequirePerson(item.NSRID());
        const auto text = [&](const char *property) { return item.GetPropValueByName(QLatin1String(property)); };
        ExportLine &line = lines.emplace_back(1);
        texts.AddPerson(line, person);
        // Codes stand between marks with their name behind them, so a code X named Y reads __X__Y,
        // and the income content and treaty close with a further mark. The order of this list is
        // the order of the columns.
        for (const QString &cell :
             {text("DZYX"), person.WJR_XM(), person.LXDH(), text("YZBM"), text("LXDZ_XXDZ"),
              mark + item.XDGJDM() + mark + countries->GetNameByCode(item.XDGJDM()), text("JMG_MC"), text("JMG_NSRSBH"),
              text("JMG_LXDH"), text("JMG_YZBM"), text("JMG_LXDZ"), ItemName(item.SDXM()),
              mark + item.XDNR() + mark + treaties->GetContentName(item.XDNR()) + mark,
              mark + item.SSXDDM() + mark + treaties->GetTreatyName(item.SSXDDM()) + mark})
            line.emplace_back(cell);
        line.emplace_back(item.SRE());
        line.emplace_back(item.JMSE());
        line.emplace_back(GetSIFUCodeDict()->GetTextOfCode(text("SFQDZM")));
        line.emplace_back(text("ZCBH"));
        line.emplace_back(text("SM"));
    }
    return lines;
}

} // namespace

Ref<IKRV_ExportMgr> NewFJMExportManager()
{
    constexpr int rows = 5000;
    constexpr int scheduleRows = 4999;
    // Title serves both as the title and as the name of the first sheet. Sheets take a function of
    // the month alone, so the lambdas supply what the shared builders need besides, such as the
    // kind of reduction, and make their own FormTexts at each call.
    return MakeRef<TExportManager>(ExportKind{
        .manager = "TFJMExportMgr",
        .declarations = &Declarations,
        .hall = {.title = Title,
                 .workbook = QStringLiteral("Help/zy/fjmdkdjsbb_template.xls"),
                 .head = &Head,
                 .totals = {6, 7, 8, 9, 10, 11, 12, 13, 15, 16, 19, 21, 22, 23},
                 .sheets = {{Title, 9, rows, &HallLines},
                            {QStringLiteral("减免事项报告表（减免税额明细）"), 4, scheduleRows,
                             [](const IncomeMonth &month) { return Reductions(month, 0); }},
                            {QStringLiteral("减免事项报告表（免税收入明细）"), 4, scheduleRows,
                             [](const IncomeMonth &month) { return Reductions(month, 1); }},
                            {QStringLiteral("减免事项报告表（税收协定部分）"), 4, scheduleRows, &Treaties},
                            {QStringLiteral("个人股东股权转让信息表"), 5, rows,
                             [](const IncomeMonth &month) {
                                 return ShareTransferLines(month, FJM_GQZRFB_Manager(),
                                                           FormTexts(FormTexts::CodeFirst));
                             }},
                            {QStringLiteral("捐赠扣除明细"), 4, scheduleRows,
                             [](const IncomeMonth &month) {
                                 return DonationLines(month, dkNonResident, FormTexts(FormTexts::CodeFirst));
                             }}}},
        .standard = {.workbook = QStringLiteral("Help/zy/企业信息_非居民所得申报_yyyymm.xls"), .lines = &StandardLines},
    });
}
