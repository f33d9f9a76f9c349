/*
 * Compares the program's database layer with bare SQLite calls, printing the layer's time and its
 * ratio to the engine's. Saving and querying use one encrypted file opened twice, once by the
 * layer and once by PlainDatabase, so both sides work on the same tables. The deletion in segments
 * runs on the program's own database instead and is compared with a single DELETE. Steps that fail
 * a check end the program, since a time taken from failed work would mean nothing.
 */
#include "fixtures/Bench.h"
#include "fixtures/TestSystem.h"
#include "frame/RowReader.h"
#include "frame/Transaction.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IBusinFuncs.h"
#include "platform/database/DataKeeper.h"

#include <QApplication>

#include <sqlite3.h>

namespace {

// Has to stay a multiple of three, because the saving loops fill the columns in threes.
constexpr int Columns = 60;
constexpr int SavedRows = 10000;
constexpr int ReadRows = 50000;
constexpr int Segmented = 100000;

void Check(bool done)
{
    if (!done)
        qFatal("a statement failed");
}

// The same file through the engine alone.
class PlainDatabase {
public:
    explicit PlainDatabase(const QString &file)
    {
        // The key has to be set before the first access to the file; the length 5 is that of
        // "bench", the password the layer gets in its configuration.
        Check(sqlite3_open(file.toUtf8(), &m_handle) == SQLITE_OK && sqlite3_key(m_handle, "bench", 5) == SQLITE_OK);
        // The page size has to be known before the first page is decrypted, so it comes first. The
        // count at the end makes the engine read the file, which exposes a wrong key here and not
        // in a measurement. A negative cache size is in KiB: 65536 KiB are 64 MiB.
        Run("PRAGMA cipher_page_size=4096; PRAGMA synchronous=EXTRA; PRAGMA cache_size=-65536;"
            "PRAGMA secure_delete=OFF; SELECT count(*) FROM sqlite_master");
    }
    // SQLite refuses to close while statements are open, so those from Prepare have to be
    // finalized before this runs.
    ~PlainDatabase() { sqlite3_close(m_handle); }

