#pragma once

#include "BusinessObject.h"
#include "interfaces/database/IDBMechanism.h"

// Writes business objects into the columns of a table that have the names of their properties. One writer serves all
// rows of a table: its statements stay prepared.
//
//   RowWriter writer(database, "KRV_NSRMXB", {"NSRID", "XM", "GH"}, TPerson::Table(), {"NSRID"});
//   if (!writer.Insert(*person))
//       throw Error(writer.LastError());
class RowWriter {
public:
    enum Amounts { AsTheyAre, InCents }; // InCents rounds each as its text does: a percentage keeps four decimals
    // The key says which row, or rows, belong to an object; who only inserts needs none.
    RowWriter(IDBMechanism *database, QString table, const QStringList &columns, const PropertyTable &properties,
              const QStringList &key = {}, Amounts amounts = AsTheyAre);

    // From now on the column has this value in every row, whatever the objects say. They needn't have the property.
    void SetValue(const QString &column, DBValue value);

    [[nodiscard]] bool Insert(const TBusinessObject &object);
    [[nodiscard]] bool Replace(const TBusinessObject &object); // INSERT OR REPLACE
    [[nodiscard]] bool Update(const TBusinessObject &object); // false, too, when there is no such row
    // True, too, when nothing was there. Any object with the properties of the key will do.
    [[nodiscard]] bool Remove(const TBusinessObject &object);
    QString LastError() const { return m_error; }
    const QString &Table() const { return m_table; }

private:
    struct Column {
        QString name;
        const PropertyInfo *property; // of the class that the table is for
        std::optional<DBValue> value; // of all rows
    };
    struct Statement {
        QString text;
        std::vector<size_t> parameters; // the places of their columns
        Ref<IDBCommand> command;
    };
    size_t PlaceOf(const QString &name);
    DBValue ValueOf(const Column &column, const TBusinessObject &object) const;
    bool Run(Statement &statement, const TBusinessObject &object);

    IDBMechanism *m_database;
    QString m_table;
    const PropertyTable &m_properties;
    Amounts m_amounts;
    std::vector<Column> m_columns;
    Statement m_insert, m_replace, m_update, m_remove;
    QString m_error;
};
