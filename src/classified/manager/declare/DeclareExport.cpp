/*
 * Builds the spreadsheet exports of a month's classified income in two layouts. HallLines and
 * StandardLines both walk the month's rows through ForEachRow and turn each database row into
 * cells whose order has to match the workbook. The hall layout gives a line of its own to people
 * declared alone and adds the others up in SummaryLines; the standard layout keeps one line for
 * each row. NewExportManager binds these functions to sheets, together with those for reductions,
 * share transfers and donations.
 */
#include "DeclareExport.h"

#include "classified/manager/Public.h"
#include "frame/Painting.h"
#include "frame/services/ClassifiedIncome.h"
#include "frame/services/CodeDictService.h"
#include "income/Dictionaries.h"
#include "income/Statements.h"
#include "income/exports/ScheduleSheets.h"
#include "interfaces/taxpayer/INsrItem.h"

#include <QHash>

namespace {

const QString Title = QStringLiteral("扣缴个人所得税申报表（适用于分类所得代扣代缴）");

// Goes through the month's rows: visit gets the values by column, the person and the income item.
template <class Visit>
void ForEachRow(const IncomeMonth &month, const char *columns, Visit visit)
{
    // The given columns follow NSRID and SDXM, so a caller's first column has place 2. The text
    // goes into the statement as it is and must be a constant of the code; company and month are
    // bound as parameters.
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT NSRID,SDXM,%1 FROM KRV_FLSD_MXB WHERE KJYWRID=? AND SDYF=? ORDER BY ROWID")
                   .arg(QLatin1String(columns)),
               {month.company, month.month}, ecMessage);
    // The record is fetched once and read again after each Next, so it stands for the current row
    // and its values must not be kept.
    for (IDBRecord *const row = query->Record(); !query->Eof(); query->Next()) {
        PaintNowAndThen();
        visit(*row, RequirePerson(row->Value(0)->AsText()), row->Value(1)->AsText());
    }
}

// Who is declared in the company's summary: one line for each item, rate and ratio, with the remarks of all.
class SummaryLines {
public:
    // The first line under a key is stored whole. Later ones add their Money cells to it, so 100
    // and 50 become 150, while texts, ratio and rate stay as they were in the first. Lines with
    // the same key must have the same cells in the same places, as std::get throws on another
    // type.
    void Add(const QString &key, ExportLine line, const QString &remark)
    {
        const auto known = m_places.constFind(key);
        if (known == m_places.constEnd()) {
            // The size before push_back is the index that the line is about to get. Lines and
            // remarks grow together, so one index serves both.
            m_places.insert(key, m_lines.size());
            m_lines.push_back(std::move(line));
            m_remarks.emplace_back();
        } else {
            ExportLine &sum = m_lines[*known];
            for (size_t column = 0; column < sum.size(); ++column) {
                if (Money *const amount = std::get_if<Money>(&sum[column]))
                    *amount += std::get<Money>(line[column]);
            }
        }
        // By now the key is known in either case, so the lookup finds the right place. Empty
        // remarks are left out to avoid stray semicolons.
        if (!remark.isEmpty())
            m_remarks[m_places.value(key)].prepend(remark);
    }
    void MoveTo(ExportLines &lines)
    {
        for (size_t index = 0; index < m_lines.size(); ++index) {
            // The joined remarks become the last cell, where HallLines puts the remark of a person
            // declared alone. The stored lines are moved out, so this can be done once.
            m_lines[index].emplace_back(m_remarks[index].join(QLatin1Char(';')));
            lines.push_back(std::move(m_lines[index]));
        }
    }

private:
    QHash<QString, size_t> m_places;
    ExportLines m_lines;
    std::vector<QStringList> m_remarks; // the latest first
};

ExportLines HallLines(const IncomeMonth &month)
{
    const FormTexts texts;
    const QString summary = GetZZLXCodeDict()->GetHzsbSpecialNo();
    ExportLines lines;
    SummaryLines summaries;
    // With the two leading columns the places are: 2 to 4 for rate, ratio and remark, 5 to 13 for
    // the amounts before the taxable income, 14 for YNSSDE and 15 to 19 for the tax amounts. A
    // change here shifts the numbers used below.
    constexpr char columns[] = "SL,JJBL,BZ,SRE,MSSD,CCYZ,YXKCSF,TZDK,QT,SQKCXMHJ,JCFY,ZYKCJZE,YNSSDE,YNSE,JMSE,"
                               "YINGKJSE,YKJSE,YBTSE";
    ForEachRow(month, columns, [&](IDBRecord &row, const INsrItem &person, const QString &sdxm) {
        const Money rate = row.Value(2)->AsMoney();
        const Money part = row.Value(3)->AsMoney();
        const QString remark = row.Value(4)->AsText();
        const bool alone = IsDeclaredAlone(person);
        const auto amount = [&](int place) { return row.Value(place)->AsMoney(); };
        // The special person of the summary is tested first, so that its label wins whatever
        // IsDeclaredAlone says.
        const QString kind = person.NSRID() == summary ? QStringLiteral("汇总申报")
            : alone                                    ? QStringLiteral("是")
                                                       : QStringLiteral("否");
        ExportLine line{{}, kind};
        if (alone)
            texts.AddPerson(line, person);
        else
            line.resize(line.size() + 4);
        line.emplace_back(texts.IncomeItem(sdxm));
        for (int place = 5; place < 14; ++place)
            line.emplace_back(amount(place));
        // The cell is added even when the item isn't taxed in part, and then stays empty; a ratio
        // of 50 is written as 0.5.
        line.emplace_back();
        if (IsTaxedInPart(sdxm))
            line.back() = part.ToDouble() / 100;
        line.emplace_back(amount(14));
        // A rate of 20 becomes "0.20" followed by the item's name in brackets.
        line.emplace_back(QStringLiteral("%1(%2)").arg(QString::number(rate.ToDouble() / 100, 'f', 2),
                                                       texts.IncomeItems().GetNameByCode(sdxm)));
        for (int place = 15; place < 20; ++place)
            line.emplace_back(amount(place));
        if (alone) {
            line.emplace_back(remark);
            lines.push_back(std::move(line));
        } else {
            // Rate and ratio belong to the key because their cells can't be added up: two rows of
            // one item with different rates give two lines.
            summaries.Add(QStringLiteral("%1 %2 %3").arg(sdxm).arg(rate.Count()).arg(part.Count()), std::move(line),
                          remark);
        }
    });
    // Comes after the loop, when the sums are complete, and so puts the summed lines below those
    // of single people.
    summaries.MoveTo(lines);
    return lines;
}

