#pragma once

#include "controls/Export.h"
#include "interfaces/dictionaries/IInterLigentMatchDict.h"
#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/spreadsheet/IExcelService.h"

#include <QHash>
#include <QStringList>

// A column of the user's sheet.
struct TExcelColumnInfoItem {
    QString ExcelCaption; // its letter, "A" to "BD"
    QString Caption; // its heading, without blanks and stars
    QString XTSBX; // the system's column that it fills; empty when it fills none
    int ColumnIndex = 0;
    QString ZDM; // the property of that column
};

// Finds headings, data and columns in a user's file: by the system's own captions, then by the names that the
// caption dictionary knows for them. Of two columns that could fill the same property the better match gets it.
class CONTROLS_API TExcelDataEncode {
public:
    TExcelDataEncode();

    // Those of the columns with IsImport take part. False when the file can't be read or has no data below a
    // heading for the identity number.
    bool LoadExcel(const QString &fileName, const IColumnInfos &columns);
    bool LoadText(const QString &fileName, const IColumnInfos &columns); // headings separated by tab, comma or "~~"

    const std::vector<TExcelColumnInfoItem> &GetColumnItems() const { return m_items; }
    const TExcelColumnInfoItem *FindByProperty(const QString &propName) const;
    QString GetCellText(int column, int row) const;
    int GetFirstDataRow() const { return m_firstDataRow; }
    int GetLastDataRow() const { return m_lastDataRow; }
    int GetFirstColumn() const { return m_firstColumn; }
    int GetLastColumn() const { return m_lastColumn; }

private:
    struct SystemColumn {
        QString caption;
        QString propName;
    };

    void Prepare(const IColumnInfos &columns);
    bool FindHeader(IExcelSheets &sheets);
    void FindDataStart();
    void FindDataEnd();
    void BuildColumnItems();
    void MatchColumn(const QString &caption, int column);
    void SetColumnMapping(const QString &caption, const QString &propName, int column, int level);
    void ResolveConflict(const QString &caption, const QString &propName, int column, int level);
    void MapByColumnList(const QString &caption, int column);
    const SystemColumn *FindCaption(const QString &caption) const;

    Ref<IExcelService> m_excel; // of its own, since the user's file stays open
    Ref<IInterLigentMatchDict> m_dictionary;
    IExcelCells *m_cells = nullptr;
    std::vector<SystemColumn> m_columns;
    std::vector<TExcelColumnInfoItem> m_items;
    QHash<QString, int> m_levels; // by which match a property got its first column
    QStringList m_headerWords;
    int m_keyColumn = -1; // with the identity numbers
    int m_headerRow = -1;
    int m_firstColumn = -1;
    int m_lastColumn = -1;
    int m_firstDataRow = -1;
    int m_lastDataRow = -1;
};

// A workbook service apart from the shared one; raises when there is none.
CONTROLS_API Ref<IExcelService> NewExcelService();
