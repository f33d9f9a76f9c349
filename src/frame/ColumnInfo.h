#pragma once

#include "BusinessObject.h"
#include "Value.h"
#include "interfaces/frame/IColumnInfo.h"

// Its properties are named as the attributes of a column file.
class TColumnInfo final : public TBusinessObject, public IColumnInfo {
public:
    const PropertyTable &Properties() const override;

    void Assign(const IColumnInfo *source) override;
    void Reset() override;
    IColumnInfo *Init(const QString &caption, bool visible, bool fix, bool isMust, bool isImport, bool isExport,
                      int columnType, const QString &propName, const QString &fieldName, int fieldType,
                      const QString &fieldDef, int fieldWidth, bool fieldKey, int width, bool enable,
                      const QString &tag) override;

    TELQUIN_VALUE(QString, Caption)
    TELQUIN_VALUE(bool, Visible, false)
    TELQUIN_VALUE(bool, Fix, false)
    TELQUIN_VALUE(int, Width, 100)
    TELQUIN_VALUE(bool, IsMust, false)
    TELQUIN_VALUE(bool, IsImport, false)
    TELQUIN_VALUE(bool, IsExport, false)
    TELQUIN_VALUE(bool, Enable, true)
    TELQUIN_VALUE(int, ColumnType, 0)
    TELQUIN_VALUE(QString, PropName)
    TELQUIN_VALUE(QString, FieldName)
    TELQUIN_VALUE(int, FieldType, 0)
    TELQUIN_VALUE(QString, FieldDef)
    TELQUIN_VALUE(int, FieldWidth, 0)
    TELQUIN_VALUE(bool, FieldKey, false)
    TELQUIN_VALUE(QString, Tag)
    TELQUIN_VALUE(bool, Editable, false)
};
