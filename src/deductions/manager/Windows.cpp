#include "Windows.h"

#include "DeductionRow.h"
#include "frame/Dates.h"

namespace {

constexpr int MostMonthsOfLoan = 240;
constexpr int MostMonthsOfDegree = 48;

QDate Earliest(std::initializer_list<QDate> dates, const QDate &fallback)
{
    QDate earliest = fallback;
    for (const QDate &date : dates) {
        if (HasDate(date))
            earliest = std::min(earliest, date);
    }
    return earliest;
}

// One date that everything depends on: without it there is no window.
Months From(const QDate &start, int first, int last)
{
    return HasDate(start) ? Months{first, last} : Months{};
}

Months OfChild(const TDeductionRow &row, int yearsEnd)
{
    const int third = MonthOfBirthday(row.ZNCSNY(), 3);
    if (row.SJYJD() == QLatin1String("10"))
        return From(row.ZNCSNY(), third, yearsEnd);
    const int last = MonthOf(Earliest({row.SJYRQZ(), row.JYZZRQ()}, LastDay(yearsEnd)));
    return From(row.SJYRQQ(), HasDate(row.ZNCSNY()) ? std::max(MonthOf(row.SJYRQQ()), third) : MonthOf(row.SJYRQQ()),
                last);
}

Months OfLoan(const QDate &firstRepayment, int term, int yearsStart)
{
    if (!HasDate(firstRepayment) || term <= 0)
        return {};
    const int first = MonthOf(firstRepayment);
    const int last = std::min(first + term, std::max(first, FirstDeductionMonth) + MostMonthsOfLoan) - 1;
    return {std::max({first, FirstDeductionMonth, yearsStart}), last};
}

void SetDates(const Months &months, QDate &first, QDate &last)
{
    const bool isNone = months.last < 0;
    first = isNone ? PropertyText::ClearedDate : FirstDay(months.first);
    last = isNone ? PropertyText::ClearedDate : LastDay(months.last);
}

// The house counts from the first of its loans to the end of the last, and 240
// months in all.
void SetLoanWindows(TDeductionRow &row, int yearsStart)
{
    Months fund = OfLoan(row.GJJ_SCHKRQ(), row.GJJ_DKQX(), yearsStart);
    Months commercial = OfLoan(row.SYD_SCHKRQ(), row.SYD_DKQX(), yearsStart);
    const QDate start =
        Earliest({fund.last < 0 ? QDate() : row.GJJ_SCHKRQ(), commercial.last < 0 ? QDate() : row.SYD_SCHKRQ()},
                 QDate(9999, 1, 1));
    const int end = std::max(MonthOf(start), FirstDeductionMonth) + MostMonthsOfLoan - 1;
    Months house;
    for (Months *loan : {&fund, &commercial}) {
        if (loan->last < 0)
            continue;
        loan->last = std::min(loan->last, end);
        house = house.last < 0 ? *loan : Months{std::min(house.first, loan->first), std::max(house.last, loan->last)};
    }
    QDate first, last;
    SetDates(fund, first, last);
    row.SetGJJ_KCYXQQ(first);
    row.SetGJJ_KCYXQZ(last);
    SetDates(commercial, first, last);
    row.SetSYD_KCYXQQ(first);
    row.SetSYD_KCYXQZ(last);
    SetDates(house, first, last);
    row.SetKCYXQQ(first);
    row.SetKCYXQZ(last);
}

} // namespace

void SetWindowOf(TDeductionRow &row)
{
    const Months year = YearOf(row.BSND().toInt());
    Months months;
    switch (row.Kind()) {
    case TDeductionKind::ZNJY:
        months = OfChild(row, year.last);
        break;
    case TDeductionKind::YYZH:
        months = From(row.ZNCSNY(), std::max(MonthOf(row.ZNCSNY()), MonthOf(TaxLaw::InfantCare.Day())),
                      MonthOfBirthday(row.ZNCSNY(), 3) - 1);
        break;
    case TDeductionKind::XLJY: {
        const int first = MonthOf(row.RXSJ());
        const int most = std::max(first, FirstDeductionMonth) + MostMonthsOfDegree - 1;
        months = From(row.RXSJ(), first, std::min(MonthOf(Earliest({row.BYSJ()}, LastDay(year.last))), most));
        break;
    }
    case TDeductionKind::FXLJY:
        months = From(row.ZSQDSJ(), YearOf(row.ZSQDSJ().year()).first, YearOf(row.ZSQDSJ().year()).last);
        break;
    case TDeductionKind::ZFDK:
        SetLoanWindows(row, year.first);
        return;
    case TDeductionKind::ZFZJ:
        months = From(row.ZLRQQ(), MonthOf(row.ZLRQQ()), MonthOf(Earliest({row.ZLRQZ()}, LastDay(year.last))));
        break;
    case TDeductionKind::SYLR:
        months = From(row.CSRQ(), MonthOfBirthday(row.CSRQ(), 60), year.last);
        break;
    case TDeductionKind::DBYL:
        months = year; // settled once the year is over
        break;
    case TDeductionKind::GTSYR:
    case TDeductionKind::Count:
        break;
    }
    if (months.last >= 0)
        months = months.Cut({std::max(year.first, FirstDeductionMonth), year.last});
    QDate first, last;
    SetDates(months, first, last);
    row.SetKCYXQQ(first);
    row.SetKCYXQZ(last);
}
