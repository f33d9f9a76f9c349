/*
 * Checks the arithmetic on six-digit year and month texts and the conversions between date
 * notations, including Chinese words. One table drives the neighbouring months and the first and
 * last moments of a month from a single known last day. Bad input is reported in different ways:
 * by an invalid date, an exception, an empty or unchanged text, or a placeholder, depending on the
 * function.
 */
#include "basefuncs/core/Periods.h"

#include "frame/Error.h"

#include <gtest/gtest.h>

using namespace Base;

TEST(PeriodsTest, StepsThroughMonths)
{
    // The rows cover a leap February, both turns of the year, and 2100, which divides by 100 but
    // not by 400 and so has 28 days in February.
    const struct {
        const char *period, *previous, *next, *lastDay;
    } cases[] = {
        {"202002", "202001", "202003", "2020-02-29"},
        {"201912", "201911", "202001", "2019-12-31"},
        {"202001", "201912", "202002", "2020-01-31"},
        {"210002", "210001", "210003", "2100-02-28"},
    };
    for (const auto &c : cases) {
        EXPECT_EQ(PrevPeriod(c.period), c.previous);
        EXPECT_EQ(NextPeriod(c.period), c.next);
        const QDate last = QDate::fromString(c.lastDay, Qt::ISODate);
        EXPECT_EQ(PeriodLastDay(c.period), last);
        EXPECT_EQ(PeriodFirstDay(c.period), QDate(last.year(), last.month(), 1));
        EXPECT_EQ(StartOfPeriod(c.period), QDateTime(QDate(last.year(), last.month(), 1), QTime(0, 0)));
        EXPECT_EQ(EndOfPeriod(c.period), QDateTime(last, QTime(23, 59, 59, 999)));
        EXPECT_EQ(PeriodOfDate(last), c.period);
    }
    // The functions that return a QDate report a bad period as an invalid date, while those tested
    // below them throw, so callers have to handle both.
    for (const char *bad : {"", "2020", "202013", "20a001", " 20201"}) {
        EXPECT_FALSE(PeriodFirstDay(bad).isValid()) << bad;
        EXPECT_FALSE(PeriodLastDay(bad).isValid()) << bad;
        EXPECT_THROW(PrevPeriod(bad), ConvertError) << bad;
        EXPECT_THROW(EndOfPeriod(bad), ConvertError) << bad;
    }
    // These two count plain numbers and know nothing of months: 201901 goes down to 201900, not
    // 201812. Leading zeros are lost.
    EXPECT_EQ(DecIntStr("201901"), "201900");
    EXPECT_EQ(IncIntStr("0099"), "100");
    EXPECT_THROW(IncIntStr("a"), ConvertError);
}

TEST(PeriodsTest, WritesDatesInEveryForm)
{
    EXPECT_EQ(FormatPeriod("201907", "yyyy年MM月"), "2019年07月");
    EXPECT_EQ(FormatPeriod("201907", "YYYY-MM"), "2019-07");
    // A period has no day of its own, so the first of the month stands in. Lower-case mm means the
    // month here, not minutes.
    EXPECT_EQ(FormatPeriod("201907", "yyyy-mm-dd"), "2019-07-01");
    EXPECT_EQ(FormatPeriod("20190", "yyyy"), "");
    EXPECT_EQ(ChinesePeriodToYYYYMM("2019年07月"), "201907");
    // A month without its leading zero is not recognised, and the text comes back unchanged.
    EXPECT_EQ(ChinesePeriodToYYYYMM("2019年7月"), "2019年7月");
    EXPECT_EQ(YYYYMMDDToDate("20190731"), "2019-07-31");
    EXPECT_EQ(YYYYMMDDToDate(""), QDate::currentDate().toString(Qt::ISODate));
    // Parts count from 0 for the year; an index past the day gives an empty text. An empty date
    // stands for today.
    EXPECT_EQ(DatePart("20190731", 1), "07");
    EXPECT_EQ(DatePart("", 0), QString::number(QDate::currentDate().year()));
    EXPECT_EQ(DatePart("20190731", 3), "");

    // 2021 is no leap year, so 29 February gets the same placeholder as a text that is no date.
    const struct {
        const char *date, *words;
    } cases[] = {
        {"2019-10-01", "二〇一九年十月一日"},   {"2020-01-15", "二〇二〇年一月十五日"},
        {"20211230", "二〇二一年十二月三十日"}, {"20211111", "二〇二一年十一月十一日"},
        {"20210229", "XXXX年XX月XX日"},         {"今天", "XXXX年XX月XX日"},
    };
    for (const auto &c : cases)
        EXPECT_EQ(DateToChinese(c.date), c.words);
}
