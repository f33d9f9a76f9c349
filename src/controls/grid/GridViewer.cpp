/*
 * Joins a tree view, a model, a footer, an editing helper and a select-all box into one grid
 * widget and keeps them in step. Columns are filled first and BuildColumns carries them over to
 * the header; rows go into the model, after which RowsChanged sorts them again if wanted, brings
 * the selection state up to date and summarizes the footer. Signals of the tree and its header
 * come back through the connections made in the constructor and end in the handlers the page has
 * set, such as OnClick or OnSort. The parts share their state through m, where the flag changing
 * tells widths set by code from widths dragged by the user.
 */
#include "GridViewer.h"

#include "EditLink.h"
#include "GridParts.h"
#include "controls/style/Look.h"
#include "frame/Error.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IPageInfo.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QPainter>
#include <QScrollBar>

namespace {

// Heights are in pixels. SetStyle uses the header height for the footer as well.
struct GridStyle {
    int header;
    int row;
    QRgb headerColour;
    QRgb footerColour;
    QRgb lineColour;
    QRgb oddColour;
    QRgb selectedColour;
    int fontPixels;
};

// The entries are filled by position, so their order must match the fields of GridStyle. Style 1
// is the first entry; another entry also needs the upper bound in SetStyle raised.
constexpr GridStyle Styles[] = {
    {36, 20, 0xfff0f0f0, 0xfff0faff, 0xffe0e0e0, Look::Surface, 0xffe5f7df, 12},
    {36, 36, 0xfff2f2f2, 0xfffffef4, 0xffe0e0e0, 0xfff2f2f2, 0xffe5f7df, 12},
    {36, 36, 0xffe0e0e0, 0xfff7f7f7, 0xffd6d4d6, 0xfffafafa, 0xffe1f1dd, 12},
    {44, 40, Look::SurfaceSoft, Look::SurfaceSoft, Look::Line, Look::Surface, Look::AccentSoft, 14},
};

constexpr int LeastRoom = 100; // beside the fixed columns

// The bars stand beside the rows and the footer, the tree scrolls by bars of its own.
QScrollBar *OuterBar(QScrollBar *inner, QWidget *parent)
{
    auto *outer = new QScrollBar(inner->orientation(), parent);
    const auto follow = [inner, outer] {
        // setRange may clamp the old value. Without the blocker that passing value would go to the
        // inner bar and scroll the tree before the right one is set.
        const QSignalBlocker silent(outer);
        outer->setRange(inner->minimum(), inner->maximum());
        outer->setPageStep(inner->pageStep());
        outer->setSingleStep(inner->singleStep());
        outer->setValue(inner->value());
        outer->setVisible(inner->maximum() > inner->minimum());
    };
    QObject::connect(inner, &QScrollBar::rangeChanged, outer, follow);
    QObject::connect(inner, &QScrollBar::valueChanged, outer, follow);
    // The way back: a move of the outer bar sets the inner one, which calls follow again, and as
    // that is silent the round ends there.
    QObject::connect(outer, &QScrollBar::valueChanged, inner, &QScrollBar::setValue);
    outer->hide();
    return outer;
}

// Runs a handler only if the page has set one and the cell has a row, so callers need not check
// either.
template <class Handler, class... Arguments>
void Call(const Handler &handler, const TVSTCell &cell, const Arguments &...arguments)
{
    if (!handler || !cell.Row)
        return;
    const Ref<IBusinessObject> row(cell.Row); // the handler may give the grid new rows
    handler(cell, arguments...);
}

} // namespace

