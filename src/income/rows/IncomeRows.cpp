#include "IncomeRows.h"

#include "frame/BusinessObject.h"
#include "frame/Guarded.h"
#include "frame/PropertyReader.h"
#include "frame/services/BaseFuncs.h"

#include <numeric>

namespace {

bool Same(const QString &a, const QString &b)
{
    return a.compare(b, Qt::CaseInsensitive) == 0;
}

void Require(const IIncomeRow *row)
{
    if (!row)
        throw Error(QStringLiteral("This list takes income rows only"));
}

// A negative number when a comes first.
using Comparison = std::function<int(const PropertyValue &a, const PropertyValue &b)>;

template <class T>
int CompareValues(const PropertyValue &a, const PropertyValue &b)
{
    const T left = std::get<T>(a);
    const T right = std::get<T>(b);
    return left < right ? -1 : right < left ? 1 : 0;
}

// Null for a kind of property that has no order.
Comparison ComparisonFor(const PropertyInfo &property)
{
    switch (property.type) {
    case pdtInteger:
    case pdtInt64:
        return &CompareValues<qint64>;
    case pdtFloat:
        return &CompareValues<double>;
    case pdtMoney:
        return &CompareValues<Money>;
    case pdtDate:
        return &CompareValues<QDate>;
    case pdtTime:
        return &CompareValues<QTime>;
    case pdtDateTime:
        return &CompareValues<QDateTime>;
    case pdtText:
        if (property.name == QLatin1String("GH")) {
            return [functions = GetBaseFuncs()](const PropertyValue &a, const PropertyValue &b) {
                return functions->CompareTextThenNum(std::get<QString>(a), std::get<QString>(b));
            };
        }
        return [](const PropertyValue &a, const PropertyValue &b) {
            return std::get<QString>(a).compare(std::get<QString>(b), Qt::CaseInsensitive);
        };
    default:
        return {};
    }
}

} // namespace

void TIncomeRows::Open(Source *source, int pageSize, Money totalSRE, Money totalYBTSE)
{
    Clear();
    m_source = source;
    m_pageSize = std::max(pageSize, 1);
    m_sourceTotals = {totalSRE, totalYBTSE};
    Fetch(1);
}

void TIncomeRows::Fetch(int count) const
{
    while (m_source && static_cast<int>(m_entries.size()) < count) {
        for (int row = 0; row < m_pageSize && m_source->Remaining() > 0; ++row) {
            Ref<IIncomeRow> next = m_source->Next();
            m_entries.push_back({next->GetUniqueID(), next});
            Note(static_cast<int>(m_entries.size()) - 1);
            Changed(next, ItemChange::Added);
        }
        if (m_source->Remaining() == 0)
            m_source = nullptr;
    }
}

std::optional<Money> TIncomeRows::Sum(const QString &property) const
{
    if (const std::optional<Money> sum = m_source ? m_source->Sum(property) : std::nullopt)
        return sum;
    Fetch(GetCount());
    PropertyReader reader(property.section(u'.', -1)); // forms name a column with its group: BQZXKC.ZFGJJ
    ObjectFinder object;
    Money sum;
    for (const Entry &entry : m_entries) {
        const PropertyValue value = reader.Value(*object(entry.row.Get()));
        if (const auto *const amount = std::get_if<Money>(&value))
            sum += amount->Rounded();
        else if (const auto *const count = std::get_if<qint64>(&value))
            sum += static_cast<int>(*count);
        else
            return std::nullopt;
    }
    return sum;
}

int TIncomeRows::GetCount() const
{
    return static_cast<int>(m_entries.size()) + (m_source ? m_source->Remaining() : 0);
}

size_t TIncomeRows::Checked(int index) const
{
    if (index < 0 || index >= GetCount())
        throw Error(QStringLiteral("List index out of bounds (%1)").arg(index));
    Fetch(index + 1);
    return static_cast<size_t>(index);
}

IIncomeRow *TIncomeRows::GetTaxItem(int index) const
{
    if (index < 0 || index >= GetCount())
        return nullptr;
    return m_entries[Checked(index)].row.Get();
}

void TIncomeRows::Changed(const Ref<IIncomeRow> &row, ItemChange change) const
{
    if (m_onChange)
        m_onChange(row.Get(), change);
}

void TIncomeRows::Count(const IIncomeRow &row, int sign)
{
    if (m_sourceTotals) {
        m_sourceTotals->first += row.SREHS() * sign;
        m_sourceTotals->second += row.YBTSE() * sign;
    }
}

void TIncomeRows::Put(int index, IInterface *item)
{
    PutTaxItem(index, As<IIncomeRow>(item));
}

void TIncomeRows::PutTaxItem(int index, IIncomeRow *row)
{
    Require(row);
    Ref<IIncomeRow> &place = m_entries[Checked(index)].row;
    Count(*place, -1);
    place = row;
    Count(*place, 1);
    m_index.reset();
}

void TIncomeRows::Clear()
{
    const std::vector<Entry> entries = std::exchange(m_entries, {});
    m_source = nullptr;
    m_index.reset();
    m_sourceTotals.reset();
    for (const Entry &entry : entries)
        Changed(entry.row, ItemChange::Deleted);
}

void TIncomeRows::Delete(int index)
{
    const auto position = m_entries.begin() + static_cast<qsizetype>(Checked(index));
    const Ref<IIncomeRow> row = position->row;
    Count(*row, -1);
    m_entries.erase(position);
    m_index.reset();
    Changed(row, ItemChange::Deleted);
}

