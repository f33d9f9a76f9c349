/*
 * Gives the rows attached to investors their lists, their table and the base of their managers.
 * TAttachedRows copies and adds up rows, with the row class and the amount fixed by its template
 * arguments. AttachedTable does the reading and writing and raises a Refusal on failure.
 * TAttachedManager wraps each of these operations in Do, so that callers get an int and find the
 * reason in GetErrorInfo().
 */
#pragma once

#include "Values.h"
#include "frame/ErrorInfo.h"
#include "frame/RowReader.h"
#include "income/Answers.h"
#include "income/Statements.h"
#include "interfaces/business/IAttachedRows.h"

// The values of a row are the shared ATTACHED_VALUES followed by its own. VALUE and PERCENT are
// only passed through.
#define JMSX_ROW(VALUE, PERCENT) ATTACHED_VALUES(VALUE, PERCENT) JMSX_VALUES(VALUE, PERCENT)
#define SYJKBX_ROW(VALUE, PERCENT) ATTACHED_VALUES(VALUE, PERCENT) SYJKBX_VALUES(VALUE, PERCENT)
#define SYYLBX_ROW(VALUE, PERCENT) ATTACHED_VALUES(VALUE, PERCENT) SYYLBX_VALUES(VALUE, PERCENT)

VALUE_RECORD(TJMSXItem, IJMSXItem, JMSX_ROW)
VALUE_RECORD(TSYJKBXItem, ISYJKBXItem, SYJKBX_ROW)
VALUE_RECORD(TSYYLBXItem, ISYYLBXItem, SYYLBX_ROW)

// List is the interface, Item the class of its rows, Amount what is added up.
template <class List, class Interface, class Item, Money (Interface::*Amount)() const>
class TAttachedRows : public TItems, public List {
public:
    Interface *GetItem(int index) const override { return IItems::At<Interface>(index); }
    void Assign(const IItems *source) override
    {
        // A list assigned to itself would otherwise be cleared before it is copied.
        if (source == static_cast<const IItems *>(this))
            return;
        Clear();
        // A null source leaves the list empty. Each row is made anew and filled from its source,
        // so the two lists don't share row objects.
        for (int index = 0; source && index < source->GetCount(); ++index) {
            const auto copy = MakeRef<Item>();
            copy->AssignFrom(source->At<Interface>(index));
            Add(copy.Get());
        }
    }
    // Adds up what the getter given as Amount returns: rows with 100.00 and 50.50 give 150.50, and
    // an empty list gives a default Money.
    Money GetTotal() const override
    {
        Money total;
        for (int index = 0; index < GetCount(); ++index)
            total += (GetItem(index)->*Amount)();
        return total;
    }
};

class TJMSXItems final : public TAttachedRows<IJMSXItems, IJMSXItem, TJMSXItem, &IJMSXItem::JMSE> {
public:
    IJMSXItem *Find(const QString &jmsxdm, const QString &jmxzdm) const override;
};
using TSYJKBXItems = TAttachedRows<ISYJKBXItems, ISYJKBXItem, TSYJKBXItem, &ISYJKBXItem::JZBQKCJE>;
using TSYYLBXItems = TAttachedRows<ISYYLBXItems, ISYYLBXItem, TSYYLBXItem, &ISYYLBXItem::BQKCJE>;

// The table that such rows are kept in. All of it is of the current company and raises a Refusal when it fails.
class AttachedTable {
public:
    // The subject stands in messages, as in 查询减免事项信息失败。
    AttachedTable(const char *table, const PropertyTable &properties, const QString &query, const QString &subject)
        : m_table(QString::fromLatin1(table)), m_properties(properties), m_query(query), m_subject(subject)
    { }

    Ref<IDBQuery> Open(const QString &skssqq, const QString &skssqz, int bblb, const QString &nsrid = {}) const;
    template <class Item>
    void Load(const QString &skssqq, const QString &skssqz, int bblb, IItems &items) const
    {
        // Opened before the list is cleared, so a query that is refused leaves the old rows in
        // place.
        const Ref<IDBQuery> query = Open(skssqq, skssqz, bblb);
        items.Clear();
        for (const RowReader reader(query.Get(), m_properties); !query->Eof(); query->Next()) {
            const auto item = MakeRef<Item>();
            reader.Read(*item);
            items.Add(item.Get());
        }
    }
    void Remove(const QString &skssqq, const QString &skssqz, int bblb, const QString &nsrid) const;
    void Save(const IItems *items) const; // adds them, all or none
    void Replace(const TBusinessObject &item) const;

private:
    RowWriter Writer() const;

    const QString m_table;
    // Only a reference, so the property table must outlive this object and its copies, such as the
    // one that a manager keeps.
    const PropertyTable &m_properties;
    const QString m_query, m_subject;
};

// What the managers of such rows have in common.
template <class Interface>
class TAttachedManager : public TBusinessObject, public Interface {
public:
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }

protected:
    TAttachedManager(const char *name, const AttachedTable &rows) : m_name(name), m_rows(rows) { }

    template <class Body>
    int Do(const char *operation, Body &&body)
    {
        return Run((m_name + '.' + operation).constData(), m_error.Get(), body);
    }
    template <class Item, class List, class IList>
    int LoadRows(const char *operation, const QString &skssqq, const QString &skssqz, int bblb, Ref<IList> &items)
    {
        return Do(operation, [&] {
            // A list that is passed in is refilled in place. An empty Ref gets a new List, and is
            // set only once the rows have been read.
            const Ref<IList> found = items ? items : Ref<IList>(new List);
            m_rows.Load<Item>(skssqq, skssqz, bblb, *found);
            items = found;
            return 0;
        });
    }
    int RemoveRows(const char *operation, const QString &skssqq, const QString &skssqz, int bblb, const QString &nsrid)
    {
        return Do(operation, [&] {
            m_rows.Remove(skssqq, skssqz, bblb, nsrid);
            return 0;
        });
    }
    int SaveRows(const char *operation, const IItems *items)
    {
        return Do(operation, [&] {
            m_rows.Save(items);
            return 0;
        });
    }

    // Made once and kept as long as the manager, so the pointer from GetErrorInfo() stays the
    // same. A caller may therefore write the operation and GetErrorInfo() as arguments of one
    // call, whichever is evaluated first.
    const Ref<IErrorInfo> m_error = CreateErrorInfo();

private:
    const QByteArray m_name;
    const AttachedTable m_rows;
};

// The names of all columns that the table of properties has, but for some.
QStringList ColumnsOf(const PropertyTable &properties, const QStringList &without = {});
// What a writer answers, with a message of one's own.
void RequireStored(bool isStored, const RowWriter &writer, const QString &message);
