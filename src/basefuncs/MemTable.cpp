/*
 * Keeps a table of typed columns in memory, with one current row and a separate copy of the row
 * being changed. Columns are defined while it is closed; Open checks their types, Append or Edit
 * fills m_entered, the setters convert values into it, and Store writes it to m_rows. Post, Next,
 * Prior, Append and Edit all go through Store, so moving away saves changes and can fail on a
 * required field. Close throws away rows and unsaved changes alike but keeps the columns.
 */
#include "MemTable.h"

#include "frame/Gbk.h"
#include "frame/Guarded.h"
#include "frame/InterfacedObject.h"

#include <QVariant>

#include <vector>

namespace {

struct Field {
    QString name;
    int type;
    int size;
    bool required;
};

// Picks the type in which a column's values are kept. A type without a case of its own is stored
// as bytes when it lies between ftBlob and ftTypedBinary, and throws otherwise.
QMetaType Storage(const Field &field)
{
    switch (field.type) {
    case ftString:
    case ftFixedChar:
    case ftWideString:
    case ftGuid:
        return QMetaType(QMetaType::QString);
    case ftSmallint:
    case ftInteger:
    case ftWord:
    case ftAutoInc:
        return QMetaType(QMetaType::Int);
    case ftBoolean:
        return QMetaType(QMetaType::Bool);
    case ftFloat:
    case ftCurrency:
    case ftBCD:
        return QMetaType(QMetaType::Double);
    case ftDate:
        return QMetaType(QMetaType::QDate);
    case ftTime:
        return QMetaType(QMetaType::QTime);
    case ftDateTime:
        return QMetaType(QMetaType::QDateTime);
    case ftLargeint:
        return QMetaType(QMetaType::LongLong);
    case ftVariant:
        return QMetaType(QMetaType::QVariant);
    case ftBytes:
    case ftVarBytes:
    case ftOraBlob:
    case ftOraClob:
        return QMetaType(QMetaType::QByteArray);
    default:
        if (field.type < ftBlob || field.type > ftTypedBinary)
            throw Error(QStringLiteral("Field '%1' is of an unknown type").arg(field.name));
        return QMetaType(QMetaType::QByteArray);
    }
}

// Throws rather than falling back to a default: text such as "abc" is refused where a number is
// wanted. ftVariant columns take values unchanged.
QVariant Converted(QVariant value, QMetaType type, const QString &field)
{
    if (type.id() == QMetaType::QVariant || value.convert(type))
        return value;
    throw ConvertError(QStringLiteral("Field '%1' can't hold this value").arg(field));
}

// As much of a text as fits into so many bytes.
QString Fitted(QString text, const Field &field)
{
    // ftString and ftFixedChar are measured in GBK bytes, other texts in UTF-16 units; a size of 0
    // or less sets no limit. With size 3, two Chinese characters take 4 bytes and are cut to one.
    const bool bytes = field.type == ftString || field.type == ftFixedChar;
    while (field.size > 0 && (bytes ? ToGbk(text).size() : text.size()) > field.size)
        text.chop(text.back().isLowSurrogate() ? 2 : 1);
    return text;
}

class TMemDataSet final : public TInterfacedObject, public IMemDataSet {
public:
    QString GetName() const override { return {}; }
    int GetFieldDefCount() const override { return static_cast<int>(m_fields.size()); }
    bool FieldExists(const QString &name) const override { return Find(name) >= 0; }
    QString GetFieldName(int index) const override { return At(index).name; }
    // A row being inserted isn't counted until Store has added it.
    int GetRecordCount() const override { return static_cast<int>(m_rows.size()); }
    int GetRecNo() const override { return m_rows.empty() ? 0 : qMax(m_current, 0) + 1; }

