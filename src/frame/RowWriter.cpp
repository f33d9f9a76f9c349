/*
 * Builds the SQL of a table once, in the constructor, and gives each statement a list of places in
 * m_columns that says which column feeds which question mark. Run prepares a statement at its
 * first use, binds what ValueOf finds and executes it. The statements share m_columns, which only
 * grows, so the places stay valid when SetValue adds a column.
 */
#include "RowWriter.h"

#include "Error.h"
#include "interfaces/database/IDBCommand.h"

RowWriter::RowWriter(IDBMechanism *database, QString table, const QStringList &columns, const PropertyTable &properties,
                     const QStringList &key, Amounts amounts)
    : m_database(database), m_table(std::move(table)), m_properties(properties), m_amounts(amounts)
{
    std::vector<size_t> all, others, keys;
    QStringList set;
    for (const QString &name : columns) {
        all.push_back(PlaceOf(name));
        if (!key.contains(name)) {
            others.push_back(all.back());
            set.append(name + QStringLiteral("=?"));
        }
    }
    for (const QString &name : key)
        keys.push_back(PlaceOf(name));

    // Columns A, B and C give INTO T(A,B,C) VALUES(?,?,?): one mark is written out and the others
    // repeated, so there must be at least one column.
    const QString values = QStringLiteral(" INTO %1(%2) VALUES(?%3)")
                               .arg(m_table, columns.join(u','), QStringLiteral(",?").repeated(columns.size() - 1));
    const QString where = QStringLiteral(" WHERE %1=?").arg(key.join(QStringLiteral("=? AND ")));
    m_insert = {QStringLiteral("INSERT") + values, all, {}};
    m_replace = {QStringLiteral("INSERT OR REPLACE") + values, all, {}};
    // Without a key, m_update and m_remove stay empty; only Insert and Replace may be called then.
    if (key.isEmpty())
        return;
    m_remove = {QStringLiteral("DELETE FROM ") + m_table + where, keys, {}};
    // The marks of SET come before those of WHERE, so the places of the key go last. Columns
    // NSRID, XM, GH with the key NSRID give SET XM=?,GH=? WHERE NSRID=? and the places 1, 2, 0.
    others.insert(others.end(), keys.begin(), keys.end());
    m_update = {QStringLiteral("UPDATE %1 SET %2").arg(m_table, set.join(u',')) + where, others, {}};
}

size_t RowWriter::PlaceOf(const QString &name)
{
    const auto known = std::ranges::find(m_columns, name, &Column::name);
    const auto place = static_cast<size_t>(known - m_columns.begin());
    if (known == m_columns.end())
        m_columns.push_back({name, m_properties.Find(name), {}});
    return place;
}

void RowWriter::SetValue(const QString &column, DBValue value)
{
    m_columns[PlaceOf(column)].value = std::move(value);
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
    // Run must come first: if it fails to prepare the statement, there is no command to ask.
    return Run(m_update, object) && m_update.command->ChangedRows() > 0;
}

bool RowWriter::Remove(const TBusinessObject &object)
{
    return Run(m_remove, object);
}

DBValue RowWriter::ValueOf(const Column &column, const TBusinessObject &object) const
{
    if (column.value)
        return *column.value;
    // The property found beforehand fits only objects whose table is m_properties. Others are
    // searched by name in their own table.
    const PropertyInfo *const property =
        &object.Properties() == &m_properties ? column.property : object.Properties().Find(column.name);
    if (!property || !property->value)
        throw Error(QStringLiteral("%1 has no property for the column %2").arg(m_table, column.name));
    if (m_amounts == InCents && property->type == pdtMoney)
        return PropertyText::ToMoney(object.Text(*property));
    return property->value(object);
}

bool RowWriter::Run(Statement &statement, const TBusinessObject &object)
{
    if (!statement.command) {
        const Ref<IDBCommand> command = m_database->NewCommand();
        command->SetSQL(statement.text);
        if (!command->Prepare()) {
            m_error = command->LastError();
            return false;
        }
        // Kept only once prepared, so that a statement that failed is tried anew at the next call.
        statement.command = command;
    }
    int place = 0;
    for (const size_t column : statement.parameters)
        statement.command->Params()->At(place++)->SetValue(ValueOf(m_columns[column], object));
    const bool isDone = statement.command->Execute();
    m_error = statement.command->LastError();
    return isDone;
}
