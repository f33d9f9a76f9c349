/*
 * Edits a caller's list of rows in a grid whose columns are described by FilledColumn entries.
 * Show hands in the list; after that the kind of a column decides how CellText displays a stored
 * value, which editor NewEditor opens and how Take turns typed text back into its stored form.
 * Name and Number cells differ: their editor gives the row a whole person, chosen from lists that
 * PersonChoice builds at first use. Add and Delete work directly on the list from Show and keep at
 * least one row in it, which Add relies on.
 */
#include "FilledRows.h"

#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVEdit.h"
#include "controls/forms/Handlers.h"
#include "controls/grid/EditLink.h"
#include "controls/grid/VstUtils.h"
#include "frame/PersonNames.h"
#include "frame/Quantities.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QBoxLayout>
#include <QTreeView>

namespace {

const QString AddWord = QStringLiteral("增加"), DeleteWord = QStringLiteral("删除");
const QString PleaseChoose = QStringLiteral("－请选择－");

QString ValueOf(const IBusinessObject &row, const FilledColumn &column)
{
    return row.GetPropValueByName(QLatin1String(column.property));
}

// A fraction with six decimals is a percentage with four.
QString PercentText(SixDecimals fraction)
{
    // The count is carried over unchanged and merely read with two decimals fewer: 0.123456 has
    // the count 123456, which as a percentage is 12.3456.
    return PropertyKind<Percentage>::Text({Money::FromCount(fraction.count)});
}

// Gives the row whoever was picked; what was typed and not picked changes nothing.
class PersonPick final : public TPropertyEditLink {
public:
    PersonPick(const TIntelligentSearch &entries, IFilingRow &row) : TPropertyEditLink(etSearch), m_row(row)
    {
        // The entries are captured by reference, so the PersonChoice that owns them has to outlive
        // the editor.
        OnSearchPopup = [&entries](TIntelligentSearch &search, const TVSTCell &) { search.ShareItems(entries); };
    }

    void BeginEdit() override
    {
        // Connected before the base opens the editor, so that a pick made from then on is heard.
        // With the search field as context, the connection ends when the field is destroyed.
        QObject::connect(Search(), &TIntelligentSearch::CompleteSelect, Search(), [this](IInterface *data) {
            m_isPicked = true;
            m_person = As<INsrItem>(data);
        });
        TPropertyEditLink::BeginEdit();
    }
    bool EndEdit() override
    {
        const QString chosen = Search()->ContentText();
        // Without a pick from the list, text that differs from the cell is still looked at.
        // Emptied text counts as picking nobody and clears the person. Other text is tried with
        // Pick, whose success is reported through CompleteSelect; when it fails, the row stays as
        // it was. Unchanged text does nothing.
        if (!m_isPicked && chosen != CellText() && (chosen.isEmpty() || !Search()->Pick(chosen)))
            m_isPicked = chosen.isEmpty();
        if (m_isPicked)
            m_row.SetPerson(m_person.Get());
        return true;
    }

private:
    TIntelligentSearch *Search() const { return qobject_cast<TIntelligentSearch *>(Editor()); }

    IFilingRow &m_row; // the grid keeps it
    // Needed beside m_person, which is null both when nothing was picked and when the person is to
    // be cleared.
    bool m_isPicked = false;
    Ref<INsrItem> m_person;
};

std::unique_ptr<TPropertyEditLink> PositionList(const QString &code)
{
    auto link = std::make_unique<TPropertyEditLink>(etList);
    link->OnComboPopup = [code](TKRVComboBox &list, const TVSTCell &) {
        const Ref<IZIWUCodeDict> positions = GetZIWUCodeDict();
        list.addItem(PleaseChoose, QString());
        for (const QString &each : positions->GetCodeList().split(QStringLiteral("\r\n"), Qt::SkipEmptyParts))
            list.addItem(positions->GetNameByCode(each), each);
        // A code that isn't in the list gives -1 from findData, which is raised to 0, the entry
        // that asks for a choice.
        list.setCurrentIndex(std::max(0, list.findData(code)));
    };
    return link;
}

} // namespace

