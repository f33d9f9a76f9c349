#include "platform/spreadsheet/workbook/NumberFormat.h"

#include <gtest/gtest.h>

using Book::NumberFormat;

static std::string Shown(const char *format, double number, bool from1904 = false)
{
    return NumberFormat(QString::fromUtf8(format)).Text(number, from1904).toStdString();
}

TEST(NumberFormatTest, NumbersCanBeReadAgain)
{
    const struct {
        const char *format;
        double number;
        const char *text;
    } cases[] = {
        {"General", 0.1 + 0.2, "0.3"},
        {"General", 12, "12"},
        {"General", 110101199003071234.0, "110101199003071000"}, // no workbook keeps more than 15 digits of a number
        {"G/通用格式", -1234.5, "-1234.5"},
        {"0.00", 1.005, "1.01"},
        {"0.00", 999.995, "1000.00"},
        {"0.00", -0.001, "0.00"},
        {"#,##0.00", 1234567.891, "1234567.89"},
        {"\"¥\"#,##0.00;[Red]\"¥\"-#,##0.00", -1234.5, "-1234.50"},
        {"#,##0.00_);(#,##0.00)", -5, "-5.00"},
        {"_ * #,##0.00_ ;_ * -#,##0.00_ ;_ * \"-\"?\?_ ;_ @_ ", 0, "0"},
        {"_ * #,##0.00_ ;_ * -#,##0.00_ ;_ * \"-\"?\?_ ;_ @_ ", 12, "12.00"},
        {"0.00\"元\"", 3, "3.00"},
        {"0.0,\"千\"", 12345678, "12345678"}, // not 12345.7: the unit is no part of the number
        {"General\"元\"", 5000, "5000"},
        {"[DBNum1][$-804]General", 5000, "5000"},
        {"# ?/?", 0.75, "0.75"},
        {"\\A0000", 7, "A0007"},
        {"0.0%", 0.125, "12.5%"},
        {"0.0#", 0.5, "0.5"},
        {"000000", 42, "000042"},
        {"\"NO.\"0000", 7, "NO.0007"},
        {"000-0000-0000", 13800138000.0, "138-0013-8000"},
        {"0.00E+00", 123456, "123456"},
        {"0;-0;;@", 0, ""},
        {"[=1]\"男\";[=2]\"女\";0", 2, "女"},
        {"[=1]\"男\";[=2]\"女\";0", 3, "3"},
        {"@", 3.5, "3.5"},
    };
    for (const auto &c : cases)
        EXPECT_EQ(Shown(c.format, c.number), c.text) << c.format << ' ' << c.number;
}

TEST(NumberFormatTest, DatesAreShownAsFormatted)
{
    const struct {
        const char *format;
        double days;
        const char *text;
    } cases[] = {
        {"yyyy/m/d", 43470, "2019/1/5"},
        {"yyyy-mm-dd", 59, "1900-02-28"},
        {"yyyy-mm-dd", 61, "1900-03-01"},
        {"yyyy\"年\"m\"月\"d\"日\"", 43470, "2019年1月5日"},
        {"[$-804]yyyy\\年mm\\月;@", 43470, "2019年01月"},
        {"yyyymm", 43470, "201901"},
        {"[$-F800]dddd\\,\\ mmmm\\ dd\\,\\ yyyy", 43470, "2019年1月5日"},
        {"[$-F400]h:mm:ss\\ AM/PM", 0.75, "18:00:00"},
        {"[DBNum1][$-804]yyyy-m-d aaaa", 43470, "2019-1-5 星期六"},
        {"yyyy/m/d h:mm", 43470.75, "2019/1/5 18:00"},
        {"h:mm:ss AM/PM", 43470.999999, "12:00:00 AM"},
        {"上午/下午h\"时\"mm\"分\"", 0.5, "下午12时00分"},
        {"[h]:mm", 1.5, "36:00"},
        {"mm:ss.0", 0.0005, "00:43.2"},
        {"yyyy-mm-dd", -3, "-3"},
    };
    for (const auto &c : cases)
        EXPECT_EQ(Shown(c.format, c.days), c.text) << c.format << ' ' << c.days;
    EXPECT_EQ(Shown("yyyy-mm-dd", 42008, true), "2019-01-05");
    for (const QDate date : {QDate(1900, 1, 1), QDate(1900, 2, 28), QDate(1900, 3, 1), QDate(2024, 2, 29)})
        EXPECT_EQ(Book::DateOf(Book::DaysOf(date, false), false), date);
}