// The order counts: the tree needs its model before the selection model is connected, and SetStyle
// needs the header, the footer, the spacer and the check box to exist.
TVSTGridViewer::TVSTGridViewer(QWidget *panel) : QWidget(panel), m(std::make_unique<Parts>(*this))
{
    // Thrown before the constructor is done, so the destructor's body does not run; nothing that
    // it deletes has been made yet.
    if (!panel)
        throw Error(QStringLiteral("AParent can not nil!"));
    Look::Apply();
    m->model.SetValueObject(MakeRef<TPropValueObject>());
    m->tree = new TVSTTree(*m, this);
    m->tree->setModel(&m->model);
    m->footer = new TVSTFooter(*m, this);
    m->editing = new TVSTEditing(*m);
    m->selectAll = new QCheckBox(m->tree->header()); // the viewport would scroll it away
    m->selectAll->setObjectName(QStringLiteral("chkSelectAll"));
    m->selectAll->setFocusPolicy(Qt::NoFocus); // Ctrl+A does the same
    m->selectAll->hide();

    auto *layout = new QGridLayout(this);
    // One pixel on each side stays free for the frame that paintEvent draws.
    layout->setContentsMargins(1, 1, 1, 1);
    layout->setSpacing(0);
    layout->addWidget(m->tree, 0, 0);
    layout->addWidget(m->footer, 1, 0);
    QScrollBar *across = OuterBar(m->tree->horizontalScrollBar(), this);
    QScrollBar *down = OuterBar(m->tree->verticalScrollBar(), this);
    layout->addWidget(across, 2, 0);
    auto *beside = new QVBoxLayout; // the header reaches over the bar
    beside->addItem(m->headerSpace = new QSpacerItem(0, 0));
    beside->addWidget(down);
    layout->addLayout(beside, 0, 1);
    for (QScrollBar *bar : {across, down}) // a cell that scrolls away is not edited any more
        connect(bar, &QScrollBar::valueChanged, m->editing, &TVSTEditing::End);
    SetStyle(1);

    // setModel gives the view a new selection model, so a connection made before it would listen
    // to the wrong one.
    connect(m->tree->selectionModel(), &QItemSelectionModel::selectionChanged, this, &TVSTGridViewer::SelectionChanged);
    connect(m->tree->selectionModel(), &QItemSelectionModel::currentChanged, m->tree->viewport(),
            qOverload<>(&QWidget::update));
    // OnClick runs before editing starts and may change the rows, so the index is a persistent
    // one.
    connect(m->tree, &TVSTTree::Clicked, this, [this](const QPersistentModelIndex &index) {
        Call(OnClick, m->model.Cell(index));
        if (m->editing->Start(index))
            m->editing->OpenList();
    });
    // An editor that refuses to end holds the link back.
    connect(m->tree, &TVSTTree::LinkClicked, this, [this](const QPersistentModelIndex &index, const QString &word) {
        if (m->editing->End())
            Call(OnLinkClick, m->model.Cell(index), word);
    });
    connect(m->tree, &QTreeView::doubleClicked, this,
            [this](const QModelIndex &index) { Call(OnDblClick, m->model.Cell(index)); });
    connect(m->tree, &TVSTTree::Resized, this, [this] {
        FixColumns();
        FitAutoSizeColumn();
    });
    connect(m->tree, &TVSTTree::Moved, this, &TVSTGridViewer::PlaceSelectAll);
    connect(m->tree, &TVSTTree::Moved, m->footer, qOverload<>(&QWidget::update));
    connect(m->tree->header(), &QHeaderView::sectionClicked, this, &TVSTGridViewer::SortBy);
    // Takes a new width over into the column, whoever set it. Hiding a section reports width 0,
    // which must not overwrite the width the column has when it is shown again.
    connect(m->tree->header(), &QHeaderView::sectionResized, this, [this](int index, int, int width) {
        m->footer->update();
        m->tree->viewport()->update();
        TVSTColumn *column = Columns.GetItem(index);
        if (!column || width == 0 || column->Width == width)
            return;
        // Resizing to the least width sends this signal again, and that inner call does the
        // storing. Dragged to 25 with a least width of 40, the column ends at 40, and 25 is never
        // stored.
        if (const int least = m->tree->Header()->MinWidth(index); width < least) {
            m->tree->header()->resizeSection(index, least);
            return;
        }
        column->Width = width;
        FixColumns();
        // BuildColumns, the fitting of columns and Widen set changing, so their widths are not
        // reported as the user's choice.
        if (!m->changing)
            emit ColumnResized(index, width);
    });
    // In an empty grid the mark the user has just set is taken back. OnCheckAll, where set,
    // replaces SelectAll altogether.
    connect(m->selectAll, &QCheckBox::clicked, this, [this](bool checked) {
        if (RowCount() == 0)
            SetSelectAllChecked(false);
        else if (OnCheckAll)
            OnCheckAll(checked);
        else
            SelectAll(checked);
    });
    if (!panel->layout())
        (new QVBoxLayout(panel))->setContentsMargins(0, 0, 0, 0);
    panel->layout()->addWidget(this);
    TakeTabPlace(panel);
}

