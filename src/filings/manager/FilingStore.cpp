/*
 * Keeps the current company's filings in two tables, a head each in KRV_YHBA_SBB and numbered rows
 * in KRV_YHBA_MXB, with the form fields packed as JSON. A change by the user reads the stored head
 * with Look, lets Change allow or refuse it, writes, and puts state, last row number and person
 * count back with WriteState. Save, SaveWhole and SaveRows do this within AsOne and update the
 * objects in memory only afterwards, so a refusal leaves those as they were. SetRecord and Put
 * skip that check and store the record as the caller has set it.
 */
#include "FilingStore.h"

#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "income/Statements.h"
#include "interfaces/globals/IKjywrInfo.h"

#include <QJsonDocument>
#include <QSet>

namespace FilingStore {

namespace {

using Record = TFiling::Record;

int Company()
{
    return GlobalKjywrInfo()->KJYWRID();
}

// Only what the property table lists gets into the JSON; anything else about an object needs a
// column of its own.
QString Pack(const TBusinessObject &object, const PropertyTable &fields)
{
    return QString::fromUtf8(QJsonDocument(ReadFields(object, fields)).toJson(QJsonDocument::Compact));
}

// Text that isn't JSON gives an empty object, not an error.
QJsonObject Unpack(const IDBValue *value)
{
    return QJsonDocument::fromJson(value->AsBytes()).object();
}

// An invalid day becomes empty text, which the condition in Load takes as no limit.
QString DayText(const QDate &day)
{
    return day.isValid() ? PropertyText::FromDate(day) : QStringLiteral("");
}

// Rows of one person count once and rows without a person not at all: A, A, none, B gives 2.
// StoredPersons applies the same rule in SQL, and the two must agree because both fill BARS.
int CountPersons(const std::vector<TFilingRow *> &rows)
{
    QSet<QString> persons;
    for (const TFilingRow *row : rows)
        persons.insert(row->PersonID());
    persons.remove({});
    return static_cast<int>(persons.size());
}

// What decides on a change: how a filing is stored now.
struct Stored {
    // These defaults describe a filing that isn't stored yet; Look returns them when it finds no
    // head.
    bool exists = false;
    int state = fisNew;
    bool isCorrection = false;
    QString answer;
    // lastRow is the highest row number ever given in the filing. It isn't lowered when rows go,
    // so a number isn't used twice.
    qint64 id = 0, lastRow = 0;
    QDateTime saved = TFiling::NoTime;
    int persons = 0;
};

Stored Look(const QString &key)
{
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT ZT,GZBZ,FKXX,ID,ZDXH,BASJ,BARS FROM KRV_YHBA_SBB WHERE KJYWRID=? AND WYSBH=?"),
               {Company(), key});
    if (query->Eof())
        return {};
    IDBRecord &row = *query->Record();
    return {.exists = true,
            .state = static_cast<int>(row.Value(0)->AsInteger()),
            .isCorrection = row.Value(1)->AsInteger() != 0,
            .answer = row.Value(2)->AsText(),
            .id = row.Value(3)->AsInteger(),
            .lastRow = row.Value(4)->AsInteger(),
            .saved = row.Value(5)->AsDateTime(),
            .persons = static_cast<int>(row.Value(6)->AsInteger())};
}

// How a change leaves a stored filing; raises when it may not be changed.
void Change(const FilingKind &kind, Stored &stored)
{
    // New and refused filings may be changed as they are; a correction that was refused stays a
    // correction and keeps its answer.
    if (!stored.exists || stored.state == fisNew || stored.state == fisRefused)
        return;
    if (!kind.hasCorrections)
        throw Refusal(ecMessage, QStringLiteral("该备案已申报，不能修改。"));
    if (stored.state == fisSent)
        throw Refusal(ecMessage, QStringLiteral("该报告正在处理，请先获取反馈。"));
    if (stored.state == fisVoid)
        throw Refusal(ecMessage, QStringLiteral("该报告已作废。"));
    // What is left was sent and dealt with. It becomes new again, but marked as a correction,
    // which later stops Remove from deleting it. This alters only the copy in memory; the caller
    // must still call WriteState.
    stored.state = fisNew;
    stored.isCorrection = true;
    stored.answer.clear();
}

void WriteState(const QString &key, const Stored &stored)
{
    Execute(QStringLiteral("UPDATE KRV_YHBA_SBB SET ZT=?,GZBZ=?,FKXX=?,ZDXH=?,BARS=? WHERE KJYWRID=? AND WYSBH=?"),
            {stored.state, stored.isCorrection, stored.answer, stored.lastRow, stored.persons, Company(), key});
}

// Key, table, month and the numbers from sending are left alone, since a save doesn't alter them.
void Take(Record &record, const Stored &stored)
{
    record.state = stored.state;
    record.isCorrection = stored.isCorrection;
    record.answer = stored.answer;
    record.id = stored.id;
    record.lastRow = stored.lastRow;
    record.saved = stored.saved;
    record.persons = stored.persons;
}

// The columns come from record and only the fields from filing, so that Write can pass an altered
// copy while the filing itself stays untouched.
void Insert(const TFiling &filing, const Record &record)
{
    Execute(
        QStringLiteral("INSERT INTO KRV_YHBA_SBB(KJYWRID,WYSBH,ID,BALX,BALB,SDYF,ZT,GZBZ,FSLSH,SBJLH,BABH,FKXX,BASJ,"
                       "SBSJ,BARS,ZDXH,NR) VALUES(?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?)"),
        {Company(), record.key, record.id, QString::fromUtf8(filing.kind.code), record.table, record.month,
         record.state, record.isCorrection, record.sending, record.receipt, record.number, record.answer, record.saved,
         record.sent, record.persons, record.lastRow, Pack(filing, filing.Fields())});
}

// Counts over the filings of all companies; an empty table gives 1. The head must be inserted
// before the next call: with 41 as the highest, two new filings get 42 and 43 only because Write
// inserts the first before asking again.
qint64 NextID()
{
    return Select(QStringLiteral("SELECT IFNULL(MAX(ID),0)+1 FROM KRV_YHBA_SBB"), {})->Record()->Value(0)->AsInteger();
}

// The head alone; gives how it is stored then.
Stored Write(const TFiling &filing)
{
    Stored stored = Look(filing.record.key);
    Change(filing.kind, stored);
    if (stored.exists) {
        // A stored head gets new fields only; its table, month and ID stay as first inserted.
        Execute(QStringLiteral("UPDATE KRV_YHBA_SBB SET NR=? WHERE KJYWRID=? AND WYSBH=?"),
                {Pack(filing, filing.Fields()), Company(), filing.record.key});
        WriteState(filing.record.key, stored);
        return stored;
    }
    stored.exists = true;
    stored.id = NextID();
    stored.saved = QDateTime::currentDateTime();
    // Cuts the time to whole seconds, 10:15:30.480 to 10:15:30.000. The caller later copies this
    // same value into the record.
    stored.saved = stored.saved.addMSecs(-stored.saved.time().msec());
    Record record = filing.record;
    Take(record, stored);
    Insert(filing, record);
    return stored;
}

// Gives each row its number, a new one when it has none, and writes it in the place of the one that has it.
std::vector<qint64> WriteRows(const QString &key, const std::vector<TFilingRow *> &rows, qint64 &last)
{
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    const QString sql =
        QStringLiteral("INSERT OR REPLACE INTO KRV_YHBA_MXB(KJYWRID,WYSBH,XH,SJLB,ZH,NSRID,NR) VALUES(?,?,?,?,?,?,?)");
    const int company = Company();
    std::vector<qint64> numbers;
    numbers.reserve(rows.size());
    QSet<qint64> taken;
    for (const TFilingRow *row : rows) {
        // A number above last was not given by this filing, and one already taken belongs to an
        // earlier row of this call. With last 3, rows numbered 2, 2, 0, 9 are stored as 2, 4, 5,
        // 6.
        const bool isNew = row->number == 0 || row->number > last || taken.contains(row->number);
        const qint64 number = isNew ? ++last : row->number;
        // New numbers must go in as well: with last 3, rows numbered 0 and 4 become 4 and 5,
        // though 4 is no longer above last by then.
        taken.insert(number);
        numbers.push_back(number);
        Execute(command.Get(), sql,
                {company, key, number, row->code, row->group, row->PersonID(), Pack(*row, row->Fields())});
    }
    // In the order of rows, since callers assign them by index. They must also store the raised
    // last, or the next call would give the same numbers again.
    return numbers;
}

// Counts in the table because SaveRows and RemoveRows hold only some of a filing's rows; call it
// after they are written or deleted.
int StoredPersons(const QString &key)
{
    return static_cast<int>(Select(QStringLiteral("SELECT COUNT(DISTINCT NSRID) FROM KRV_YHBA_MXB WHERE KJYWRID=? AND "
                                                  "WYSBH=? AND NSRID<>''"),
                                   {Company(), key})
                                ->Record()
                                ->Value(0)
                                ->AsInteger());
}

// Both queries that feed this must select key, number, code, group, person and fields in this
// order.
Ref<TFilingRow> ReadRow(const TFiling &filing, IDBRecord &record)
{
    const Ref<TFilingRow> row = filing.kind.newRow(record.Value(2)->AsText());
    row->SetFiling(&filing);
    row->number = record.Value(1)->AsInteger();
    row->group = static_cast<int>(record.Value(3)->AsInteger());
    if (const QString person = record.Value(4)->AsText(); !person.isEmpty())
        row->SetPerson(GetTaxNsrManager()->FindNsrByID(person));
    // Comes after the person is set, so that stored values replace whatever SetPerson put in the
    // same fields.
    TakeFields(*row, row->Fields(), Unpack(record.Value(5)));
    return row;
}

} // namespace