void TIncomeRows::Exchange(int index1, int index2)
{
    std::swap(m_entries[Checked(index1)], m_entries[Checked(index2)]);
    m_index.reset();
}

int TIncomeRows::Add(IInterface *item)
{
    return AddTaxItem(As<IIncomeRow>(item));
}

int TIncomeRows::AddTaxItem(IIncomeRow *row)
{
    const int position = GetCount();
    Place(position, row);
    return position;
}

void TIncomeRows::InsertTaxItem(int index, IIncomeRow *row)
{
    if (!m_isUnique || !row || IndexOfWYID(row->GetUniqueID()) < 0)
        Place(index, row);
}

void TIncomeRows::Place(int index, IIncomeRow *row)
{
    Require(row);
    const bool appended = index == GetCount();
    Fetch(index);
    const auto position = m_entries.begin() + static_cast<qsizetype>(appended ? m_entries.size() : Checked(index));
    m_entries.insert(position, {row->GetUniqueID(), row});
    Count(*row, 1);
    if (appended)
        Note(index);
    else
        m_index.reset();
    Changed(row, ItemChange::Added);
}

int TIncomeRows::Remove(const IIncomeRow *row)
{
    const int index = IndexOf(row);
    if (index >= 0)
        Delete(index);
    return index;
}

void TIncomeRows::SetIsUnique(bool value)
{
    if (value != m_isUnique && GetCount() > 0)
        throw Error(QStringLiteral("在列表中有数据时不能设置IsUnique！"));
    m_isUnique = value;
}

void TIncomeRows::Note(int position) const
{
    if (!m_index || !m_isUnique)
        return;
    const Entry &entry = m_entries[static_cast<size_t>(position)];
    m_index->ids.insert(entry.key.toUpper(), position);
    m_index->persons.insert(entry.row->NSRID().toUpper(), position);
    m_index->totalSRE += entry.row->SREHS();
    m_index->totalYBTSE += entry.row->YBTSE();
}

const TIncomeRows::Index &TIncomeRows::Indexes()
{
    if (!m_index) {
        m_index.emplace();
        for (int position = 0; position < static_cast<int>(m_entries.size()); ++position)
            Note(position);
    }
    return *m_index;
}

Money TIncomeRows::TotalSRE()
{
    return m_sourceTotals ? m_sourceTotals->first : Indexes().totalSRE;
}

Money TIncomeRows::TotalYBTSE()
{
    return m_sourceTotals ? m_sourceTotals->second : Indexes().totalYBTSE;
}

int TIncomeRows::IndexOfWYID(const QString &id)
{
    return m_isUnique ? Indexes().ids.value(id.toUpper(), -1) : -1;
}

int TIncomeRows::IndexOfNSRID(const QString &nsrid)
{
    return m_isUnique ? Indexes().persons.value(nsrid.toUpper(), -1) : -1;
}

template <class Matches>
int TIncomeRows::Find(int skip, Matches matches) const
{
    for (int index = 0; index < static_cast<int>(m_entries.size()); ++index) {
        if (matches(*m_entries[static_cast<size_t>(index)].row) && skip-- == 0)
            return index;
    }
    return -1;
}

int TIncomeRows::IndexOf(const IIncomeRow *row) const
{
    return Find(0, [&](const IIncomeRow &other) { return &other == row; });
}

int TIncomeRows::FindSDXM(const QString &sdxm, int skip) const
{
    return Find(skip, [&](const IIncomeRow &row) { return Same(row.SDXM(), sdxm); });
}

int TIncomeRows::FindNsrSDXM(const QString &nsrid, const QString &sdxm, int skip) const
{
    return Find(skip, [&](const IIncomeRow &row) { return Same(row.SDXM(), sdxm) && Same(row.NSRID(), nsrid); });
}

ResultCode TIncomeRows::SortBy(const QString &propName, bool ascending)
{
    return Guarded("TTaxItems.SortBy", nullptr, -1, [&] {
        Fetch(1);
        const auto *first = m_entries.empty() ? nullptr : As<TBusinessObject>(m_entries.front().row);
        const PropertyInfo *property = first ? first->Properties().Find(propName.trimmed()) : nullptr;
        const Comparison compare = property && property->value ? ComparisonFor(*property) : Comparison();
        if (!compare)
            return -1;

        const std::optional<std::vector<PropertyValue>> unread = m_source ? m_source->Values(*property) : std::nullopt;
        if (!unread)
            Fetch(GetCount());
        std::vector<PropertyValue> values;
        for (const Entry &entry : m_entries) {
            const auto &row = dynamic_cast<const TBusinessObject &>(*entry.row);
            const PropertyInfo *own = row.Properties().Find(property->name);
            values.push_back(own ? own->value(row) : throw Error(QStringLiteral("The rows differ in kind")));
        }
        if (unread)
            values.insert(values.end(), unread->begin(), unread->end());
        std::vector<size_t> order(values.size());
        std::iota(order.begin(), order.end(), size_t(0));
        std::stable_sort(order.begin(), order.end(), [&](size_t a, size_t b) {
            const int result = compare(values[a], values[b]);
            return ascending ? result < 0 : result > 0;
        });
        std::vector<Entry> entries = std::exchange(m_entries, {});
        m_index.reset();
        if (unread) {
            std::vector<Ref<IIncomeRow>> made;
            for (const Entry &entry : entries)
                made.push_back(entry.row);
            m_source->Arrange(std::move(made), order);
            Fetch(1);
        } else {
            for (const size_t position : order)
                m_entries.push_back(std::move(entries[position]));
        }
        Changed(m_entries.front().row, ItemChange::Added); // who shows a part of the list reads it anew
        return 0;
    });
}
