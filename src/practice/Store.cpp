#include "Store.h"

#include "frame/Error.h"

#include <QJsonDocument>

#include <sqlcipher/sqlite3.h>

Store::Store(const QString &fileName)
    : m_get(nullptr, sqlite3_finalize), m_put(nullptr, sqlite3_finalize), m_remove(nullptr, sqlite3_finalize),
      m_list(nullptr, sqlite3_finalize), m_count(nullptr, sqlite3_finalize)
{
    if (sqlite3_open(fileName.toUtf8().constData(), &m_database) != SQLITE_OK)
        throw Error(QStringLiteral("%1: %2").arg(fileName, QString::fromUtf8(sqlite3_errmsg(m_database))));
    Execute("PRAGMA journal_mode=WAL");
    Execute("PRAGMA synchronous=OFF");
    Execute("PRAGMA cache_size=-131072"); // a large company's documents are asked for again and again
    Execute("CREATE TABLE IF NOT EXISTS document (kind TEXT, id TEXT, owner TEXT, body TEXT, "
            "PRIMARY KEY (kind, id))");
    Execute("CREATE INDEX IF NOT EXISTS document_owner ON document (kind, owner, id)");
    m_get = Prepare("SELECT body FROM document WHERE kind = ? AND id = ?");
    m_put = Prepare("INSERT OR REPLACE INTO document (kind, id, owner, body) VALUES (?, ?, ?, ?)");
    m_remove = Prepare("DELETE FROM document WHERE kind = ? AND id = ?");
    m_list = Prepare("SELECT body FROM document WHERE kind = ? AND owner = ? AND id > ? ORDER BY id LIMIT ?");
    m_count = Prepare("SELECT count(*) FROM document WHERE kind = ? AND owner = ?");
}

Store::~Store()
{
    for (Statement *statement : {&m_get, &m_put, &m_remove, &m_list, &m_count})
        statement->reset();
    sqlite3_close(m_database);
}

Store::Statement Store::Prepare(const char *sql)
{
    sqlite3_stmt *statement = nullptr;
    if (sqlite3_prepare_v2(m_database, sql, -1, &statement, nullptr) != SQLITE_OK)
        throw Error(QString::fromUtf8(sqlite3_errmsg(m_database)));
    return Statement(statement, sqlite3_finalize);
}

void Store::Execute(const char *sql)
{
    if (sqlite3_exec(m_database, sql, nullptr, nullptr, nullptr) != SQLITE_OK)
        throw Error(QString::fromUtf8(sqlite3_errmsg(m_database)));
}

bool Store::Run(Statement &statement, std::initializer_list<QByteArray> values)
{
    sqlite3_reset(statement.get());
    int position = 0;
    for (const QByteArray &text : values)
        sqlite3_bind_text(statement.get(), ++position, text.constData(), static_cast<int>(text.size()),
                          SQLITE_TRANSIENT);
    const int result = sqlite3_step(statement.get());
    if (result != SQLITE_ROW && result != SQLITE_DONE)
        throw Error(QString::fromUtf8(sqlite3_errmsg(m_database)));
    return result == SQLITE_ROW;
}

static QJsonObject Document(sqlite3_stmt *statement)
{
    const auto *text = reinterpret_cast<const char *>(sqlite3_column_text(statement, 0));
    return QJsonDocument::fromJson(QByteArray::fromRawData(text, sqlite3_column_bytes(statement, 0))).object();
}

QJsonObject Store::Get(const QString &kind, const QString &id)
{
    const QJsonObject document = Run(m_get, {kind.toUtf8(), id.toUtf8()}) ? Document(m_get.get()) : QJsonObject();
    sqlite3_reset(m_get.get());
    return document;
}

void Store::Put(const QString &kind, const QString &id, const QString &owner, const QJsonObject &document)
{
    Run(m_put, {kind.toUtf8(), id.toUtf8(), owner.toUtf8(), QJsonDocument(document).toJson(QJsonDocument::Compact)});
    sqlite3_reset(m_put.get());
}

void Store::Remove(const QString &kind, const QString &id)
{
    Run(m_remove, {kind.toUtf8(), id.toUtf8()});
    sqlite3_reset(m_remove.get());
}

int Store::Count(const QString &kind, const QString &owner)
{
    Run(m_count, {kind.toUtf8(), owner.toUtf8()});
    const int count = sqlite3_column_int(m_count.get(), 0);
    sqlite3_reset(m_count.get());
    return count;
}

QList<QJsonObject> Store::List(const QString &kind, const QString &owner, const QString &after, int limit)
{
    QList<QJsonObject> documents;
    for (bool more = Run(m_list, {kind.toUtf8(), owner.toUtf8(), after.toUtf8(), QByteArray::number(limit)}); more;
         more = sqlite3_step(m_list.get()) == SQLITE_ROW)
        documents << Document(m_list.get());
    sqlite3_reset(m_list.get());
    return documents;
}

QList<QStringList> Store::ListTexts(const QString &kind, const QString &owner, const QStringList &members)
{
    QList<QStringList> documents;
    for (bool more = Run(m_list, {kind.toUtf8(), owner.toUtf8(), {}, "-1"}); more;
         more = sqlite3_step(m_list.get()) == SQLITE_ROW) {
        const QByteArrayView body(reinterpret_cast<const char *>(sqlite3_column_text(m_list.get(), 0)),
                                  sqlite3_column_bytes(m_list.get(), 0));
        QStringList &texts = documents.emplaceBack();
        for (const QString &member : members) {
            const QByteArray start = "\"" + member.toLatin1() + "\":\"";
            const qsizetype place = body.indexOf(start);
            const qsizetype first = place + start.size();
            const QByteArrayView text =
                place < 0 ? QByteArrayView() : body.sliced(first, body.indexOf('"', first) - first);
            texts += text.contains('\\') ? Document(m_list.get())[member].toString() : QString::fromUtf8(text);
        }
    }
    sqlite3_reset(m_list.get());
    return documents;
}

void Store::AddIds(const QString &kind, const QString &member)
{
    Statement rows = Prepare("SELECT body, id, owner FROM document WHERE kind = ?");
    QList<std::tuple<QString, QString, QJsonObject>> old;
    for (bool more = Run(rows, {kind.toUtf8()}); more; more = sqlite3_step(rows.get()) == SQLITE_ROW) {
        const auto text = [&](int column) {
            return QString::fromUtf8(reinterpret_cast<const char *>(sqlite3_column_text(rows.get(), column)));
        };
        if (QJsonObject document = Document(rows.get()); !document.contains(member)) {
            document[member] = text(1);
            old.append({text(1), text(2), document});
        }
    }
    rows.reset();
    for (const auto &[id, owner, document] : std::as_const(old))
        Put(kind, id, owner, document);
}

qint64 Store::NextNumber(const QString &name)
{
    const qint64 number = Get(QStringLiteral("number"), name).value(QStringLiteral("last")).toInteger() + 1;
    Put(QStringLiteral("number"), name, {}, {{QStringLiteral("last"), number}});
    return number;
}

void Store::InTransaction(const std::function<void()> &body)
{
    Execute("BEGIN");
    try {
        body();
    } catch (...) {
        Execute("ROLLBACK");
        throw;
    }
    Execute("COMMIT");
}