// Tab reaches the rows where they are read: behind what stands above them, not behind all that the page has already.
void TVSTGridViewer::TakeTabPlace(const QWidget *panel)
{
    const auto isOwn = [this](const QWidget *widget) { return widget == this || isAncestorOf(widget); };
    // Walks the focus chain backwards from the tree, past the grid's own widgets and those outside
    // the panel. The chain is a ring through the whole window, so the walk meets the panel at the
    // latest.
    QWidget *before = m->tree->previousInFocusChain();
    while (before != panel && (isOwn(before) || !panel->isAncestorOf(before)))
        before = before->previousInFocusChain();
    // From there on back to the nearest widget that takes Tab. Coming round to the tree means
    // there is none, and the order stays as it is.
    while (before != m->tree && !(before->focusPolicy() & Qt::TabFocus))
        before = before->previousInFocusChain();
    if (before != m->tree)
        setTabOrder(before, m->tree);
}

// No proxy: Tab would come back to the rows where the frame stands in the order, and never leave the page.
void TVSTGridViewer::focusInEvent(QFocusEvent *event)
{
    m->tree->setFocus(event->reason());
}

// The tree is a child widget: left to QWidget it would be deleted only after m, and the model in
// it, had gone. The editing helper goes while the tree still stands.
TVSTGridViewer::~TVSTGridViewer()
{
    delete m->editing;
    delete m->tree; // before the model
}

// Must run after each change to Columns, as the model and the header do not follow by themselves.
// It drops the sort mark and the auto-size column, so both have to be set again afterwards.
void TVSTGridViewer::BuildColumns()
{
    const QScopedValueRollback changing(m->changing, true);
    ShowSortMark({}, true);
    // This and the widths waiting in tooNarrow go by column number, which may now mean another
    // column.
    m->autoSizeColumn = -1;
    m->tooNarrow.clear();
    m->model.ResetColumns();
    for (int index = 0; index < Columns.Count(); ++index) {
        const TVSTColumn &column = *Columns.GetItem(index);
        m->tree->header()->resizeSection(index, qMax(column.Width, m->tree->Header()->MinWidth(index)));
        m->tree->header()->setSectionHidden(index, !column.Visible);
    }
    FixColumns();
    m->tree->setTreePosition(qMax(0, m->tree->FirstColumn(true)));
    m->tree->header()->setVisible(m->tree->FirstColumn(false) >= 0);
    PlaceSelectAll();
    ShowLastColumn();
    // Whether the footer shows depends on the summaries of the columns too, so the last wish is
    // applied again to the new ones.
    SetShowFooter(m->showFooter);
}

// Only the unbroken run of Fixed columns at the start counts. With two of 80 and 120 the viewport
// needs 200 + 100 = 300 pixels; at 299 none is fixed.
void TVSTGridViewer::FixColumns()
{
    int fixed = 0;
    int width = 0;
    for (; fixed < Columns.Count() && Columns.GetItem(fixed)->Fixed; ++fixed)
        width += m->tree->header()->sectionSize(fixed);
    // In a narrow window the others could never be seen.
    m->fixedColumns = width + LeastRoom <= m->tree->viewport()->width() ? fixed : 0;
}

void TVSTGridViewer::SetColumns(std::initializer_list<TVSTColumn> columns)
{
    Columns.Clear();
    for (const TVSTColumn &column : columns)
        Columns.Add(column);
    BuildColumns();
}

// allRows is set before ShowRows, so whatever RowsChanged sets off already finds the new set. Both
// SetRows clear it, or rows of an earlier page would stay behind.
void TVSTGridViewer::SetPage(IPageInfo &pages)
{
    m->allRows = Ref<IItems>(pages.AllItems());
    ShowRows(pages.PageItems());
}

void TVSTGridViewer::SetRows(const IItems *items)
{
    m->allRows = nullptr;
    ShowRows(items);
}

// A null list counts as zero rows, which leaves the lambda no index to be asked for.
void TVSTGridViewer::ShowRows(const IItems *items)
{
    m->model.SetRows(items ? items->GetCount() : 0, [items](int index) { return items->Get(index); });
    RowsChanged();
}

void TVSTGridViewer::SetRows(const std::vector<IBusinessObject *> &rows)
{
    m->allRows = nullptr;
    m->model.SetRows(static_cast<int>(rows.size()), [&](int index) { return rows[static_cast<size_t>(index)]; });
    RowsChanged();
}

// keepSorted is on only after SortRows has sorted here; rows ordered by an OnSort handler are left
// as they come. SelectionChanged is called because the select-all mark depends on the number of
// rows as well.
void TVSTGridViewer::RowsChanged()
{
    if (m->keepSorted)
        m->model.Sort(m->sortColumn, m->ascending);
    SelectionChanged();
    m->footer->Summarize();
}

// For values changed inside the rows: it paints and summarizes again but does not sort.
void TVSTGridViewer::Refresh()
{
    m->tree->viewport()->update();
    m->footer->Summarize();
}

