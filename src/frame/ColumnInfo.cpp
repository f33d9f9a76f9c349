/*
 * Describes one column of a table and makes its fields reachable by name. Init sets all listed
 * fields except Editable; Assign copies another column by way of Init and adds Editable itself.
 * Reset is an Assign from a newly made object, so the defaults are stated in one place only.
 */
#include "ColumnInfo.h"

const PropertyTable &TColumnInfo::Properties() const
{
    using T = TColumnInfo;
    // Built at the first call and shared by all columns, which works because the entries are
    // member pointers and not values. A new field needs an entry here and a place in Init or
    // Assign, or it will not be copied and reset.
    static const auto table = PropertyTable(BaseProperties())
                                  .Field<&T::m_Caption>("Caption")
                                  .Field<&T::m_Visible>("Visible")
                                  .Field<&T::m_Fix>("Fix")
                                  .Field<&T::m_Width>("Width")
                                  .Field<&T::m_IsMust>("IsMust")
                                  .Field<&T::m_IsImport>("IsImport")
                                  .Field<&T::m_IsExport>("IsExport")
                                  .Field<&T::m_Enable>("Enable")
                                  .Field<&T::m_ColumnType>("ColumnType")
                                  .Field<&T::m_PropName>("PropName")
                                  .Field<&T::m_FieldName>("FieldName")
                                  .Field<&T::m_FieldType>("FieldType")
                                  .Field<&T::m_FieldDef>("FieldDef")
                                  .Field<&T::m_FieldWidth>("FieldWidth")
                                  .Field<&T::m_FieldKey>("FieldKey")
                                  .Field<&T::m_Tag>("Tag")
                                  .Field<&T::m_Editable>("Editable");
    return table;
}

void TColumnInfo::Assign(const IColumnInfo *source)
{
    // The order is that of Init's parameters, not of the table above: width, enable and tag come
    // last. Bools and ints convert silently, so a swapped pair would still compile.
    Init(source->Caption(), source->Visible(), source->Fix(), source->IsMust(), source->IsImport(), source->IsExport(),
         source->ColumnType(), source->PropName(), source->FieldName(), source->FieldType(), source->FieldDef(),
         source->FieldWidth(), source->FieldKey(), source->Width(), source->Enable(), source->Tag());
    // Init leaves this field alone, so without this line a copy would keep its old value.
    m_Editable = source->Editable();
}

void TColumnInfo::Reset()
{
    // Lives only until the end of Reset; Assign copies its values and keeps no pointer to it.
    const TColumnInfo fresh;
    Assign(&fresh);
}

IColumnInfo *TColumnInfo::Init(const QString &caption, bool visible, bool fix, bool isMust, bool isImport,
                               bool isExport, int columnType, const QString &propName, const QString &fieldName,
                               int fieldType, const QString &fieldDef, int fieldWidth, bool fieldKey, int width,
                               bool enable, const QString &tag)
{
    // Caption, property name and field name lose surrounding blanks, so " Name " is stored as
    // "Name". FieldDef and Tag are stored unchanged.
    m_Caption = caption.trimmed();
    m_Visible = visible;
    m_Fix = fix;
    m_IsMust = isMust;
    m_IsImport = isImport;
    m_IsExport = isExport;
    m_ColumnType = columnType;
    m_PropName = propName.trimmed();
    m_FieldName = fieldName.trimmed();
    m_FieldType = fieldType;
    m_FieldDef = fieldDef;
    m_FieldWidth = fieldWidth;
    m_FieldKey = fieldKey;
    m_Width = width;
    m_Enable = enable;
    m_Tag = tag;
    // Allows a call to be chained; it is the same object, not a new one.
    return this;
}
