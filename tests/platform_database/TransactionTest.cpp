#include "TestDatabase.h"

#include <QCoreApplication>
#include <QFile>
#include <QProcess>
#include <QThread>
#include <QTimer>

#include <iostream>
#include <random>

namespace {

TEST(TransactionTest, OnlyTheOutermostCommitWritesAndAnyRollBackUndoesAll)
{
    struct Case {
        // B begin, C commit, c a commit that must fail, R roll back, 1-9 insert, x a refused insert, K close the file
        const char *steps;
        const char *rows;
    };
    const Case cases[] = {
        {"1", "1"},         {"B1C", "1"},    {"B1R", ""},    {"B1B2C3C", "1;2;3"},
        {"B1B2C3R", ""},    {"B1B2Rxc", ""}, {"B1B2RR", ""}, {"B1B2RBxcR", ""},
        {"B1B2RRB3C", "3"}, {"c", ""}, // a commit without a begin is no success
        {"R1R", "1"},       {"B1Kxc2", "2"},
    };
    for (const Case &expected : cases) {
        SCOPED_TRACE(expected.steps);
        TestDatabase database;
        ASSERT_TRUE(database.Run("CREATE TABLE T(ID)"));
        for (const char *step = expected.steps; *step; ++step) {
            if (*step == 'B')
                database->BeginTransaction();
            else if (*step == 'R')
                database->RollBack();
            else if (*step == 'K')
                database->Database()->SetOpen(false);
            else if (*step == 'C' || *step == 'c')
                EXPECT_EQ(database->Commit(), *step == 'C') << database->LastError().toStdString();
            else
                EXPECT_EQ(database.Run("INSERT INTO T VALUES(?)", {*step - '0'}), *step != 'x');
        }
        EXPECT_FALSE(database->InTransaction());
        EXPECT_EQ(database.Read("SELECT ID FROM T"), expected.rows);
        database->Database()->SetOpen(false); // what isn't committed would be lost now
        EXPECT_EQ(database.Read("SELECT ID FROM T"), expected.rows);
    }
}

// What somebody keeps of the data holds as long as their version does.
TEST(TransactionTest, TheVersionChangesWithTheData)
{
    TestDatabase database;
    ASSERT_TRUE(database.Run("CREATE TABLE T(ID)"));
    QString last = database->DataVersion();
    const auto changes = [&] { return std::exchange(last, database->DataVersion()) != last; };
    EXPECT_EQ(database.Read("SELECT ID FROM T"), "");
    EXPECT_FALSE(changes());
    for (const char *sql : {"INSERT INTO T VALUES(1)", "INSERT INTO T VALUES(2)", "UPDATE T SET ID=3 WHERE ID=2",
                            "DELETE FROM T WHERE ID=3", "DELETE FROM T"}) {
        ASSERT_TRUE(database.Run(sql));
        EXPECT_TRUE(changes()) << sql;
    }
    const std::unique_ptr<QThread> other(
        QThread::create([&] { EXPECT_TRUE(database.Run("INSERT INTO T VALUES(4)")); })); // has its own connection
    other->start();
    other->wait();
    EXPECT_TRUE(changes()) << "by somebody else";

    database->BeginTransaction();
    ASSERT_TRUE(database.Run("INSERT INTO T VALUES(5)"));
    last = database->DataVersion();
    ASSERT_TRUE(database->Commit());
    EXPECT_FALSE(changes()) << "the version in a transaction is that after it";
    database->Database()->SetOpen(false);
    EXPECT_TRUE(changes()) << "the file may be another one now";
}

TEST(TransactionTest, ATableHasAVersionOfItsOwn)
{
    TestDatabase database;
    ASSERT_TRUE(database.Run("CREATE TABLE T(ID); CREATE TABLE U(ID); INSERT INTO T VALUES(1),(2)"));
    struct {
        const char *sql;
        bool changesT;
    } const steps[] = {
        {"INSERT INTO U VALUES(1)", false},     {"UPDATE U SET ID=2", false},
        {"DELETE FROM U WHERE ID=2", false},    {"INSERT INTO T VALUES(3)", true},
        {"UPDATE T SET ID=4 WHERE ID=3", true}, {"DELETE FROM T WHERE ID=4", true},
        {"DELETE FROM T WHERE ID=4", false},    {"DELETE FROM T", true},
    };
    for (const auto &step : steps) {
        const QString before = database->DataVersion({"T"});
        ASSERT_TRUE(database.Run(step.sql));
        EXPECT_EQ(database->DataVersion({"T"}) != before, step.changesT) << step.sql;
    }
    ASSERT_TRUE(database.Run("CREATE TABLE V(ID CHECK(ID<3)); INSERT INTO V VALUES(1),(2)"));
    const QString known = database->DataVersion({"T"});
    ASSERT_FALSE(database.Run("UPDATE V SET ID=ID+1")); // the second row
    ASSERT_TRUE(database.Run("INSERT INTO T VALUES(5)"));
    EXPECT_NE(database->DataVersion({"T"}), known) << "a failure elsewhere hides no change";

    const QString before = database->DataVersion({"T"});
    const std::unique_ptr<QThread> other(
        QThread::create([&] { EXPECT_TRUE(database.Run("INSERT INTO T VALUES(4)")); }));
    other->start();
    other->wait();
    EXPECT_NE(database->DataVersion({"T"}), before) << "by somebody else";
}

TEST(TransactionTest, ACommitThatFailsSaysSoAndWritesNothing)
{
    TestDatabase database;
    ASSERT_TRUE(database.Run("PRAGMA foreign_keys=ON"));
    ASSERT_TRUE(database.Run(
        "CREATE TABLE T(ID PRIMARY KEY); CREATE TABLE D(ID REFERENCES T(ID) DEFERRABLE INITIALLY DEFERRED)"));
    database->BeginTransaction();
    ASSERT_TRUE(database.Run("INSERT INTO D VALUES(1)")); // checked at the end only
    EXPECT_FALSE(database->Commit());
    EXPECT_NE(database->LastError(), "");
    ASSERT_TRUE(database.Run("INSERT INTO T VALUES(2)"));
    EXPECT_EQ(database.Read("SELECT (SELECT count(*) FROM D), (SELECT count(*) FROM T)"), "0,1");
}

TEST(TransactionTest, ASavepointUndoesOneRecord)
{
    TestDatabase database;
    ASSERT_TRUE(database.Run("CREATE TABLE T(ID)"));
    Transaction transaction(database.Get());
    for (int id = 1; id <= 4; ++id) {
        Savepoint record(database.Get());
        ASSERT_TRUE(database.Run("INSERT INTO T VALUES(?)", {id}));
        {
            Savepoint detail(database.Get());
            ASSERT_TRUE(database.Run("INSERT INTO T VALUES(?)", {id * 10}));
            if (id != 3)
                detail.Keep();
        }
        if (id != 2)
            record.Keep();
    }
    EXPECT_TRUE(transaction.Commit());
    EXPECT_EQ(database.Read("SELECT ID FROM T"), "1;10;3;4;40");
    EXPECT_THROW(Savepoint alone(database.Get()), std::exception);
}

TEST(TransactionTest, EachThreadHasItsOwnConnection)
{
    TestDatabase database;
    ASSERT_TRUE(database.Run("CREATE TABLE T(ID)"));
    database->BeginTransaction();
    ASSERT_TRUE(database.Run("INSERT INTO T VALUES(1)"));
    QString seen;
    bool inTransaction = true;
    const auto run = [](auto work) {
        const std::unique_ptr<QThread> thread(QThread::create(work));
        thread->start();
        thread->wait();
    };
    run([&] {
        inTransaction = database->InTransaction();
        seen = database.Read("SELECT count(*) FROM T");
    });
    EXPECT_EQ(seen, "0");
    EXPECT_FALSE(inTransaction);
    ASSERT_TRUE(database->Commit());

    // Many threads write at once: they wait for each other, and a thread that ends in a transaction leaves nothing.
    std::vector<std::unique_ptr<QThread>> threads;
    for (int number = 0; number < 4; ++number) {
        threads.emplace_back(QThread::create([&] {
            const Ref<IDBCommand> command = database->NewCommand();
            for (int row = 0; row < 25; ++row) {
                Transaction transaction(database.Get());
                EXPECT_TRUE(command->Execute("INSERT INTO T SELECT count(*) + 1 FROM T") && transaction.Commit())
                    << command->LastError().toStdString();
            }
            database->BeginTransaction();
            command->Execute("DELETE FROM T");
        }));
        threads.back()->start();
    }
    for (const auto &thread : threads)
        thread->wait();
    EXPECT_EQ(database.Read("SELECT count(*), count(DISTINCT ID), max(ID) FROM T"), "101,101,101");
}

constexpr int Rows = 300;

// One save: every row and the head get the same number.
bool Save(TestDatabase &database, int number)
{
    Transaction transaction(database.Get());
    const Ref<IDBCommand> insert = database->NewCommand();
    bool done = database.Run("UPDATE HEAD SET N=?; DELETE FROM T;", {number});
    const QString text(200, QChar(0x7a0e));
    for (int row = 0; done && row < Rows; ++row)
        done = insert->Execute("INSERT INTO T VALUES(?, ?, ?)", {number, row, text});
    return done && transaction.Commit();
}

// Run by the next test in a process of its own.
TEST(TransactionTest, DISABLED_SaveUntilKilled)
{
    TestDatabase database(qEnvironmentVariable("TEST_DATABASE"));
    for (int number = database.Read("SELECT N FROM HEAD").toInt() + 1; Save(database, number); ++number)
        std::cout << "saved " << number << std::endl;
}

TEST(TransactionTest, AKilledSaveIsDoneOrNotBegun)
{
    TestDatabase database;
    ASSERT_TRUE(database.Run("CREATE TABLE HEAD(N); INSERT INTO HEAD VALUES(0); CREATE TABLE T(N, ID, X)"));
    database->Database()->SetOpen(false);

    std::mt19937 random(std::random_device{}());
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("TEST_DATABASE", database.File());
    environment.insert("TMPDIR", QFileInfo(database.File()).path()); // what the killed leave goes with the test
    int unfinished = 0;
    for (int round = 0; round < 100; ++round) {
        QProcess child;
        child.setProcessEnvironment(environment);
        child.start(QCoreApplication::applicationFilePath(),
                    {"--gtest_also_run_disabled_tests", "--gtest_filter=*DISABLED_SaveUntilKilled"});
        QByteArray output;
        while (!output.contains("saved")) {
            ASSERT_TRUE(child.waitForReadyRead(30000)) << output.toStdString();
            output += child.readAllStandardOutput();
        }
        QThread::usleep(random() % 20000);
        child.kill();
        ASSERT_TRUE(child.waitForFinished());
        output += child.readAllStandardOutput();
        unfinished += QFile::exists(database.File() + "-journal");

        const int told = output.mid(output.lastIndexOf("saved") + 6).trimmed().toInt();
        const int number = database.Read("SELECT N FROM HEAD").toInt();
        EXPECT_TRUE(number == told || number == told + 1) << number << " after " << told;
        EXPECT_EQ(database.Read("SELECT N, count(*), sum(ID) FROM T GROUP BY N"),
                  QStringLiteral("%1,%2,%3").arg(number).arg(Rows).arg(Rows * (Rows - 1) / 2));
        EXPECT_EQ(database.Read("PRAGMA integrity_check"), "ok");
        database->Database()->SetOpen(false);
    }
    EXPECT_GT(unfinished, 0) << "no save was hit in the middle";
}

} // namespace

TEST(TransactionTest, WhatIsReadBesideTheWindowsIsPartOfTheTransaction)
{
    TestDatabase database;
    ASSERT_TRUE(database.Run("CREATE TABLE T(ID)"));
    database->BeginTransaction();
    ASSERT_TRUE(database.Run("INSERT INTO T VALUES(1)"));
    QString seen;
    QString asked;
    QTimer::singleShot(0, [&] { asked = database.Read("SELECT count(*) FROM T"); });
    ReadBeside(database.Get(), [&] {
        seen = database.Read("WITH RECURSIVE C(X) AS (SELECT 1 UNION ALL SELECT X+1 FROM C WHERE X<1000000) "
                             "SELECT count(*), (SELECT count(*) FROM T) FROM C");
    });
    EXPECT_EQ(seen, "1000000,1");
    EXPECT_EQ(asked, "1") << "by a window that painted meanwhile";
    EXPECT_THROW(ReadBeside(database.Get(), [] { throw std::runtime_error("refused"); }), std::runtime_error);
    EXPECT_TRUE(database->InTransaction());
    EXPECT_TRUE(database->Commit());
    EXPECT_EQ(database.Read("SELECT count(*) FROM T"), "1");
}
