#pragma once

#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/spreadsheet/ExcelColumnInfoRec.h"
#include "interfaces/spreadsheet/IExcelService.h"

#include <QStringList>

// The headings of a file to be imported, and an example of what stands below them.
class TSheetHead {
public:
    TSheetHead(); // raises without a spreadsheet service

    // Finds the headings by the columns for name and identity number, which every import has. When there are none,
    // or no data, missing names the column.
    bool Open(const QString &fileName, QString &missing);

    QStringList Headings() const; // of all columns, without stars; one that is there already gets its number
    QString Heading(int column) const { return Cell(column, m_headerRow); }
    int IndexOfHeading(const QString &text) const; // -1 when absent
    QString Sample(int column) const { return Cell(column, m_dataRow); }
    QStringList HiddenRows() const; // the numbers of those that hold data
    quint32 Hash() const; // the same for all files with these headings
    QString LastError() const { return m_excel->LastError(); }

    // The headings in the first row of a template; 0 when it can't be read.
    static quint32 HashOfTemplate(const QString &fileName);
    // What a file with the template's headings fills, in its order.
    TExcelColumnInfoRecs RulesOfTemplate(const IColumnInfos &columns) const;

private:
    QString Cell(int column, int row) const { return m_cells ? m_cells->Text(column, row).trimmed() : QString(); }

    Ref<IExcelService> m_excel; // keeps the file open as long as the user chooses
    IExcelCells *m_cells = nullptr;
    int m_headerRow = -1;
    int m_dataRow = -1;
};

// What the user has confirmed for files with these headings, by property; empty when there is nothing.
QHash<QString, QString> LoadImportRules(const QString &ruleKey, quint32 hash);
void SaveImportRules(const QString &ruleKey, quint32 hash, const TExcelColumnInfoRecs &rules);
