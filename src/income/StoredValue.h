#pragma once

#include "IncomeMonth.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/database/IDBMechanism.h"

// What was read from the database. It holds as long as nobody writes there and company and month stay what they were;
// with the names of the tables that it comes from, this thread may write to others.
template <class T>
class StoredValue {
public:
    explicit StoredValue(QStringList tables = {}) : m_tables(std::move(tables)) { }

    template <class Read>
    const T &Get(Read read)
    {
        IDBMechanism *const database = GlobalDKDJMechanism();
        const std::pair state(IncomeMonth::Current(), database->DataVersion(m_tables));
        if (!m_value || m_state != state) {
            m_value.emplace(read());
            m_state = state;
        }
        if (database->InTransaction()) // what is open may still be undone
            m_state = {};
        return *m_value;
    }

private:
    const QStringList m_tables;
    std::pair<IncomeMonth, QString> m_state;
    std::optional<T> m_value;
};
