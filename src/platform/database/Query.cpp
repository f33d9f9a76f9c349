/*
 * Runs a query and serves its rows from memory. Open reads the whole result into m_rows, and after
 * that the cursor is only a row number. Value objects hold a column and look up the cell on each
 * call, so one pointer follows the cursor through all rows. Reading past the end acts like reading
 * a null, whereas asking the record for a column that doesn't exist raises.
 */
#include "Query.h"

#include "frame/Dates.h"
#include "frame/PropertyText.h"

namespace {

const QDateTime NoDate(PropertyText::ClearedDate, QTime(0, 0));

// Most dates are stored as "yyyy-MM-dd"; reading that by hand is many times faster than any format.
QDate PlainDate(QByteArrayView text)
{
    // Any other shape gives an invalid date, as does an impossible day such as "2024-02-30";
    // callers then turn to the general parser.
    if (text.size() != 10 || text[4] != '-' || text[7] != '-')
        return {};
    const auto number = [&](int from, int length) {
        int value = 0;
        for (int index = from; index < from + length; ++index) {
            if (text[index] < '0' || text[index] > '9')
                return -1;
            value = value * 10 + text[index] - '0';
        }
        return value;
    };
    return {number(0, 4), number(5, 2), number(8, 2)};
}

} // namespace

TDBValue::TDBValue(const TDBQuery &query, int column) : PartOf(query), m_query(query), m_column(column) { }

const Rows::Cell &TDBValue::Cell() const
{
    // Static because a reference is returned. Its kind is Null, so each conversion falls to its
    // default: 0, an empty text or NoDate.
    static const Rows::Cell none{};
    return m_query.Eof() || m_column >= m_query.FieldCount() ? none : m_query.Result().At(m_query.Row(), m_column);
}

QByteArrayView TDBValue::Text(const Rows::Cell &cell) const
{
    return m_query.Result().TextOf(cell);
}

bool TDBValue::IsNull() const
{
    return Cell().kind == Rows::Null;
}

double TDBValue::AsFloat() const
{
    const Rows::Cell &cell = Cell();
    switch (cell.kind) {
    case Rows::Integer:
        return static_cast<double>(cell.integer);
    case Rows::Real:
        return cell.real;
    case Rows::Text:
        // The raw bytes are wrapped, not copied. Text that is no number gives 0.
        return QByteArray::fromRawData(Text(cell).data(), cell.size).toDouble();
    default:
        return 0;
    }
}

Money TDBValue::AsMoney() const
{
    const Rows::Cell &cell = Cell();
    // An integer is scaled directly, without a detour through a double that could lose digits.
    return cell.kind == Rows::Integer ? Money::FromCount(cell.integer * Money::Scale) : Money::FromDouble(AsFloat());
}

qint64 TDBValue::AsInteger() const
{
    const Rows::Cell &cell = Cell();
    if (cell.kind == Rows::Integer)
        return cell.integer;
    // Tried as a whole number first, since a double is exact only up to 2^53: "9007199254740993"
    // would come back as 9007199254740992. Other text is rounded, so "2.7" gives 3.
    if (cell.kind == Rows::Text) {
        bool whole = false;
        const qint64 value = QByteArray::fromRawData(Text(cell).data(), cell.size).toLongLong(&whole);
        if (whole)
            return value;
    }
    return std::llrint(AsFloat());
}

QString TDBValue::AsText() const
{
    const Rows::Cell &cell = Cell();
    switch (cell.kind) {
    case Rows::Integer:
        return QString::number(cell.integer);
    case Rows::Real:
        // 15 digits hide the noise of binary fractions: 0.1 + 0.2 reads as 0.3.
        return QString::number(cell.real, 'g', 15);
    case Rows::Text:
        // An empty text must not reach the cache: it takes no bytes, so the next text stored may
        // have the same offset. The literal also keeps it apart from null, which gives a null
        // QString.
        if (cell.size == 0)
            return QStringLiteral("");
        // Rows lets equal texts below each other share an offset, so an unchanged offset means an
        // unchanged text and saves the conversion.
        if (m_textOffset != cell.offset) {
            m_text = QString::fromUtf8(Text(cell));
            m_textOffset = cell.offset;
        }
        return m_text;
    default:
        return {};
    }
}