std::vector<Ref<TFiling>> Load(const FilingKind &kind, const Filter &filter, Part part)
{
    // Empty text switches a condition off. The days bind only filings in state 2 or 4; those in
    // other states are found whatever their date. The last day counts in full, as the limit is the
    // day after it: up to 31 March means before 1 April.
    const QString where = QStringLiteral(
        " WHERE h.KJYWRID=?1 AND h.BALX=?2 AND (?3='' OR h.WYSBH=?3) AND (?4='' OR h.SDYF=?4) AND (?5='' OR h.BALB=?5) "
        "AND (?6='' OR INSTR(h.BABH,?6)>0) AND (h.ZT NOT IN (2,4) OR ((?7='' OR h.BASJ>=?7) AND (?8='' OR "
        "h.BASJ<?8)))");
    // The order must match ?1 to ?8. Both queries use this list, whose values live until the
    // function ends.
    const std::initializer_list<DBValue> values = {Company(),
                                                   QString::fromUtf8(kind.code),
                                                   filter.key,
                                                   filter.month,
                                                   filter.table,
                                                   filter.number,
                                                   DayText(filter.from),
                                                   DayText(filter.to.addDays(1))};
    std::vector<Ref<TFiling>> filings;
    // Bare pointers; filings owns the objects.
    QHash<QString, TFiling *> byKey;
    const Ref<IDBQuery> heads = Select(QStringLiteral("SELECT WYSBH,BALB,SDYF,ID,ZT,GZBZ,FSLSH,SBJLH,BABH,FKXX,BASJ,"
                                                      "SBSJ,BARS,ZDXH,NR FROM KRV_YHBA_SBB h")
                                           + where + QStringLiteral(" ORDER BY ID"),
                                       values);
    for (; !heads->Eof(); heads->Next()) {
        IDBRecord &row = *heads->Record();
        const Ref<TFiling> filing = kind.newFiling(row.Value(1)->AsText());
        filing->record = {.key = row.Value(0)->AsText(),
                          .table = row.Value(1)->AsText(),
                          .month = row.Value(2)->AsText(),
                          .id = row.Value(3)->AsInteger(),
                          .state = static_cast<int>(row.Value(4)->AsInteger()),
                          .isCorrection = row.Value(5)->AsInteger() != 0,
                          .sending = row.Value(6)->AsText(),
                          .receipt = row.Value(7)->AsText(),
                          .number = row.Value(8)->AsText(),
                          .answer = row.Value(9)->AsText(),
                          .saved = row.Value(10)->AsDateTime(),
                          .sent = row.Value(11)->AsDateTime(),
                          .persons = static_cast<int>(row.Value(12)->AsInteger()),
                          .lastRow = row.Value(13)->AsInteger()};
        TakeFields(*filing, filing->Fields(), Unpack(row.Value(14)));
        byKey.insert(filing->record.key, filing.Get());
        filings.push_back(filing);
    }
    if (part == Heads || filings.empty())
        return filings;
    // The same condition under the same alias h, so that rows come only for heads read above; the
    // lookup by key below depends on that.
    const Ref<IDBQuery> rows =
        Select(QStringLiteral("SELECT m.WYSBH,m.XH,m.SJLB,m.ZH,m.NSRID,m.NR FROM KRV_YHBA_SBB h JOIN KRV_YHBA_MXB m ON "
                              "m.KJYWRID=h.KJYWRID AND m.WYSBH=h.WYSBH")
                   + where + QStringLiteral(" ORDER BY m.WYSBH,m.XH"),
               values);
    for (; !rows->Eof(); rows->Next()) {
        const TFiling &filing = *byKey[rows->Record()->Value(0)->AsText()];
        const Ref<TFilingRow> row = ReadRow(filing, *rows->Record());
        filing.List(row->code)->Add(row.Get());
    }
    return filings;
}

