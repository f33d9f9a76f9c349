/*
 * Merges the column definitions of a list with the settings stored for it in LBSZB under a key.
 * Read fetches the rows, Arrange lays them over the definitions, and Load and Apply both use that
 * result: Load returns it as a list, Apply also writes it back into the definitions. m_current
 * keeps the latest list for each key as set by Apply or Save.
 */
#include "ColumnSetManager.h"

#include "frame/Guarded.h"
#include "frame/Module.h"
#include "frame/RowReader.h"
#include "frame/Transaction.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/frame/IColumnInfos.h"

namespace {

// Turns a failed call into an exception with the source's last error, so that the Guarded block
// around it ends at that point.
template <class Source>
void Require(bool succeeded, Source *source)
{
    if (!succeeded)
        throw Error(source->LastError());
}

} // namespace

std::vector<Ref<TColumnSetItem>> TColumnSetManager::Read(const QString &key)
{
    const Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
    // Arrange uses the position of a row as its rank, so this order is what carries the user's
    // arrangement.
    Require(query->Open(QStringLiteral("SELECT * FROM LBSZB WHERE LBMC=? ORDER BY OrderNumber"), {key}), query.Get());
    std::vector<Ref<TColumnSetItem>> items;
    // The temporary item is there just for its property table, which is static and outlives it.
    for (const RowReader reader(query.Get(), TColumnSetItem().Properties()); !query->Eof(); query->Next())
        reader.Read(*items.emplace_back(MakeRef<TColumnSetItem>()));
    return items;
}

// The definitions in the user's order. What he has never seen stands where the definitions have it.
std::vector<TColumnSetManager::Column> TColumnSetManager::Arrange(const QString &key, IColumnInfos *columns)
{
    std::vector<Ref<TColumnSetItem>> stored = Read(key);
    std::vector<Column> arranged;
    for (int index = 0; index < columns->GetCount(); ++index) {
        IColumnInfo *info = columns->Items(index);
        Column column{info, MakeRef<TColumnSetItem>(*info)};
        const auto found = std::find_if(stored.begin(), stored.end(), [&](const Ref<TColumnSetItem> &item) {
            return item && item->PropName() == info->PropName();
        });
        if (found != stored.end()) {
            // Empties the slot instead of erasing it, so the positions of the other rows hold and
            // a second definition of the same name does not match this row again.
            const Ref<TColumnSetItem> known = std::exchange(*found, nullptr);
            column.stored = true;
            // The position counts, not the stored number, so gaps do no harm: rows numbered 5 and
            // 9 become 0 and 1.
            column.item->SetOrderNumber(static_cast<int>(found - stored.begin()));
            column.item->SetShown(known->Shown());
            column.item->SetSortDirection(known->SortDirection());
            // A stored width of 0 or less leaves the width of the definition.
            if (known->Width() > 0)
                column.item->SetWidth(known->Width());
            // Both sides must know a total. A column that can no longer have one stays at -1, and
            // a stored -1 does not switch off a total that the definition now allows.
            if (column.item->TotalState() >= 0 && known->TotalState() >= 0)
                column.item->SetTotalState(known->TotalState());
        } else {
            // A new column shares the number of the one defined before it, or gets -1 to stand in
            // front. With definitions A, B, C and stored rows C, A, the numbers are A 1, B 1, C 0,
            // and the result is C, A, B.
            column.item->SetOrderNumber(arranged.empty() ? -1 : arranged.back().item->OrderNumber());
        }
        arranged.push_back(std::move(column));
    }
    // Locked columns come first whatever their number, since false sorts before true. The sort
    // must be stable, or a new column could move ahead of the neighbour whose number it shares.
    std::stable_sort(arranged.begin(), arranged.end(), [](const Column &left, const Column &right) {
        return std::pair(!left.item->Locked(), left.item->OrderNumber())
            < std::pair(!right.item->Locked(), right.item->OrderNumber());
    });
    // Replaces shared and negative numbers by 1, 2, 3 and so on.
    for (size_t index = 0; index < arranged.size(); ++index)
        arranged[index].item->SetOrderNumber(static_cast<int>(index) + 1);
    return arranged;
}

// The list holds the same item objects as the columns, not copies.
Ref<IColumnSetItems> TColumnSetManager::ListOf(const std::vector<Column> &columns)
{
    const auto items = MakeRef<TColumnSetItems>();
    for (const Column &column : columns)
        items->Add(static_cast<IColumnSetItem *>(column.item.Get()));
    return items;
}

