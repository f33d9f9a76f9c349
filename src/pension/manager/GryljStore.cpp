/*
 * Finds, checks and writes the rows of KRV_GRYLJB. A search runs at once but keeps only row ids
 * and persons; the records follow in portions when somebody asks for them. The column list and the
 * values to be written are both expanded from GryljColumns.def, which keeps them in the same
 * order. Reading alone leaves the store untouched, and all changes go through Writer, which keeps
 * its commands from one record to the next.
 */
#include "GryljStore.h"

#include "frame/Painting.h"
#include "frame/RowReader.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/pension/IKRV_GryljQueryCondition.h"

#include <QStringList>

namespace GryljStore {

namespace {

int Company()
{
    return GlobalKjywrInfo()->KJYWRID();
}

QString Year()
{
    return GlobalSystemBusinessInfo()->SDNF();
}

QStringList Columns()
{
    QStringList names;
// The included list has to leave COLUMN undefined at its end, because Save defines it again with
// another body.
#define COLUMN(Type, Name, ...) names.append(QStringLiteral(#Name));
#include "interfaces/pension/GryljColumns.def"
    return names;
}

// Texts that fit the condition in any letter case.
class PersonFilter {
public:
    explicit PersonFilter(const IKRV_GryljQueryCondition &condition)
        : m_name(condition.XM()), m_number(condition.ZZHM()), m_precise(condition.PreciseQuery())
    { }
    bool operator()(const INsrItem &person) const { return Fits(person.XM(), m_name) && Fits(person.ZZHM(), m_number); }

private:
    // An empty wanted text fits everybody. Otherwise "li" fits "Ali" in a loose search but not in
    // a precise one.
    bool Fits(const QString &text, const QString &wanted) const
    {
        return wanted.isEmpty()
            || (m_precise ? text.compare(wanted, Qt::CaseInsensitive) == 0
                          : text.contains(wanted, Qt::CaseInsensitive));
    }

    QString m_name, m_number;
    bool m_precise;
};

// An empty text, or a state that there isn't, leaves its part of the condition out.
Ref<IDBQuery> Open(const IKRV_GryljQueryCondition &condition)
{
    // A value outside 0 to last becomes -1, which the statement's "?5<0" and "?6<0" take as no
    // restriction.
    const auto state = [](int value, int last) { return value >= 0 && value <= last ? value : -1; };
    const INsrItem *const person = condition.NsrItem();
    // The numbered placeholders let one value serve both the test for "not given" and the
    // comparison. Company and year are compared in any case. The voucher matches as a part of the
    // code, with its own wildcards escaped by the backslash that ESCAPE names.
    return Select(
        QStringLiteral("SELECT ROWID,NSRID FROM KRV_GRYLJB WHERE KJYWRID=?1 AND SDNF=?2 AND (?3='' OR SDYF=?3) "
                       "AND (?4='' OR PZBM LIKE '%'||?4||'%' ESCAPE '\\') AND (?5<0 OR YZZT=?5) AND (?6<0 OR BSZT=?6) "
                       "AND (?7='' OR NSRID=?7) ORDER BY SDYF DESC,ROWID DESC"),
        {Company(), condition.SDNF(), condition.SDYF(), GetBaseFuncs()->EscapeLike(condition.PZBM()),
         state(condition.YZZT(), gvsFailed), state(condition.BSZT(), gssOpen), person ? person->NSRID() : QString()});
}

// The records that a condition has found, read some hundred at a time.
class Found final : public TInterfacedObject, public TKRV_GryljItems::Source {
public:
    // Records whose person is unknown to the register or doesn't fit the name and number are
    // dropped here, so Count may be smaller than the number of rows found.
    explicit Found(const IKRV_GryljQueryCondition &condition)
    {
        ITaxNsrManager *const persons = GetTaxNsrManager();
        const PersonFilter fits(condition);
        const Ref<IDBQuery> query = Open(condition);
        if (query->Eof())
            return;
        m_rows.reserve(static_cast<size_t>(query->RecordCount()));
        // Fetched once and used for all rows; after each Next they give the values of the row that
        // the query has reached.
        IDBValue *const id = query->Record()->Value(0), *const owner = query->Record()->Value(1);
        for (; !query->Eof(); query->Next()) {
            PaintNowAndThen();
            if (INsrItem *const person = persons->FindNsrByID(owner->AsText()); person && fits(*person))
                m_rows.push_back({id->AsInteger(), person, {}});
        }
    }

