/*
 * Wraps a spreadsheet service around one template: the constructor opens it, the writing methods
 * work on the chosen sheet, and Save writes the result. Failures to open, choose, insert or save
 * become a Refusal with a text for the user.
 */
#include "ExportBook.h"

#include "frame/Module.h"
#include "frame/Painting.h"
#include "frame/services/GlobalVars.h"
#include "income/Refusal.h"
#include "income/sheets/OwnWorkbook.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QFileInfo>

ExportBook::ExportBook(const QString &templateName, const QString &missing) : m_excel(NewExcelService())
{
    const QString file = GlobalDKDJSubAppInfo()->Path() + templateName;
    if (!QFileInfo::exists(file))
        throw Refusal(ecMessage, missing.isEmpty() ? QStringLiteral("[%1]模板文件没有找到。").arg(file) : missing);
    if (!m_excel->Open(file)) {
        const QString reason = m_excel->LastError();
        throw Refusal(ecMessage, reason.isEmpty() ? QStringLiteral("读取文件出错。") : reason);
    }
    // The active sheet is chosen to begin with, so a template with a single sheet needs no Choose.
    m_sheet = m_excel->ActiveSheet();
    m_cells = m_sheet->Cells();
}

void ExportBook::Choose(const QString &sheet)
{
    m_sheet = m_excel->Sheets()->Find(sheet);
    if (!m_sheet)
        throw Refusal(ecMessage, QStringLiteral("Excel模板文件读取出错。"));
    // The cells belong to a sheet and have to change along with it, or Write would go on in the
    // one before.
    m_cells = m_sheet->Cells();
}

// An empty cell matches no branch, so what the template has there stays.
void ExportBook::Write(int column, int row, const ExportCell &cell)
{
    if (const auto *const text = std::get_if<QString>(&cell))
        m_cells->WriteText(column, row, *text);
    else if (const auto *const amount = std::get_if<Money>(&cell))
        m_cells->WriteNumber(column, row, amount->ToDouble());
    else if (const auto *const number = std::get_if<double>(&cell))
        m_cells->WriteNumber(column, row, *number);
    else if (const auto *const exact = std::get_if<FourDecimals>(&cell))
        m_cells->WriteNumberWithDecimals(column, row, exact->value.ToDouble(), 4);
    else if (const auto *const date = std::get_if<QDate>(&cell))
        m_cells->WriteDate(column, row, *date);
}

void ExportBook::InsertRows(int row, int count)
{
    // PaintDuring returns nothing that is used here, so the result comes out through the flag.
    bool hasRoom = false;
    PaintDuring([&] { hasRoom = m_sheet->InsertRows(row, count); });
    if (!hasRoom)
        throw Refusal(ecMessage, QStringLiteral("数据过多，超出了Excel文件的最大行数，无法导出。"));
}

void ExportBook::Merge(int firstColumn, int firstRow, int lastColumn, int lastRow)
{
    m_sheet->MergeCells(firstColumn, firstRow, lastColumn, lastRow);
}

void ExportBook::Save(const QString &fileName)
{
    bool isSaved = false;
    PaintDuring([&] { isSaved = m_excel->SaveAs(fileName); });
    if (!isSaved)
        throw Refusal(ecMessage, QStringLiteral("写文件失败，失败原因：%1").arg(m_excel->LastError()));
}
