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
    IExcelSheet *const sheet = FindMeantSheet(*m_excel, [&](const IExcelCells &cells) {
        for (int column = 0; column < headings.size(); ++column) {
            if (!SheetTable::Plain(cells.Text(column, 0)).contains(SheetTable::Plain(headings[column])))
                return false;
        }
        return true;
    });
    if (!sheet)
        throw Refusal(ecMessage, refusal);
    m_cells = sheet->Cells();
}

void ScheduleSheet::ReadRows(IProgressView *progress, const std::function<void(int row)> &read)
{
    const auto hide = qScopeGuard([progress] {
        if (progress)
            progress->Hide();
    });
    if (progress)
        progress->ShowProgress(QStringLiteral("正在加载数据，请稍候..."), 100, QStringLiteral("进度"));
    const int count = m_cells->RowCount();
    for (int row = 1; row < count; ++row) {
        if (progress && row % 100 == 0)
            progress->SetPosition(row * 100 / count);
        if (m_cells->IsRowEmpty(row) || SheetTable::IsFooter(*m_cells, row, Number))
            continue;
        ++m_read;
        try {
            read(row);
        } catch (const Error &error) {
            m_readErrors += ImportEntry(QStringLiteral("行:%1 ").arg(row + 1), error.Message());
        }
    }
}

QString ScheduleSheet::Text(int row, int column) const
{
    switch (m_kinds.value(column, SheetCell::Shown)) {
    case SheetCell::Amount:
        return m_cells->AmountText(column, row).trimmed();
    case SheetCell::Date:
        return m_cells->DateText(column, row).trimmed();
    default:
        break;
    }
    const QString text = CellTexts::Said(m_cells->Text(column, row).trimmed());
    if (column > Number && CellTexts::HasLostDigits(text, m_cells->IsNumber(column, row)))
        throw Refusal(ecMessage, LostDigitsText(QStringLiteral("【%1】").arg(m_cells->Text(column, 0).remove(u'*'))));
    return text;
}

QString ScheduleSheet::Filled(int row, int column, const QString &caption) const
{
    const QString text = Text(row, column);
    RequireText(caption, text);
    return text;
}

INsrItem *ScheduleSheet::Person(int row) const
{
    return FindSheetPerson(Text(row, Name), Text(row, Document), Text(row, Number));
}

INsrItem *FindSheetPerson(const QString &name, const QString &document, const QString &number, bool withLeft)
{
    const QString caption = QStringLiteral("证件类型");
    const QString code = document.isEmpty() ? SheetPersons::CodeOfNumber(number) : SheetPersons::CodeOf(document);
    if (code.isEmpty()) {
        RequireText(caption, document);
        RefuseText(caption, document);
    }
    RequireText(QStringLiteral("证件号码"), number);
    INsrItem *const person = GetTaxNsrManager()->FindNsrByCertificate(code, number);
    if (!person && CellTexts::HasLostDigits(number, false))
        throw Refusal(ecMessage, LostDigitsText(QStringLiteral("【证件号码】")));
    if (!person)
        throw Refusal(ecMessage, QStringLiteral("【%1：%2】在系统中不存在，无法导入").arg(name, number));
    if (!SheetPersons::IsNamed(*person, name))
        throw Refusal(ecMessage, OtherNameText(*person, name));
    constexpr int abnormal = 1;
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
    return ImportReport(m_read, good, {m_readErrors, m_checkErrors});
}

QString ImportReport(int read, int good, const QStringList &errors)
{
    const QString end = QStringLiteral("\r\n");
    const QString line = QString(51, QLatin1Char('=')) + end;
    QString told;
    for (const QString &text : errors) {
        if (!text.isEmpty())
            told += end + text + end;
    }
    return end + line
        + QStringLiteral("共读取[%1]条信息，其中[%2]条信息正确，%3导入。")
              .arg(read)
              .arg(good)
              .arg(good > 0 ? QStringLiteral("可以") : QStringLiteral("不可以"))
        + end + line + end + (told.isEmpty() ? QString() : QStringLiteral("错误信息如下：") + told);
}
