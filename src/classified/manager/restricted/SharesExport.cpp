/*
 * Describes the restricted-share forms to the general export manager and fills them from the
 * stored rows of a month. Two builders, one for the hall form and one for the standard workbook,
 * walk the month through the same visitor and turn each row and its person into a line of cells.
 * Cells are matched to columns by position alone, so the builders, the totals and the templates
 * have to change together.
 */
#include "SharesExport.h"

#include "SharesRow.h"
#include "frame/RowReader.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/RestrictedShares.h"
#include "income/Dictionaries.h"
#include "income/Statements.h"
#include "income/exports/DeclarationExport.h"
#include "income/exports/ScheduleSheets.h"

namespace {

const QString Title = QStringLiteral("限售股转让所得扣缴个人所得税报告表");

// Each row of the month with its person, in the order of entry.
template <class Visit>
void ForEachRow(const IncomeMonth &month, Visit &&visit)
{
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT * FROM KRV_FLSD_XSGZR_MXB WHERE KJYWRID=? AND SDYF=? ORDER BY ROWID"),
               {month.company, month.month}, ecMessage);
    // One row object serves the whole walk and is overwritten by the next read, so a visitor has
    // to copy what it wants to keep.
    const auto row = MakeRef<TKRV_FLSD_XSGItem>();
    for (const RowReader reader(query.Get(), row->Properties()); !query->Eof(); query->Next()) {
        reader.Read(*row);
        visit(*row, RequirePerson(row->NSRID()));
    }
}

QString Text(const TKRV_FLSD_XSGItem &row, const char *name)
{
    return row.GetPropValueByName(QString::fromLatin1(name));
}

// The name must belong to a property that holds Money, as std::get throws for another type. The
// price MGJSJG and the count ZRGFS therefore go through Text.
ExportCell Amount(const TKRV_FLSD_XSGItem &row, const char *name)
{
    return std::get<Money>(row.Properties().Find(QString::fromLatin1(name))->value(row));
}

ExportLines StandardLines(const IncomeMonth &month)
{
    const Ref<IZZLXCodeDict> documents = GetZZLXCodeDict();
    const Ref<IGJDQCodeDict> countries = GetGJDQCodeDict();
    ExportLines lines;
    ForEachRow(month, [&](const TKRV_FLSD_XSGItem &row, const INsrItem &person) {
        const auto text = [&](const char *name) { return Text(row, name); };
        const auto amount = [&](const char *name) { return Amount(row, name); };
        // The empty cells hold the 1st, 11th and 16th places open; without them what follows would
        // slide to the left. The rate is written as text here, so 20 becomes "20%".
        lines.push_back({{},
                         person.XM(),
                         documents->GetNameByCode(person.ZZLX()),
                         person.ZZHM(),
                         Known(countries->GetNameByCode(person.GJ()), *countries),
                         text("ZQZH"),
                         text("GPDM"),
                         text("GPMC"),
                         text("MGJSJG"),
                         text("ZRGFS"),
                         {},
                         amount("SRE"),
                         amount("XSGYZHHLSFXJ"),
                         amount("XSGYZ"),
                         amount("HLSF"),
                         {},
                         amount("YNSSDE"),
                         QString::number(row.SL().ToDouble()) + u'%',
                         amount("YNSE")});
    });
    return lines;
}

ExportLines HallLines(const IncomeMonth &month)
{
    const FormTexts texts;
    ExportLines lines;
    ForEachRow(month, [&](const TKRV_FLSD_XSGItem &row, const INsrItem &person) {
        // The line starts with one cell, and the others are appended behind it.
        ExportLine &line = lines.emplace_back(1);
        texts.AddPerson(line, person);
        for (const char *name : {"ZQZH", "GPDM", "GPMC", "MGJSJG", "ZRGFS"})
            line.emplace_back(Text(row, name));
        line.push_back(Amount(row, "SRE"));
        // Only 1 counts as yes; 0 and the unanswered -1 both come out as no.
        line.emplace_back(Text(row, "SFTGCCYZPZ") == u"1" ? QStringLiteral("是") : QStringLiteral("否"));
        for (const char *name : {"XSGYZHHLSFXJ", "XSGYZ", "HLSF", "YNSSDE"})
            line.push_back(Amount(row, name));
        // A number this time and not text: a rate of 20 is written as 0.2.
        line.emplace_back(row.SL().ToDouble() / 100);
        line.push_back(Amount(row, "YNSE"));
    });
    return lines;
}

std::vector<ExportText> HeadOfHallForm(const IKRV_DeclareInfo &record)
{
    // Texts placed further right are pulled back to this column: 20 becomes 17, while 5 stays 5.
    constexpr int lastColumn = 17;
    std::vector<ExportText> head = HallHead(record);
    for (ExportText &text : head)
        text.column = std::min(text.column, lastColumn);
    return head;
}

} // namespace

Ref<IKRV_ExportMgr> NewSharesExport()
{
    // The totals follow the order of cells in HallLines: from the income in 10 they skip 11, the
    // yes or no, and 16, the rate, which can't be summed. The declaration manager is fetched by a
    // lambda, so it isn't asked for while the export is being built.
    return MakeRef<TExportManager>(ExportKind{
        .manager = "TXSGExportMgr",
        .declarations = [] { return GetXSGZRDeclareManager(); },
        .hall = {.title = QStringLiteral("限售股转让所得"),
                 .workbook = QStringLiteral("Help/zy/xsgzrsdkjgrsdsbgb_template.xls"),
                 .head = &HeadOfHallForm,
                 .totals = {10, 12, 13, 14, 15, 17},
                 .sheets = {{Title, 9, 5000, &HallLines}}},
        .standard = {.workbook = QStringLiteral("Help/zy/企业名称_限售股所得申报_yyyymm.xls"),
                     .lines = &StandardLines,
                     .layout = SharesForm()},
    });
}
