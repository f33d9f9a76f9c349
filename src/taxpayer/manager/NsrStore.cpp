#include "NsrStore.h"

#include "frame/Error.h"
#include "frame/RowReader.h"

namespace NsrStore {

namespace {

const QString Table = QStringLiteral("KRV_NSRJCXXZB");
const QString ForeignTable = QStringLiteral("KRV_NSRJCXXFB");

#define NO_COLUMN(...)
#define COLUMN_NAME(Type, Name, ...) names.append(QStringLiteral(#Name));
#define COLUMN_VALUE(Type, Name, ...) values.emplace_back(person.Name());

QStringList Columns()
{
    QStringList names;
#define MAIN COLUMN_NAME
#define FOREIGN NO_COLUMN
#include "interfaces/taxpayer/NsrColumns.def"
    return names;
}

QStringList ForeignColumns()
{
    QStringList names = {QStringLiteral("KJYWRID"), QStringLiteral("NSRID")};
#define MAIN NO_COLUMN
#define FOREIGN COLUMN_NAME
#include "interfaces/taxpayer/NsrColumns.def"
    return names;
}

std::vector<DBValue> Values(const TNsrItem &person)
{
    std::vector<DBValue> values;
#define MAIN COLUMN_VALUE
#define FOREIGN NO_COLUMN
#include "interfaces/taxpayer/NsrColumns.def"
    return values;
}

std::vector<DBValue> ForeignValues(const TNsrItem &person)
{
    std::vector<DBValue> values = {person.KJYWRID(), person.NSRID()};
#define MAIN NO_COLUMN
#define FOREIGN COLUMN_VALUE
#include "interfaces/taxpayer/NsrColumns.def"
    return values;
}

QString InsertText(const QString &table, const QStringList &columns)
{
    return QStringLiteral("INSERT INTO %1 (%2) VALUES (?%3)")
        .arg(table, columns.join(u','), QStringLiteral(",?").repeated(columns.size() - 1));
}

QString DeleteText(const QString &table)
{
    return QStringLiteral("DELETE FROM %1 WHERE KJYWRID=? AND NSRID=?").arg(table);
}

Ref<IDBCommand> Command(IDBMechanism *database, const QString &text)
{
    Ref<IDBCommand> command = database->NewCommand();
    command->SetSQL(text);
    if (!command->Prepare()) // a statement that fails here has no parameters to set
        throw Error(command->LastError());
    return command;
}

Ref<IDBQuery> Rows(IDBMechanism *database, const QString &table, const QStringList &columns, int kjywrid)
{
    Ref<IDBQuery> query = database->NewQuery();
    if (!query->Open(QStringLiteral("SELECT %1 FROM %2 WHERE KJYWRID=? ORDER BY ROWID").arg(columns.join(u','), table),
                     {kjywrid}))
        throw Error(query->LastError());
    return query;
}

} // namespace

TNsrItems::Persons Load(IDBMechanism *database, int kjywrid)
{
    const Ref<IDBQuery> query = Rows(database, Table, Columns(), kjywrid);
    TNsrItems::Persons persons;
    persons.reserve(static_cast<size_t>(query->RecordCount()));
    QHash<QString, TNsrItem *> foreigners;
    for (const RowReader reader(query.Get(), TNsrItem::Table()); !query->Eof(); query->Next()) {
        TNsrItem *const person = persons.emplace_back(MakeRef<TNsrItem>()).Get();
        reader.Read(*person);
        if (person->SFWJR())
            foreigners.insert(person->NSRID(), person);
    }
    if (foreigners.isEmpty())
        return persons;

    const Ref<IDBQuery> more = Rows(database, ForeignTable, ForeignColumns(), kjywrid);
    IDBValue *const nsrid = more->Record()->Value(QStringLiteral("NSRID"));
    for (const RowReader reader(more.Get(), TNsrItem::Table()); !more->Eof(); more->Next()) {
        if (TNsrItem *const person = foreigners.value(nsrid->AsText()))
            reader.Read(*person);
    }
    return persons;
}

Writer::Writer(IDBMechanism *database)
    : m_update(Command(database,
                       QStringLiteral("UPDATE %1 SET %2=? WHERE KJYWRID=? AND NSRID=?")
                           .arg(Table, Columns().join(QStringLiteral("=?,"))))),
      m_insert(Command(database, InsertText(Table, Columns()))),
      m_insertForeign(Command(database, InsertText(ForeignTable, ForeignColumns()))),
      m_delete(Command(database, DeleteText(Table))), m_deleteForeign(Command(database, DeleteText(ForeignTable)))
{ }

void Writer::Run(const Ref<IDBCommand> &command, const std::vector<DBValue> &values)
{
    for (size_t index = 0; index < values.size(); ++index)
        command->Params()->At(static_cast<int>(index))->SetValue(values[index]);
    if (!command->Execute())
        throw Error(command->LastError());
}

void Writer::Save(const TNsrItem &person)
{
    const std::vector<DBValue> values = Values(person);
    std::vector<DBValue> withKey = values;
    withKey.insert(withKey.end(), {person.KJYWRID(), person.NSRID()});
    Run(m_update, withKey);
    if (m_update->ChangedRows() == 0)
        Run(m_insert, values);
    Run(m_deleteForeign, {person.KJYWRID(), person.NSRID()});
    if (person.SFWJR())
        Run(m_insertForeign, ForeignValues(person));
}

void Writer::Delete(const TNsrItem &person)
{
    Run(m_delete, {person.KJYWRID(), person.NSRID()});
    Run(m_deleteForeign, {person.KJYWRID(), person.NSRID()});
}

} // namespace NsrStore
