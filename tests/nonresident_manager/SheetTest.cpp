#include "fixtures/Foreigners.h"
#include "income_sheets/SheetsTest.h"

#include "frame/services/CodeDictService.h"

using NonResidentSheetTest = ForeignersTest<SheetsTest>;

// Each line is an income of its own, an empty rate is no treaty, and one wrong item doesn't refuse the others.
TEST_F(NonResidentSheetTest, TakesEachLineByItself)
{
    IIncomeItemManager *const manager = ManagerOf("0701");
    ASSERT_EQ(manager->Init(), 0) << Message(manager);
    const QString item = GetSDXMCodeDict()->GetNameByCode("0701"), passport = "外国护照";
    const QStringList headings{"*姓名", "*证件类型", "*证件号码", "*所得项目", "*收入", "协定税率"};
    Write(Path("a.xls"),
          {headings,
           {"Anna Keller", passport, "PF1", item, "1000", ""},
           {"Anna Keller", passport, "PF1", item, "1000", ""},
           {"Bo Lind", passport, "PF2", "彩票", "1000", ""},
           {"Bo Lind", passport, "PF2", "", "1000", ""}});
    const Ref<IIncomeRows> good = manager->NewTaxItems();
    const Ref<IIncomeRows> faulty = manager->NewTaxItems();
    QString map;
    ASSERT_EQ(
        manager->ImportExcelObjects(Path("a.xls"), good.Get(), faulty.Get(), Rules(manager, headings), map, nullptr), 0)
        << Message(manager);
    EXPECT_EQ(Findings(*faulty), "4:SDXM 5:SDXM");
    ASSERT_EQ(Findings(*good), "2: 3:");
    EXPECT_EQ(good->GetTaxItem(0)->YBTSE().ToText(), "200.00");
    ASSERT_EQ(manager->SaveObjects(good.Get(), "SAVETYPE=INSERT;", nullptr), 0) << Message(manager);
    const QByteArray stored = "SELECT COUNT(*)||'/'||SUM(SRE) FROM " + manager->GetTableName().toUtf8();
    EXPECT_EQ(IncomeMonthTest::Read(stored.constData()), "2/2000");
}
