#pragma once

#include "income/Export.h"
#include "interfaces/database/IDBCommand.h"

class PropertyTable;
class TBusinessObject;
struct PropertyInfo;

// A table whose columns are properties of the records that it stores. Its statements stay prepared; whatever fails
// raises a Refusal.
class INCOME_API ScheduleTable {
public:
    // Both joined by commas. The key says which rows belong to a record.
    ScheduleTable(const QString &name, const QString &columns, const QString &key, const PropertyTable &properties);

    void Remove(const TBusinessObject &record); // which only has to have the properties of the key
    // An amount is stored as its text has it: with two decimals, or with four when it is a part in percent.
    void Insert(const TBusinessObject &record);

private:
    void Run(IDBCommand &command);

    QString m_name;
    QStringList m_key;
    std::vector<const PropertyInfo *> m_properties;
    Ref<IDBCommand> m_remove;
    Ref<IDBCommand> m_insert;
};