PersonChoice::PersonChoice(bool onlyReported) : m_onlyReported(onlyReported) { }

PersonChoice::~PersonChoice() = default;

// Fills both lists at the first call and returns the one that fits; a kind other than Name gets
// the numbers. Later calls reuse them, so persons who are added afterwards don't turn up in them.
const TIntelligentSearch &PersonChoice::By(FilledColumn::Kind kind)
{
    if (!m_names) {
        m_names = std::make_unique<TIntelligentSearch>();
        m_numbers = std::make_unique<TIntelligentSearch>();
        m_persons = GetTaxNsrManager()->NewNsrItems();
        m_persons->Assign(GetTaxNsrManager()->GetAllNsrItems());
        // Built from all persons, including those whom m_onlyReported skips below.
        const PersonNames names(*m_persons);
        for (int index = 0; index < m_persons->GetCount(); ++index) {
            INsrItem *const person = m_persons->GetNsrItem(index);
            if (m_onlyReported && person->SBZT() != nssSubmitted)
                continue;
            m_names->AddItem(names.Of(*person), person);
            m_numbers->AddItem(QStringLiteral("%1[%2]").arg(person->ZZHM(), person->XM()), person);
        }
    }
    return kind == FilledColumn::Name ? *m_names : *m_numbers;
}

// The columns are kept as a span and the persons by reference, and the grid's callbacks read both
// later, so they have to outlive this widget.
FilledRows::FilledRows(const char *panel, std::span<const FilledColumn> columns, PersonChoice &persons, bool hasTotals)
    : m_columns(columns), m_persons(persons), m_grid(new TVSTGridViewer(this))
{
    setObjectName(QLatin1String(panel));
    TVstUtils::InitVst(m_grid, false, hasTotals);
    // Rows have to stay in the order of m_rows: CellText takes the line number and the last row
    // from the position in the grid.
    m_grid->SetAllowSort(false);
    m_grid->SetRowHeight(36);
    m_grid->SetHeaderHeight(40);
    // With the columns Line, Name, Amount the first two are fixed and the third scrolls. Without a
    // Name column none is fixed.
    bool isFixed = std::ranges::find(columns, FilledColumn::Name, &FilledColumn::kind) != columns.end(); // up to it
    for (const FilledColumn &column : columns) {
        const bool isNumber = column.kind == FilledColumn::Amount || column.kind == FilledColumn::Percent
            || column.kind == FilledColumn::Price || column.kind == FilledColumn::Line;
        const Qt::Alignment alignment = isNumber ? Qt::AlignRight : Qt::AlignLeft;
        // Columns without a total show a fixed text in the footer instead of a count; in the Line
        // column it becomes the label of the totals if another column has one.
        TVSTFooterColumn footer{smCount, QStringLiteral("---"), alignment};
        if (column.hasTotal)
            footer = {smSum, column.kind == FilledColumn::Percent ? QStringLiteral("0.0000") : QStringLiteral("0.00"),
                      alignment};
        else if (column.kind == FilledColumn::Line && std::ranges::any_of(columns, &FilledColumn::hasTotal))
            footer.DisplayFormat = QStringLiteral("合计");
        m_grid->Columns.Add({.Caption = QString::fromUtf8(column.caption),
                             .PropName = QLatin1String(column.property),
                             .Width = column.width,
                             .Alignment = alignment,
                             .Fixed = isFixed,
                             .Editable = column.kind != FilledColumn::Line && column.kind != FilledColumn::Document
                                 && column.kind != FilledColumn::Links,
                             .Links = column.kind == FilledColumn::Links,
                             .SortType = stNone,
                             .Footer = footer});
        isFixed = isFixed && column.kind != FilledColumn::Name;
    }
    m_grid->BuildColumns();
    m_grid->OnGetText = [this](const TVSTCell &cell) { return CellText(cell); };
    m_grid->OnCreateEditor = [this](const TVSTCell &cell) { return NewEditor(cell); };
    m_grid->OnNewText = [this](const TVSTCell &cell, const QString &text) { return Take(cell, text); };
    m_grid->OnSummary = [this](const TVSTColumn &column, PropertyValue &value) {
        if (column.Footer.SummaryType == smSum)
            value = Total(column.PropName);
        // False leaves a column that isn't summed to the grid's own summary.
        return column.Footer.SummaryType == smSum;
    };
    m_grid->OnLinkClick = [this](const TVSTCell &cell, const QString &word) {
        Handle("FilledRows.OnLinkClick", [&] {
            // An open cell is finished first, since Add and Delete set the rows anew. If its text
            // isn't accepted, the click has no effect.
            if (m_grid->EndEdit())
                word == AddWord ? Add() : Delete(As<IFilingRow>(cell.Row));
        });
    };
}

