#pragma once

#include "BusinessObject.h"
#include "interfaces/database/IDBQuery.h"

// Sets the properties of business objects from the columns of the same names, whatever their letter case;
// other columns are passed over. One reader serves all rows of an open query:
//
//   for (const RowReader reader(query, TRelief::Table()); !query->Eof(); query->Next())
//       reader.Read(*reliefs.emplace_back(MakeRef<TRelief>()));
class RowReader {
public:
    // What a NULL does to a property: clear it, or leave the value that the object has from the start.
    enum Null { Clears, Leaves };
    RowReader(IDBQuery *query, const PropertyTable &properties, Null null = Clears);

    void Read(TBusinessObject &object) const; // raises when a text can't be read as the property's type

private:
    struct Column {
        const PropertyInfo *property;
        IDBValue *value;
    };
    std::vector<Column> m_columns;
    Null m_null;
};
