#pragma once

#include <QDate>

#include <algorithm>

// Months, counted through from year 0: the law goes by whole months, and days of a month can't be compared.
struct Months {
    int first = 0;
    int last = -1;

    bool IsEmpty() const { return last < first; }
    bool Has(int month) const { return month >= first && month <= last; }
    Months Cut(const Months &to) const { return {std::max(first, to.first), std::min(last, to.last)}; }
};

constexpr int MonthNumber(int year, int month)
{
    return year * 12 + month - 1;
}

inline int MonthOf(const QDate &date)
{
    return MonthNumber(date.year(), date.month());
}

inline Months YearOf(int year)
{
    return {MonthNumber(year, 1), MonthNumber(year, 12)};
}

inline QDate FirstDay(int month)
{
    return QDate(month / 12, month % 12 + 1, 1);
}

inline QDate LastDay(int month)
{
    return FirstDay(month + 1).addDays(-1);
}
