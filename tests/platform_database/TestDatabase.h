#pragma once

#include "frame/Transaction.h"
#include "platform/database/DataKeeper.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

// An enciphered database in a folder of its own.
class TestDatabase {
public:
    explicit TestDatabase(const QString &file = {}, const QString &password = QStringLiteral("s3cret-口令"))
        : m_file(file.isEmpty() ? m_folder.filePath(QStringLiteral("data.db")) : file), m_service(NewDBService())
    {
        const QString config =
            QStringLiteral("<?xml version=\"1.0\" encoding=\"GBK\"?><DBCONFIG><DATABASES><DATABASE><NAME>Main</NAME>"
                           "<ENABLE>True</ENABLE><CONTYPE>SQLITE</CONTYPE><LOCALDB>%1</LOCALDB>"
                           "<CONSTR>Provider=x;Data Source=%LOCALDB%;Username=;Password=%2;</CONSTR>"
                           "</DATABASE></DATABASES></DBCONFIG>")
                .arg(m_file, password);
        EXPECT_TRUE(m_service->LoadConfigText({}, config));
    }

    IDBMechanism *Get() { return m_service->Connection(QStringLiteral("Main")); }
    IDBMechanism *operator->() { return Get(); }
    QString File() const { return m_file; }

    bool Run(const QString &sql, std::initializer_list<DBValue> values = {})
    {
        const Ref<IDBCommand> command = Get()->NewCommand();
        const bool done = command->Execute(sql, values);
        error = command->LastError();
        changed = command->ChangedRows();
        EXPECT_EQ(done, error.isEmpty());
        return done;
    }

    // The rows as "a,b;c,d".
    QString Read(const QString &sql, std::initializer_list<DBValue> values = {})
    {
        const Ref<IDBQuery> query = Get()->NewQuery();
        EXPECT_TRUE(query->Open(sql, values)) << query->LastError().toStdString();
        QStringList rows;
        for (; !query->Eof(); query->Next()) {
            QStringList row;
            for (int column = 0; column < query->FieldCount(); ++column)
                row.append(query->Record()->Value(column)->AsText());
            rows.append(row.join(QLatin1Char(',')));
        }
        return rows.join(QLatin1Char(';'));
    }

    QString error; // of the last Run
    qint64 changed = 0;

private:
    QTemporaryDir m_folder;
    QString m_file;
    Ref<IDBService> m_service;
};
