/*
 * Keeps the parameters of a statement and binds their values to SQLite. Values may come by
 * position before the text is prepared; Discover then gives the slots their names as the
 * parameters turn up, and CheckGiven compares both counts. So m_params can hold more slots than
 * m_count, and lookups see only the first m_count.
 */
#include "Params.h"

#include "frame/Dates.h"
#include "frame/Error.h"
#include "frame/PropertyText.h"

#include <sqlite3.h>

namespace {

// A text as the type that the caller declared; what is no number raises.
DBValue Converted(TDBDataType type, const QString &text)
{
    switch (type) {
    // An empty text counts as 0 here and as false for a boolean, without going through the parser.
    case dbtInteger:
    case dbtInt64:
        return text.isEmpty()
            ? 0
            : PropertyText::ToInteger(text, std::numeric_limits<qint64>::min(), std::numeric_limits<qint64>::max());
    case dbtFloat:
        return PropertyText::ToDouble(text);
    case dbtMoney:
        return PropertyText::ToMoney(text);
    case dbtBoolean:
        return !text.isEmpty() && PropertyText::ToBoolean(text);
    case dbtDate:
        return StrToDateTimeDefEx(text, {}).date();
    case dbtTime:
        return StrToDateTimeDefEx(text, {}).time();
    case dbtDateTime:
        return StrToDateTimeDefEx(text, {});
    default:
        return text;
    }
}

bool IsNoDate(const QDate &date)
{
    // Both forms of "no date" are stored as an empty text, which TDBValue::AsDateTime reads back
    // as ClearedDate.
    return !date.isValid() || date == PropertyText::ClearedDate;
}

} // namespace

void TDBParam::BindText(sqlite3_stmt *statement, int position, const QString &text)
{
    // SQLITE_STATIC makes SQLite keep the pointer instead of copying, so the bytes must live in
    // this member and stay unchanged while they are bound.
    m_text = text.toUtf8();
    sqlite3_bind_text(statement, position, m_text.constData(), static_cast<int>(m_text.size()), SQLITE_STATIC);
}

void TDBParam::Bind(sqlite3_stmt *statement, int position)
{
    const QString *const given = std::get_if<QString>(&m_value);
    // Only a text with a declared type is converted. If nothing was converted this stays empty,
    // and the visit below takes m_value as it is.
    const DBValue converted = given && m_type != dbtUnknown ? Converted(m_type, *given) : DBValue();
    // The type of the value picks the storage: a bool is integral and goes as 0 or 1. Whole money
    // goes as an integer, the rest as a double: 12.00 is bound as 12, 12.50 as 12.5.
    std::visit(
        [&](const auto &value) {
            using T = std::remove_cvref_t<decltype(value)>;
            if constexpr (std::is_same_v<T, std::monostate>)
                sqlite3_bind_null(statement, position);
            else if constexpr (std::is_integral_v<T>)
                sqlite3_bind_int64(statement, position, value);
            else if constexpr (std::is_same_v<T, double>)
                sqlite3_bind_double(statement, position, value);
            else if constexpr (std::is_same_v<T, Money>)
                value.Count() % Money::Scale == 0
                    ? sqlite3_bind_int64(statement, position, value.Count() / Money::Scale)
                    : sqlite3_bind_double(statement, position, value.ToDouble());
            else if constexpr (std::is_same_v<T, QString>)
                BindText(statement, position, value);
            else if constexpr (std::is_same_v<T, QDate>)
                BindText(statement, position, IsNoDate(value) ? QString() : PropertyText::FromDate(value));
            else if constexpr (std::is_same_v<T, QDateTime>)
                BindText(statement, position, IsNoDate(value.date()) ? QString() : PropertyText::FromDateTime(value));
            else
                BindText(statement, position, PropertyText::FromTime(value));
        },
        std::holds_alternative<std::monostate>(converted) ? m_value : converted);
}

int TDBParams::IndexOf(const QString &name) const
{
    // Slots beyond m_count aren't searched, and a nameless "?" never matches, so each "?" gets a
    // slot of its own.
    for (int index = 0; index < m_count; ++index) {
        if (!name.isEmpty() && m_params[index].Name().compare(name, Qt::CaseInsensitive) == 0)
            return index;
    }
    return -1;
}

IDBParam *TDBParams::Find(const QString &name)
{
    // Names are kept without their mark, so ":ID" and "id" find the same parameter. An unknown
    // name gives index -1, for which At returns null.
    const bool marked = !name.isEmpty() && QStringLiteral(":@$?").contains(name.front());
    return At(IndexOf(marked ? name.mid(1) : name));
}

TDBParam &TDBParams::Make(int index)
{
    while (index >= static_cast<int>(m_params.size()))
        m_params.emplace_back(m_owner);
    return m_params[index];
}

void TDBParams::SetValues(std::initializer_list<DBValue> values)
{
    // From here on a count of 0 means "an empty list was given", unlike -1, which means that
    // SetValues wasn't used and switches the check off.
    m_given = 0;
    for (const DBValue &value : values)
        Make(m_given++).SetValue(value);
}

void TDBParams::Forget()
{
    // Pointers that At or Find returned before are invalid after this.
    m_params.clear();
    m_count = 0;
    m_given = -1;
}

void TDBParams::ClearValues()
{
    for (TDBParam &param : m_params)
        param.SetValue({});
    m_given = -1;
}

int TDBParams::Discover(const char *name)
{
    const QString plain = name ? QString::fromUtf8(name + 1) : QString();
    // A name used twice shares one slot: ":a, :b, :a" gives 0, 1, 0. After Restart the same order
    // leads to the same slots, so their values are still there.
    int index = IndexOf(plain);
    if (index < 0) {
        index = m_count++;
        Make(index).SetName(plain);
    }
    return index;
}

void TDBParams::CheckGiven(bool complete) const
{
    // Too few values always raise, too many only when the text is complete: 3 values for 2
    // parameters pass as long as more parameters may follow.
    if (m_given >= 0 && (m_given < m_count || (complete && m_given > m_count)))
        throw Error(QStringLiteral("语句需要%1个参数，实际给出%2个。").arg(m_count).arg(m_given));
}
