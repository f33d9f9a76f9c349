#pragma once

#include "frame/BusinessObject.h"
#include "income/Export.h"
#include "interfaces/database/IDBMechanism.h"

struct IColumnInfo;
struct IColumnInfos;

// A table of income rows as its column configuration describes it. Columns with a field name are stored, key
// columns address a row, and columns tagged "BG" exist in the backup table alone.
class INCOME_API RowTable {
public:
    RowTable(QString name, IColumnInfos *columns, bool isBackup);

    enum Action { Insert, Update, Delete };

    // A statement that stays prepared while rows go through it.
    class INCOME_API Statement {
    public:
        bool Execute(const TBusinessObject &row); // also false when an update finds no row
        QString LastError() const;

    private:
        friend class RowTable;
        struct Value {
            const PropertyInfo *property; // null: the parameter keeps the column's default
            IDBParam *parameter;
        };
        Action m_action = Insert;
        Ref<IDBCommand> m_command;
        std::vector<Value> m_values;
    };
    Statement Prepare(IDBMechanism *database, Action action, const PropertyTable &properties) const;

    QString SQL(Action action) const;
    const QString &Name() const { return m_name; }

private:
    std::vector<IColumnInfo *> Parameters(Action action) const; // in the order of the statement

    QString m_name;
    std::vector<IColumnInfo *> m_columns; // the stored ones
};