int TVSTGridViewer::RowCount() const
{
    return m->model.Count();
}

// Gives null where the model has no such row. The node holds the reference, the caller gets a
// plain pointer.
IBusinessObject *TVSTGridViewer::Row(int index) const
{
    const TVSTModel::Node *node = m->model.At(index);
    return node ? node->object.Get() : nullptr;
}

IBusinessObject *TVSTGridViewer::GetFocusedData() const
{
    return GetFocusedCell().Row;
}

TVSTColumn *TVSTGridViewer::GetFocusedColumn()
{
    return Columns.GetItem(GetFocusedCell().Column);
}

TVSTCell TVSTGridViewer::GetFocusedCell() const
{
    return m->model.Cell(m->tree->currentIndex());
}

// Returns the rows in the order they stand in the grid, not in the order they were selected,
// whatever order the ranges have.
std::vector<IBusinessObject *> TVSTGridViewer::GetSelectedList() const
{
    std::vector<QModelIndex> selected;
    for (const QItemSelectionRange &range : m->tree->selectionModel()->selection()) {
        for (int row = range.top(); row <= range.bottom(); ++row)
            selected.push_back(m->model.index(row, 0, range.parent()));
    }
    // Rows below others stand behind them.
    const auto path = [this](QModelIndex index) {
        // The row numbers from the top level down to the index. Compared as lists, {2} comes
        // before {2, 0} and that before {3}, so a row below another follows it directly.
        std::vector<int> rows;
        for (; index.isValid(); index = m->model.parent(index))
            rows.insert(rows.begin(), index.row());
        return rows;
    };
    std::sort(selected.begin(), selected.end(), [&](const QModelIndex &left, const QModelIndex &right) {
        const TVSTModel::Node *above = TVSTModel::NodeOf(left)->parent;
        // Under one parent the row numbers alone decide, which saves building two paths for each
        // comparison.
        return above == TVSTModel::NodeOf(right)->parent ? left.row() < right.row() : path(left) < path(right);
    });
    std::vector<IBusinessObject *> rows;
    rows.reserve(selected.size());
    for (const QModelIndex &index : selected)
        rows.push_back(TVSTModel::NodeOf(index)->object.Get());
    return rows;
}

// The selected rows, or the focused one if none is selected; empty only if there is neither.
std::vector<IBusinessObject *> TVSTGridViewer::GetRowsToEdit() const
{
    std::vector<IBusinessObject *> rows = GetSelectedList();
    if (IBusinessObject *const focused = rows.empty() ? GetFocusedData() : nullptr)
        rows.push_back(focused);
    return rows;
}

// Marks live in one of two places: in the nodes if OwnMarks holds, otherwise the selection itself
// is the marks. Without check boxes nothing counts as checked, however much is selected.
std::vector<IBusinessObject *> TVSTGridViewer::GetCheckedList() const
{
    if (!m->checkBoxes)
        return {};
    if (!m->OwnMarks())
        return GetSelectedList();
    std::vector<IBusinessObject *> rows;
    for (int index = 0; index < RowCount(); ++index) {
        if (m->model.At(index)->checked)
            rows.push_back(Row(index));
    }
    return rows;
}

// With own marks OnChecked is told only of rows whose mark really changes. SetChecked, in
// contrast, sets marks without telling it.
void TVSTGridViewer::SelectAll(bool selected)
{
    m->onlyVisited = false;
    if (m->OwnMarks()) {
        for (int index = 0; index < RowCount(); ++index) {
            TVSTModel::Node *node = m->model.At(index);
            if (node->checked == selected)
                continue;
            node->checked = selected;
            if (OnChecked)
                OnChecked(node->object.Get(), selected);
        }
        SetSelectAllChecked(selected && RowCount() > 0);
        m->tree->viewport()->update();
    } else if (selected) {
        m->tree->selectAll();
    } else {
        m->tree->clearSelection();
    }
}

