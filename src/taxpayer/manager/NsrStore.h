#pragma once

#include "NsrItems.h"
#include "interfaces/database/IDBMechanism.h"

#include <QStringList>

// Persons in the database. Failures raise with the database's message.
namespace NsrStore {

TNsrItems::Persons Load(IDBMechanism *database, int kjywrid);

// Writes many persons with statements that stay prepared. Wants a transaction around it.
class Writer {
public:
    explicit Writer(IDBMechanism *database);

    void Save(const TNsrItem &person, const TNsrItem *known); // a new row, or that of the known person
    void Delete(const TNsrItem &person);

private:
    void Run(const Ref<IDBCommand> &command, const std::vector<DBValue> &values);

    const Ref<IDBCommand> m_update, m_insert, m_insertForeign, m_delete, m_deleteForeign;
    IDBMechanism *const m_database;
};

// The tables in which a company's rows belong to persons, but the register's own.
QStringList TablesOfPersons(IDBMechanism *database);
bool IsParticulars(const QString &table); // of them, one whose rows go with a deleted person

} // namespace NsrStore
