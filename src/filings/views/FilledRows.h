#pragma once

#include "controls/grid/GridViewer.h"
#include "interfaces/filings/IFiling.h"
#include "interfaces/frame/Money.h"
#include "interfaces/taxpayer/INsrItems.h"

#include <QWidget>

#include <functional>
#include <span>

class TIntelligentSearch;

// A column of rows that are filled in the list itself.
struct FilledColumn {
    enum Kind {
        Line, // the row's number
        Name, // of its person; he is chosen by it, or by his number
        Document,
        Number,
        Text,
        Amount,
        Percent, // of a fraction
        Price, // six decimals
        Day,
        Position, // code
        Links, // 增加 and 删除
    };

    Kind kind;
    const char *caption;
    int width;
    const char *property = "";
    bool hasTotal = false;
};

// Whom the cells offer. One list serves them all, made when the first one needs it.
class PersonChoice {
public:
    explicit PersonChoice(bool onlyReported);
    ~PersonChoice();

    const TIntelligentSearch &By(FilledColumn::Kind kind);

private:
    const bool m_onlyReported;
    Ref<INsrItems> m_persons; // live as long as the lists
    std::unique_ptr<TIntelligentSearch> m_names, m_numbers;
};

// The rows of one list of a filing. There is always one to be filled.
class FilledRows final : public QWidget {
public:
    FilledRows(const char *panel, std::span<const FilledColumn> columns, PersonChoice &persons, bool hasTotals);

    std::function<Ref<IFilingRow>()> NewRow;
    std::function<bool(const IFilingRow &last)> MayAdd; // unset: always
    bool OnlyLastAdds = false; // 增加 stands in the last row
    bool AsksToDelete = false; // a row that has something

    void Show(IItems *rows, bool isOpen); // adds the row to be filled
    bool EndEdit() { return m_grid->EndEdit(); }
    void TakeFocus();

private:
    const FilledColumn &ColumnOf(const TVSTCell &cell) const { return m_columns[static_cast<size_t>(cell.Column)]; }
    QString CellText(const TVSTCell &cell) const;
    std::unique_ptr<TVSTEditLink> NewEditor(const TVSTCell &cell);
    bool Take(const TVSTCell &cell, const QString &text);
    Money Total(const QString &property) const;
    void Add();
    void Delete(IFilingRow *row);
    void Refresh(int selected);

    const std::span<const FilledColumn> m_columns;
    PersonChoice &m_persons;
    TVSTGridViewer *m_grid;
    IItems *m_rows = nullptr;
};