ExportLines StandardLines(const IncomeMonth &month)
{
    const Ref<ISDXMCodeDict> items = GetSDXMCodeDict();
    const Ref<IZZLXCodeDict> documents = GetZZLXCodeDict();
    const QString summary = documents->GetHzsbSpecialNo();
    const ExportCell none = QStringLiteral("-");
    ExportLines lines;
    // Not the order of HallLines: here JCFY is at place 7, before CCYZ at 8, and the tax amounts
    // run from 13 to 16.
    constexpr char columns[] = "SL,JJBL,BZ,SRE,MSSD,JCFY,CCYZ,YXKCSF,QTHJ,ZYKCJZE,YNSSDE,YNSE,JMSE,YKJSE,YBTSE";
    ForEachRow(month, columns, [&](IDBRecord &row, const INsrItem &person, const QString &sdxm) {
        const auto amount = [&](int place) { return row.Value(place)->AsMoney(); };
        // Starts with one empty cell. The reference stays valid during this row, as nothing else
        // is added to lines until the next one.
        ExportLine &line = lines.emplace_back(1);
        if (person.IsVirtual()) {
            line.emplace_back(person.NSRID() == summary ? QStringLiteral("汇总申报") : QString());
            // One empty cell, the label and three more empty ones make five, the same as for a
            // real person with four texts.
            line.resize(5);
        } else {
            for (const QString &text :
                 {person.XM(), documents->GetNameByCode(person.ZZLX()), person.ZZHM(), person.NSRSBH()})
                line.emplace_back(text);
        }
        line.emplace_back(QStringLiteral("否")); // a resident
        line.emplace_back(items->GetNameByCode(sdxm));
        // The empty Money fills a column for which the rows have no amount.
        line.insert(line.end(), {amount(5), Money(), amount(6), amount(7)});
        line.insert(line.end(), 7, Money()); // insurances and pensions
        line.insert(line.end(), {amount(8), amount(9), amount(10)});
        line.insert(line.end(), 11, none); // of the year so far
        // An item that isn't taxed in part counts in full, "100". For the others a missing ratio
        // becomes "0", while an empty text stays empty and gets no percent sign below.
        const QString part = !IsTaxedInPart(sdxm) ? QStringLiteral("100")
            : row.Value(3)->IsNull()              ? QStringLiteral("0")
                                                  : row.Value(3)->AsText();
        line.emplace_back(part.isEmpty() ? part : part + QLatin1Char('%'));
        // A rate of 20 is written as 0.2. With the cells of the next step every line has 42.
        line.insert(line.end(), {amount(11), amount(12), row.Value(2)->AsMoney().ToDouble() / 100, 0.0});
        line.insert(line.end(), {amount(13), amount(14), amount(15), amount(16), row.Value(4)->AsText()});
    });
    return lines;
}

ExportLines Reductions(const IncomeMonth &month, int kind)
{
    // Kind 0 fills the sheet of reduced tax and kind 1 that of exempt income.
    return ReductionLines(month, QStringLiteral("KRV_FLSD_JMMXB"), kind, FormTexts());
}

} // namespace

Ref<IKRV_ExportMgr> NewExportManager()
{
    constexpr int rows = 5000;
    // The places in totals count from 0 and follow the cells of HallLines: 7 to 15 are amounts, 17
    // the taxable income and 19 to 23 the tax amounts. Places 16 and 18, ratio and rate, are left
    // out because a sum of them means nothing. The lambdas reduce functions with more arguments to
    // the month alone, and look up the share transfer manager when the sheet is made.
    return MakeRef<TExportManager>(ExportKind{
        .manager = "TFLSDExportMgr",
        .declarations = &DeclareManager,
        .hall = {.title = Title,
                 .workbook = QStringLiteral("Help/zy/flsddkdjbgb_template.xls"),
                 .head = &HallHead,
                 .totals = {7, 8, 9, 10, 11, 12, 13, 14, 15, 17, 19, 20, 21, 22, 23},
                 .sheets = {{Title, 9, rows, &HallLines},
                            {QStringLiteral("减免事项报告表（减免税额明细）"), 3, rows,
                             [](const IncomeMonth &month) { return Reductions(month, 0); }},
                            {QStringLiteral("减免事项报告表（免税收入明细）"), 3, rows,
                             [](const IncomeMonth &month) { return Reductions(month, 1); }},
                            {QStringLiteral("个人股东股权转让信息表"), 5, rows,
                             [](const IncomeMonth &month) {
                                 return ShareTransferLines(month, FLSD_GQZRFB_Manager(), FormTexts());
                             }},
                            {QStringLiteral("捐赠扣除明细"), 3, rows,
                             [](const IncomeMonth &month) {
                                 return DonationLines(month, dkClassified, FormTexts());
                             }}}},
        .standard = {.workbook = QStringLiteral("Help/zy/企业名称_分类所得申报_yyyymm.xls"), .lines = &StandardLines},
    });
}