    int Count() const override { return static_cast<int>(m_rows.size()); }
    // The first access to a record loads its whole portion. The rows are not added to after
    // construction, so the reference stays valid while Read fills it. The item still belongs to
    // this object.
    IKRV_GryljItem *At(int index) override
    {
        Row &row = m_rows[static_cast<size_t>(index)];
        if (!row.item)
            Read(static_cast<size_t>(index));
        if (!row.item)
            throw Error(QStringLiteral("记录已不存在，请重新查询。")); // deleted since
        return row.item.Get();
    }

private:
    struct Row {
        qint64 id;
        Ref<INsrItem> person;
        Ref<TKRV_GryljItem> item;
    };

    void Read(size_t index)
    {
        constexpr size_t portion = 500;
        // With 1300 rows, index 1234 gives first 1000 and end 1300, the shorter last portion.
        const size_t first = index / portion * portion, end = std::min(first + portion, m_rows.size());
        // The statement promises no order, so each result finds its place by its id.
        QHash<qint64, Row *> rows;
        QStringList ids;
        for (size_t place = first; place < end; ++place) {
            rows.insert(m_rows[place].id, &m_rows[place]);
            ids << QString::number(m_rows[place].id);
        }
        const Ref<IDBQuery> query =
            Select(QStringLiteral("SELECT ROWID ROWPLACE,%1 FROM KRV_GRYLJB WHERE ROWID IN (%2)")
                       .arg(Columns().join(u','), ids.join(u',')),
                   {});
        // All rows of the portion are gone; their items stay null and At reports it.
        if (query->Eof())
            return;
        IDBValue *const id = query->Record()->Value(0);
        for (const RowReader reader(query.Get(), TKRV_GryljItem::Table()); !query->Eof(); query->Next()) {
            Row &row = *rows[id->AsInteger()];
            // A portion is read again when a deleted record in it is asked for. Items loaded
            // earlier must stay, as callers may hold them or have changed them.
            if (row.item)
                continue;
            row.item = MakeRef<TKRV_GryljItem>(TKRV_GryljItem::ForLoading);
            reader.Read(*row.item);
            row.item->SetNsrItem(row.person.Get());
        }
    }

    std::vector<Row> m_rows;
};

// For Money this overload is preferred to the template, so amounts are rounded before they are
// written. Values of other types pass unchanged.
Money Stored(Money value)
{
    return value.Rounded();
}
template <class T>
const T &Stored(const T &value)
{
    return value;
}

// The condition becomes part of the statement as it is; values belong in the placeholders.
bool Exists(const QString &condition, std::initializer_list<DBValue> values)
{
    return !Select(QStringLiteral("SELECT 1 FROM KRV_GRYLJB WHERE ") + condition + QStringLiteral(" LIMIT 1"), values)
                ->Eof();
}

} // namespace

Ref<TKRV_GryljItems::Source> Load(const IKRV_GryljQueryCondition &condition)
{
    return MakeRef<Found>(condition);
}

// Looks under the item's own company and not the current one, and reads just the first row found.
Ref<TKRV_GryljItem> Find(const IKRV_GryljItem &item)
{
    static const QString sql =
        QStringLiteral("SELECT %1 FROM KRV_GRYLJB WHERE KJYWRID=? AND NSRID=? AND SDYF=?").arg(Columns().join(u','));
    const Ref<IDBQuery> query = Select(sql, {item.KJYWRID(), item.NSRID(), item.SDYF()});
    if (query->Eof())
        return {};
    const Ref<TKRV_GryljItem> stored = MakeRef<TKRV_GryljItem>(TKRV_GryljItem::ForLoading);
    RowReader(query.Get(), TKRV_GryljItem::Table()).Read(*stored);
    return stored;
}

bool IsVoucherTaken(const IKRV_GryljItem &item)
{
    // Without the comparison of WYID, a record saved again would collide with itself. The year
    // doesn't matter here.
    return Exists(QStringLiteral("KJYWRID=? AND NSRID=? AND PZBM=? AND WYID<>?"),
                  {Company(), item.NSRID(), item.PZBM(), item.WYID()});
}

bool Has(std::initializer_list<TGryljSubmitState> submitted, int verified)
{
    // Stops at the first state that has a record; an empty list gives false. A negative verified
    // leaves the verification open.
    return std::ranges::any_of(submitted, [&](TGryljSubmitState state) {
        return Exists(QStringLiteral("KJYWRID=?1 AND SDNF=?2 AND BSZT=?3 AND (?4<0 OR YZZT=?4)"),
                      {Company(), Year(), state, verified});
    });
}

// Whatever isn't submitted counts as open, and so does a submitted record that still awaits its
// verification. A person with several such records is named once.
QSet<QString> PersonsWithOpen()
{
    QSet<QString> persons;
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT NSRID FROM KRV_GRYLJB WHERE KJYWRID=? AND SDNF=? AND (BSZT<>? OR YZZT=?)"),
               {Company(), Year(), gssSubmitted, gvsAwaiting});
    for (; !query->Eof(); query->Next())
        persons.insert(query->Record()->Value(0)->AsText());
    return persons;
}

