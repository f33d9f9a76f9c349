/*
 * Finds the table with the wanted headings in a chosen workbook and hands its rows to the caller
 * one by one. The constructor notes where each heading stands; after that ReadRows calls the
 * caller's function, which fetches texts and persons by row and column. A row that raises is noted
 * with its number and reading goes on. Tell collects what later checks find, and Report puts both
 * kinds of errors below the counts.
 */
#include "ScheduleSheet.h"

#include "frame/Module.h"
#include "frame/services/TaxNsrManager.h"
#include "frame/sheets/CellTexts.h"
#include "frame/sheets/SheetPersons.h"
#include "income/IncomeMonth.h"
#include "income/Refusal.h"
#include "income/sheets/OwnWorkbook.h"
#include "interfaces/basefuncs/IProgressView.h"

#include <QFileInfo>
#include <QScopeGuard>

namespace {

// Positions in the list of headings, not in the sheet. The headings that a caller gives have to
// begin with these three in this order.
enum Column { Name, Document, Number };

void RequireText(const QString &caption, const QString &text)
{
    if (text.isEmpty())
        throw Refusal(ecMessage, QStringLiteral("【%1】项为空，无法导入，请检查。").arg(caption));
}

} // namespace

QString ImportEntry(const QString &prefix, const QString &message)
{
    return QStringLiteral("\r\n") + prefix + message + QStringLiteral("\r\n");
}

void RefuseText(const QString &caption, const QString &text)
{
    throw Refusal(ecMessage, QStringLiteral("【%1】项数据不合法，无法导入，请检查。[%2]").arg(caption, text));
}

ScheduleSheet::ScheduleSheet(const QString &fileName, const QStringList &headings, const QString &refusal)
    : m_excel(OpenImportFile(fileName))
{
    QStringList missing; // in the sheet that has most
    for (const SheetTable &table : SheetTable::FindAll(*m_excel)) {
        QStringList lacked;
        // Locate leaves m_places filled for the table it tried last, so the search has to end at
        // the table that is kept.
        if (Locate(table, headings, lacked)) {
            m_table = table;
            // A table that has the headings but can't be used ends the search; later tables aren't
            // tried.
            if (const QString reason = table.WhyNoTable(m_places); !reason.isEmpty())
                throw Refusal(ecMessage, reason);
            return;
        }
        // Of tables that lack 5 and 2 headings, the one that lacks 2 is kept, so the message names
        // the fewest columns.
        if (missing.isEmpty() || lacked.size() < missing.size())
            missing = lacked;
    }
    // Nothing is missing here only if there was no table at all. Of 9 headings up to 4 missing
    // ones are named; from 5 on the file is taken for another kind and gets the caller's refusal.
    if (missing.isEmpty() || missing.size() > headings.size() / 2)
        throw Refusal(ecMessage, refusal);
    throw Refusal(ecMessage,
                  QStringLiteral("您选择的文件缺少【%1】列，请补充或修改列名后重新导入。")
                      .arg(missing.join(QStringLiteral("】、【"))));
}

bool ScheduleSheet::Locate(const SheetTable &table, const QStringList &headings, QStringList &missing)
{
    m_places.clear();
    for (int column = 0; column < headings.size(); ++column) {
        // A heading that isn't found keeps its negative place, so that m_places stays in step with
        // the headings.
        m_places.push_back(table.IndexOf(headings[column], column));
        // The document column may be missing, because FindSheetPerson can tell the type from the
        // number.
        if (m_places.back() < 0 && column != Document)
            missing += QString(headings[column]).remove(u'*');
    }
    return missing.isEmpty();
}

void ScheduleSheet::ReadRows(IProgressView *progress, const std::function<void(int row)> &read,
                             const std::function<bool(int row)> &saysNothing)
{
    // Hides the progress also when something other than an Error leaves the loop.
    const auto hide = qScopeGuard([progress] {
        if (progress)
            progress->Hide();
    });
    if (progress)
        progress->ShowProgress(QStringLiteral("正在加载数据，请稍候..."), 100, QStringLiteral("进度"));
    const int count = m_table.Cells().RowCount();
    for (int row = m_table.LastHeading() + 1; row < count; ++row) {
        // Row 300 of 1200 gives 25 percent; only each hundredth row is shown.
        if (progress && row % 100 == 0)
            progress->SetPosition(row * 100 / count);
        // Skipped rows aren't counted as read, so the report counts only those that hold data.
        if (m_table.Cells().IsRowEmpty(row) || m_table.IsRepeated(row) || m_table.IsFooter(row)
            || (saysNothing && saysNothing(row)))
            continue;
        ++m_read;
        try {
            read(row);
        } catch (const Error &error) {
            // Rows count from 0 here and from 1 for the user: row 4 is told as 5.
            m_readErrors += ImportEntry(QStringLiteral("行:%1 ").arg(row + 1), error.Message());
        }
    }
}

