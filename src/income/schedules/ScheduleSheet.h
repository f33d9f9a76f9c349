#pragma once

#include "frame/sheets/ImportSheet.h"
#include "income/Export.h"

#include <QStringList>

#include <functional>

struct INsrItem;
struct IProgressView;

// A workbook with the columns of a schedule's template, wherever they stand: a line for each record, with name,
// document and its number. Of several such sheets the one is read that was open when the file was saved. Faults are
// gathered and told in one report. The functions that read a line raise what is wrong with it.
class INCOME_API ScheduleSheet {
public:
    // The headings begin with name, document and number; columns count in their order. Raises when the file can't be
    // read, with the missing headings, or with the refusal when it is no such list at all.
    ScheduleSheet(const QString &fileName, const QStringList &headings, const QString &refusal);

    // Rows that say nothing yet count for nothing.
    void ReadRows(IProgressView *progress, const std::function<void(int row)> &read,
                  const std::function<bool(int row)> &saysNothing = {});
    void Expect(int column, SheetCell kind) { m_kinds.insert(column, kind); } // in place of the text that is shown
    QString Text(int row, int column) const;
    QString Filled(int row, int column, const QString &caption) const;
    INsrItem *Person(int row) const;

    void Tell(const QString &prefix, const QString &message); // what the check of the records found
    QString Report(int good) const;

private:
    bool Locate(const SheetTable &table, const QStringList &headings, QStringList &missing);

    Ref<IExcelService> m_excel;
    SheetTable m_table;
    std::vector<int> m_places; // of the columns in the sheet; -1 for a document type that the number tells
    QHash<int, SheetCell> m_kinds;
    int m_read = 0;
    QString m_readErrors;
    QString m_checkErrors;
};

// Whom a line names by document. Raises what is wrong; those who have left are found only when they are wanted.
INCOME_API INsrItem *FindSheetPerson(const QString &name, const QString &document, const QString &number,
                                     bool withLeft = false);
// What a user reads about a sheet before it is imported. Entries are made with ImportEntry.
INCOME_API QString ImportReport(int read, int good, const QStringList &errors);
INCOME_API QString ImportEntry(const QString &prefix, const QString &message);
[[noreturn]] INCOME_API void RefuseText(const QString &caption, const QString &text); // that a cell may not have
