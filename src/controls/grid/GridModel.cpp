/*
 * Holds the rows of the grid as a tree of nodes and gives the view their texts, sizes and order.
 * m_nodes owns the nodes, m_root lists the top rows, and each model index carries a pointer to its
 * node, which is how calls find their way back to a row. Children are fetched from OnInitChildren
 * when the view first asks for them. Values come through one TVSTColumnReader per column, which
 * also serves sorting and the footer. Whoever changes the columns or the value object must drop
 * these readers, as ResetColumns and SetValueObject do.
 */
#include "GridModel.h"

#include "frame/Error.h"
#include "frame/Gbk.h"
#include "frame/Rounding.h"
#include "frame/TextOrder.h"

#include <QSize>

#include <numeric>

namespace {

QString PlainText(const PropertyValue &value)
{
    if (const auto *money = std::get_if<Money>(&value))
        return money->ToText();
    return PropertyText::FromValue(value);
}

double ToNumber(const QString &text)
{
    bool read = false;
    const double number = text.toDouble(&read);
    return read ? number : PropertyText::ToDouble(text);
}

QString YesNo(const QString &text)
{
    // Whatever isn't a yes counts as no, an empty text included.
    const bool yes = text == QLatin1String("1") || text == QStringLiteral("是")
        || text.compare(QLatin1String("true"), Qt::CaseInsensitive) == 0;
    return yes ? QStringLiteral("是") : QStringLiteral("否");
}

// In the order of the character set, which lists the common characters by their sound.
QByteArray TextKey(const QString &text)
{
    return ToGbk(FoldLatin(text));
}

// Returns positions, not keys: entry i tells which old row moves to place i. Descending swaps the
// two sides instead of reversing the result, so equal rows keep their order both ways. The keys 3,
// 1, 3 give 1, 0, 2 ascending and 0, 2, 1 descending.
template <class Key, class Less>
std::vector<int> Order(const std::vector<Key> &keys, bool ascending, Less &&less)
{
    std::vector<int> order(keys.size());
    std::iota(order.begin(), order.end(), 0);
    std::stable_sort(order.begin(), order.end(), [&](int left, int right) {
        const Key &first = keys[static_cast<size_t>(left)];
        const Key &second = keys[static_cast<size_t>(right)];
        return ascending ? less(first, second) : less(second, first);
    });
    return order;
}

} // namespace

// Finds out once what kind of value object it has, so that reading a cell needs no casts. The
// object is held by a plain pointer and has to outlive the reader.
TVSTColumnReader::TVSTColumnReader(IPropValueObject *values, const QString &property)
    : m_values(values), m_property(property), m_kind(As<TPropValueObject>(values)           ? Plain
                                                         : As<TBusinessValueObject>(values) ? Texts
                                                                                            : Other),
      m_reader(property)
{ }

PropertyValue TVSTColumnReader::Value(TBusinessObject &row)
{
    if (m_property.isEmpty())
        return {};
    switch (m_kind) {
    case Plain:
        return m_reader.Value(row);
    case Texts:
        return m_reader.Text(row);
    default:
        return m_values->GetValue(&row, m_property);
    }
}

QString TVSTColumnReader::Text(TBusinessObject &row)
{
    return PlainText(Value(row));
}

double TVSTColumnReader::Number(TBusinessObject &row)
{
    // Takes the value itself and not its text, even where the cells show texts, because a
    // formatted amount would have to be parsed again. If the reader finds nothing, the row is
    // asked by the property's name.
    PropertyValue value = m_kind == Other ? Value(row) : m_reader.Value(row);
    if (value.index() == 0)
        value = row.GetPropValueByName(m_property);
    if (const auto *money = std::get_if<Money>(&value))
        return (m_kind == Texts ? money->Rounded() : *money).ToDouble();
    if (const auto *number = std::get_if<double>(&value))
        return m_kind == Texts ? RoundTo(2, *number) : *number;
    if (const auto *number = std::get_if<qint64>(&value))
        return static_cast<double>(*number);
    return ToNumber(PropertyText::FromValue(value));
}

PropertyValue TVSTColumnReader::Comparable(TBusinessObject &row)
{
    // A text that reads as a number is compared as one, which puts "9" below "10"; as texts they
    // would stand the other way round. Other texts stay as they are.
    PropertyValue value = m_kind == Texts ? m_reader.Value(row) : Value(row);
    if (const auto *text = std::get_if<QString>(&value)) {
        bool read = false;
        if (const double number = text->toDouble(&read); read)
            value = number;
    }
    return value;
}

void TVSTModel::SetValueObject(const Ref<IPropValueObject> &values)
{
    m_values = values;
    // The readers point to the old value object, which may be gone now.
    m_readers.clear();
}