Ref<TFiling> Find(const FilingKind &kind, const QString &key, Part part)
{
    // An empty key would lift the limit in Load, and the first filing of the kind would be
    // returned as if found.
    if (key.isEmpty())
        return nullptr;
    const std::vector<Ref<TFiling>> found = Load(kind, {.key = key, .month = {}, .table = {}}, part);
    return found.empty() ? nullptr : found.front();
}

// Gives the rows of all codes in one list by number, as they are stored, without adding them to
// the filing's own lists.
std::vector<Ref<TFilingRow>> LoadRows(const TFiling &filing)
{
    std::vector<Ref<TFilingRow>> rows;
    const Ref<IDBQuery> query = Select(QStringLiteral("SELECT WYSBH,XH,SJLB,ZH,NSRID,NR FROM KRV_YHBA_MXB WHERE "
                                                      "KJYWRID=? AND WYSBH=? ORDER BY XH"),
                                       {Company(), filing.record.key});
    for (; !query->Eof(); query->Next())
        rows.push_back(ReadRow(filing, *query->Record()));
    return rows;
}

void Save(const std::vector<TFiling *> &filings)
{
    std::vector<Stored> stored;
    AsOne([&] {
        for (const TFiling *filing : filings)
            stored.push_back(Write(*filing));
    });
    // Write gave one result for each filing in order, so the indexes match.
    for (size_t index = 0; index < filings.size(); ++index)
        Take(filings[index]->record, stored[index]);
}

