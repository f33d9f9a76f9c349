#include "basefuncs/core/Amounts.h"

#include <gtest/gtest.h>

using namespace Base;

TEST(AmountsTest, GroupsThousands)
{
    EXPECT_EQ(FormatAmount(false, -1234567.891), "-1,234,567.89");
    EXPECT_EQ(FormatAmount(true, 999999.9996), "1,000,000.000");
    EXPECT_EQ(FormatAmount(false, 123456.005), "123,456.01");
    EXPECT_EQ(FormatAmount(false, 0.004), "0.00");
    EXPECT_EQ(FormatAmount(false, -0.004), "-0.00");
    EXPECT_EQ(FormatAmount(false, 100), "100.00");
}

TEST(AmountsTest, WritesCapitalNumerals)
{
    const struct {
        double value;
        const char *words;
    } cases[] = {
        {0, "零"},
        {0.001, "零"},
        {1, "壹元整"},
        {10.5, "壹拾元零伍角整"},
        {-10.5, "负壹拾元零伍角整"},
        {0.05, "伍分"},
        {0.5, "伍角整"},
        {101.05, "壹佰零壹元零伍分"},
        {110.05, "壹佰壹拾元零伍分"},
        {1234.56, "壹仟贰佰叁拾肆元伍角陆分"},
        {10203, "壹万零贰佰零叁元整"},
        {1000000, "壹佰万元整"},
        {100000000, "壹亿元整"},
        {100010000, "壹亿零壹万元整"},
        {99999999999.99, "玖佰玖拾玖亿玖仟玖佰玖拾玖万玖仟玖佰玖拾玖元玖角玖分"},
        {0.995, "壹元整"},
        {2e11, "200,000,000,000.00"},
    };
    for (const auto &c : cases)
        EXPECT_EQ(AmountToChinese(c.value), c.words) << c.value;
}

TEST(AmountsTest, FormatsByKind)
{
    const struct {
        int kind;
        double value;
        const char *text;
    } cases[] = {
        {2, 0.125, "0.13"},
        {2, -0.001, "0.00"},
        {4, 1.5, "1.50"},
        {4, 1.23456, "1.2346"},
        {6, 1.123456789, "1.123457"},
        {6, 2, "2.00"},
        {0, 12345678.9, "12345678.9"},
        {1, 0.1 + 0.2, "0.3"},
        {1, 0.00005, "0.00005"},
    };
    for (const auto &c : cases)
        EXPECT_EQ(FormatFloatKind(c.kind, c.value), c.text);
}

TEST(AmountsTest, SplitsFormulas)
{
    const struct {
        const char *formula, *tokens;
    } cases[] = {
        {"SUM(A1:C1)*D1", "$($A$+$B$+$C$)$*$D$"},
        {"SUM(A10:C12)", "$($A$+$B$+$C$)$"},
        {"a1+b1", "$A$+$B$"},
        {"sum(Z1:AB1)-SUM(A1:B1)", "$($Z$+$AA$+$AB$)$-$($A$+$B$)$"},
        {"(A1-B1)*0.2", "$($A$-$B$)$*$0.2$"},
        {"", ""},
    };
    for (const auto &c : cases)
        EXPECT_EQ(TokenizeFormula(c.formula), c.tokens);
}