// Creates the command at its first use and keeps it in the member passed in. Each member must
// therefore stay with one and the same statement.
void Writer::Run(Ref<IDBCommand> &command, const QString &sql, std::initializer_list<DBValue> values)
{
    if (!command)
        command = GlobalDKDJMechanism()->NewCommand();
    Execute(command.Get(), sql, values);
}

void Writer::Save(const IKRV_GryljItem &item, Kind kind)
{
    const int company = item.KJYWRID();
    const QString nsrid = item.NSRID();
    if (kind == Delete)
        return Run(m_deleteMonth, QStringLiteral("DELETE FROM KRV_GRYLJB WHERE KJYWRID=? AND NSRID=? AND SDYF=?"),
                   {company, nsrid, item.SDYF()});
    // The old row goes by its WYID, since the record may have moved to another month and its old
    // month is no longer known here. The update then goes on to the insert below.
    if (kind == Update)
        Run(m_deleteRow, QStringLiteral("DELETE FROM KRV_GRYLJB WHERE KJYWRID=? AND NSRID=? AND WYID=?"),
            {company, nsrid, item.WYID()});
    // The year stands apart from the listed columns. With three columns the values would be
    // "?,?,?,?", the first one for SDNF.
    static const QString insert = QStringLiteral("REPLACE INTO KRV_GRYLJB(SDNF,%1) VALUES(?%2)")
                                      .arg(Columns().join(u','), QStringLiteral(",?").repeated(Columns().size()));
// Each expansion starts with its own comma, to follow the year at the head of the list.
#define COLUMN(Type, Name, ...) , Stored(item.Name())
    Run(m_replace, insert,
        {item.SDNF()
#include "interfaces/pension/GryljColumns.def"
        });
}

void Writer::Clear(const INsrItem &person, const std::vector<Ref<TKRV_GryljItem>> &vouchers, bool keepsFailed)
{
    // With keepsFailed false the bracket is false for every row, so the whole year goes.
    Run(m_deleteYear,
        QStringLiteral("DELETE FROM KRV_GRYLJB WHERE KJYWRID=? AND NSRID=? AND SDNF=? AND NOT (? AND YZZT=?)"),
        {Company(), person.NSRID(), Year(), keepsFailed, gvsFailed});
    // Not limited to the year: a record with one of these codes goes even from another year, or if
    // it was just kept as failed.
    for (const Ref<TKRV_GryljItem> &voucher : vouchers)
        Run(m_deleteVoucher, QStringLiteral("DELETE FROM KRV_GRYLJB WHERE KJYWRID=? AND NSRID=? AND PZBM=?"),
            {Company(), person.NSRID(), voucher->PZBM()});
}

} // namespace GryljStore
