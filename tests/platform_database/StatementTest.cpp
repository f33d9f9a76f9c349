#include "TestDatabase.h"

#include <QFile>

namespace {

TEST(StatementTest, QueryKnowsItsRowsWhenItOpensAndKeepsThem)
{
    TestDatabase database;
    ASSERT_TRUE(database.Run("CREATE TABLE T(ID INTEGER, XM TEXT); INSERT INTO T VALUES(1,'甲'),(2,'乙'),(3,'丙')"));
    const Ref<IDBQuery> query = database->NewQuery();
    EXPECT_TRUE(query->Eof());
    EXPECT_FALSE(query->IsOpen());
    ASSERT_TRUE(query->Open("SELECT ID, XM AS name FROM T ORDER BY ID"));
    EXPECT_EQ(query->RecordCount(), 3);
    EXPECT_FALSE(query->Eof());
    IDBValue *const name = query->Record()->Value("NAME");
    EXPECT_EQ(name->AsText(), "甲");

    // Whatever happens to the database, the rows stay.
    query->Next();
    database->BeginTransaction();
    ASSERT_TRUE(database.Run("DELETE FROM T"));
    database->RollBack();
    database->BeginTransaction();
    ASSERT_TRUE(database.Run("DROP TABLE T"));
    ASSERT_TRUE(database->Commit());
    database->Database()->SetOpen(false);
    EXPECT_EQ(name->AsText(), "乙");
    query->Next();
    EXPECT_EQ(name->AsText(), "丙");
    query->Next();
    EXPECT_TRUE(query->Eof());
    EXPECT_EQ(name->AsText(), "");
    query->First();
    EXPECT_EQ(name->AsText(), "甲");

    // A failure closes it and says why; the connection, closed above, opens again by itself.
    EXPECT_FALSE(query->Open("SELECT * FROM T"));
    EXPECT_TRUE(query->LastError().contains("no such table"));
    EXPECT_TRUE(query->Eof());
    EXPECT_EQ(query->RecordCount(), 0);
    ASSERT_TRUE(query->Open("SELECT 1 AS A, 2 AS B WHERE 0"));
    EXPECT_EQ(query->LastError(), "");
    EXPECT_TRUE(query->Eof());
    EXPECT_EQ(query->FieldCount(), 2);
    EXPECT_EQ(query->Fields()->At(1)->Name(), "B");
    EXPECT_EQ(query->Fields()->IndexOf("b"), 1);
    EXPECT_EQ(query->Fields()->IndexOf("c"), -1);
    EXPECT_THROW(query->Record()->Value("c"), std::exception);

    // Back and forth, and over equal neighbours.
    ASSERT_TRUE(query->Open("SELECT '' AS V UNION ALL SELECT 'a' UNION ALL SELECT 'a' UNION ALL SELECT 'b'"));
    for (int round = 0; round < 2; ++round) {
        QString all;
        for (query->First(); !query->Eof(); query->Next())
            all += query->Record()->Value(0)->AsText() + ';';
        EXPECT_EQ(all, ";a;a;b;");
    }
}

TEST(StatementTest, ValuesReadAsWhatTheCallerWants)
{
    struct Case {
        const char *sql, *text;
        qint64 integer;
        double number;
        qint64 money; // in ten-thousandths
        QDate date;
    };
    const QDate none(100, 1, 1);
    const Case cases[] = {
        {"NULL", "", 0, 0, 0, none},
        {"SUM(0.5) FROM sqlite_master WHERE 0", "", 0, 0, 0, none},
        {"''", "", 0, 0, 0, none},
        {"30000000001", "30000000001", 30000000001, 30000000001.0, 300000000010000, none},
        {"1234.5", "1234.5", 1234, 1234.5, 12345000, none},
        {"0.1+0.2", "0.3", 0, 0.1 + 0.2, 3000, none},
        {"1000.00", "1000", 1000, 1000, 10000000, none},
        {"'  -12.345'", "  -12.345", -12, -12.345, -123450, none},
        {"'2024-02-29'", "2024-02-29", 0, 0, 0, QDate(2024, 2, 29)},
        {"'2024-02-29 13:14:15'", "2024-02-29 13:14:15", 0, 0, 0, QDate(2024, 2, 29)},
        {"'2024-02-30'", "2024-02-30", 0, 0, 0, none},
    };
    TestDatabase database;
    const Ref<IDBQuery> query = database->NewQuery();
    for (const Case &expected : cases) {
        SCOPED_TRACE(expected.sql);
        ASSERT_TRUE(query->Open(QStringLiteral("SELECT ") + expected.sql));
        const IDBValue *const value = query->Record()->Value(0);
        EXPECT_EQ(value->AsText(), expected.text);
        EXPECT_EQ(value->AsBytes(), expected.text);
        EXPECT_EQ(value->AsInteger(), expected.integer);
        EXPECT_EQ(value->AsFloat(), expected.number);
        EXPECT_EQ(value->AsMoney().Count(), expected.money);
        EXPECT_EQ(value->AsDate(), expected.date);
    }
    ASSERT_TRUE(query->Open("SELECT '2024-02-29 13:14:15'"));
    EXPECT_EQ(query->Record()->Value(0)->AsDateTime(), QDateTime(QDate(2024, 2, 29), QTime(13, 14, 15)));
}

TEST(StatementTest, ParametersAreStoredByTheirType)
{
    TestDatabase database;
    ASSERT_TRUE(database.Run("CREATE TABLE T(A, B, C, D, E, F, G, H)"));
    const QString quoted = QStringLiteral("O'Neil; DROP TABLE T; 㐀");
    ASSERT_TRUE(database.Run("INSERT INTO T VALUES(?, ?, ?, ?, ?, ?, ?, ?)",
                             {quoted,
                              7,
                              true,
                              Money::FromCount(12345600),
                              QDate(2024, 1, 2),
                              QDate(100, 1, 1),
                              QDateTime(QDate(2024, 1, 2), QTime(3, 4, 5)),
                              {}}));
    EXPECT_EQ(database.Read("SELECT * FROM T"),
              quoted + QStringLiteral(",7,1,1234.56,2024-01-02,,2024-01-02 03:04:05,"));
    EXPECT_EQ(database.Read("SELECT typeof(A), typeof(B), typeof(D), typeof(F), typeof(H) FROM T"),
              "text,integer,real,text,null");
    ASSERT_TRUE(database.Run("UPDATE T SET C=?, E=?", {0.125, QTime(3, 4, 5)}));
    EXPECT_EQ(database.Read("SELECT C, E FROM T"), "0.125,03:04:05");

    // A text with a declared type is converted; what doesn't fit is refused instead of stored.
    const Ref<IDBCommand> command = database->NewCommand();
    command->SetSQL("UPDATE T SET A=:iA, B=:mB, C=:dC WHERE B=:iKey");
    IDBParams *const params = command->Params();
    ASSERT_EQ(params->Count(), 4);
    EXPECT_EQ(params->At(1)->Name(), "mB");
    const auto set = [&](const char *name, TDBDataType type, const char *value) {
        params->Find(name)->SetDataType(type);
        params->Find(name)->SetValue(QString::fromUtf8(value));
    };
    set("iA", dbtInteger, "42");
    set("MB", dbtMoney, "1,234.50");
    set(":dC", dbtDate, "2024/3/1");
    set("iKey", dbtInteger, "7");
    ASSERT_TRUE(command->Execute()) << command->LastError().toStdString();
    EXPECT_EQ(command->ChangedRows(), 1);
    EXPECT_EQ(database.Read("SELECT A, B, C, typeof(A), typeof(B) FROM T"), "42,1234.5,2024-03-01,integer,real");
    set("iA", dbtInteger, "many");
    EXPECT_FALSE(command->Execute());
    EXPECT_NE(command->LastError(), "");

    // Too few or too many values are a mistake, never NULL.
    EXPECT_FALSE(database.Run("UPDATE T SET A=?, B=?", {1}));
    EXPECT_FALSE(database.Run("UPDATE T SET A=?", {1, 2}));
    EXPECT_EQ(database.Read("SELECT A, B FROM T"), "42,1234.5");
}

TEST(StatementTest, OneCommandRunsManyStatementsOrNone)
{
    TestDatabase database;
    ASSERT_TRUE(database.Run("CREATE TABLE T(ID INTEGER UNIQUE, V TEXT);\n-- a comment; with a semicolon\n"
                             "INSERT INTO T VALUES(?, ';');INSERT INTO T VALUES(?, 'b');",
                             {1, 2}));
    EXPECT_EQ(database.changed, 2);
    ASSERT_TRUE(database.Run("UPDATE T SET V='c'; DELETE FROM T WHERE ID=2;  "));
    EXPECT_EQ(database.changed, 3);
    ASSERT_TRUE(database.Run("UPDATE T SET V='d' WHERE ID=99"));
    EXPECT_EQ(database.changed, 0);

    for (const bool inTransaction : {false, true}) {
        SCOPED_TRACE(inTransaction);
        if (inTransaction)
            database->BeginTransaction();
        EXPECT_FALSE(database.Run("DELETE FROM T; INSERT INTO T VALUES(5,'x'); INSERT INTO T VALUES(5,'y');"));
        EXPECT_TRUE(database.error.contains("UNIQUE"));
        EXPECT_EQ(database.Read("SELECT * FROM T"), "1,c");
        if (inTransaction) {
            EXPECT_TRUE(database->Commit());
        }
    }

    for (const char *const nothing : {"", "  \r\n ", " ; ;", "-- only a remark"}) {
        EXPECT_FALSE(database.Run(nothing));
        EXPECT_EQ(database.error, "SQL语句不能为空！");
    }
}

TEST(StatementTest, APreparedCommandLivesThroughClosingAndNewTables)
{
    TestDatabase database;
    ASSERT_TRUE(database.Run("CREATE TABLE T(A)"));
    const Ref<IDBCommand> insert = database->NewCommand();
    const Ref<IDBQuery> all = database->NewQuery();
    insert->SetSQL("INSERT INTO T(A) VALUES(@a)");
    ASSERT_TRUE(insert->Prepare());
    all->SetSQL("SELECT * FROM T");
    insert->Params()->Find("a")->SetValue(1);
    ASSERT_TRUE(insert->Execute());
    ASSERT_TRUE(all->Open());
    database->Database()->SetOpen(false);
    ASSERT_TRUE(insert->Execute());
    ASSERT_TRUE(database.Run("ALTER TABLE T ADD COLUMN B DEFAULT 'b'"));
    ASSERT_TRUE(insert->Execute());
    ASSERT_TRUE(all->Open());
    EXPECT_EQ(all->RecordCount(), 3);
    ASSERT_EQ(all->FieldCount(), 2);
    EXPECT_EQ(all->Record()->Value("B")->AsText(), "b");
    EXPECT_TRUE(database->HasTable("t"));
    EXPECT_TRUE(database->HasField("T", "b"));
    EXPECT_FALSE(database->HasField("T", "c"));
    EXPECT_FALSE(database->HasTable("u"));
}

} // namespace
