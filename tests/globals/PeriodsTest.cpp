/*
 * Checks how the program's working months are set at the start, by a switch and by the calendar.
 * The tests that look at months in this process build a TestSystem first and then question the
 * shared ISystemBusinessInfo. Rows is registered as a service, so a switch reaches it and it can
 * refuse a month. The last test starts this same executable again and reads the month that the
 * child prints.
 */
#include "fixtures/TestSystem.h"
#include "frame/Error.h"
#include "frame/InterfacedObject.h"
#include "frame/Module.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/globals/IUserConfig.h"
#include "interfaces/income/IMonthRows.h"

#include <QProcess>

#include <gtest/gtest.h>

#include <iostream>

namespace {

// Stands where a manager of rows would: it remembers the month in which it was told.
class Rows final : public TInterfacedObject, public IMonthRows {
public:
    ResultCode ReSet() override
    {
        // Noted before the refusal below, so a refused month stands in the list too. The switches
        // of the first test leave 202305, 201812, 203012 and, after the way back, 201812 again.
        m_months += GlobalSystemBusinessInfo()->SDYF();
        if (m_months.endsWith("203012"))
            throw Error("没有数据");
        return 0;
    }

    QStringList m_months;
};

TEST(PeriodsTest, SwitchTakesEverythingAlong)
{
    TestSystem system;
    ISystemBusinessInfo *periods = GlobalSystemBusinessInfo();
    const Ref<Rows> rows = MakeRef<Rows>();
    GetServiceFactory()->RegisterInstance(IMonthRows::Managers[1], rows.Get());

    EXPECT_TRUE(periods->SwitchSDYF("202305", nullptr)) << periods->GetErrorInfo()->GetMessage().toStdString();
    EXPECT_EQ(periods->SDYF(), "202305");
    EXPECT_EQ(periods->SDNF(), "2023");
    EXPECT_EQ(rows->m_months, QStringList("202305"));
    EXPECT_TRUE(periods->SwitchSDYF("201812", nullptr));
    // December already counts to the following year: 201812 gives 2019, whereas 202305 stays in
    // 2023.
    EXPECT_EQ(periods->SDNF(), "2019");

    EXPECT_FALSE(periods->SwitchSDYF("203012", nullptr));
    EXPECT_EQ(periods->SDYF(), "201812");
    EXPECT_EQ(periods->GetErrorInfo()->GetCode(), ecException);
    EXPECT_EQ(rows->m_months.last(), "201812"); // back with the others
}

TEST(PeriodsTest, FutureMonthsAreNotDeclaredUnlessAllowed)
{
    TestSystem system;
    ISystemBusinessInfo *periods = GlobalSystemBusinessInfo();
    EXPECT_TRUE(periods->IsInDeclareTime());
    periods->SetSDYF("999912");
    EXPECT_FALSE(periods->IsInDeclareTime());
    GlobalUserConfig()->WriteValue("SysConfig", "IsInDeclareTime", "1");
    EXPECT_TRUE(periods->IsInDeclareTime());
}

// The program may be left open over the end of a month.
TEST(PeriodsTest, ASwitchFollowsTheDate)
{
    TestSystem system;
    ISystemBusinessInfo *periods = GlobalSystemBusinessInfo();
    const QString current = periods->DQYF(), last = periods->KJYF();
    periods->SetDQYF(last);
    // Both months are set back by one, as if the program had been started a month ago. The switch
    // without a month must then take them from the clock again.
    periods->SetKJYF(GetBaseFuncs()->PrevPeriod(last));
    ASSERT_TRUE(periods->SwitchSDYF({}, nullptr));
    EXPECT_EQ(periods->DQYF(), current);
    EXPECT_EQ(periods->SDYF(), last);
}

// Started by the next test too, with a month among its arguments.
TEST(PeriodsTest, StartMonthFollowsFromToday)
{
    TestSystem system;
    const ISystemBusinessInfo *periods = GlobalSystemBusinessInfo();
    const QDate today = QDate::currentDate();
    EXPECT_EQ(periods->DQYF(), today.toString("yyyyMM"));
    EXPECT_EQ(periods->KJYF(), today.addMonths(-1).toString("yyyyMM"));
    EXPECT_EQ(periods->SDNF(), periods->SDYF().left(4));
    std::cout << "SDYF=" << periods->SDYF().toStdString() << std::endl;
}

TEST(PeriodsTest, StartsWithAMonthFromTheCommandLine)
{
    const QString last = QDate::currentDate().addMonths(-1).toString("yyyyMM");
    // Only a real month in the form yyyyMM counts. 202413 would be a thirteenth month and the path
    // is no month at all, so both end at last month, like an argument without SDYF.
    for (const auto &[argument, expected] : std::initializer_list<std::pair<const char *, QString>>{
             {"SDYF=202403;", "202403"}, {"SDYF=202413;", last}, {"SDYF=../../x;", last}, {"--check", last}}) {
        QProcess program;
        // The filter matches only the test that prints its month and not this one, so the child
        // starts no further process.
        program.start(QCoreApplication::applicationFilePath(),
                      {argument, "--gtest_filter=*StartMonthFollowsFromToday"});
        ASSERT_TRUE(program.waitForFinished(60000));
        EXPECT_TRUE(program.readAllStandardOutput().contains("SDYF=" + expected.toLatin1())) << argument;
    }
}

} // namespace