// Keeps the current column, or takes the first when there is no current cell and its column is -1.
// A row that is not in the grid changes nothing.
void TVSTGridViewer::Select(IBusinessObject *row)
{
    const QModelIndex index = m->model.IndexOf(row);
    if (!index.isValid())
        return;
    const QModelIndex cell = m->tree->Shown(index.siblingAtColumn(qMax(0, m->tree->currentIndex().column())));
    m->Visit(row);
    m->tree->selectionModel()->setCurrentIndex(cell, QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
    m->tree->scrollTo(cell);
}

// Two or more selected rows always count as ticked; a single one does not while onlyVisited is
// set.
bool TVSTGridViewer::HasTicked() const
{
    const size_t selected = GetSelectedList().size();
    return selected > 1 || (selected == 1 && !m->onlyVisited);
}

// Where the selection serves as the marks, a row merely visited would be returned by
// GetCheckedList. Rows that were really ticked stay.
void TVSTGridViewer::DeselectVisited()
{
    if (m->checkBoxes && !m->OwnMarks() && !HasTicked())
        m->tree->clearSelection();
}

void TVSTGridViewer::SetChecked(IBusinessObject *row, bool checked)
{
    SetChecked(std::vector{row}, checked);
}

// Rows that are not in the grid are passed over.
void TVSTGridViewer::SetChecked(const std::vector<IBusinessObject *> &rows, bool checked)
{
    std::vector<int> places;
    places.reserve(rows.size());
    for (const IBusinessObject *row : rows) {
        if (const QModelIndex index = m->model.IndexOf(row); index.isValid())
            places.push_back(index.row());
    }
    if (m->OwnMarks()) {
        for (const int place : places)
            m->model.At(place)->checked = checked;
        m->tree->viewport()->update();
        return;
    }
    m->onlyVisited = false;
    // The selection compares every range with every other: neighbours make one.
    std::sort(places.begin(), places.end());
    QItemSelection ranges;
    // Joins sorted places into runs; the comparison allows equal places, so duplicates do no harm.
    // From 2, 3, 3, 4, 7 come the ranges 2 to 4 and 7 to 7.
    for (size_t from = 0, to = 0; from < places.size(); from = to) {
        for (to = from + 1; to < places.size() && places[to] <= places[to - 1] + 1;)
            ++to;
        ranges.append(QItemSelectionRange(m->model.index(places[from], 0), m->model.index(places[to - 1], 0)));
    }
    if (!ranges.isEmpty())
        m->tree->selectionModel()->select(ranges,
                                          (checked ? QItemSelectionModel::Select : QItemSelectionModel::Deselect)
                                              | QItemSelectionModel::Rows);
}

bool TVSTGridViewer::IsChecked(IBusinessObject *row) const
{
    const QModelIndex index = m->model.IndexOf(row);
    return m->checkBoxes && index.isValid()
        && (m->OwnMarks() ? TVSTModel::NodeOf(index)->checked : m->tree->selectionModel()->isSelected(index));
}

// setChecked does not send clicked, so setting the mark from here never runs OnCheckAll or
// SelectAll.
void TVSTGridViewer::SetSelectAllChecked(bool checked)
{
    m->selectAll->setChecked(checked);
}

// Also called when rows are replaced or check boxes switched, so OnChange may report the same row
// again. With no focused row it is not called.
void TVSTGridViewer::SelectionChanged()
{
    if (m->checkBoxes && !m->OwnMarks()) {
        int selected = 0;
        // Only ranges at the top level are counted, to compare with RowCount. In a grid of ten
        // rows the ranges 0 to 4 and 5 to 9 give 5 + 5 and set the mark.
        for (const QItemSelectionRange &range : m->tree->selectionModel()->selection())
            selected += range.parent().isValid() ? 0 : range.height();
        SetSelectAllChecked(selected > 0 && selected == RowCount());
    }
    if (IBusinessObject *row = OnChange ? GetFocusedData() : nullptr)
        OnChange(row);
}

bool TVSTGridViewer::First()
{
    Select(Row(0));
    m->tree->setFocus();
    return RowCount() > 0;
}

// The result tells whether another step the same way is possible, not whether this one moved. With
// five rows and row 2 focused, the first Next selects row 3 and returns true, the second selects
// row 4 and returns false.
static bool Step(TVSTGridViewer &grid, int step)
{
    const TVSTCell cell = grid.GetFocusedCell();
    // Without a focused row both directions begin at the first one, and the result is then that of
    // First.
    if (!cell.Row)
        return grid.First();
    const int row = cell.Index.row() + step;
    // From a row below another there is no step; the selection stays.
    if (cell.Level == 0 && row >= 0 && row < grid.RowCount()) {
        grid.Select(grid.Row(row));
        grid.Main()->setFocus();
        return row + step >= 0 && row + step < grid.RowCount();
    }
    return false;
}

bool TVSTGridViewer::Next()
{
    return Step(*this, 1);
}

bool TVSTGridViewer::Prior()
{
    return Step(*this, -1);
}

// Remembers the object and not its place, so the bookmark holds after sorting. If the object is no
// longer in the grid, GotoBookmark does nothing.
void TVSTGridViewer::SaveBookmark()
{
    const std::vector<IBusinessObject *> rows = GetRowsToEdit();
    m->bookmark = rows.empty() ? nullptr : rows.front();
}

void TVSTGridViewer::GotoBookmark()
{
    if (m->bookmark && m->model.IndexOf(m->bookmark.Get()).isValid()) {
        Select(m->bookmark.Get());
        m->tree->setFocus();
    }
}

void TVSTGridViewer::SetValueObject(const Ref<IPropValueObject> &values)
{
    m->model.SetValueObject(values);
    Refresh();
}

IPropValueObject *TVSTGridViewer::ValueObject() const
{
    return m->model.ValueObject();
}

// OnGetText replaces the text of every cell. A handler that changes only some takes the rest from
// PropertyText; calling CellText from it would never end.
QString TVSTGridViewer::CellText(const TVSTCell &cell) const
{
    return OnGetText ? OnGetText(cell) : m->model.Text(cell);
}

QString TVSTGridViewer::PropertyText(const TVSTCell &cell) const
{
    return m->model.Text(cell);
}

// A number out of range takes the nearest style: 0 gives the first, 9 the fourth.
void TVSTGridViewer::SetStyle(int style)
{
    const GridStyle &look = Styles[qBound(1, style, 4) - 1];
    m->headerColour = look.headerColour;
    m->lineColour = look.lineColour;
    m->oddColour = look.oddColour;
    m->selectedColour = look.selectedColour;
    m->font = Look::Font(look.fontPixels);
    m->tree->header()->setFont(m->font);
    m->footer->SetColour(look.footerColour);
    SetHeaderHeight(look.header);
    SetRowHeight(look.row);
    SetFooterHeight(look.header);
    update();
}

void TVSTGridViewer::SetRowHeight(int height)
{
    m->model.SetRowHeight(height);
    // The view remembers the heights of its rows until it lays them out again.
    m->tree->doItemsLayout();
}

int TVSTGridViewer::GetRowHeight() const
{
    return m->model.data({}, Qt::SizeHintRole).toSize().height();
}

void TVSTGridViewer::SetHeaderHeight(int height)
{
    m->tree->header()->setFixedHeight(height);
    m->headerSpace->changeSize(0, height);
    // changeSize does not tell the layout, so without this the bar beside the rows would keep its
    // old start.
    layout()->invalidate();
    PlaceSelectAll();
}

int TVSTGridViewer::GetHeaderHeight() const
{
    // setFixedHeight sets the maximum too, so this is right even before the layout has run or
    // while the header is hidden.
    return m->tree->header()->maximumHeight();
}

void TVSTGridViewer::SetFooterHeight(int height)
{
    m->footer->setFixedHeight(height);
}

// An index without a column turns this off, and FitAutoSizeColumn falls back to ShowLastColumn.
void TVSTGridViewer::SetAutoSizeColumn(int index, int least)
{
    m->autoSizeColumn = index;
    m->leastAutoSize = least;
    FitAutoSizeColumn();
}

void TVSTGridViewer::SetEmptyText(const QString &text)
{
    m->emptyText = text;
    m->tree->viewport()->update();
}

void TVSTGridViewer::SetAutoSizeColumnByProp(const QString &propName)
{
    SetAutoSizeColumn(Columns.IndexOfPropName(propName));
}

// Gives the column what the others leave. With a viewport of 800 and others of 620 it gets 180; if
// its least width is 200 it gets 200 and the tree scrolls.
void TVSTGridViewer::FitAutoSizeColumn()
{
    QHeaderView *header = m->tree->header();
    const TVSTColumn *column = Columns.GetItem(m->autoSizeColumn);
    if (!column || header->isSectionHidden(m->autoSizeColumn))
        return ShowLastColumn();
    const QScopedValueRollback changing(m->changing, true);
    const int others = header->length() - header->sectionSize(m->autoSizeColumn);
    const int least = qMax(m->tree->Header()->MinWidth(m->autoSizeColumn), m->leastAutoSize);
    header->resizeSection(m->autoSizeColumn, qMax(least, m->tree->viewport()->width() - others));
}

// Without an auto-size column, narrows the widest visible one that is not right-aligned when the
// columns are slightly too wide. At 1030 in a viewport of 1000, a column of 300 shrinks to 270; at
// 1060 it keeps 300 and the bar appears.
void TVSTGridViewer::ShowLastColumn()
{
    constexpr int most = 48; // more is worth a scroll bar
    QHeaderView *header = m->tree->header();
    TVSTColumn *widest = nullptr;
    int place = -1;
    // Starts at minus the room there is, so after the loop it holds the pixels that do not fit, or
    // a negative number if all do.
    int beyond = -m->tree->viewport()->width();
    // Columns may already be filled while the header still has the old count, until BuildColumns
    // runs.
    for (int index = 0; index < qMin(header->count(), Columns.Count()); ++index) {
        TVSTColumn *column = Columns.GetItem(index);
        if (header->isSectionHidden(index))
            continue;
        beyond += qMax(column->Width, m->tree->Header()->MinWidth(index));
        if (!(column->Alignment & Qt::AlignRight) && (!widest || widest->Width < column->Width)) {
            widest = column;
            place = index;
        }
    }
    if (!widest)
        return;
    const QScopedValueRollback changing(m->changing, true);
    const int width = widest->Width; // holds again as soon as there is room
    int least = m->tree->Header()->MinWidth(place);
    if (widest->PropName.endsWith(QLatin1String("ZZHM"))) { // the number of a document is read to its last digit
        constexpr int margins = 24;
        least = qMax(least, qMin(width, m->tree->fontMetrics().horizontalAdvance(QString(18, u'0')) + margins));
    }
    header->resizeSection(place, qMax(least, beyond > 0 && beyond <= most ? width - beyond : width));
    // The resize above has stored the narrowed width through sectionResized. Without putting the
    // old one back, each further call would start from the smaller width and the column could
    // never grow again.
    widest->Width = width;
}

// Collects the widths asked for and applies them together from the event loop. A section of 80
// lacking 15 asks for 95; if a second call lacks 30, the wish becomes 110, as the largest wins.
void TVSTGridViewer::Widen(int index, int lacking)
{
    if (lacking <= 0 || index >= Columns.Count())
        return;
    // Only the first wish queues the call, so this test must come before the entry is made below.
    if (m->tooNarrow.isEmpty())
        QMetaObject::invokeMethod(
            this,
            [this] {
                const QScopedValueRollback changing(m->changing, true); // the user chose none of these widths
                // The map is emptied before anything is resized, so a wish that arrives meanwhile
                // queues a round of its own.
                for (const auto &[narrow, width] : std::exchange(m->tooNarrow, {}).asKeyValueRange()) {
                    m->tree->header()->resizeSection(narrow, width);
                    // Otherwise FitAutoSizeColumn below could make the column narrow again.
                    if (narrow == m->autoSizeColumn)
                        m->leastAutoSize = qMax(m->leastAutoSize, width);
                }
                FitAutoSizeColumn();
            },
            Qt::QueuedConnection);
    int &width = m->tooNarrow[index];
    width = qMax(width, m->tree->header()->sectionSize(index) + lacking);
}

// Paints what the child widgets leave free: the frame and the corners beside the bars. The lines
// come last so that the fills do not cover them.
void TVSTGridViewer::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), QColor(Look::Surface));
    if (m->tree->header()->isVisible())
        painter.fillRect(0, 0, width(), GetHeaderHeight() + 1, m->headerColour);
    if (m->footer->isVisible())
        painter.fillRect(0, m->footer->y(), width(), m->footer->height(), m->footer->Colour());
    painter.fillRect(0, GetHeaderHeight(), width(), 1, m->lineColour);
    painter.setPen(m->lineColour);
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
}