// Puts a blank row into the caller's own list when that is empty, even if the grid can't be
// edited, and selects the last row.
void FilledRows::Show(IItems *rows, bool isOpen)
{
    m_rows = rows;
    m_grid->SetEditable(isOpen);
    if (rows->GetCount() == 0)
        rows->Add(NewRow().Get());
    Refresh(rows->GetCount() - 1);
}

// Hands the rows to the grid again after a change of the list. The index must be that of an
// existing row, which holds because the list is never left empty.
void FilledRows::Refresh(int selected)
{
    m_grid->SetRows(m_rows);
    m_grid->Select(m_rows->At<IBusinessObject>(selected));
}

void FilledRows::TakeFocus()
{
    m_grid->Main()->setFocus();
}

QString FilledRows::CellText(const TVSTCell &cell) const
{
    const FilledColumn &column = ColumnOf(cell);
    switch (column.kind) {
    case FilledColumn::Line:
        return QString::number(cell.Index.row() + 1);
    case FilledColumn::Document:
        return GetZZLXCodeDict()->GetNameByCode(ValueOf(*cell.Row, column));
    case FilledColumn::Position:
        return GetZIWUCodeDict()->GetNameByCode(ValueOf(*cell.Row, column));
    case FilledColumn::Percent:
        return PercentText(SixDecimals::FromText(ValueOf(*cell.Row, column)));
    case FilledColumn::Price:
        return QString::number(ValueOf(*cell.Row, column).toDouble(), 'f', 6);
    case FilledColumn::Links:
        if (!m_grid->IsEditable())
            return {};
        // With OnlyLastAdds and three rows, the first two offer just the word for deleting and the
        // third offers both. OnLinkClick compares the clicked word with AddWord, so the same
        // constants have to be used here.
        return OnlyLastAdds && cell.Index.row() + 1 < m_grid->RowCount() ? DeleteWord
                                                                         : AddWord + QStringLiteral("  ") + DeleteWord;
    default:
        return ValueOf(*cell.Row, column);
    }
}

std::unique_ptr<TVSTEditLink> FilledRows::NewEditor(const TVSTCell &cell)
{
    const FilledColumn &column = ColumnOf(cell);
    switch (column.kind) {
    case FilledColumn::Name:
    case FilledColumn::Number:
        return std::make_unique<PersonPick>(m_persons.By(column.kind), *As<IFilingRow>(cell.Row));
    case FilledColumn::Amount:
    case FilledColumn::Percent:
    case FilledColumn::Price: {
        constexpr int longest = 18;
        // The limit of 18 counts characters, so a decimal point uses one of them.
        auto link = std::make_unique<TPropertyEditLink>(etRate); // nothing that is typed is rounded
        link->OnEditorCreated = [](TPropertyEditLink &created) {
            qobject_cast<TKRVEdit *>(created.Editor())->setMaxLength(longest);
        };
        return link;
    }
    case FilledColumn::Day:
        return std::make_unique<TPropertyEditLink>(etDate);
    case FilledColumn::Position:
        return PositionList(ValueOf(*cell.Row, column));
    default:
        return std::make_unique<TPropertyEditLink>(etText);
    }
}

