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
    enum Amounts { AsTheyAre, InCents }; // InCents rounds each before it is stored
    // The key says which row, or rows, belong to an object; who only inserts needs none.
    RowWriter(IDBMechanism *database, QString table, const QStringList &columns, const PropertyTable &properties,
              const QStringList &key = {}, Amounts amounts = AsTheyAre);

    [[nodiscard]] bool Insert(const TBusinessObject &object);
    [[nodiscard]] bool Replace(const TBusinessObject &object); // INSERT OR REPLACE
    [[nodiscard]] bool Update(const TBusinessObject &object); // false, too, when there is no such row
    [[nodiscard]] bool Remove(const TBusinessObject &object); // true, too, when nothing was there
    QString LastError() const { return m_error; }

private:
    using Properties = std::vector<const PropertyInfo *>;
    struct Statement {
        QString text;
        Properties parameters;
        Ref<IDBCommand> command;
    };
    bool Run(Statement &statement, const TBusinessObject &object);

    IDBMechanism *m_database;
    Amounts m_amounts;
    Statement m_insert, m_replace, m_update, m_remove;
    QString m_error;
};