void TVSTModel::ResetColumns()
{
    beginResetModel();
    // The count is a copy, so the view sees the same number of columns until the next reset, even
    // while the owner is filling the list.
    m_columns = m_grid.Columns.Count();
    m_readers.clear();
    endResetModel();
}

void TVSTModel::Clear()
{
    // The map and the root only point to nodes, so they are emptied along with m_nodes. No signal
    // is sent: the caller has to wrap this, and the appending of new rows, in a model reset.
    m_byRow.clear();
    m_root.children.clear();
    m_nodes.clear();
}

void TVSTModel::Append(Node &parent, IInterface *row)
{
    // The address of a node is kept by its parent, its children and the model indexes, so m_nodes
    // must be a container that doesn't move its elements as it grows.
    Node &node = m_nodes.emplace_back();
    node.object = m_object(row);
    node.parent = &parent;
    node.row = static_cast<int>(parent.children.size());
    parent.children.push_back(&node);
}

TVSTModel::Node *TVSTModel::At(int index) const
{
    return index >= 0 && index < Count() ? m_root.children[static_cast<size_t>(index)] : nullptr;
}

QModelIndex TVSTModel::IndexOf(const IBusinessObject *row) const
{
    // The map is filled at the first search and covers the top rows only. It leads to nodes and
    // not to row numbers, so it still holds after a sort. If a row is listed twice, the later
    // place is found.
    if (m_byRow.isEmpty()) {
        for (const Node *node : m_root.children)
            m_byRow.insert(node->object.Get(), node);
    }
    const Node *node = row ? m_byRow.value(row) : nullptr;
    return node ? createIndex(node->row, 0, node) : QModelIndex();
}

TVSTCell TVSTModel::Cell(const QModelIndex &index) const
{
    TVSTCell cell;
    if (!index.isValid())
        return cell;
    const Node *node = NodeOf(index);
    cell.Row = node->object.Get();
    cell.Column = index.column();
    cell.Parent = node->parent->object.Get();
    cell.Index = index;
    // A top row has level 0, its child 1, and so on.
    for (const Node *above = node->parent; above != &m_root; above = above->parent)
        ++cell.Level;
    return cell;
}

TVSTColumnReader TVSTModel::Reader(int column) const
{
    const TVSTColumn *definition = m_grid.Columns.GetItem(column);
    return TVSTColumnReader(m_values.Get(), definition ? definition->PropName : QString());
}

QString TVSTModel::Text(const TVSTCell &cell) const
{
    const TVSTColumn *column = m_grid.Columns.GetItem(cell.Column);
    if (!column || !cell.Row || column->PropName.isEmpty())
        return {};
    // All readers are made together, so that a column's number is also the position of its reader.
    if (m_readers.empty()) {
        for (int index = 0; index < m_grid.Columns.Count(); ++index)
            m_readers.push_back(Reader(index));
    }
    const QString text = m_readers.at(static_cast<size_t>(cell.Column)).Text(*NodeOf(cell.Index)->object);
    return column->DisplayType == dtBoolean ? YesNo(text) : text;
}

bool TVSTModel::Sort(int column, bool ascending)
{
    const TVSTColumn *definition = m_grid.Columns.GetItem(column);
    // False means that the column can't be sorted at all; the comparison relies on stNone being
    // the last of the sort types.
    if (!definition || definition->PropName.isEmpty() || definition->SortType >= stNone)
        return false;
    TVSTColumnReader reader = Reader(column);
    // A row that can't be read sorts like an empty one.
    const auto keys = [&](auto empty, auto &&key) {
        std::vector<decltype(empty)> made;
        made.reserve(m_root.children.size());
        for (const Node *node : m_root.children) {
            try {
                made.push_back(node->object ? key(*node->object) : empty);
            } catch (const std::exception &) {
                made.push_back(empty);
            }
        }
        return made;
    };

    std::vector<int> order;
    if (definition->SortType == stNumber) {
        order = Order(keys(0.0, [&](TBusinessObject &row) { return reader.Number(row); }), ascending, std::less());
    } else if (definition->SortType == stText) {
        order = Order(keys(QByteArray(), [&](TBusinessObject &row) { return TextKey(reader.Text(row)); }), ascending,
                      std::less());
    } else if (m_grid.OnCompare) {
        // The comparison gets the property's name trimmed and in upper case, whatever way the
        // column spells it.
        const QString property = definition->PropName.trimmed().toUpper();
        order = Order(keys(PropertyValue(), [&](TBusinessObject &row) { return reader.Value(row); }), ascending,
                      [&](const PropertyValue &left, const PropertyValue &right) {
                          return m_grid.OnCompare(left, right, property) < 0;
                      });
    } else {
        // Without a comparison the rows stay as they are, yet the column counts as one that can be
        // sorted.
        return true;
    }

    // Sent once the keys are complete, so the reading of values, which runs foreign code, happens
    // while the model is in a settled state.
    emit layoutAboutToBeChanged({}, VerticalSortHint);
    std::vector<Node *> sorted;
    sorted.reserve(order.size());
    for (const int source : order)
        sorted.push_back(m_root.children[static_cast<size_t>(source)]);
    m_root.children.swap(sorted);
    // The nodes need their new numbers first, since the persistent indexes below are made from
    // them.
    for (int row = 0; row < Count(); ++row)
        m_root.children[static_cast<size_t>(row)]->row = row;
    // Listed only after the signal, because its receivers may still store indexes of their own. An
    // index keeps its node and column and gets the new row: if the row at 2 moves to 0, (2, 3)
    // becomes (0, 3). Indexes of children come out unchanged, as their place below the parent is
    // the same.
    const QModelIndexList before = persistentIndexList();
    QModelIndexList after;
    after.reserve(before.size());
    for (const QModelIndex &index : before)
        after.append(createIndex(NodeOf(index)->row, index.column(), index.internalPointer()));
    changePersistentIndexList(before, after);
    emit layoutChanged({}, VerticalSortHint);
    return true;
}

