/*
 * Builds the INSERT, UPDATE and DELETE statements of one table from its column configuration and
 * runs rows through them. The constructor picks the stored columns, and Parameters chooses and
 * orders those that one action needs. SQL and Prepare both rely on that order, so the question
 * marks and the bound parameters line up. Prepare ties a parameter either to a property, which
 * Execute reads anew for each row, or to a default that is set once. Column pointers are borrowed,
 * so the configuration must outlive the table.
 */
#include "RowTable.h"

#include "frame/Error.h"
#include "frame/services/GlobalVars.h"
#include "income/IncomeMonth.h"
#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

namespace {

constexpr int CountedField = 10; // the database gives the value

// The field type is an index into the list, so the order of its entries matters: 1 gives
// dbtInteger and 10 gives dbtInt64. Numbers past the end give dbtUnknown, and so do negative ones,
// which turn into huge values as size_t.
TDBDataType DataType(const IColumnInfo *column)
{
    static constexpr TDBDataType types[] = {dbtText, dbtInteger, dbtFloat,    dbtMoney,     dbtText,  dbtText,
                                            dbtDate, dbtTime,    dbtDateTime, dbtUnchanged, dbtInt64, dbtBoolean};
    const auto type = static_cast<size_t>(column->FieldType());
    return type < std::size(types) ? types[type] : dbtUnknown;
}

// The default of a column whose property the rows don't have.
QString DefaultValue(const IColumnInfo *column)
{
    QString value = column->FieldDef();
    // Placeholders count only in a default that begins with one; "A%SDYF%" would be stored as it
    // stands.
    if (!value.startsWith(QLatin1Char('%')))
        return value;
    const IKjywrInfo *const company = GetGlobalVars()->GetKjywrInfo();
    const ISystemBusinessInfo *const periods = GlobalSystemBusinessInfo();
    const std::pair<const char *, QString> placeholders[] = {
        {"%KJYWRID%", QString::number(company->KJYWRID())},
        {"%KJYWRBM%", company->KJYWRBM()},
        {"%SDYF%", periods->SDYF()},
        {"%ZCYF%", periods->SDYF()},
        {"%KJYF%", periods->KJYF()},
    };
    // Text around a placeholder stays: if SDYF is 202401, "%sdyf%01" becomes "20240101".
    for (const auto &[name, replacement] : placeholders)
        value.replace(QLatin1String(name), replacement, Qt::CaseInsensitive);
    return value;
}

template <class Columns>
QString Join(const Columns &columns, const QString &separator, const QString &suffix)
{
    QStringList parts;
    for (const IColumnInfo *column : columns)
        parts += column->FieldName() + suffix;
    return parts.join(separator);
}

} // namespace

RowTable::RowTable(QString name, IColumnInfos *columns, bool isBackup) : m_name(std::move(name))
{
    for (int index = 0; index < columns->GetCount(); ++index) {
        IColumnInfo *const column = columns->Items(index);
        if (!column->FieldName().isEmpty() && (isBackup || column->Tag() != QLatin1String("BG")))
            m_columns.push_back(column);
    }
}

// Keys go last because WHERE follows SET. With key A and values B and C, an insert takes A, B, C,
// an update B, C, A, and a delete A alone. An insert treats a key like other columns, so a counted
// key is left out there but still addresses the row in the other two.
std::vector<IColumnInfo *> RowTable::Parameters(Action action) const
{
    std::vector<IColumnInfo *> values;
    std::vector<IColumnInfo *> keys;
    for (IColumnInfo *column : m_columns) {
        if (column->FieldKey() && action != Insert)
            keys.push_back(column);
        else if (action != Delete && column->FieldType() != CountedField)
            values.push_back(column);
    }
    if (action != Insert && keys.empty())
        throw Error(QStringLiteral("No key columns are configured for %1").arg(m_name));
    values.insert(values.end(), keys.begin(), keys.end());
    return values;
}

QString RowTable::SQL(Action action) const
{
    const std::vector<IColumnInfo *> parameters = Parameters(action);
    if (action == Insert) {
        const QStringList marks(static_cast<qsizetype>(parameters.size()), QStringLiteral("?"));
        return QStringLiteral("INSERT INTO %1(%2) VALUES(%3)")
            .arg(m_name, Join(parameters, QStringLiteral(", "), {}), marks.join(QStringLiteral(", ")));
    }
    // The first key is the border between SET and WHERE, which holds only while Parameters puts
    // the keys last.
    const auto keys = std::find_if(parameters.begin(), parameters.end(),
                                   [](const IColumnInfo *column) { return column->FieldKey(); });
    const QString where = Join(std::vector(keys, parameters.end()), QStringLiteral(" AND "), QStringLiteral("=?"));
    if (action == Delete)
        return QStringLiteral("DELETE FROM %1 WHERE %2").arg(m_name, where);
    if (keys == parameters.begin())
        throw Error(QStringLiteral("组织更新数据的SQL出错：没有更新字段！"));
    const QString set = Join(std::vector(parameters.begin(), keys), QStringLiteral(", "), QStringLiteral("=?"));
    return QStringLiteral("UPDATE %1 SET %2 WHERE %3").arg(m_name, set, where);
}

// The statement points into the given property table, which must therefore outlive it.
RowTable::Statement RowTable::Prepare(IDBMechanism *database, Action action, const PropertyTable &properties) const
{
    Statement statement;
    statement.m_action = action;
    statement.m_command = database->NewCommand();
    statement.m_command->SetSQL(SQL(action));
    if (!statement.m_command->Prepare())
        throw Error(statement.m_command->LastError());
    int position = 0;
    for (const IColumnInfo *column : Parameters(action)) {
        IDBParam *const parameter = statement.m_command->Params()->At(position++);
        const PropertyInfo *const property =
            properties.Find(column->PropName().isEmpty() ? column->FieldName() : column->PropName());
        // A number that is kept as a text has more decimals than amounts have; the table takes it as it is.
        const bool isExact = property && property->type == pdtText && DataType(column) == dbtFloat;
        parameter->SetDataType(isExact ? dbtText : DataType(column));
        if (property && property->value)
            statement.m_values.push_back({property, parameter});
        else
            parameter->SetValue(DefaultValue(column));
    }
    return statement;
}

bool RowTable::Statement::Execute(const TBusinessObject &row)
{
    for (const Value &value : m_values)
        value.parameter->SetValue(value.property->value(row));
    // An update that matches no row causes no database error, so the command's error text can be
    // empty; LastError then says that the record is gone. A delete that finds nothing counts as
    // success.
    return m_command->Execute() && (m_action != Update || m_command->ChangedRows() > 0);
}

QString RowTable::Statement::LastError() const
{
    const QString error = m_command->LastError();
    return error.isEmpty() ? QStringLiteral("记录已不存在，请重新查询。") : error;
}