void SaveWhole(TFiling &filing)
{
    filing.Tidy();
    const QString &key = filing.record.key;
    const std::vector<TFilingRow *> rows = filing.Rows();
    Stored stored;
    std::vector<qint64> numbers;
    AsOne([&] {
        // Must come before the deletion: it raises when the filing may not be changed, and it
        // gives the last row number. With that at 7 and only rows 1 to 5 kept, a new row gets 8.
        stored = Write(filing);
        Execute(QStringLiteral("DELETE FROM KRV_YHBA_MXB WHERE KJYWRID=? AND WYSBH=?"), {Company(), key});
        numbers = WriteRows(key, rows, stored.lastRow);
        stored.persons = CountPersons(rows);
        // Write has already stored the state, but with the old row number and person count.
        WriteState(key, stored);
    });
    Take(filing.record, stored);
    for (size_t index = 0; index < rows.size(); ++index) {
        rows[index]->key = key;
        rows[index]->number = numbers[index];
    }
}

// Rows keep their order within a group, which lets SaveRows hand out the numbers by index.
static QMap<QString, std::vector<TFilingRow *>> ByFiling(const std::vector<TFilingRow *> &rows)
{
    QMap<QString, std::vector<TFilingRow *>> groups;
    for (TFilingRow *row : rows)
        groups[row->key].push_back(row);
    return groups;
}

