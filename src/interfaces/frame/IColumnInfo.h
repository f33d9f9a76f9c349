#pragma once

#include "Interface.h"

// One column of a grid, an import or an export.
struct IColumnInfo : virtual IInterface {
    static constexpr char Guid[] = "{E45E6A27-9287-45FC-9842-7AF0528BBF49}";

    virtual QString Caption() const = 0;
    virtual int ColumnType() const = 0;
    virtual int Width() const = 0;
    virtual QString FieldName() const = 0;
    virtual int FieldType() const = 0;
    virtual QString FieldDef() const = 0;
    virtual int FieldWidth() const = 0;
    virtual bool FieldKey() const = 0;
    virtual QString PropName() const = 0;
    virtual QString Tag() const = 0;
    virtual bool Visible() const = 0;
    virtual bool Fix() const = 0;
    virtual bool IsMust() const = 0;
    virtual bool IsImport() const = 0;
    virtual bool IsExport() const = 0;
    virtual bool Enable() const = 0;

    virtual void SetCaption(const QString &value) = 0;
    virtual void SetColumnType(int value) = 0;
    virtual void SetWidth(int value) = 0;
    virtual void SetFieldName(const QString &value) = 0;
    virtual void SetFieldType(int value) = 0;
    virtual void SetFieldDef(const QString &value) = 0;
    virtual void SetFieldWidth(int value) = 0;
    virtual void SetFieldKey(bool value) = 0;
    virtual void SetPropName(const QString &value) = 0;
    virtual void SetTag(const QString &value) = 0;
    virtual void SetVisible(bool value) = 0;
    virtual void SetFix(bool value) = 0;
    virtual void SetIsMust(bool value) = 0;
    virtual void SetIsImport(bool value) = 0;
    virtual void SetIsExport(bool value) = 0;
    virtual void SetEnable(bool value) = 0;

    virtual void Assign(const IColumnInfo *source) = 0;
    virtual void Reset() = 0;
    virtual IColumnInfo *Init(const QString &caption, bool visible, bool fix, bool isMust, bool isImport, bool isExport,
                              int columnType, const QString &propName, const QString &fieldName, int fieldType,
                              const QString &fieldDef, int fieldWidth, bool fieldKey, int width, bool enable,
                              const QString &tag) = 0;
    virtual bool Editable() const = 0;
    virtual void SetEditable(bool value) = 0;
};
