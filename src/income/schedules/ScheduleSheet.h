#pragma once

#include "income/Export.h"
#include "interfaces/spreadsheet/IExcelService.h"

#include <QStringList>

#include <functional>

struct INsrItem;
struct IProgressView;

// A workbook in the form of a schedule's template: a line for each record, with name, document and its number in the
// first columns. Faults are gathered and told in one report. The functions that read a line raise what is wrong with
// it.
class INCOME_API ScheduleSheet {
public:
    // Raises when the file can't be read, or with the refusal when a heading is missing.
    ScheduleSheet(const QString &fileName, const QStringList &headings, const QString &refusal);

    void ReadRows(IProgressView *progress, const std::function<void(int row)> &read);
    QString Text(int row, int column) const { return m_cells->Text(column, row).trimmed(); }
    QString Filled(int row, int column, const QString &caption) const;
    INsrItem *Person(int row) const;

    void Tell(const QString &prefix, const QString &message); // what the check of the records found
    QString Report(int good) const;

private:
    Ref<IExcelService> m_excel;
    IExcelCells *m_cells = nullptr;
    int m_read = 0;
    QString m_readErrors;
    QString m_checkErrors;
};

[[noreturn]] INCOME_API void RefuseText(const QString &caption, const QString &text); // that a cell may not have