    QString GetAsStringByIndex(int index) const override { return Get<QString>(index); }
    double GetAsFloatByIndex(int index) const override { return Get<double>(index); }
    QDateTime GetAsDateTimeByIndex(int index) const override { return Get<QDateTime>(index); }
    int GetAsIntegerByIndex(int index) const override { return Get<int>(index); }
    QString GetAsString(const QString &name) const override { return Get<QString>(IndexOf(name)); }
    double GetAsFloat(const QString &name) const override { return Get<double>(IndexOf(name)); }
    QDateTime GetAsDateTime(const QString &name) const override { return Get<QDateTime>(IndexOf(name)); }
    int GetAsInteger(const QString &name) const override { return Get<int>(IndexOf(name)); }

    void SetAsStringByIndex(int index, const QString &value) override { Set(index, value); }
    void SetAsFloatByIndex(int index, double value) override { Set(index, value); }
    void SetAsDateTimeByIndex(int index, const QDateTime &value) override { Set(index, value); }
    void SetAsIntegerByIndex(int index, int value) override { Set(index, value); }
    void SetAsString(const QString &name, const QString &value) override { Set(IndexOf(name), value); }
    void SetAsFloat(const QString &name, double value) override { Set(IndexOf(name), value); }
    void SetAsDateTime(const QString &name, const QDateTime &value) override { Set(IndexOf(name), value); }
    void SetAsInteger(const QString &name, int value) override { Set(IndexOf(name), value); }

    void CloseAndClearFields() override;
    // This also closes the table, so Open is needed before the next Append.
    void EmptyTable() override { Close(); }
    void AddFieldDef(const QString &name, int type, int size, bool required) override;
    void Append() override;
    void Edit() override;
    bool Post() override;
    bool Eof() const override { return m_end; }
    bool Bof() const override { return m_start; }
    void Next() override { Move(1); }
    void Prior() override { Move(-1); }
    bool Open() override;
    void Close() override;
    bool Active() const override { return m_state != Closed; }

private:
    using Row = std::vector<QVariant>;
    enum State { Closed, Browsing, Editing, Inserting };

    bool Changing() const { return m_state == Editing || m_state == Inserting; }
    int Find(const QString &name) const;
    int IndexOf(const QString &name) const;
    const Field &At(int index) const;
    const Row *Shown() const;
    void Store();
    void Move(int step);
    void Set(int index, const QVariant &value);
    template <class Value>
    Value Get(int index) const
    {
        // A missing row and a field never set both read as Value(): empty text, 0 or an invalid
        // date. Other values are converted on each read, which throws if it can't be done.
        const Field &field = At(index);
        const Row *row = Shown();
        const QVariant value = row ? row->at(static_cast<size_t>(index)) : QVariant();
        return value.isNull() ? Value()
                              : Converted(value, QMetaType::fromType<Value>(), field.name).template value<Value>();
    }

