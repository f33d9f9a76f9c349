#pragma once

#include "NsrItems.h"
#include "interfaces/database/IDBMechanism.h"

#include <QJsonObject>
#include <QStringList>
#include <optional>
#include <span>

// Persons in the database. Failures raise with the database's message.
namespace NsrStore {

TNsrItems::Persons Load(IDBMechanism *database, int kjywrid);
int Count(IDBMechanism *database, int kjywrid, const QString &condition); // without loading them
// What the tax authority was last told of the persons who have been changed since, by NSRID; of one of them, or of all.
QHash<QString, QJsonObject> Agreed(IDBMechanism *database, int kjywrid, const QString &nsrid = {});

// Writes many persons with statements that stay prepared. Wants a transaction around it.
class Writer {
public:
    explicit Writer(IDBMechanism *database);

    void Save(const TNsrItem &person, const TNsrItem *known); // a new row, or that of the known person
    void Delete(std::span<const TNsrItem *const> persons); // all of one company
    void Agree(const TNsrItem &person, const QJsonObject &record); // an empty one: there is nothing to remember

private:
    void Run(const Ref<IDBCommand> &command, const std::vector<DBValue> &values);
    void KeepFormer(const TNsrItem &known, const TNsrItem &person);

    const Ref<IDBCommand> m_update, m_renumber, m_insert, m_insertForeign, m_deleteForeign, m_agree, m_forget, m_keep;
    IDBMechanism *const m_database;
};

// The tables in which a company's rows belong to persons, but the register's own.
QStringList TablesOfPersons(IDBMechanism *database);
bool IsParticulars(const QString &table); // of them, one whose rows go with a deleted person

} // namespace NsrStore