// Than a word such as 合计.
static bool TellsMore(const TVSTColumn &column)
{
    // A count whose format has neither 0 nor # would show fixed text only: "合计" does not tell
    // more, "合计 0" does. An empty format passes, and so does any other kind of summary.
    const QString &format = column.Footer.DisplayFormat;
    return column.Footer.SummaryType != smNone
        && (column.Footer.SummaryType != smCount || format.isEmpty() || format.contains(u'0') || format.contains(u'#'));
}

// Keeps the wish apart from what is shown: the footer stays hidden while no column has a summary
// that tells more, and BuildColumns asks again.
void TVSTGridViewer::SetShowFooter(bool show)
{
    m->showFooter = show;
    m->footer->setVisible(show && std::ranges::any_of(Columns, &TellsMore));
    m->footer->Summarize();
}

void TVSTGridViewer::SetShowCheckBox(bool show)
{
    m->checkBoxes = show;
    PlaceSelectAll();
    SelectionChanged();
    m->tree->viewport()->update();
}

void TVSTGridViewer::SetShowSelectAll(bool show)
{
    m->showSelectAll = show;
    PlaceSelectAll();
}

void TVSTGridViewer::PlaceSelectAll()
{
    const int column = m->tree->FirstColumn(false);
    m->selectAll->setVisible(m->showSelectAll && m->checkBoxes && column >= 0);
    // isHidden and not isVisible, which would also be false as long as the page itself is not
    // shown.
    if (m->selectAll->isHidden())
        return;
    const QSize size = m->selectAll->sizeHint();
    const TVSTHeader *header = m->tree->Header();
    const TVSTColumn *first = Columns.GetItem(column);
    // Centred where the column has no caption, otherwise 8 pixels from its left edge. A section of
    // 41 and a box of 16 give (41 - 1 - 16) / 2 = 12.
    const int left = first && first->Caption.isEmpty() ? (header->sectionSize(column) - 1 - size.width()) / 2 : 8;
    m->selectAll->setGeometry(header->Left(column) + left, (GetHeaderHeight() - size.height()) / 2, size.width(),
                              size.height());
}

