#include "Periods.h"

#include "Texts.h"

#include "frame/Error.h"
#include "frame/Gbk.h"
#include "frame/Log.h"

namespace Base {

namespace {

constexpr qsizetype PeriodSize = 6;
constexpr qsizetype DateSize = 8;

QString Dashed(QString digits)
{
    InsertDateDashes(digits);
    return digits;
}

// Like PeriodFirstDay, but a text that is no period is logged and raises.
QDate Month(const QString &period)
{
    const QDate first = PeriodFirstDay(period);
    if (!first.isValid()) {
        LogMessage(QStringLiteral("%1转为日期失败，当前日期格式：yyyyMM").arg(period));
        throw ConvertError(QStringLiteral("'%1' is not a valid period").arg(period));
    }
    return first;
}

QString Step(const QString &text, int step)
{
    bool read = false;
    const qlonglong number = text.trimmed().toLongLong(&read);
    if (!read)
        throw ConvertError(QStringLiteral("'%1' is not a valid integer value").arg(text));
    return QString::number(number + step);
}

} // namespace

QString FormatPeriod(const QString &period, const QString &format)
{
    if (period.size() != PeriodSize)
        return {};
    // Callers write the parts of a date in any letter case.
    QString pattern = format;
    pattern.replace(u'Y', u'y').replace(u'm', u'M').replace(u'D', u'd');
    return Month(period).toString(pattern);
}

QString ChinesePeriodToYYYYMM(const QString &text)
{
    const QByteArray bytes = ToGbk(text);
    return bytes.size() == 10 ? FromGbk(bytes.first(4) + bytes.sliced(6, 2)) : text;
}

QString YYYYMMDDToDate(const QString &text)
{
    return Dashed(text.size() == DateSize ? text : TodayYYYYMMDD());
}

QString DateToChinese(const QString &text)
{
    QString digits = text;
    digits.remove(u'-');
    const QDate date = QDate::fromString(digits, QStringLiteral("yyyyMMdd"));
    if (!date.isValid())
        return QStringLiteral("XXXX年XX月XX日");

    static const QString numerals = QStringLiteral("〇一二三四五六七八九");
    const auto small = [](int number) { // 1 to 31
        QString words;
        if (number >= 20)
            words += numerals[number / 10];
        if (number >= 10)
            words += u'十';
        if (number % 10 != 0)
            words += numerals[number % 10];
        return words;
    };
    QString words;
    for (int i = 0; i < 4; ++i)
        words += numerals[digits[i].digitValue()];
    return words + u'年' + small(date.month()) + u'月' + small(date.day()) + u'日';
}

QString DatePart(const QString &text, int kind)
{
    const QString date = text.size() == DateSize ? text : TodayYYYYMMDD();
    switch (kind) {
    case 0:
        return date.first(4);
    case 1:
        return date.sliced(4, 2);
    case 2:
        return date.sliced(6, 2);
    default:
        return {};
    }
}

void InsertDateDashes(QString &text)
{
    for (const qsizetype position : {4, 7}) {
        if (position <= text.size())
            text.insert(position, u'-');
    }
}

QDate PeriodFirstDay(const QString &period)
{
    const QString digits = period.left(PeriodSize);
    const int number = digits.toInt();
    return digits.size() == PeriodSize && IsDigitsOnly(digits) ? QDate(number / 100, number % 100, 1) : QDate();
}

QDate PeriodLastDay(const QString &period)
{
    const QDate first = PeriodFirstDay(period);
    return first.isValid() ? first.addMonths(1).addDays(-1) : QDate();
}

QString PrevPeriod(const QString &period)
{
    return PeriodOfDate(Month(period).addMonths(-1));
}

QString NextPeriod(const QString &period)
{
    return PeriodOfDate(Month(period).addMonths(1));
}

QDateTime StartOfPeriod(const QString &period)
{
    return QDateTime(Month(period), QTime(0, 0));
}

QDateTime EndOfPeriod(const QString &period)
{
    return QDateTime(Month(period).addMonths(1).addDays(-1), QTime(23, 59, 59, 999));
}

QString PeriodOfDate(const QDate &date)
{
    return QString::number(date.year() * 100 + date.month());
}

QString DecIntStr(const QString &text)
{
    return Step(text, -1);
}

QString IncIntStr(const QString &text)
{
    return Step(text, 1);
}

QString TodayYYYYMMDD()
{
    return QDate::currentDate().toString(Qt::ISODate).remove(u'-');
}

QString NowStamp()
{
    return QDateTime::currentDateTime().toString(QStringLiteral("yyyyMMddHHmmsszzz"));
}

} // namespace Base