// Stores typed text in the row, converted by the kind of the column. The row is written after the
// conversion, so text that can't be parsed leaves the old value in place; the user is told which
// column is meant, and false is returned.
bool FilledRows::Take(const TVSTCell &cell, const QString &text)
{
    const FilledColumn &column = ColumnOf(cell);
    QString value = text;
    try {
        if (column.kind == FilledColumn::Percent)
            value =
                SixDecimals{PropertyKind<Percentage>::Parse(text.isEmpty() ? QStringLiteral("0") : text).value.Count()}
                    .ToText();
        else if (column.kind == FilledColumn::Position)
            value = GetZIWUCodeDict()->GetCodeByName(text);
        else if (column.kind == FilledColumn::Amount && text.isEmpty())
            value = QStringLiteral("0");
        cell.Row->SetPropValueByName(QLatin1String(column.property), value);
    } catch (const Error &) {
        // A caption may have several parts divided by a bar; the last part names the column
        // itself.
        const QString caption = QString::fromUtf8(column.caption).section(u'|', -1);
        GlobalUIService()->ShowInfo(QStringLiteral("【%1】填写不正确。").arg(caption));
        return false;
    }
    // A new value can also show outside its own cell, for instance in the footer.
    m_grid->Refresh();
    return true;
}

// Adds up a property over all rows, not just the visible ones. Fractions are summed as
// percentages, to match what their cells show: 0.5 and 0.25 give 75.0000. Show must have set
// m_rows before.
Money FilledRows::Total(const QString &property) const
{
    Money total;
    for (int index = 0; index < m_rows->GetCount(); ++index) {
        const QString text = m_rows->At<IBusinessObject>(index)->GetPropValueByName(property);
        // The footer hands over just the name of the property, so its kind is looked up in the
        // columns.
        const bool isFraction = std::ranges::any_of(m_columns, [&](const FilledColumn &column) {
            return column.kind == FilledColumn::Percent && property == QLatin1String(column.property);
        });
        total += isFraction ? Money::FromCount(SixDecimals::FromText(text).count) : PropertyText::ToMoney(text);
    }
    return total;
}

void FilledRows::Add()
{
    const int count = m_rows->GetCount();
    // MayAdd is optional and is asked about the last row, which exists because the list is never
    // empty.
    if (MayAdd && !MayAdd(*m_rows->At<IFilingRow>(count - 1)))
        return;
    m_rows->Add(NewRow().Get());
    // The count from before the addition is the index of the new row, so this selects it and the
    // focused cell read next lies in it.
    Refresh(count);
    // On to whom it is about.
    TVSTCell cell = m_grid->GetFocusedCell();
    const auto name = std::ranges::find(m_columns, FilledColumn::Name, &FilledColumn::kind);
    // The position in m_columns serves as the grid's column number, which holds because the
    // constructor adds the columns in that order. Without a Name column the second one is taken,
    // at index 1.
    cell.Column = static_cast<int>(name == m_columns.end() ? 1 : name - m_columns.begin());
    cell.Index = cell.Index.siblingAtColumn(cell.Column);
    m_grid->Main()->setFocus();
    m_grid->Main()->setCurrentIndex(cell.Index);
}

void FilledRows::Delete(IFilingRow *row)
{
    // A blank row goes without a question, as nothing is lost with it.
    if (AsksToDelete && !row->IsBlankRow() && !GlobalUIService()->Confirm(QStringLiteral("是否删除当前行数据？")))
        return;
    int place = 0;
    // The search has no end of its own, so the row must be in m_rows.
    while (m_rows->At<IFilingRow>(place) != row)
        ++place;
    m_rows->Delete(place);
    if (m_rows->GetCount() == 0)
        m_rows->Add(NewRow().Get());
    // Selects the row that moved up into the gap, or the new last one: after deleting index 2 of
    // three rows, index 1 is selected.
    Refresh(std::min(place, m_rows->GetCount() - 1));
    m_grid->Main()->setFocus();
}
