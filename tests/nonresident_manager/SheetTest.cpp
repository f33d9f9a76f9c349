#include "fixtures/Foreigners.h"
#include "income_sheets/SheetsTest.h"

#include "frame/services/CodeDictService.h"

class NonResidentSheetTest : public ForeignersTest<SheetsTest> {
protected:
    void Import(IIncomeItemManager *manager, const Lines &lines) // the first has the headings
    {
        ASSERT_EQ(manager->Init(), 0) << Message(manager);
        Write(Path("a.xls"), lines);
        m_good = manager->NewTaxItems();
        m_faulty = manager->NewTaxItems();
        QString map;
        ASSERT_EQ(manager->ImportExcelObjects(Path("a.xls"), m_good.Get(), m_faulty.Get(), Rules(manager, lines[0]),
                                              map, nullptr),
                  0)
            << Message(manager);
    }

    Ref<IIncomeRows> m_good;
    Ref<IIncomeRows> m_faulty;
};

// Each line is an income of its own, an empty rate is no treaty, and one wrong item doesn't refuse the others.
TEST_F(NonResidentSheetTest, TakesEachLineByItself)
{
    IIncomeItemManager *const manager = ManagerOf("0701");
    const QString item = GetSDXMCodeDict()->GetNameByCode("0701"), passport = "外国护照";
    const QStringList headings{"*姓名", "*证件类型", "*证件号码", "*所得项目", "*收入", "协定税率"};
    Import(manager,
           {headings,
            {"Anna Keller", passport, "PF1", item, "1000", ""},
            {"Anna Keller", passport, "PF1", item, "1000", "不享受"}, // as it is exported
            {"Bo Lind", passport, "PF2", "彩票", "1000", ""},
            {"Bo Lind", passport, "PF2", "", "1000", ""}});
    EXPECT_EQ(Findings(*m_faulty), "4:SDXM 5:SDXM");
    ASSERT_EQ(Findings(*m_good), "2: 3:");
    EXPECT_EQ(m_good->GetTaxItem(0)->YBTSE().ToText(), "200.00");
    ASSERT_EQ(manager->SaveObjects(m_good.Get(), "SAVETYPE=INSERT;", nullptr), 0) << Message(manager);
    const QByteArray stored = "SELECT COUNT(*)||'/'||SUM(SRE) FROM " + manager->GetTableName().toUtf8();
    EXPECT_EQ(IncomeMonthTest::Read(stored.constData()), "2/2000");
}

// Without a formula the whole pay would be taxed here.
TEST_F(NonResidentSheetTest, KnowsEachFormula)
{
    IIncomeItemManager *const manager = ManagerOf("0102");
    const QStringList headings{"*姓名", "*证件类型", "*证件号码", "*收入", "适用公式"};
    const auto line = [](const char *number, const QString &formula) {
        return QStringList{"", "外国护照", number, "1000", formula};
    };
    Import(manager, {headings, line("PF1", ""), line("PF2", "公式九十九")});
    EXPECT_EQ(Findings(*m_good), "2:");
    EXPECT_EQ(Findings(*m_faulty), "3:SYGS");
}

// An amount that a sheet doesn't give is the one that the law or the earlier months give. One that it gives stays.
TEST_F(NonResidentSheetTest, GivesOnlyWhatIsLeftOpen)
{
    Run("INSERT INTO KRV_FJM_LDSDB(KJYWRID,SDYF,NSRID,SDXM,WYID,SRE,YBTSE,MSSD,JMSE) "
        "VALUES(?,'202404','F1','0109','W',60000,500,200,30)",
        {Company()});
    Run("INSERT INTO PZB_NEW(KJYWRID,LXID,GZXX) VALUES(?,'pjgzxxGz',?)",
        {Company(), R"({"npjgzLb":[{"yxqq":"20240101","yxqz":"20241231","pjgz":"100000"}]})"});
    ASSERT_EQ(GetZHCSCodeDict()->GetDDZGNDPJGZ(), Money(100000));
    const QString item = "*所得项目", treasury = GetSDXMCodeDict()->GetNameByCode("0704");
    const QString severance = "一次性补偿收入", equity = "本月股权激励收入", earlier = "本年累计股权激励收入(不含本月)";
    const struct {
        const char *sdxm;
        QStringList headings, cells;
        const char *property;
        QString expected;
    } cases[] = {
        {"0108", {severance}, {"50000"}, "MSSD", "50000.00"},
        {"0108", {severance, "免税收入"}, {"5000000", ""}, "MSSD", "300000.00"},
        {"0108", {"免税收入", severance}, {"0", "5000000"}, "MSSD", "300000.00"},
        {"0108", {"免税收入", severance}, {"1,000", "50000"}, "MSSD", "1000.00"},
        {"0701", {item, "收入", "免税收入"}, {treasury, "3000", ""}, "YBTSE", "0.00"},
        {"0701", {item, "收入", "免税收入"}, {treasury, "3000", "0"}, "YBTSE", "600.00"},
        {"0109", {equity}, {"1000"}, "LJXQSR", "60000.00"},
        {"0109", {equity}, {"1000"}, "MSSD", "200.00"},
        {"0109", {equity, "本年累计免税收入"}, {"1000", "700"}, "MSSD", "700.00"},
        {"0109", {equity, "本年累计减免税额"}, {"1000", "0"}, "JMSE", "0.00"},
        {"0109", {equity, earlier}, {"1000", "0"}, "YKJSE", "0.00"},
    };
    for (const auto &test : cases) {
        IIncomeItemManager *const manager = ManagerOf(test.sdxm);
        Import(manager,
               {QStringList{"*姓名", "*证件类型", "*证件号码"} + test.headings,
                QStringList{"Anna Keller", "外国护照", "PF1"} + test.cells});
        ASSERT_EQ(m_good->GetCount(), 1) << Findings(*m_faulty).toStdString();
        EXPECT_EQ(m_good->GetTaxItem(0)->GetPropValueByName(test.property), test.expected)
            << test.headings.join(' ').toStdString();
    }
}
