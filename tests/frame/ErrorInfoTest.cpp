/*
 * Checks which error texts reach the user, how Guarded turns exceptions into a return value and an
 * error, and which defaults a query condition starts with and returns to.
 */
#include "frame/ErrorInfo.h"
#include "frame/Guarded.h"
#include "frame/QueryCondition.h"

#include <gtest/gtest.h>

TEST(ErrorInfoTest, ShowsWhatIsMeantForTheUser)
{
    const QString general = QStringLiteral("系统处理失败，请联系主管税务机关。错误代码[%1]");
    const Ref<IErrorInfo> error = CreateErrorInfo();
    EXPECT_EQ(error->GetErrorText(), general.arg(0));
    error->SetError(ecMessage, "该记录不能作废。");
    EXPECT_EQ(error->GetErrorText(), "该记录不能作废。");
    error->SetError(ecException, "[TRelief.Save]disk full");
    // The text of an exception is kept from the user, who sees only the general sentence with a
    // number.
    EXPECT_EQ(error->GetErrorText(), general.arg(1000001));
    error->Clear();
    // A cleared error shows 1, a new one 0.
    EXPECT_EQ(error->GetErrorText(), general.arg(1));
}

TEST(ErrorInfoTest, GuardKeepsExceptionsInside)
{
    const Ref<IErrorInfo> error = CreateErrorInfo();
    EXPECT_EQ(Guarded("TRelief.Save", error.Get(), -1, [] { return 0; }), 0);
    EXPECT_EQ(error->GetCode(), ecNone);
    // The third argument is what the caller gets when the function throws.
    EXPECT_EQ(Guarded("TRelief.Save", error.Get(), -1, []() -> int { throw Error("磁盘已满"); }), -1);
    EXPECT_EQ(error->GetMessage(), "[TRelief.Save]磁盘已满");
    // The error object may be null, and things thrown that aren't an Error are caught too.
    EXPECT_EQ(Guarded("TRelief.Save", nullptr, -1, []() -> int { throw 5; }), -1);
}

TEST(ErrorInfoTest, QueryConditionStartsWithoutFilters)
{
    const Ref<TQueryCondition> condition = new TQueryCondition;
    const std::pair<const char *, const char *> defaults[] = {{"NSRZT", "-1"}, {"AGE_Q", "0"},        {"AGE_Z", "300"},
                                                              {"RZZT", "-1"},  {"PreciseQuery", "0"}, {"GH", ""}};
    for (const auto &[name, value] : defaults)
        EXPECT_EQ(condition->GetPropValueByName(name), value) << name;
    EXPECT_EQ(condition->GetPropName(20), "SBFS");
    EXPECT_FALSE(condition->HasProperty("SFCJLSGL"));

    // Moves every listed value off its default, so that Reset has something to restore.
    for (const auto &[name, value] : defaults)
        condition->SetPropValueByName(name, "1");
    condition->SetLBBH("01");
    condition->SetSFWJR(1);
    condition->Reset();
    for (const auto &[name, value] : defaults)
        EXPECT_EQ(condition->GetPropValueByName(name), value) << name;
    EXPECT_EQ(condition->SFWJR(), -1);
    // Reset leaves LBBH alone, though it puts SFWJR back to -1.
    EXPECT_EQ(condition->LBBH(), "01");
}
