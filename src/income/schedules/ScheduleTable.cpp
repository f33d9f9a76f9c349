/*
 * Turns the properties of a record into a row of one table and takes such rows out again. The
 * constructor builds one DELETE and one INSERT from the column names, and Remove and Insert then
 * only bind values and execute. No transaction is opened here, so a caller that replaces rows
 * needs its own around both calls.
 */
#include "ScheduleTable.h"

#include "frame/BusinessObject.h"
#include "frame/Log.h"
#include "frame/services/GlobalVars.h"
#include "income/Statements.h"

static Ref<IDBCommand> Prepare(const QString &sql)
{
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    command->SetSQL(sql);
    return command;
}

// With the key "A,B" the condition becomes "A=? AND B=?". It is built from m_key, which therefore
// has to stay declared before m_remove.
ScheduleTable::ScheduleTable(const QString &name, const QString &columns, const QString &key,
                             const PropertyTable &properties)
    : m_name(name), m_key(key.split(u',')),
      m_remove(Prepare(QStringLiteral("DELETE FROM %1 WHERE %2=?").arg(name, m_key.join(QStringLiteral("=? AND ")))))
{
    const QStringList names = columns.split(u',');
    for (const QString &column : names)
        m_properties.push_back(properties.Find(column));
    m_insert = Prepare(QStringLiteral("INSERT INTO %1(%2) VALUES(%3)")
                           .arg(name, columns, QStringList(names.size(), QStringLiteral("?")).join(u',')));
}

void ScheduleTable::Run(IDBCommand &command)
{
    if (command.Execute())
        return;
    LogSQLError(m_name, command.LastError());
    throw Refusal(ecMessage, DatabaseFailure);
}

void ScheduleTable::Remove(const TBusinessObject &record)
{
    for (int index = 0; index < m_key.size(); ++index)
        m_remove->Params()->At(index)->SetValue(record.Properties().Find(m_key[index])->value(record));
    Run(*m_remove);
}

void ScheduleTable::Insert(const TBusinessObject &record)
{
    // Parameters go by position, in the order of the column names.
    for (size_t index = 0; index < m_properties.size(); ++index) {
        const PropertyInfo &property = *m_properties[index];
        m_insert->Params()
            ->At(static_cast<int>(index))
            ->SetValue(property.type == pdtMoney ? DBValue(record.Text(property)) : property.value(record));
    }
    Run(*m_insert);
}