void SaveRows(const FilingKind &kind, const std::vector<TFilingRow *> &rows)
{
    const auto groups = ByFiling(rows);
    QMap<QString, std::vector<qint64>> numbers;
    AsOne([&] {
        for (auto group = groups.cbegin(); group != groups.cend(); ++group) {
            Stored stored = Look(group.key());
            if (!stored.exists)
                throw Refusal(ecMessage, QStringLiteral("请先保存备案表。"));
            Change(kind, stored);
            numbers[group.key()] = WriteRows(group.key(), *group, stored.lastRow);
            stored.persons = StoredPersons(group.key());
            WriteState(group.key(), stored);
        }
    });
    // Only the rows learn their numbers here; the record of a filing in memory keeps its earlier
    // state and counts.
    for (auto group = groups.cbegin(); group != groups.cend(); ++group) {
        for (size_t index = 0; index < group->size(); ++index)
            (*group)[index]->number = numbers[group.key()][index];
    }
}

void Remove(const std::vector<TFiling *> &filings)
{
    AsOne([&] {
        for (const TFiling *filing : filings) {
            const Stored stored = Look(filing->record.key);
            // A correction is in state new again, but the filing behind it was already declared,
            // so the mark alone is enough to refuse. A first filing that was refused may go.
            if (stored.exists && (stored.isCorrection || (stored.state != fisNew && stored.state != fisRefused)))
                throw Refusal(ecMessage, QStringLiteral("该备案已申报，不能删除。"));
            Forget(filing->record.key);
        }
    });
}

void RemoveRows(const FilingKind &kind, const std::vector<TFilingRow *> &rows)
{
    const auto groups = ByFiling(rows);
    AsOne([&] {
        const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
        for (auto group = groups.cbegin(); group != groups.cend(); ++group) {
            Stored stored = Look(group.key());
            // Nothing is stored, so there is nothing to delete; SaveRows raises in this case.
            if (!stored.exists)
                continue;
            Change(kind, stored);
            // A row that was never stored has number 0 and matches nothing, as numbers start at 1.
            for (const TFilingRow *row : *group)
                Execute(command.Get(), QStringLiteral("DELETE FROM KRV_YHBA_MXB WHERE KJYWRID=? AND WYSBH=? AND XH=?"),
                        {Company(), group.key(), row->number});
            stored.persons = StoredPersons(group.key());
            WriteState(group.key(), stored);
        }
    });
}

// Sets the state without asking Change. Fields, rows, save time and counts stay, and a filing that
// isn't stored is not inserted.
void SetRecord(const TFiling &filing)
{
    const Record &record = filing.record;
    Execute(QStringLiteral("UPDATE KRV_YHBA_SBB SET ZT=?,GZBZ=?,FSLSH=?,SBJLH=?,BABH=?,FKXX=?,SBSJ=? WHERE KJYWRID=? "
                           "AND WYSBH=?"),
            {record.state, record.isCorrection, record.sending, record.receipt, record.number, record.answer,
             record.sent, Company(), record.key});
}

void Put(TFiling &filing)
{
    Record &record = filing.record;
    const std::vector<TFilingRow *> rows = filing.Rows();
    // Whatever is stored under the key is replaced whatever its state, so nothing of the old head
    // or rows remains.
    Forget(record.key);
    // A filing without an ID wasn't stored here before; the time of sending then serves as its
    // save time.
    if (record.id == 0) {
        record.id = NextID();
        record.saved = record.sent;
    }
    const std::vector<qint64> numbers = WriteRows(record.key, rows, record.lastRow);
    for (size_t index = 0; index < rows.size(); ++index) {
        rows[index]->key = record.key;
        rows[index]->number = numbers[index];
    }
    record.persons = CountPersons(rows);
    // Comes last because WriteRows raises lastRow and the persons are counted only after it; the
    // head is inserted with both.
    Insert(filing, record);
}

void Forget(const QString &key)
{
    for (const char *sql : {"DELETE FROM KRV_YHBA_MXB WHERE KJYWRID=? AND WYSBH=?",
                            "DELETE FROM KRV_YHBA_SBB WHERE KJYWRID=? AND WYSBH=?"})
        Execute(QString::fromLatin1(sql), {Company(), key});
}

} // namespace FilingStore
