/*
 * Connects a grid with the stored arrangement of its columns. Load keeps the columns that can be
 * chosen in m_definitions and a second list, arranged as stored, in m_columns; Build makes the
 * grid's columns from the latter and restores the sorting. Choose lets the user change m_columns
 * and builds again. Widths and sort orders that the user sets in the grid are written back under
 * the key at once, and without a column set manager the grid works but nothing is stored.
 */
#include "GridLayout.h"

#include "ColumnSet.h"
#include "frame/CommonObjects.h"
#include "frame/TextOrder.h"
#include "frame/services/ColumnSetManager.h"

namespace {

// What the lists of persons' incomes show below their columns.
TVSTFooterColumn FooterOf(const IColumnInfo &info)
{
    // The properties named here are settled before the column type is looked at, so they don't get
    // a sum even if they hold amounts.
    const QString property = info.PropName();
    if (property == QLatin1String("GH"))
        return {smCount, QStringLiteral("合计")};
    if (property == QLatin1String("XM"))
        return {smCount, QStringLiteral("记录数：0")};
    if (property == QLatin1String("SL") || property == QLatin1String("SSKCS"))
        return {smCount, QStringLiteral("--"), Qt::AlignRight};
    const bool amount = info.ColumnType() == 2 || info.ColumnType() == 3;
    if (amount && property != QLatin1String("BQQTKC.JCFY")
        && (info.Tag().isEmpty() || info.Tag() == QLatin1String("1")))
        return {smSum, QStringLiteral("#,##0.00;-#,##0.00"), Qt::AlignRight};
    return {};
}

Ref<IColumnInfos> Copy(const IColumnInfos *columns)
{
    // Load deletes entries from the result, so it has to be a list of its own and not the
    // caller's.
    Ref<IColumnInfos> copy = CreateColumnInfos();
    copy->Assign(columns);
    return copy;
}

// Numbers by their value, employee numbers such as "A12" by their letters and then by the number.
int CompareMixed(const PropertyValue &left, const PropertyValue &right, const QString &)
{
    const QString texts[] = {PropertyText::FromValue(left), PropertyText::FromValue(right)};
    bool isNumber[2];
    const double numbers[] = {texts[0].toDouble(&isNumber[0]), texts[1].toDouble(&isNumber[1])};
    // Only when both sides are numbers do they compare as such: 9 comes before 10, and 7 equals
    // 7.0. If one side is "A12", both go by TextThenNumber.
    if (isNumber[0] && isNumber[1])
        return numbers[0] < numbers[1] ? -1 : numbers[1] < numbers[0];
    const auto order = TextThenNumber(texts[0]) <=> TextThenNumber(texts[1]);
    return order < 0 ? -1 : order > 0;
}

} // namespace

TVSTLayout::TVSTLayout(TVSTGridViewer *grid, const QString &key) : m_grid(grid), m_key(key)
{
    // Widths are kept as soon as the user lets go of them.
    m_resized = QObject::connect(grid, &TVSTGridViewer::ColumnResized, grid, [this](int column, int width) {
        IColumnSetManager *manager = GetColumnSetManager();
        IColumnSetItems *items = manager ? manager->Current(m_key) : nullptr;
        if (IColumnSetItem *item = items ? items->Find(m_grid->Columns.GetItem(column)->PropName) : nullptr) {
            item->SetWidth(width);
            (void)manager->Save(m_key, items);
        }
    });
}

TVSTLayout::~TVSTLayout()
{
    // The grid is the context of the connection and may outlive the layout; its next resize would
    // then call into a deleted object.
    QObject::disconnect(m_resized);
}

void TVSTLayout::Load(const IColumnInfos *definitions)
{
    m_definitions = Copy(definitions);
    // Columns that are for imports or stored values only are nothing to choose from.
    for (int index = m_definitions->GetCount() - 1; index >= 0; --index) {
        const IColumnInfo *info = m_definitions->Items(index);
        if (!info->Enable() || (!info->Visible() && !info->IsExport()))
            m_definitions->Delete(index);
    }
    m_columns = Copy(m_definitions.Get());
    if (IColumnSetManager *manager = GetColumnSetManager())
        manager->Apply(m_key, m_columns.Get());
    Build();
}

void TVSTLayout::Build()
{
    TVstUtils::InitVstHeader(m_grid, m_columns.Get(), [this](const IColumnInfo &info, TVSTColumn &column) {
        column.Footer = FooterOf(info);
        if (info.PropName() == QLatin1String("GH"))
            column.SortType = stCustom;
        // Called last, so the owner can overrule the footer and the sort type set above.
        if (OnColumn)
            OnColumn(info, column);
    });
    // A comparison that the owner has set stays in force, also when Choose builds the columns
    // again.
    if (!m_grid->OnCompare)
        m_grid->OnCompare = CompareMixed;
    m_grid->SetAllowSort(true);
    m_grid->OnSort = [this](const TVSTColumn &column, bool ascending) { Sorted(column, ascending); };
    QString property;
    const TSortDirection direction = StoredSort(property);
    // An owner with OnSort brings its rows in order itself, so only the mark is shown; otherwise
    // the grid sorts now.
    if (direction != sdNone && OnSort)
        m_grid->ShowSortMark(property, direction == sdAscending);
    else if (direction != sdNone)
        m_grid->SortRows(property, direction == sdAscending);
}

bool TVSTLayout::Choose()
{
    // Before Load there are no columns to choose from, and the answer is false.
    if (!m_columns || !Tfrm_ColumnSet::Execute(m_columns.Get(), m_key, m_definitions.Get(), true))
        return false;
    Build();
    return true;
}

TSortDirection TVSTLayout::StoredSort(QString &propName) const
{
    IColumnSetManager *manager = GetColumnSetManager();
    return manager ? manager->StoredSort(m_key, propName) : sdNone;
}

void TVSTLayout::Sorted(const TVSTColumn &column, bool ascending)
{
    IColumnSetManager *manager = GetColumnSetManager();
    IColumnSetItems *items = manager ? manager->Current(m_key) : nullptr;
    if (IColumnSetItem *item = items ? items->Find(column.PropName) : nullptr) {
        // Clearing first leaves one sorted column at most. The order is stored before OnSort is
        // called, because its handler reads it back through StoredSort.
        items->ClearSort();
        item->SetSortDirection(ascending ? sdAscending : sdDescending);
        (void)manager->Save(m_key, items);
    }
    if (OnSort)
        OnSort();
    else
        m_grid->SortRows(column.PropName, ascending);
}
