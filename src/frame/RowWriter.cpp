#include "RowWriter.h"

#include "Error.h"
#include "interfaces/database/IDBCommand.h"

RowWriter::RowWriter(IDBMechanism *database, QString table, const QStringList &columns, const PropertyTable &properties,
                     const QStringList &key, Amounts amounts)
    : m_database(database), m_amounts(amounts)
{
    const auto find = [&](const QString &name) {
        const PropertyInfo *const property = properties.Find(name);
        if (!property || !property->value)
            throw Error(QStringLiteral("%1 has no property for the column %2").arg(table, name));
        return property;
    };
    Properties all, others, keys;
    QStringList set;
    for (const QString &name : columns) {
        all.push_back(find(name));
        if (!key.contains(name)) {
            others.push_back(all.back());
            set.append(name + QStringLiteral("=?"));
        }
    }
    for (const QString &name : key)
        keys.push_back(find(name));

    const QString values = QStringLiteral(" INTO %1(%2) VALUES(?%3)")
                               .arg(table, columns.join(u','), QStringLiteral(",?").repeated(columns.size() - 1));
    const QString where = QStringLiteral(" WHERE %1=?").arg(key.join(QStringLiteral("=? AND ")));
    m_insert = {QStringLiteral("INSERT") + values, all, {}};
    m_replace = {QStringLiteral("INSERT OR REPLACE") + values, all, {}};
    if (key.isEmpty())
        return;
    m_remove = {QStringLiteral("DELETE FROM ") + table + where, keys, {}};
    others.insert(others.end(), keys.begin(), keys.end());
    m_update = {QStringLiteral("UPDATE %1 SET %2").arg(table, set.join(u',')) + where, others, {}};
}

bool RowWriter::Insert(const TBusinessObject &object)
{
    return Run(m_insert, object);
}

bool RowWriter::Replace(const TBusinessObject &object)
{
    return Run(m_replace, object);
}

bool RowWriter::Update(const TBusinessObject &object)
{
    return Run(m_update, object) && m_update.command->ChangedRows() > 0;
}

bool RowWriter::Remove(const TBusinessObject &object)
{
    return Run(m_remove, object);
}

bool RowWriter::Run(Statement &statement, const TBusinessObject &object)
{
    if (!statement.command) {
        statement.command = m_database->NewCommand();
        statement.command->SetSQL(statement.text);
        if (!statement.command->Prepare()) {
            m_error = statement.command->LastError();
            statement.command = nullptr;
            return false;
        }
    }
    int place = 0;
    for (const PropertyInfo *property : statement.parameters) {
        DBValue value = property->value(object);
        if (const Money *const amount = std::get_if<Money>(&value); amount && m_amounts == InCents)
            value = amount->Rounded();
        statement.command->Params()->At(place++)->SetValue(value);
    }
    const bool isDone = statement.command->Execute();
    m_error = statement.command->LastError();
    return isDone;
}
