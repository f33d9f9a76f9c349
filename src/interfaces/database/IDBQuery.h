#pragma once

#include "interfaces/frame/Interface.h"
#include "interfaces/frame/Money.h"

#include <QDateTime>

#include <initializer_list>
#include <variant>

// A value for a statement; the same type as the value of a business object's property.
// Dates are stored as "yyyy-MM-dd", with a time "yyyy-MM-dd HH:mm:ss", and no date (invalid or 0100-01-01)
// as an empty text; money is stored as a number, monostate as NULL.
using DBValue = std::variant<std::monostate, bool, qint64, double, Money, QDate, QTime, QDateTime, QString>;

// What a parameter's value is turned into before it is stored.
enum TDBDataType {
    dbtUnknown = 0, // stored as given
    dbtInteger = 2,
    dbtFloat = 4,
    dbtMoney = 5,
    dbtText = 6,
    dbtWideText = 7,
    dbtBoolean = 8,
    dbtDate = 9,
    dbtTime = 10,
    dbtDateTime = 11,
    dbtUnchanged = 12,
    dbtMemo = 13,
    dbtInt64 = 16,
};

// A parameter of a statement: ":name", "@name", "$name", "?" or "?1".
struct IDBParam : virtual IInterface {
    virtual QString Name() const = 0; // without its mark; empty for "?"
    virtual TDBDataType DataType() const = 0;
    virtual void SetDataType(TDBDataType type) = 0;
    virtual const DBValue &Value() const = 0;
    virtual void SetValue(const DBValue &value) = 0;
};

// The parameters in the order of their first appearance. They keep their values between two runs.
struct IDBParams : virtual IInterface {
    virtual int Count() const = 0;
    virtual IDBParam *At(int index) = 0; // null outside the list
    virtual IDBParam *Find(const QString &name) = 0; // in any letter case, with or without the mark; null when absent
    virtual void SetValues(std::initializer_list<DBValue> values) = 0; // from the first on
};

// One column of the current row. It stays the same object while the query is open and always reads the row
// that the query stands on, so look it up once before a loop. NULL reads as 0 or as the empty text.
struct IDBValue : virtual IInterface {
    static constexpr char Guid[] = "{70EDEDC9-EA37-4B76-8B7C-56780C0B186A}";

    virtual Money AsMoney() const = 0;
    virtual QDateTime AsDateTime() const = 0; // 0100-01-01 when there is none
    virtual double AsFloat() const = 0;
    virtual qint64 AsInteger() const = 0;
    virtual QString AsText() const = 0;
    virtual QByteArray AsBytes() const = 0; // UTF-8 as it is stored
    virtual bool IsNull() const = 0;
    virtual QDate AsDate() const = 0; // likewise
};

// The row that a query stands on.
struct IDBRecord : virtual IInterface {
    static constexpr char Guid[] = "{19BDD1C2-3592-4000-BB5C-411DA8865852}";

    virtual int Count() const = 0;
    virtual IDBValue *Value(int index) = 0; // raises when there is no such column
    virtual IDBValue *Value(const QString &name) = 0; // column name or alias, in any letter case; raises as well
};

struct IDBField : virtual IInterface {
    virtual QString Name() const = 0;
};

// The columns of an open result, known without a row.
struct IDBFields : virtual IInterface {
    virtual int Count() const = 0;
    virtual IDBField *At(int index) = 0; // null outside the list
    virtual int IndexOf(const QString &name) const = 0; // in any letter case; -1 when absent
};

// A SELECT and its rows. The whole result is read when the query opens: it has its count at once, stands on
// its first row, and lives on through a commit, a roll back and a closed database.
struct IDBQuery : virtual IInterface {
    static constexpr char Guid[] = "{4DF36505-4E53-421A-94BF-77D27B99BB95}";

    virtual QString LastError() const = 0; // of the last open; empty after a success
    virtual int RecordCount() const = 0;
    virtual int FieldCount() const = 0;
    virtual IDBFields *Fields() = 0;
    virtual IDBRecord *Record() = 0;
    virtual void SetSQL(const QString &sql) = 0;
    virtual bool Open() = 0; // false when the statement fails; the connection stays usable
    virtual bool Open(const QString &sql) = 0;
    virtual bool IsOpen() const = 0;
    virtual bool Eof() const = 0; // true at once on an empty result and on a closed query
    virtual void First() = 0;
    virtual void Next() = 0;
    virtual void Close() = 0;
    virtual IDBParams *Params() = 0; // of the text last set
    // Open("SELECT ... WHERE KJYWRID=? AND SDYF=?", {id, month}); the same text again is not prepared anew.
    virtual bool Open(const QString &sql, std::initializer_list<DBValue> values) = 0;
};