void TVSTGridViewer::SetShowGridLines(bool show)
{
    m->gridLines = show;
    update();
}

void TVSTGridViewer::SetShowTreeLines(bool show)
{
    m->treeLines = show;
    m->tree->setRootIsDecorated(show);
    m->tree->viewport()->update();
}

void TVSTGridViewer::SetAllowSort(bool allow)
{
    m->allowSort = allow;
    if (!allow)
        ShowSortMark({}, true);
}

void TVSTGridViewer::SetMultiSelect(bool allow)
{
    m->tree->setSelectionMode(allow ? QAbstractItemView::ExtendedSelection : QAbstractItemView::SingleSelection);
}

// Changes the mark only and moves no rows. It also ends the sorting of later rows, so SortRows
// must set keepSorted after this call.
void TVSTGridViewer::ShowSortMark(const QString &propName, bool ascending)
{
    m->sortColumn = propName.isEmpty() ? -1 : Columns.IndexOfPropName(propName);
    m->ascending = ascending;
    m->keepSorted = false;
    m->tree->header()->viewport()->update();
}

void TVSTGridViewer::SortRows(const QString &propName, bool ascending)
{
    ShowSortMark(propName, ascending);
    m->keepSorted = m->model.Sort(m->sortColumn, ascending);
}

void TVSTGridViewer::SortBy(int index)
{
    TVSTColumn *column = Columns.GetItem(index);
    const bool checks = m->checkBoxes && index == m->tree->FirstColumn(false);
    // End stands last, so an open editor is closed only when the click is really going to sort.
    if (!m->allowSort || !column || checks || column->SortType >= stNone || column->PropName.isEmpty()
        || !m->editing->End())
        return;
    // Another column starts ascending, the same one turns round: three clicks on one column give
    // ascending, descending, ascending.
    const bool ascending = m->sortColumn != index || !m->ascending;
    if (!OnSort) {
        SortRows(column->PropName, ascending);
        return;
    }
    ShowSortMark(column->PropName, ascending);
    // The handler may load new rows, so the place scrolled to sideways is kept and set again.
    const int across = m->tree->horizontalScrollBar()->value();
    OnSort(*column, ascending);
    m->tree->horizontalScrollBar()->setValue(across);
}

