#include "Amounts.h"

#include "Texts.h"

#include "frame/Rounding.h"

#include <QStringList>

#include <cmath>

namespace Base {

QString FormatAmount(bool threeDecimals, double value)
{
    const int decimals = threeDecimals ? 3 : 2;
    QString text = QString::number(RoundTo(decimals, std::abs(value)), 'f', decimals);
    for (qsizetype position = text.size() - decimals - 4; position > 0; position -= 3)
        text.insert(position, u',');
    return value < 0 ? u'-' + text : text;
}

namespace {

const QString &Numerals()
{
    static const QString numerals = QStringLiteral("零壹贰叁肆伍陆柒捌玖");
    return numerals;
}

// Places of twenty digits; every fourth closes a group that is named even when its last digit is zero.
QString WholeToChinese(qint64 number)
{
    static const QString places = QStringLiteral("点拾佰仟万拾佰仟亿拾佰仟万拾佰仟兆拾佰仟");
    const QString digits = QString::number(number).rightJustified(places.size(), u'0');
    QString words;
    qsizetype lastPlace = 0;
    int previous = 0;
    for (qsizetype i = 0; i < digits.size(); ++i) {
        const int digit = digits[i].digitValue();
        const qsizetype place = places.size() - 1 - i;
        if (digit != 0) {
            if (!words.isEmpty() && previous == 0 && place % 4 != 3)
                words += Numerals()[0];
            words += Numerals()[digit];
            if (place > 0)
                words += places[place];
            lastPlace = place;
        } else if (!words.isEmpty() && place > 0 && place % 4 == 0 && lastPlace - place < (place % 8 == 0 ? 8 : 4)) {
            words += places[place];
        }
        previous = digit;
    }
    return words.isEmpty() ? Numerals().first(1) : words;
}

} // namespace

QString AmountToChinese(double value)
{
    const double amount = std::abs(value);
    if (amount > 1e11)
        return FormatAmount(false, amount);
    if (!(amount >= 0.01))
        return Numerals().first(1);

    const qint64 cents = std::llround(RoundTo(2, amount) * 100);
    const qint64 whole = cents / 100;
    const auto tenths = static_cast<int>(cents / 10 % 10);
    const auto hundredths = static_cast<int>(cents % 10);
    QString words;
    if (whole != 0) {
        words = WholeToChinese(whole) + u'元';
        if (tenths != 0 ? whole % 10 == 0 : hundredths != 0)
            words += Numerals()[0];
    }
    if (tenths != 0)
        words = words + Numerals()[tenths] + u'角';
    if (hundredths != 0)
        words = words + Numerals()[hundredths] + u'分';
    else
        words += u'整';
    return value < 0 ? u'负' + words : words;
}

namespace {

// At least two decimals, at most so many.
QString WithDecimals(double value, int most)
{
    QString text = QString::number(RoundTo(most, value), 'f', most);
    while (most-- > 2 && text.endsWith(u'0'))
        text.chop(1);
    return text;
}

// Up to fifteen digits, with an exponent only below 0.00001.
QString PlainNumber(double value)
{
    QString text = QString::number(value, 'g', 15);
    if (text.endsWith(QLatin1String("e-05"))) {
        text = QString::number(value, 'f', 19);
        while (text.endsWith(u'0'))
            text.chop(1);
    }
    return text;
}

} // namespace

QString FormatFloatKind(int kind, double value)
{
    switch (kind) {
    case 2:
    case 4:
        return WithDecimals(value + 0.00001, kind);
    case 6:
        return WithDecimals(value + 0.0000001, kind);
    default:
        return PlainNumber(value);
    }
}

namespace {

// The columns A to BD.
const QStringList &Columns()
{
    static const QStringList columns = [] {
        QStringList names;
        for (int i = 0; i < 56; ++i)
            names += (i < 26 ? QString() : QString(QChar(u'A' + i / 26 - 1))) + QChar(u'A' + i % 26);
        return names;
    }();
    return columns;
}

QString ExpandRange(QStringView first, QStringView last)
{
    const auto column = [](QStringView cell) {
        while (!cell.isEmpty() && IsAsciiDigit(cell.back())) // of a row beyond the ninth
            cell.chop(1);
        return Columns().indexOf(cell);
    };
    const qsizetype from = column(first);
    const qsizetype to = column(last);
    return u'(' + (from < 0 || to < from ? QString() : Columns().mid(from, to - from + 1).join(u'+')) + u')';
}

} // namespace

QString TokenizeFormula(const QString &formula)
{
    if (formula.isEmpty())
        return {};
    const QString upper = formula.toUpper();
    QString columns; // without the row digit that follows a letter
    for (qsizetype i = 0; i < upper.size(); ++i) {
        if (i == 0 || !IsAsciiDigit(upper[i]) || !upper[i - 1].isLetter())
            columns += upper[i];
    }

    static const QString sum = QStringLiteral("SUM(");
    for (qsizetype start = 0; (start = columns.indexOf(sum, start)) >= 0; ++start) {
        const qsizetype end = columns.indexOf(u')', start);
        const qsizetype from = start + sum.size();
        const qsizetype colon = columns.indexOf(u':', from);
        if (end < 0 || colon < 0 || colon > end)
            continue;
        const QStringView range(columns);
        columns.replace(start, end + 1 - start,
                        ExpandRange(range.sliced(from, colon - from), range.sliced(colon + 1, end - colon - 1)));
    }

    QString tokens = QStringLiteral("$");
    for (const QChar c : columns) {
        if (QStringView(u"()+-*/").contains(c)) {
            if (!tokens.endsWith(u'$'))
                tokens += u'$';
            tokens = tokens + c + u'$';
        } else if (c != u'$' || !tokens.endsWith(u'$')) {
            tokens += c;
        }
    }
    return tokens.endsWith(u'$') ? tokens : tokens + u'$';
}

} // namespace Base