QByteArray TDBValue::AsBytes() const
{
    const Rows::Cell &cell = Cell();
    // Text and blobs both have the kind Text; their bytes go out untouched, without a trip through
    // UTF-16.
    return cell.kind == Rows::Text ? Text(cell).toByteArray() : AsText().toUtf8();
}

QDateTime TDBValue::AsDateTime() const
{
    const Rows::Cell &cell = Cell();
    if (cell.kind != Rows::Text || cell.size == 0)
        return NoDate;
    const QDate date = PlainDate(Text(cell));
    return date.isValid() ? QDateTime(date, QTime(0, 0)) : StrToDateTimeDefEx(AsText(), NoDate);
}

QDate TDBValue::AsDate() const
{
    const Rows::Cell &cell = Cell();
    const QDate date = cell.kind == Rows::Text ? PlainDate(Text(cell)) : QDate();
    // Covers texts with a time or another format, and also nulls, which end as ClearedDate.
    return date.isValid() ? date : AsDateTime().date();
}

TDBRecord::TDBRecord(TDBQuery &query) : PartOf(query), m_query(query) { }

int TDBRecord::Count() const
{
    return m_query.FieldCount();
}

IDBValue *TDBRecord::Value(int index)
{
    if (index < 0 || index >= Count())
        throw Error(QStringLiteral("查询结果中没有第%1列。").arg(index));
    // Made on demand and in order, so that the position in the deque equals the column.
    while (index >= static_cast<int>(m_values.size()))
        m_values.emplace_back(m_query, static_cast<int>(m_values.size()));
    return &m_values[index];
}

IDBValue *TDBRecord::Value(const QString &name)
{
    const int index = m_query.Result().IndexOf(name);
    if (index < 0)
        throw Error(QStringLiteral("查询结果中没有字段[%1]。").arg(name));
    return Value(index);
}

void TDBRecord::Forget()
{
    // Offsets refer to the old bytes; in a new result the same offset can belong to another text.
    for (TDBValue &value : m_values)
        value.Forget();
}

TDBField::TDBField(const TDBQuery &query, int column) : PartOf(query), m_query(query), m_column(column) { }

QString TDBField::Name() const
{
    // A field outlives the result it was made for; value() gives an empty name when the present
    // one has fewer columns.
    return m_query.Result().Columns().value(m_column);
}

TDBFields::TDBFields(const TDBQuery &query) : PartOf(query), m_query(query) { }

int TDBFields::Count() const
{
    return m_query.FieldCount();
}

IDBField *TDBFields::At(int index)
{
    if (index < 0 || index >= Count())
        return nullptr;
    while (index >= static_cast<int>(m_fields.size()))
        m_fields.emplace_back(m_query, static_cast<int>(m_fields.size()));
    return &m_fields[index];
}

int TDBFields::IndexOf(const QString &name) const
{
    return m_query.Result().IndexOf(name);
}

TDBQuery::TDBQuery(TDBMechanism &database)
    : m_database(&database), m_statement(database, *this), m_fields(*this), m_record(*this)
{ }

bool TDBQuery::Open()
{
    // Clears the old rows and m_open first, so a failed run can't leave the previous result
    // visible.
    Close();
    try {
        m_statement.Run(&m_rows);
        m_open = true;
        m_error.clear();
    } catch (const std::exception &exception) {
        // Drops the rows read before the failure, so the cursor is at the end at once.
        m_rows = {};
        m_error = QString::fromUtf8(exception.what());
    }
    return m_open;
}

bool TDBQuery::Open(const QString &sql)
{
    m_statement.SetText(sql);
    return Open();
}

bool TDBQuery::Open(const QString &sql, std::initializer_list<DBValue> values)
{
    // The text goes first: TDBParams::Forget, which belongs to a change of text, would drop values
    // set earlier.
    m_statement.SetText(sql);
    m_statement.SetValues(values);
    return Open();
}

void TDBQuery::Close()
{
    // m_error stays, so the reason of a failure can still be read after closing.
    m_rows = {};
    m_record.Forget();
    m_row = 0;
    m_open = false;
}
