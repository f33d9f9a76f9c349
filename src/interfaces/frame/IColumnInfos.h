#pragma once

#include "IColumnInfo.h"

// The columns of one list, in order. Look-ups match whole texts with their case; of equal ones the
// last column counts. A position outside the set raises.
struct IColumnInfos : virtual IInterface {
    static constexpr char Guid[] = "{0D9245BA-BE8E-4BD3-A675-9062D92C523F}";

    virtual int GetCount() const = 0;
    virtual IColumnInfo *Items(int index) const = 0;
    virtual void Put(int index, IColumnInfo *column) = 0;
    virtual bool Init(const QString &fileName) = 0; // loads an enciphered column file
    virtual void Clear() = 0;
    virtual void Delete(int index) = 0;
    virtual void Exchange(int index1, int index2) = 0;
    virtual IColumnInfo *First() const = 0;
    virtual int IndexOf(const IColumnInfo *column) const = 0; // -1 when absent, as in the next three
    virtual int IndexOfCaption(const QString &caption) = 0;
    virtual int IndexOfPropName(const QString &propName) = 0;
    virtual int IndexOfFieldName(const QString &fieldName) = 0;
    virtual QString CaptionOfPropName(const QString &propName) = 0; // empty when absent, as in the next five
    virtual QString FieldNameOfPropName(const QString &propName) = 0;
    virtual QString PropNameOfCaption(const QString &caption) = 0;
    virtual QString FieldNameOfCaption(const QString &caption) = 0;
    virtual QString PropNameOfFieldName(const QString &fieldName) = 0;
    virtual QString CaptionOfFieldName(const QString &fieldName) = 0;
    virtual int Add(IColumnInfo *column) = 0;
    virtual void Insert(int index, IColumnInfo *column) = 0;
    virtual IColumnInfo *Last() const = 0;
    virtual int Remove(const IColumnInfo *column) = 0; // its former position
    virtual void Assign(const IColumnInfos *source) = 0; // new columns with the same values
};
