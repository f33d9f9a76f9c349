#pragma once

#include <QString>

#include <cmath>
#include <compare>

// An amount with four decimals, held as a count of ten-thousandths.
class Money {
public:
    static constexpr qint64 Scale = 10000;

    constexpr Money() = default;
    constexpr Money(int units) : m_count(units * Scale) { }
    static constexpr Money FromCount(qint64 tenThousandths)
    {
        Money money;
        money.m_count = tenThousandths;
        return money;
    }
    // To the nearest ten-thousandth, halves to even.
    static Money FromDouble(double value) { return FromCount(std::llrint(value * Scale)); }

    constexpr qint64 Count() const { return m_count; }
    constexpr double ToDouble() const { return static_cast<double>(m_count) / Scale; }
    constexpr bool IsZero() const { return m_count == 0; }

    // To whole cents, halves away from zero.
    constexpr Money Rounded() const
    {
        const qint64 half = m_count < 0 ? -50 : 50;
        return FromCount((m_count + half) / 100 * 100);
    }
    // With two decimals, as every amount is shown and stored in text.
    QString ToText() const;

    constexpr auto operator<=>(const Money &) const = default;
    constexpr Money operator-() const { return FromCount(-m_count); }
    constexpr Money operator+(Money other) const { return FromCount(m_count + other.m_count); }
    constexpr Money operator-(Money other) const { return FromCount(m_count - other.m_count); }
    constexpr Money &operator+=(Money other) { return *this = *this + other; }
    constexpr Money &operator-=(Money other) { return *this = *this - other; }
    constexpr Money operator*(int factor) const { return FromCount(m_count * factor); }

private:
    qint64 m_count = 0;
};

inline QString Money::ToText() const
{
    const qint64 cents = Rounded().Count() / 100;
    auto left = static_cast<quint64>(cents < 0 ? -cents : cents);
    QChar text[24];
    QChar *const end = std::end(text);
    QChar *start = end;
    for (int digit = 0; left > 0 || digit < 3; ++digit, left /= 10) {
        if (digit == 2)
            *--start = QLatin1Char('.');
        *--start = QChar(static_cast<char16_t>(u'0' + left % 10));
    }
    if (cents < 0)
        *--start = QLatin1Char('-');
    return QString(start, end - start);
}