    void Run(const char *sql) { Check(sqlite3_exec(m_handle, sql, nullptr, nullptr, nullptr) == SQLITE_OK); }
    // The caller owns the statement and has to finalize it.
    sqlite3_stmt *Prepare(const QByteArray &sql)
    {
        sqlite3_stmt *statement = nullptr;
        Check(sqlite3_prepare_v2(m_handle, sql, -1, &statement, nullptr) == SQLITE_OK);
        return statement;
    }

private:
    sqlite3 *m_handle = nullptr;
};

// A third each of texts, amounts and whole numbers, as income rows have them.
QString TextAt(int row, int column)
{
    return QStringLiteral("某某有限公司%1").arg(row * Columns + column);
}

// Repeats the item with the column number filled in: "C%1" becomes C0,C1 and so on up to C59.
QString List(const char *item)
{
    QStringList items;
    for (int column = 0; column < Columns; ++column)
        items.append(QString::fromLatin1(item).arg(column));
    return items.join(',');
}

// Times the same 10,000 inserts through the layer and through the engine, in one transaction each.
// The table is emptied before every run, so neither side gains from rows already there.
void Save(IDBMechanism *database, PlainDatabase &plain)
{
    // The texts are built before the clock starts, and one is used for the twenty text columns of
    // its row. The byte arrays also have to outlive the engine's statement, which does not copy
    // them.
    QList<QString> texts;
    QList<QByteArray> bytes;
    for (int row = 0; row < SavedRows; ++row) {
        texts.append(TextAt(row, 0));
        bytes.append(texts.back().toUtf8());
    }
    // List numbers the marks as ?0, ?1 and so on; removing the digits leaves sixty plain marks,
    // bound by position.
    const QString values = List("?%1").replace(QRegularExpression("\\d+"), {});
    const QString sql = QStringLiteral("INSERT INTO %1 VALUES(%2)").arg("SAVED", values);
    // The layer is closed before the other connection deletes, and it stays closed during the
    // engine's run; the next round opens it again.
    const auto clear = [&] {
        database->Database()->SetOpen(false);
        plain.Run("DELETE FROM SAVED");
    };

    // The huge starting values make the first round count. The best of seven is kept, which leaves
    // out rounds disturbed by other work.
    double layer = 1e300;
    double engine = 1e300;
    for (int round = 0; round < 7; ++round) {
        clear();
        database->Database()->SetOpen(true);
        layer = std::min(layer, Bench::Milliseconds([&] {
                             Transaction transaction(database);
                             const Ref<IDBCommand> command = database->NewCommand();
                             command->SetSQL(sql);
                             IDBParams *const params = command->Params();
                             for (int row = 0; row < SavedRows; ++row) {
                                 for (int column = 0; column < Columns; column += 3) {
                                     params->At(column)->SetValue(texts[row]);
                                     // A count is a ten-thousandth, matching the division by
                                     // 10000.0 on the engine's side: row 1, column 0 gives 1234,
                                     // that is 0.1234.
                                     params->At(column + 1)->SetValue(Money::FromCount(row * 1234 + column));
                                     params->At(column + 2)->SetValue(row + column);
                                 }
                                 Check(command->Execute());
                             }
                             Check(transaction.Commit());
                         }));
        clear();
        engine =
            std::min(engine, Bench::Milliseconds([&] {
                         plain.Run("BEGIN IMMEDIATE");
                         sqlite3_stmt *const insert = plain.Prepare(sql.toUtf8());
                         for (int row = 0; row < SavedRows; ++row) {
                             for (int column = 0; column < Columns; column += 3) {
                                 // The engine numbers its parameters from 1, the layer from 0.
                                 // SQLITE_STATIC promises that the bytes stay unchanged while
                                 // bound.
                                 sqlite3_bind_text(insert, column + 1, bytes[row], bytes[row].size(), SQLITE_STATIC);
                                 sqlite3_bind_double(insert, column + 2, (row * 1234 + column) / 10000.0);
                                 sqlite3_bind_int(insert, column + 3, row + column);
                             }
                             // A statement has to be reset before new values can be bound; the old
                             // bindings are overwritten in the next row.
                             Check(sqlite3_step(insert) == SQLITE_DONE && sqlite3_reset(insert) == SQLITE_OK);
                         }
                         sqlite3_finalize(insert);
                         plain.Run("COMMIT");
                     }));
    }
    Bench::Line("save: 10,000 rows of 60 columns", layer, "ms", layer / engine);
}

// A row object with fifteen fields, tied by column name to the columns that Query selects, so that
// RowReader can fill it.
class TRow final : public TBusinessObject {
public:
    const PropertyTable &Properties() const override { return Table(); }
    static const PropertyTable &Table()
    {
        // Built once at the first call and shared by the rows after that, so its cost does not
        // grow with the number of rows.
        static const auto table = PropertyTable(BaseProperties())
                                      .Field<&TRow::m_id>("KJYWRID")
                                      .Field<&TRow::m_wyid>("WYID")
                                      .Field<&TRow::m_nsrid>("NSRID")
                                      .Field<&TRow::m_sdxm>("SDXM")
                                      .Field<&TRow::m_sdyf>("SDYF")
                                      .Field<&TRow::m_qsrq>("QSRQ")
                                      .Field<&TRow::m_zzrq>("ZZRQ")
                                      .Field<&TRow::m_sre>("SRE")
                                      .Field<&TRow::m_mssd>("MSSD")
                                      .Field<&TRow::m_ynssde>("YNSSDE")
                                      .Field<&TRow::m_sl>("SL")
                                      .Field<&TRow::m_ynse>("YNSE")
                                      .Field<&TRow::m_ybtse>("YBTSE")
                                      .Field<&TRow::m_jzlx>("JZLX")
                                      .Field<&TRow::m_bz>("BZ");
        return table;
    }

private:
    int m_id = 0;
    int m_jzlx = 0;
    QString m_wyid, m_nsrid, m_sdxm, m_sdyf, m_bz;
    QDate m_qsrq, m_zzrq;
    Money m_sre, m_mssd, m_ynssde, m_sl, m_ynse, m_ybtse;
};

// Fills the table with 50,000 generated rows and compares reading them into objects with stepping
// through the bare result. The table has to be empty beforehand, because the record count is
// checked exactly.
void Query(IDBMechanism *database, PlainDatabase &plain)
{
    plain.Run("INSERT INTO KRV_FLSD_MXB(KJYWRID, WYID, NSRID, SDXM, SDYF, QSRQ, ZZRQ, SRE, YNSSDE, SL, YNSE, YBTSE, BZ)"
              " WITH RECURSIVE C(X) AS (SELECT 1 UNION ALL SELECT X+1 FROM C WHERE X<50000)"
              " SELECT 1, hex(randomblob(16)), hex(randomblob(16)), '0701', '202401', '2024-01-01', '2024-01-31',"
              " X*1.25, X*1.25, 20, X*0.25, X*0.25, '备注' FROM C");
    const QString sql = "SELECT KJYWRID, WYID, NSRID, SDXM, SDYF, QSRQ, ZZRQ, SRE, MSSD, YNSSDE, SL, YNSE, YBTSE, JZLX,"
                        " BZ FROM KRV_FLSD_MXB";
    sqlite3_stmt *const select = plain.Prepare(sql.toUtf8());
    // A run includes opening the query, creating the objects and freeing them. The reader is made
    // once, after the query is open, and serves the whole loop.
    const auto objects = [&] {
        std::vector<Ref<TRow>> rows;
        const Ref<IDBQuery> query = database->NewQuery();
        Check(query->Open(sql) && query->RecordCount() == ReadRows);
        for (const RowReader reader(query.Get(), TRow::Table()); !query->Eof(); query->Next())
            reader.Read(*rows.emplace_back(MakeRef<TRow>()));
    };
    // Takes something from each cell, so the engine's side really fetches the values.
    qint64 sum = 0;
    const auto engine = [&] {
        while (sqlite3_step(select) == SQLITE_ROW) {
            for (int column = 0; column < 15; ++column) {
                // Columns 7 to 13 are read as numbers. MSSD and JZLX, at 8 and 13, are not filled
                // by the insert above; a null reads as 0 here, whereas as a text it would be a
                // null pointer.
                if (column >= 7 && column < 14)
                    sum += static_cast<qint64>(sqlite3_column_double(select, column));
                else
                    sum += sqlite3_column_text(select, column)[0];
            }
        }
        // Rewinds the statement so that the comparison can run it again.
        sqlite3_reset(select);
    };
    const Bench::Times times = Bench::Compare(objects, engine);
    sqlite3_finalize(select);
    Bench::Line("query: 50,000 rows into objects", times.first, "ms", times.first / times.second);
}

// Compares BlockDeleteTable with one DELETE under the same condition, which matches all 100,000
// rows. Filling the table again before each run stays outside the timing.
void Segments()
{
    IDBMechanism *const database = GlobalDKDJMechanism();
    const Ref<IDBCommand> command = database->NewCommand();
    const auto fill = [&] {
        // Dropping the table first makes the fill repeatable. The bound number limits the
        // recursion, so X runs from 1 to 100,000.
        Check(
            command->Execute("DROP TABLE IF EXISTS MANY; CREATE TABLE MANY(KJYWRID, SDYF, A, B, C);"
                             "INSERT INTO MANY WITH RECURSIVE C(X) AS (SELECT 1 UNION ALL SELECT X+1 FROM C WHERE X<?)"
                             " SELECT 1, '202401', hex(randomblob(16)), X, X*0.5 FROM C",
                             {Segmented}));
    };
    double segments = 1e300;
    double whole = 1e300;
    for (int round = 0; round < 5; ++round) {
        fill();
        segments =
            std::min(segments, Bench::Milliseconds([] {
                         QString error;
                         Check(GlobalBusinFuncs()->BlockDeleteTable("MANY", error, "KJYWRID=1 AND SDYF='202401'"));
                     }));
        fill();
        whole = std::min(whole, Bench::Milliseconds([&] {
                             Check(command->Execute("DELETE FROM MANY WHERE KJYWRID=1 AND SDYF='202401'"));
                         }));
    }
    Bench::Line("segments: delete 100,000 rows", segments, "ms", segments / whole);
}

} // namespace

int main(int argc, char *argv[])
{
    QApplication application(argc, argv);
    TestSystem system;
    const Ref<IDBService> service = NewDBService();
    const QString file = system.User() + "/bench.db";
    Check(service->LoadConfigText(
        {},
        QStringLiteral("<DBCONFIG><DATABASES><DATABASE><NAME>B</NAME><ENABLE>True</ENABLE><CONTYPE>SQLITE</CONTYPE>"
                       "<CONSTR>Data Source=%1;Password=bench;</CONSTR></DATABASE></DATABASES></DBCONFIG>")
            .arg(file)));
    IDBMechanism *const database = service->Connection("B");
    // The schema has to be in place before Query runs, which inserts into KRV_FLSD_MXB; SAVED is
    // added here because it serves the benchmark alone.
    UpdateSchema(database, system.Installation() + "/data/schema");
    Check(database->NewCommand()->Execute(QStringLiteral("CREATE TABLE SAVED(%1)").arg(List("C%1"))));
    {
        // The inner block closes the second connection before the segments are measured.
        PlainDatabase plain(file);
        Save(database, plain);
        Query(database, plain);
    }
    Segments();
}
