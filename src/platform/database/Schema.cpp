/*
 * Brings a database up to date by running the SQL scripts of a folder in the order of their names.
 * Each script runs in a transaction of its own, which also records the script's version in CSB, so
 * after a failure the next run goes on with the script that failed. Before a script runs, existing
 * tables get the columns that its CREATE TABLE statements have and they lack. Database errors are
 * raised here as exceptions, and ExplainFault turns their text into advice for the user.
 */
#include "DataKeeper.h"
#include "Mechanism.h"
#include "frame/Log.h"
#include "frame/Transaction.h"

#include <QDir>
#include <QRegularExpression>

namespace {

void Execute(IDBMechanism *database, const QString &sql, std::initializer_list<DBValue> values = {})
{
    // Turns a false result into an exception, so that the first failing statement ends the whole
    // step.
    const Ref<IDBCommand> command = database->NewCommand();
    if (!command->Execute(sql, values))
        throw Error(command->LastError());
}

Ref<IDBQuery> Select(IDBMechanism *database, const QString &sql, std::initializer_list<DBValue> values = {})
{
    Ref<IDBQuery> query = database->NewQuery();
    if (!query->Open(sql, values))
        throw Error(query->LastError());
    return query;
}

QString CurrentVersion(IDBMechanism *database)
{
    // A new database has no such table yet. The empty version sorts before every other, so all
    // steps run.
    if (!database->HasTable(QStringLiteral("CSB")))
        return {};
    const Ref<IDBQuery> query =
        Select(database, QStringLiteral("SELECT CSZ FROM CSB WHERE CSLX='DATABASE' AND CSM='KRVDB'"));
    return query->Eof() ? QString() : query->Record()->Value(0)->AsText();
}

void SetVersion(IDBMechanism *database, const QString &version)
{
    // Deleting first leaves exactly one row, whether or not there was one. Both statements rely on
    // the caller's transaction to take effect together.
    Execute(database, QStringLiteral("DELETE FROM CSB WHERE CSLX='DATABASE' AND CSM='KRVDB'"));
    Execute(database,
            QStringLiteral("INSERT INTO CSB(CSLX, CSM, CSZ, GXSJ, BZ) VALUES('DATABASE', 'KRVDB', ?, ?, '数据库版本')"),
            {version, QDateTime::currentDateTime()});
}

// Gives tables that exist already the columns that they lack. The wanted tables are made in memory first, so that
// the engine itself reads the step.
void AddColumns(IDBMechanism *database, const QString &step)
{
    // Takes each statement from "CREATE TABLE" at the start of a line to the first semicolon that
    // ends a line. Scripts must keep to that layout and to capitals, or their columns aren't
    // noticed here.
    static const QRegularExpression tables(QStringLiteral("^CREATE TABLE .*?;$"),
                                           QRegularExpression::MultilineOption
                                               | QRegularExpression::DotMatchesEverythingOption);
    const Ref<TDBMechanism> wanted = MakeRef<TDBMechanism>(QStringLiteral("Data Source=:memory:;"));
    for (auto table = tables.globalMatch(step); table.hasNext();)
        Execute(wanted.Get(), table.next().captured());

    const Ref<IDBQuery> names =
        Select(wanted.Get(), QStringLiteral("SELECT name FROM sqlite_master WHERE type='table'"));
    for (; !names->Eof(); names->Next()) {
        const QString table = names->Record()->Value(0)->AsText();
        // A table that is missing altogether is left to the script itself.
        if (!database->HasTable(table))
            continue;
        const Ref<IDBQuery> columns = Select(wanted.Get(), QStringLiteral("PRAGMA table_info(%1)").arg(table));
        for (; !columns->Eof(); columns->Next()) {
            IDBRecord *const column = columns->Record();
            const QString name = column->Value(QStringLiteral("name"))->AsText();
            if (database->HasField(table, name))
                continue;
            // Name, type and default are all that is carried over. SQLite reports the default as
            // the SQL text of the declaration, quotes included, so it can be appended as it is.
            QString sql = QStringLiteral("ALTER TABLE %1 ADD COLUMN %2 ").arg(table, name);
            sql += column->Value(QStringLiteral("type"))->AsText();
            if (IDBValue *const value = column->Value(QStringLiteral("dflt_value")); !value->IsNull())
                sql += QStringLiteral(" DEFAULT ") + value->AsText();
            Execute(database, sql);
        }
    }
}

} // namespace

