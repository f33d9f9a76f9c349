/*
 * Matches the fields of an open query to properties once, in the constructor, and keeps pointers
 * to the query's value objects, so that Read takes whatever row the query then stands on. The
 * query must therefore outlive the reader.
 */
#include "RowReader.h"

namespace {

PropertyValue Read(const IDBValue &value, TPropDataType type)
{
    switch (type) {
    case pdtInteger:
    case pdtInt64:
        return value.AsInteger();
    case pdtFloat:
        return value.AsFloat();
    case pdtMoney:
        return value.AsMoney();
    case pdtDate:
        return value.AsDate();
    case pdtDateTime:
        return value.AsDateTime();
    default:
        return value.AsText();
    }
}

} // namespace

RowReader::RowReader(IDBQuery *query, const PropertyTable &properties, Null null) : m_null(null)
{
    for (int index = 0; index < query->FieldCount(); ++index) {
        const PropertyInfo *const property = properties.Find(query->Fields()->At(index)->Name());
        if (property && property->assign)
            m_columns.push_back({property, query->Record()->Value(index)});
    }
}

void RowReader::Read(TBusinessObject &object) const
{
    for (const Column &column : m_columns) {
        // An empty text in an enumeration column counts as NULL: it clears the property or leaves
        // it alone, and never reaches assign.
        const bool flagWithoutValue = column.property->type == pdtEnumeration && column.value->AsText().isEmpty();
        if (column.value->IsNull() || flagWithoutValue) {
            if (m_null == Clears)
                column.property->clear(object);
        } else {
            column.property->assign(object, ::Read(*column.value, column.property->type));
        }
    }
}
