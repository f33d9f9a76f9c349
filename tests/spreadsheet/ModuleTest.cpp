#include "fixtures/TestSystem.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/IExcelService.h"
#include "interfaces/ITextService.h"

#include <gtest/gtest.h>

TEST(ModuleTest, TheHubHandsOutTheSharedServiceAndTheRootNewOnes)
{
    TestSystem system;
    IExcelService *shared = GlobalExcelService();
    ASSERT_TRUE(shared);
    EXPECT_TRUE(GlobalTextService());
    // A template as it ships, filled by the shared service while another instance holds a workbook.
    const Ref<IInterface> own = GetServiceFactory()->CreateInstance(QString::fromLatin1(IExcelService::Guid));
    ASSERT_TRUE(As<IExcelService>(own));
    As<IExcelService>(own)->ActiveSheet()->Cells()->WriteText(0, 0, QStringLiteral("用户文件"));
    ASSERT_TRUE(shared->Open(system.Installation() + QStringLiteral("/data/Misc/Template/减免信息导出.xls")))
        << shared->LastError().toStdString();
    EXPECT_EQ(shared->ActiveSheet()->Cells()->Text(0, 10), QStringLiteral("小计"));
    EXPECT_EQ(As<IExcelService>(own)->ActiveSheet()->Cells()->Text(0, 0), QStringLiteral("用户文件"));
}