// Start of the message and also its mark: ExplainFault recognises the error by it.
static const QString NewerVersion = QStringLiteral("数据由更新版本的系统写入，");

static QStringList StepsOf(const QString &folder)
{
    // Sorted by name, which makes last() the newest step. The list returned is never empty, and
    // callers rely on that.
    const QStringList steps = QDir(folder).entryList({QStringLiteral("*.sql")}, QDir::Files, QDir::Name);
    if (steps.isEmpty())
        throw Error(QStringLiteral("数据库脚本目录[%1]中没有脚本！").arg(folder));
    return steps;
}

static QString VersionOf(const QString &step)
{
    // "003-users.sql" gives "003". Versions are compared as text, where "10" comes before "9", so
    // they need the same number of digits.
    return step.section(QLatin1Char('-'), 0, 0);
}

void RequireKnownVersion(IDBMechanism *database, const QString &folder)
{
    const QString version = CurrentVersion(database);
    if (version > VersionOf(StepsOf(folder).last()))
        throw Error(NewerVersion + QStringLiteral("请安装最新版本后再使用。数据版本：%1").arg(version));
}

DatabaseFault ExplainFault(const QString &error)
{
    static constexpr struct {
        const char *text;
        const char *reason;
        bool isDamaged;
    } faults[] = {
        {"disk is full", "磁盘空间已满，请清理磁盘后重试。", false},
        {"readonly", "数据文件或其所在目录为只读，请检查文件权限后重试。", false},
        {"read-only", "数据文件或其所在目录为只读，请检查文件权限后重试。", false},
        {"locked", "数据文件正被其他程序占用，请关闭该程序后重试。", false},
        {"unable to open", "数据文件无法打开，请检查文件权限和磁盘后重试。", false},
        {"disk I/O error", "读写数据文件时磁盘出错，请检查磁盘后重试。", false},
        {"not a database", "数据文件已损坏。", true},
        {"malformed", "数据文件已损坏。", true},
    };
    // The first match decides, in any letter case. Without a match the reason is empty, except for
    // the message about newer data, which is passed on as it is.
    for (const auto &fault : faults) {
        if (error.contains(QLatin1String(fault.text), Qt::CaseInsensitive))
            return {QString::fromUtf8(fault.reason), fault.isDamaged};
    }
    return {error.startsWith(NewerVersion) ? error : QString()};
}

void UpdateSchema(IDBMechanism *database, const QString &folder)
{
    const QStringList steps = StepsOf(folder);
    RequireKnownVersion(database, folder);
    for (const QString &step : steps) {
        const QString version = VersionOf(step);
        // Spares reading the file and starting a transaction for steps that are done.
        if (version <= CurrentVersion(database))
            continue;
        QFile file(QDir(folder).filePath(step));
        if (!file.open(QIODevice::ReadOnly))
            throw Error(QStringLiteral("无法读取数据库脚本[%1]！").arg(file.fileName()));
        const QString text = QString::fromUtf8(file.readAll());

        Transaction transaction(database);
        // The answer from before the transaction may be out of date by now, so it is asked for
        // again inside.
        if (version <= CurrentVersion(database))
            continue; // another process was faster
        try {
            // Columns come first, as the script may already use them, for instance in an index.
            // The version comes last and in the same transaction, so that it never claims a step
            // that wasn't carried out.
            AddColumns(database, text);
            Execute(database, text);
            SetVersion(database, version);
        } catch (const Error &error) {
            throw Error(QStringLiteral("执行数据库脚本[%1]失败：%2").arg(step, error.Message()));
        }
        if (!transaction.Commit())
            throw Error(QStringLiteral("执行数据库脚本[%1]失败：%2").arg(step, database->LastError()));
        LogMessage(QStringLiteral("数据库脚本[%1]执行完成。").arg(step));
    }
}
