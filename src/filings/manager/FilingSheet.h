#pragma once

#include "Filing.h"
#include "income/Refusal.h"
#include "interfaces/spreadsheet/IExcelService.h"

#include <functional>
#include <optional>

struct IProgressView;

// Workbooks of filings. Template, export and import have one layout: captions with their values, a line of headings,
// the rows, and 合计 below them; each kind of rows has a sheet. Column files say what is in it, so that an export can
// be read again.
class FilingSheet {
public:
    struct OtherForm final : Refusal { // it is a workbook of something else
        using Refusal::Refusal;
    };
    // Raises when the file can't be read, when it has no rows in the form of the table, and when something in it isn't
    // understood: a column or sheet under another name, a unit other than yuan.
    FilingSheet(const QString &fileName, const FilingKind &kind, const QString &table);

    // What the workbook has for a head field, or for one of the company; nothing when the caption is missing.
    std::optional<QString> Head(const QString &property) const;
    void TakeHead(TFiling &filing) const; // raises when a caption is missing

    struct Fault {
        QString sheet; // empty when there is only one
        int line;
        QString text;
    };
    // The good rows, ready to be stored with the filing; check raises what is wrong with one.
    using Check = std::function<void(TFilingRow &)>;
    std::vector<Ref<TFilingRow>> ReadRows(const TFiling &filing, const Check &check, IProgressView *view,
                                          bool withPersonsWhoLeft = false);
    int CountRead() const { return m_read; }
    int Line() const { return m_line; } // that is being checked, from 1
    const std::vector<Fault> &Faults() const { return m_faults; }
    QString Report(int good) const;
    QStringList FaultLines() const; // "第6行：" and what is wrong

    static void Write(const TFiling &filing, const QString &fileName, IProgressView *view); // with its rows

private:
    struct Column {
        QString caption, property;
        int type = 0, index = 0; // in the sheet
        bool hasTotal = false, isMust = false;
    };
    struct Part {
        const FilingRows *rows;
        Ref<IExcelSheet> sheet;
        int headings;
        std::vector<Column> columns;
        QStringList missing; // headings that the form has
    };
    static std::optional<Part> Locate(const FilingRows &rows, IExcelSheet *sheet, bool isNamed = true);
    static QStringList Strange(const Part &part);
    QStringList StrangeSheets() const;
    bool IsOf(const char *title) const;
    static std::optional<std::pair<int, int>> FindCaption(const Part &part, const QString &caption);

    const FilingTable &m_table;
    Ref<IExcelService> m_excel; // our own: another workbook may be open in the shared one
    std::vector<Part> m_parts;
    int m_read = 0, m_line = 0;
    std::vector<Fault> m_faults;
};

// The path of an import template that ships.
QString FilingTemplate(const char *title);