TVSTModel::Node &TVSTModel::Loaded(const QModelIndex &parent) const
{
    auto *self = const_cast<TVSTModel *>(this);
    if (!parent.isValid())
        return self->m_root;
    Node *node = NodeOf(parent);
    if (!node->loaded && m_grid.OnInitChildren) {
        // Marked before the handler is called, so that a question to the model from inside it
        // doesn't load the children twice. A row without children isn't asked again either.
        node->loaded = true;
        for (IBusinessObject *row : m_grid.OnInitChildren(node->object.Get(), Cell(parent).Level))
            self->Append(*node, row);
    }
    return *node;
}

QModelIndex TVSTModel::index(int row, int column, const QModelIndex &parent) const
{
    // Loading comes first, or the bounds check would see no children yet.
    const Node &node = Loaded(parent);
    if (row < 0 || row >= static_cast<int>(node.children.size()) || column < 0 || column >= m_columns)
        return {};
    return createIndex(row, column, node.children[static_cast<size_t>(row)]);
}

QModelIndex TVSTModel::parent(const QModelIndex &index) const
{
    Node *above = index.isValid() ? NodeOf(index)->parent : nullptr;
    // A parent index is in column 0 whatever column was asked about, since that is the column
    // whose indexes have children.
    return !above || above == &m_root ? QModelIndex() : createIndex(above->row, 0, above);
}

int TVSTModel::rowCount(const QModelIndex &parent) const
{
    return parent.column() > 0 ? 0 : static_cast<int>(Loaded(parent).children.size());
}

int TVSTModel::columnCount(const QModelIndex &) const
{
    return m_columns;
}

bool TVSTModel::hasChildren(const QModelIndex &parent) const
{
    // In a flat list rows are answered without a look at their children. In a tree the count loads
    // them, so showing a row already fetches the level below it.
    return (!parent.isValid() || m_grid.OnInitChildren) && rowCount(parent) > 0;
}

Qt::ItemFlags TVSTModel::flags(const QModelIndex &index) const
{
    const Qt::ItemFlags flags = Qt::ItemIsEnabled | Qt::ItemIsSelectable;
    // Tells the view of a flat list that it needn't ask each row for children.
    return !index.isValid() || m_grid.OnInitChildren ? flags : flags | Qt::ItemNeverHasChildren;
}

QVariant TVSTModel::data(const QModelIndex &index, int role) const
{
    // Answered before the column is looked up, so the row height holds for an invalid index too.
    // The width of 0 leaves the column widths to the header.
    if (role == Qt::SizeHintRole)
        return QSize(0, m_rowHeight);
    const TVSTColumn *column = index.isValid() ? m_grid.Columns.GetItem(index.column()) : nullptr;
    if (!column)
        return {};
    // The text comes from the grid and not straight from Text above, so that what is shown is what
    // the grid gives as the cell's text.
    if (role == Qt::DisplayRole)
        return m_grid.CellText(Cell(index));
    if (role == Qt::TextAlignmentRole)
        return QVariant::fromValue(column->Alignment | Qt::AlignVCenter);
    return {};
}

QVariant TVSTModel::headerData(int section, Qt::Orientation, int role) const
{
    const TVSTColumn *column = m_grid.Columns.GetItem(section);
    if (!column)
        return {};
    // The orientation isn't looked at: a section is taken as a column number in either case.
    if (role == Qt::DisplayRole)
        return column->Caption;
    if (role == Qt::TextAlignmentRole)
        return QVariant::fromValue(column->Alignment | Qt::AlignVCenter);
    return {};
}