QString ScheduleSheet::Text(int row, int column) const
{
    // The column has to be one of the headings given to the constructor, as it isn't checked. One
    // that the sheet lacks reads as empty.
    const int place = m_places[static_cast<size_t>(column)];
    if (place < 0)
        return {};
    const IExcelCells &cells = m_table.Cells();
    const SheetTable::Column &heading = m_table.Columns()[static_cast<size_t>(place)];
    switch (m_kinds.value(column, SheetCell::Shown)) {
    case SheetCell::Amount:
        // The heading can state the unit of its amounts, so it is needed to get yuan.
        return CellTexts::InYuan(cells.AmountText(place, row).trimmed(), heading.Unit);
    case SheetCell::Date: {
        const QString text = cells.DateText(place, row).trimmed();
        // Only a cell that holds a number is refused as unclear; a month entered as text is taken
        // as it stands.
        if (cells.IsNumber(place, row) && CellTexts::IsUnclearMonth(text))
            throw Refusal(ecMessage, CellTexts::UnclearMonthText(text));
        return text;
    }
    default:
        break;
    }
    const QString text = CellTexts::Said(cells.Text(place, row).trimmed());
    // The first three columns are left out: FindSheetPerson checks the number itself, after
    // looking for the person.
    if (column > Number && CellTexts::HasLostDigits(text, cells.IsNumber(place, row)))
        throw Refusal(ecMessage, LostDigitsText(QStringLiteral("【%1】").arg(heading.Caption)));
    return text;
}

QString ScheduleSheet::Filled(int row, int column, const QString &caption) const
{
    // Text has trimmed the cell, so one with only spaces is refused as empty too.
    const QString text = Text(row, column);
    RequireText(caption, text);
    return text;
}

INsrItem *ScheduleSheet::Person(int row) const
{
    constexpr bool withLeft = true; // his income may have a schedule
    return FindSheetPerson(Text(row, Name), Text(row, Document), Text(row, Number), withLeft);
}

INsrItem *FindSheetPerson(const QString &name, const QString &document, const QString &number, bool withLeft)
{
    const QString caption = QStringLiteral("证件类型");
    // Without a document type the number has to tell it.
    const QString code = document.isEmpty() ? SheetPersons::CodeOfNumber(number) : SheetPersons::CodeOf(document);
    if (code.isEmpty()) {
        // Raises when no type was given, so the next line is reached only with a text that isn't a
        // known type.
        RequireText(caption, document);
        RefuseText(caption, document);
    }
    RequireText(QStringLiteral("证件号码"), number);
    INsrItem *const person = GetTaxNsrManager()->FindNsrByCertificate(code, number);
    // Asked only when nobody was found, so a number that finds a person is accepted however it
    // looks. It comes before the general message to give the likelier reason.
    if (!person && CellTexts::HasLostDigits(number, false))
        throw Refusal(ecMessage, LostDigitsText(QStringLiteral("【证件号码】")));
    if (!person)
        throw Refusal(ecMessage, QStringLiteral("【%1：%2】在系统中不存在，无法导入").arg(name, number));
    // The number alone finds the person; another name in the row means that one of the two is
    // wrong, so the row is refused.
    if (!SheetPersons::IsNamed(*person, name))
        throw Refusal(ecMessage, OtherNameText(*person, name));
    constexpr int abnormal = 1;
    // Holds for the current month only: in a past month, or with withLeft, a person with NSRZT 1
    // is accepted.
    if (!withLeft && !IsPastMonth() && person->NSRZT() == abnormal)
        throw Refusal(ecMessage, QStringLiteral("【%1：%2】为【非正常】状态，无法导入").arg(name, number));
    return person;
}

void ScheduleSheet::Tell(const QString &prefix, const QString &message)
{
    m_checkErrors += ImportEntry(prefix, message);
}

QString ScheduleSheet::Report(int good) const
{
    // The caller gives the number of good rows, as checks after reading can still turn some down.
    // Errors of reading come before those of the checks.
    return ImportReport(m_read, good, {m_readErrors, m_checkErrors});
}

QString ImportReport(int read, int good, const QStringList &errors)
{
    const QString end = QStringLiteral("\r\n");
    const QString line = QString(51, QLatin1Char('=')) + end;
    QString told;
    for (const QString &text : errors) {
        // An empty group adds nothing, so without errors the heading for them is left out below.
        if (!text.isEmpty())
            told += end + text + end;
    }
    // With 10 read and 8 good the text says that they can be imported; with 0 good it says that
    // they can't.
    return end + line
        + QStringLiteral("共读取[%1]条信息，其中[%2]条信息正确，%3导入。")
              .arg(read)
              .arg(good)
              .arg(good > 0 ? QStringLiteral("可以") : QStringLiteral("不可以"))
        + end + line + end + (told.isEmpty() ? QString() : QStringLiteral("错误信息如下：") + told);
}
