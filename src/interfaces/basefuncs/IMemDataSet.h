#pragma once

#include "interfaces/frame/Interface.h"

#include <QDateTime>

// What a field holds; the numbers are those of the modules that ask for a table.
enum TFieldType {
    ftString = 1, // so many bytes in GBK, as ftFixedChar
    ftSmallint = 2,
    ftInteger = 3,
    ftWord = 4,
    ftBoolean = 5,
    ftFloat = 6,
    ftCurrency = 7,
    ftBCD = 8,
    ftDate = 9,
    ftTime = 10,
    ftDateTime = 11,
    ftBytes = 12,
    ftVarBytes = 13,
    ftAutoInc = 14, // counts the rows by itself, from 1
    ftBlob = 15, // and the other kinds of long texts up to 21
    ftTypedBinary = 21,
    ftFixedChar = 23,
    ftWideString = 24, // so many characters
    ftLargeint = 25,
    ftOraBlob = 30,
    ftOraClob = 31,
    ftVariant = 32,
    ftGuid = 35,
};

// A table in memory for a while: define its fields, open it, append rows, read them back. What can't be done
// raises; Open and Post give false instead.
//
//   table->AddFieldDef("XM", ftString, 40, false);
//   if (table->Open()) {
//       table->Append();
//       table->SetAsString("XM", name);
//       table->Post();
struct IMemDataSet : virtual IInterface {
    static constexpr char Guid[] = "{F7FDD8FC-78AE-41C4-9D7A-2F72C2FF6833}";

    virtual QString GetName() const = 0;
    virtual int GetFieldDefCount() const = 0;
    virtual bool FieldExists(const QString &name) const = 0;
    virtual QString GetFieldName(int index) const = 0;
    virtual int GetRecordCount() const = 0;
    virtual int GetRecNo() const = 0; // from 1; 0 in an empty table

    virtual QString GetAsStringByIndex(int index) const = 0;
    virtual double GetAsFloatByIndex(int index) const = 0;
    virtual QDateTime GetAsDateTimeByIndex(int index) const = 0;
    virtual int GetAsIntegerByIndex(int index) const = 0;
    virtual QString GetAsString(const QString &name) const = 0;
    virtual double GetAsFloat(const QString &name) const = 0;
    virtual QDateTime GetAsDateTime(const QString &name) const = 0;
    virtual int GetAsInteger(const QString &name) const = 0;

    virtual void SetAsStringByIndex(int index, const QString &value) = 0;
    virtual void SetAsFloatByIndex(int index, double value) = 0;
    virtual void SetAsDateTimeByIndex(int index, const QDateTime &value) = 0;
    virtual void SetAsIntegerByIndex(int index, int value) = 0;
    virtual void SetAsString(const QString &name, const QString &value) = 0;
    virtual void SetAsFloat(const QString &name, double value) = 0;
    virtual void SetAsDateTime(const QString &name, const QDateTime &value) = 0;
    virtual void SetAsInteger(const QString &name, int value) = 0;

    virtual void CloseAndClearFields() = 0; // for other fields
    virtual void EmptyTable() = 0; // closes it as well
    virtual void AddFieldDef(const QString &name, int type, int size, bool required) = 0;
    virtual void Append() = 0;
    virtual void Edit() = 0;
    virtual bool Post() = 0;
    virtual bool Eof() const = 0;
    virtual bool Bof() const = 0;
    virtual void Next() = 0;
    virtual void Prior() = 0;
    virtual bool Open() = 0;
    virtual void Close() = 0; // and forgets the rows
    virtual bool Active() const = 0;
};