void TVSTGridViewer::SetEditable(bool editable)
{
    m->editable = editable;
    m->tree->viewport()->update();
}

bool TVSTGridViewer::IsEditable() const
{
    return m->editable;
}

bool TVSTGridViewer::EditCell(const TVSTCell &cell)
{
    return m->editing->Start(cell.Index);
}

bool TVSTGridViewer::EndEdit()
{
    return m->editing->End();
}

bool TVSTGridViewer::IsEditing() const
{
    return m->editing->IsOpen();
}

// Returns whether the text was taken. An answer from OnNewText is passed on as it is, without the
// Refresh below; an exception from either way is shown to the user and counts as a refusal.
bool TVSTGridViewer::StoreText(const TVSTCell &cell, const QString &text)
{
    // Keeps the row alive through the handler, which may give the grid new rows.
    const Ref<IBusinessObject> row(cell.Row);
    try {
        if (OnNewText)
            return OnNewText(cell, text);
        ValueObject()->SetValue(cell.Row, Columns.GetItem(cell.Column)->PropName, text);
    } catch (const std::exception &exception) {
        GlobalUIService()->ShowInfo(QString::fromUtf8(exception.what()));
        return false;
    }
    Refresh();
    return true;
}

QTreeView *TVSTGridViewer::Main() const
{
    return m->tree;
}

QString TVSTGridViewer::SummaryText(int column) const
{
    return m->footer->Text(column);
}
