#include "Dates.h"

#include "Error.h"
#include "Log.h"

#include <QLocale>

namespace {

// Brings every usual way to write a date into the form y-m-d h:n:s.
QString Normalise(const QString &text)
{
    const QString separators = QStringLiteral("-/.");
    QString trimmed = text.trimmed();
    const auto digits =
        std::find_if_not(trimmed.cbegin(), trimmed.cend(), [](QChar letter) { return letter.isDigit(); });
    if (digits - trimmed.cbegin() == 8)
        trimmed.insert(6, QLatin1Char('-')).insert(4, QLatin1Char('-'));

    QString normal;
    int hyphens = 0;
    for (const QChar letter : std::as_const(trimmed)) {
        if (letter.isDigit() || letter == QLatin1Char(':') || letter == QLatin1Char(' '))
            normal += letter;
        else if (letter == QLatin1Char('T') || letter == QChar(u'日'))
            normal += QLatin1Char(' ');
        else if ((separators.contains(letter) || letter == QChar(u'年') || letter == QChar(u'月')) && ++hyphens <= 2)
            normal += QLatin1Char('-');
        else if (hyphens > 2 && letter == QLatin1Char('.'))
            break; // fractions of a second
    }
    return normal;
}

class Reader {
public:
    explicit Reader(QStringView text) : m_text(text) { }

    bool Take(char separator)
    {
        SkipBlanks();
        if (!m_text.startsWith(QLatin1Char(separator)))
            return false;
        m_text = m_text.sliced(1);
        return true;
    }
    // A number of one to four digits; -1 when there is none.
    int Number()
    {
        SkipBlanks();
        int number = 0;
        for (m_digits = 0; !m_text.isEmpty() && m_text.front().isDigit() && m_digits < 5; ++m_digits) {
            number = number * 10 + m_text.front().digitValue();
            m_text = m_text.sliced(1);
        }
        return m_digits == 0 || m_digits == 5 ? -1 : number;
    }
    int Digits() const { return m_digits; }
    bool AtEnd()
    {
        SkipBlanks();
        return m_text.isEmpty();
    }

private:
    void SkipBlanks()
    {
        while (m_text.startsWith(QLatin1Char(' ')))
            m_text = m_text.sliced(1);
    }

    QStringView m_text;
    int m_digits = 0;
};

// A year of two digits lies within the fifty years before or after now.
int FullYear(int year)
{
    const int first = QDate::currentDate().year() - 50;
    year += first / 100 * 100;
    return year < first ? year + 100 : year;
}

// Invalid when the text is no date; a time alone stands on the day zero of spreadsheets.
QDateTime Read(QStringView text)
{
    Reader reader(text);
    int number = reader.Number();
    QDate date(1899, 12, 30);
    if (reader.Take('-')) {
        const int year = reader.Digits() <= 2 ? FullYear(number) : number;
        const int month = reader.Number();
        date = reader.Take('-') ? QDate(year, month, reader.Number()) : QDate();
        if (reader.AtEnd())
            return date.isValid() ? date.startOfDay() : QDateTime();
        number = reader.Number();
    }
    if (!reader.Take(':'))
        return {};
    const int minute = reader.Number();
    const QTime time(number, minute, reader.Take(':') ? reader.Number() : 0);
    if (!date.isValid() || !time.isValid() || !reader.AtEnd())
        return {};
    const QDateTime moment(date, time);
    // Some days began with the switch to summer time: 1949-05-01 00:00 never was, but people are born then.
    return moment.isValid() ? moment : date.startOfDay().addMSecs(time.msecsSinceStartOfDay());
}

} // namespace

QDateTime StrToDateTimeEx(const QString &text)
{
    const QString normal = Normalise(text);
    const QDateTime value = Read(normal);
    if (value.isValid())
        return value;
    LogMessage(QStringLiteral("%1转为日期失败，当前日期格式：%2")
                   .arg(normal, QLocale::system().dateFormat(QLocale::ShortFormat)));
    throw ConvertError(QStringLiteral("'%1' is not a valid date and time").arg(text));
}

QDateTime StrToDateEx(const QString &text)
{
    return StrToDateTimeEx(text);
}

QDateTime StrToTimeEx(const QString &text)
{
    return StrToDateTimeEx(text);
}

QDateTime StrToDateTimeDefEx(const QString &text, const QDateTime &fallback)
{
    const QDateTime value = Read(Normalise(text));
    return value.isValid() ? value : fallback;
}