Ref<IColumnSetItems> TColumnSetManager::Load(const QString &key, IColumnInfos *columns)
{
    return Guarded("TColumnSetManager.Load", nullptr, Ref<IColumnSetItems>(),
                   [&] { return ListOf(Arrange(key, columns)); });
}

// Replaces all rows of the key in one transaction. Any failed statement throws, which gives -1 and
// leaves m_current as it was.
ResultCode TColumnSetManager::Save(const QString &key, IColumnSetItems *items)
{
    return Guarded("TColumnSetManager.Save", nullptr, -1, [&] {
        IDBMechanism *database = GlobalDKDJMechanism();
        const Ref<IDBCommand> command = database->NewCommand();
        Transaction transaction(database);
        Require(command->Execute(QStringLiteral("DELETE FROM LBSZB WHERE LBMC=?"), {key}), command.Get());
        for (int index = 0; index < items->GetCount(); ++index) {
            const IColumnSetItem *item = items->Item(index);
            Require(command->Execute(
                        QStringLiteral("INSERT INTO LBSZB (LBMC, PropName, OrderNumber, Shown, TotalState, Width, "
                                       "SortDirection) VALUES (?,?,?,?,?,?,?)"),
                        {key, item->PropName(), qint64(item->OrderNumber()), item->Shown(), qint64(item->TotalState()),
                         qint64(item->Width()), qint64(item->SortDirection())}),
                    command.Get());
        }
        Require(transaction.Commit(), database);
        // Comes after the commit, so the current list does not run ahead of the database. It is
        // the caller's own list, so later changes to it show in Current().
        m_current[key] = items;
        return 0;
    });
}

void TColumnSetManager::Apply(const QString &key, IColumnInfos *columns)
{
    Guarded("TColumnSetManager.Apply", nullptr, false, [&] {
        const std::vector<Column> arranged = Arrange(key, columns);
        // Set even when nothing is stored, so Current() has the list in either case.
        m_current[key] = ListOf(arranged);
        // Without a single stored match the definitions keep their own order and values.
        if (std::none_of(arranged.begin(), arranged.end(), [](const Column &column) { return column.stored; }))
            return true;
        // The references in arranged keep the definitions alive while the collection is empty.
        columns->Clear();
        for (const Column &column : arranged) {
            column.info->SetVisible(column.item->Shown());
            column.info->SetWidth(column.item->Width());
            // The constructor of TColumnSetItem reads the tag back, so a total switched off here
            // as "0" stays off when the definitions are used again.
            if (column.item->TotalState() >= 0)
                column.info->SetTag(QString::number(column.item->TotalState()));
            columns->Add(column.info.Get());
        }
        return true;
    });
}

// Ignores stored settings and numbers the columns as they are defined, without moving locked ones
// to the front.
Ref<IColumnSetItems> TColumnSetManager::Defaults(IColumnInfos *columns)
{
    const auto items = MakeRef<TColumnSetItems>();
    for (int index = 0; index < columns->GetCount(); ++index) {
        const auto item = MakeRef<TColumnSetItem>(*columns->Items(index));
        item->SetOrderNumber(index + 1);
        items->Add(static_cast<IColumnSetItem *>(item.Get()));
    }
    return items;
}

IColumnSetItems *TColumnSetManager::Current(const QString &key)
{
    // A reference to the map entry, so the new list made below is kept and the next call returns
    // the same one. The plain pointer is good until Save or Apply replaces the entry.
    Ref<IColumnSetItems> &current = m_current[key];
    if (!current)
        current = NewItems();
    return current.Get();
}

TSortDirection TColumnSetManager::StoredSort(const QString &key, QString &propName)
{
    return Guarded("TColumnSetManager.StoredSort", nullptr, sdNone, [&] {
        // The first sorted column in stored order wins. If there is none, or reading fails, the
        // result is sdNone and propName is left as it was.
        for (const Ref<TColumnSetItem> &item : Read(key)) {
            if (item->SortDirection() != sdNone) {
                propName = item->PropName();
                return item->SortDirection();
            }
        }
        return sdNone;
    });
}

// Set up during static initialisation; it ties the interface to this class, so users ask for
// IColumnSetManager and need not name TColumnSetManager.
static const ServiceRegistration<IColumnSetManager, TColumnSetManager> registration;
