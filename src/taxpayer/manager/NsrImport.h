#pragma once

#include "NsrCells.h"
#include "TaxNsrManager.h"
#include "frame/sheets/ImportSheet.h"

// One line of a user's sheet becomes a person: whole, as it will be stored, or with all that is wrong with it.
class TTaxNsrManager::Import {
public:
    Import(const TTaxNsrManager &manager, const ImportSheet &sheet); // raises when a column is missing

    std::vector<int> Lines() const { return m_sheet.DataRows({m_name, m_number}); }
    Ref<TNsrItem> Read(int line);
    static int LineOf(const TNsrItem &person); // -1 for who was not read from a sheet

private:
    void ReadCells(TNsrItem &person);
    void Check(const TNsrItem &person, const TNsrItem *known);
    void Find(const char *column, const QString &message);

    const TTaxNsrManager &m_manager;
    const ImportSheet &m_sheet;
    std::vector<std::pair<const NsrSheetColumn *, int>> m_columns; // with the places of their rules
    int m_name = -1, m_number = -1;
    NsrCells m_cells;
    int m_line = 0;
    QString m_findings;
};
