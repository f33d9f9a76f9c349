#include "dictionaries/tax/CalcExpr.h"
#include "frame/Error.h"

#include <gtest/gtest.h>

#include <array>

TEST(CalcExprTest, ComputesWhatTheFormulasWrite)
{
    constexpr struct {
        const char *text;
        double value;
    } cases[] = {
        {"2+3*4", 14},
        {"(2+3)*4", 20},
        {"10-4-3", 3},
        {"-5+3", -2},
        {"-5*2+1", -9},
        {"2+(-3)", -1},
        {"3*(0-5)", -15},
        {" max( 1 , 7 , 3 ) ", 7},
        {"MAX(max(2,9),4)*2", 18},
        {"max(4)", 4},
        {"5000>3000", 1},
        {"0.1+0.2=0.3", 1},
        {"1<>1", 0},
        {"0:7", 0},
        {"1:7", 7},
        {"12.50", 12.5},
        {"((jsje<=3000):(jsje*0.03))+(((jsje>3000)&(jsje<=12000)):(jsje*0.1-210))", 290},
        {"ab+abc", 102},
    };
    for (const auto &[text, value] : cases) {
        const TCalcExpr expression(QString::fromLatin1(text), {"jsje", "ab", "abc"});
        EXPECT_EQ(expression.Evaluate(std::array{5000., 2., 100.}), value) << text;
    }
}

TEST(CalcExprTest, RaisesInsteadOfGuessing)
{
    // What reads a minus or a missing value as something else would give a wrong tax without a word.
    for (const char *text : {"3*(-5)", "10-(-5)", "1+(10-(-5))", "max(1,-3)", "jsje*0.03", "5-", "*5", "", "()", "5 3",
                             "2(3)", "(1,2)", "((1)", "1)", "1.2.3", "1;2"})
        EXPECT_THROW(TCalcExpr(QString::fromLatin1(text)), ConvertError) << text;
    EXPECT_THROW(TCalcExpr(QStringLiteral("1/(2-2)")).Evaluate(), Error);
}