    std::vector<Field> m_fields;
    std::vector<Row> m_rows;
    Row m_entered; // the row that is being changed
    State m_state = Closed;
    // -1 until a first row is stored; a step past either end leaves it where it was.
    int m_current = -1;
    int m_nextNumber = 1;
    bool m_start = true;
    bool m_end = true;
};

// Ignores case, and takes the first of several fields with one name.
int TMemDataSet::Find(const QString &name) const
{
    const auto found = std::find_if(m_fields.begin(), m_fields.end(), [&](const Field &field) {
        return field.name.compare(name, Qt::CaseInsensitive) == 0;
    });
    return found == m_fields.end() ? -1 : static_cast<int>(found - m_fields.begin());
}

int TMemDataSet::IndexOf(const QString &name) const
{
    const int index = Find(name);
    if (index < 0)
        throw RangeError(QStringLiteral("Field '%1' not found").arg(name));
    return index;
}

const Field &TMemDataSet::At(int index) const
{
    if (index < 0 || index >= GetFieldDefCount())
        throw RangeError(QStringLiteral("List index out of bounds (%1)").arg(index));
    return m_fields[static_cast<size_t>(index)];
}

// The row the getters read: the unsaved copy during a change, otherwise the current stored row, or
// null without rows.
const TMemDataSet::Row *TMemDataSet::Shown() const
{
    if (Changing())
        return &m_entered;
    return m_rows.empty() ? nullptr : &m_rows[static_cast<size_t>(qMax(m_current, 0))];
}

void TMemDataSet::Set(int index, const QVariant &value)
{
    const Field &field = At(index);
    if (!Changing())
        throw Error(QStringLiteral("Dataset not in edit or insert mode"));
    // Conversion comes before fitting, so a number put into a text column is cut to its size as
    // well.
    QVariant stored = Converted(value, Storage(field), field.name);
    if (stored.typeId() == QMetaType::QString)
        stored = Fitted(stored.toString(), field);
    m_entered[static_cast<size_t>(index)] = stored;
}

void TMemDataSet::AddFieldDef(const QString &name, int type, int size, bool required)
{
    // Stored rows hold one value per field, so a column added while open would leave them too
    // short.
    if (Active())
        throw Error(QStringLiteral("Cannot perform this operation on an open dataset"));
    m_fields.push_back({name, type, size, required});
}

void TMemDataSet::CloseAndClearFields()
{
    Close();
    m_fields.clear();
}

void TMemDataSet::Append()
{
    Store();
    m_entered.assign(m_fields.size(), {});
    m_state = Inserting;
}

void TMemDataSet::Edit()
{
    if (m_rows.empty())
        return Append();
    Store();
    // Store has ended any earlier change, so Shown gives the stored row here and not m_entered.
    m_entered = *Shown();
    m_state = Editing;
}

// Keeps what was being changed, as every step away from a row does.
void TMemDataSet::Store()
{
    if (m_state == Closed)
        throw Error(QStringLiteral("Cannot perform this operation on a closed dataset"));
    if (m_state == Browsing)
        return;
    bool counted = false;
    for (size_t index = 0; index < m_fields.size(); ++index) {
        // Only a new row gets a number, which replaces a value set by hand; an edited row keeps
        // what it holds.
        const bool counts = m_fields[index].type == ftAutoInc && m_state == Inserting;
        if (counts)
            m_entered[index] = m_nextNumber;
        else if (m_fields[index].required && m_entered[index].toString().isEmpty())
            throw Error(QStringLiteral("Field '%1' must have a value").arg(m_fields[index].name));
        counted |= counts;
    }
    // Advanced after the loop, so a row refused for a missing value doesn't use up its number. Two
    // ftAutoInc fields in one row share the same number, as counted adds at most 1.
    m_nextNumber += counted;
    if (m_state == Inserting) {
        m_rows.push_back(m_entered);
        m_current = GetRecordCount() - 1;
    } else {
        m_rows[static_cast<size_t>(qMax(m_current, 0))] = m_entered;
    }
    m_state = Browsing;
    m_start = m_end = false;
}

bool TMemDataSet::Post()
{
    return Guarded("TMemDataSet.Post", nullptr, false, [this] {
        // Store accepts a table that is only being browsed; Post treats that as an error.
        if (!Changing())
            throw Error(QStringLiteral("Dataset not in edit or insert mode"));
        Store();
        return true;
    });
}

void TMemDataSet::Move(int step)
{
    Store();
    // With three rows and the third current, Next gets place 3, sets m_end and stays on the third
    // row; Prior on the first sets m_start in the same way.
    const int place = qMax(m_current, 0) + step;
    m_start = place < 0;
    m_end = place >= GetRecordCount();
    if (!m_start && !m_end)
        m_current = place;
}

bool TMemDataSet::Open()
{
    return Active() || Guarded("TMemDataSet.Open", nullptr, false, [this] {
               // Checked before the state changes, so a column of unknown type leaves the table
               // closed.
               for (const Field &field : m_fields)
                   Storage(field); // raises for what can't be stored
               m_state = Browsing;
               return true;
           });
}

void TMemDataSet::Close()
{
    m_rows.clear();
    m_state = Closed;
    m_current = -1;
    m_nextNumber = 1;
    m_start = m_end = true;
}

} // namespace

Ref<IMemDataSet> NewMemTable()
{
    return MakeRef<TMemDataSet>();
}
