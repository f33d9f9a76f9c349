#include "fixtures/Foreigners.h"
#include "frame/services/TaxNsrManager.h"
#include "income_sheets/SheetsTest.h"
#include "interfaces/income/IKRV_DeclareManager.h"

#include <QFile>

namespace {

class RowsTest : public ForeignersTest<IncomeMonthTest> {
protected:
    // One row of each item, with what only it has.
    struct Case {
        const char *sdxm;
        const char *nsrid;
        Values own;
    };
    static std::vector<Case> Cases()
    {
        const Values byDays = {{"SYGS", "0"},     {"JNTS", "10.5"}, {"JWTS", "20"},           {"JNZF", "30000"},
                               {"JWZF", "60000"}, {"QT", "7"},      {"BZ", "a 'b' & <c>𬭸"}};
        return {
            {"0102", "F1", byDays},
            {"0104", "F1",
             [&] {
                 Values all = byDays;
                 all["YXKCSF"] = "500";
                 return all;
             }()},
            {"0103", "F1", {{"SRE", "60000"}}},
            {"0108", "F1", {{"SRE", "400000"}, {"SJGZNXS", "3.5"}}},
            {"0109", "F1", {{"SRE", "60000"}, {"LJXQSR", "5000"}, {"YKJSE", "10"}}},
            {"0114", "F1", {{"SRE", "10000"}}},
            {"0402", "F2", {{"SRE", "10000"}, {"YXKCSF", "100"}}},
            {"0500", "F3", {{"SRE", "10000"}, {"MSSD", "3000"}}},
            {"0600", "F3", {{"SRE", "50000"}, {"XDSL", "10"}}},
            {"0702", "F3", {{"SRE", "10000"}, {"JJBL", "50"}, {"XDSL", "10"}}},
            {"0801", "F3", {{"SRE", "10000"}, {"YXKCSF", "5"}, {"SL", "10"}}},
            {"0905",
             "F3",
             {{"SRE", "10000"},
              {"CCYZ", "2000"},
              {"QT", "7"},
              {"BZ", "a 'b' & <c>𬭸"},
              {"YXKCSF", "1"},
              {"SFTGCCYZPZ", "1"}}},
            {"1003", "F3", {{"SRE", "1000"}}},
        };
    }
};

TEST_F(RowsTest, EveryValueOfEveryItemComesBack)
{
    for (const Case &test : Cases()) {
        IIncomeItemManager *const manager = ManagerOf(test.sdxm);
        Values values = test.own;
        values["JMSE"] = "1.5";
        const Ref<IIncomeRow> row = NewRow(test.nsrid, test.sdxm, values);
        ASSERT_EQ(Save(manager, {row}), 0) << test.sdxm << Message(manager);
        const Ref<IIncomeRows> loaded = Load(manager);
        ASSERT_EQ(loaded->GetCount(), 1) << test.sdxm;
        const IIncomeRow *const stored = loaded->GetTaxItem(0);
        for (int index = 0; index < row->GetPropCount(); ++index) {
            const QString name = row->GetPropName(index);
            if (name != "Tag" && name != "ZYKCJZE_SX") { // for the editor alone
                EXPECT_EQ(stored->GetPropValue(index), row->GetPropValue(index)) << test.sdxm << name.toStdString();
            }
        }
        EXPECT_EQ(manager->GetCurrentYBTSE(), row->YBTSE()) << test.sdxm;
    }
    EXPECT_EQ(KRV_FJM_CategoryManager()->GetDeclareManager()->GetDeclareInfo()->SBRC(), 13);
}

// What a list shows can be typed into the template and read again.
TEST_F(RowsTest, SheetsSayWhatListsShow)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("a.xls");
    for (const Case &test : Cases()) {
        IIncomeItemManager *const manager = ManagerOf(test.sdxm);
        ASSERT_EQ(manager->Init(), 0) << Message(manager);
        const Ref<IIncomeRow> row = NewRow(test.nsrid, test.sdxm, test.own);
        const QStringList headings =
            Sheets::Read(GlobalDKDJSubAppInfo()->HelpPath() + "zy/" + manager->GetItemCaption() + ".xls").at(0);
        QStringList line;
        for (const QString &heading : headings)
            line += manager->GetItemValueByCaption(row.Get(), QString(heading).remove('*'));
        Sheets::Write(file, {headings, line});
        const Ref<IIncomeRows> good = manager->NewTaxItems();
        const Ref<IIncomeRows> faulty = manager->NewTaxItems();
        QString map;
        if (QString(test.sdxm) == "0103") // which nobody has without wages
            Enter("F1", "0102", {{"SRE", "10000"}});
        ASSERT_EQ(
            manager->ImportExcelObjects(file, good.Get(), faulty.Get(), Sheets::Rules(manager, headings), map, nullptr),
            0)
            << Message(manager);
        ASSERT_EQ(good->GetCount(), 1) << test.sdxm << line.join('|').toStdString()
                                       << (faulty->GetCount() ? faulty->GetTaxItem(0)->ErrorMsg().toStdString() : "");
        for (const char *property : {"NSRID", "SDXM", "SRE", "MSSD", "YNSSDE", "YNSE", "YBTSE", "XDSL", "JJBL"})
            EXPECT_EQ(good->GetTaxItem(0)->GetPropValueByName(property), row->GetPropValueByName(property))
                << test.sdxm << property;
    }
}

TEST_F(RowsTest, ABonusFollowsTheWagesOfItsMonth)
{
    IIncomeItemManager *const wages = ManagerOf("0102");
    Enter("F1", "0102", {{"SRE", "3000"}});
    Enter("F1", "0103", {{"SRE", "60000"}});
    const char *const tax = "SELECT YNSE FROM KRV_FJM_LDSDB WHERE SDXM='0103'";
    const QString before = Read(tax);
    ASSERT_EQ(Save(wages, {NewRow("F1", "0102", {{"SRE", "20000"}})}, "SAVETYPE=INSERT;"), 0) << Message(wages);
    EXPECT_NE(Read(tax), before) << "nothing is left of the wages' deduction";
    EXPECT_TRUE(Report(wages).contains("修改[1]条")) << "the report is that of the wages";

    // The wages stay as long as there is a bonus.
    const Ref<IIncomeRows> rows = Load(wages);
    for (const char *params : {"SAVETYPE=DELETE;", "SAVETYPE=DELFFYF;"}) {
        EXPECT_EQ(wages->SaveObjects(QString(params).contains("FFYF") ? nullptr : rows.Get(), params, nullptr), -1);
        EXPECT_THAT(Message(wages),
                    testing::HasSubstr("[Anna Keller]， [证件类型]：[外国护照]， [证件号码]：[PF1] 存在"
                                       "全年一次性奖金数据，请先删除。"));
    }
    ASSERT_EQ(Save(ManagerOf("0103"), {Load(ManagerOf("0103"))->GetTaxItem(0)}, "SAVETYPE=DELETE;"), 0);
    EXPECT_EQ(wages->SaveObjects(rows.Get(), "SAVETYPE=DELETE;", nullptr), 0) << Message(wages);
}

// Who enters another income of a person may not lose the first.
TEST_F(RowsTest, OnlySomeItemsComeOnceAMonth)
{
    const struct {
        const char *sdxm, *nsrid;
        bool once;
    } cases[] = {{"0102", "F1", true},  {"0402", "F2", true},  {"0401", "F3", false}, {"0500", "F3", false},
                 {"0600", "F3", false}, {"0799", "F3", false}, {"1003", "F3", false}};
    for (const auto &test : cases) {
        SCOPED_TRACE(test.sdxm);
        Enter(test.nsrid, test.sdxm, {{"SRE", "10000"}});
        const Ref<IIncomeRow> second = NewRow(test.nsrid, test.sdxm, {{"SRE", "20000"}});
        bool found = false;
        ASSERT_EQ(ManagerOf(test.sdxm)->LoadExistData(second.Get(), found), 0);
        EXPECT_EQ(found, test.once);
        ASSERT_EQ(Save(ManagerOf(test.sdxm), {second}), 0) << Message(ManagerOf(test.sdxm));
    }
    EXPECT_EQ(Read("SELECT COUNT(*) FROM KRV_FJM_LDSDB") + ' ' + Read("SELECT COUNT(*) FROM KRV_FJM_FLDSDB"), "8 4");
}

TEST_F(RowsTest, LaterMonthsKnowTheEarlierOnes)
{
    Values may = Cases()[0].own;
    may["JWTS"] = "19.5"; // June has thirty days
    Enter("F1", "0102", may);
    Enter("F1", "0104", {{"SRE", "60000"}});
    Enter("F1", "0109", {{"SRE", "60000"}, {"YKJSE", "100"}, {"MSSD", "200"}, {"JMSE", "30"}});
    Run("UPDATE KRV_FJM_LDSDB SET JMSE=10 WHERE SDXM='0102'");
    GlobalSystemBusinessInfo()->SetSDYF("202406");
    (void)KRV_FJM_CategoryManager()->ReSet();

    QString message;
    IIncomeItemManager *const wages = ManagerOf("0102");
    EXPECT_EQ(wages->ImportFromPreMonth("202406", message, nullptr, nullptr), 0);
    const QString report = Report(wages);
    EXPECT_TRUE(report.contains("已一并复制减免税额10.00元")) << report.toStdString();
    EXPECT_TRUE(report.contains("境内工作10.5天、境外工作19.5天是上月的，本月共30天")) << report.toStdString();
    EXPECT_EQ(Read("SELECT SRE||' '||JNTS||' '||YNSE FROM KRV_FJM_LDSDB WHERE SDXM='0102' AND SDYF='202406'"),
              "10500 10.5 339.3");

    // One bonus a year is taxed in its own way, whichever kind it is; equity incentives add up.
    for (const char *bonus : {"0103", "0104"}) {
        QString property;
        const Ref<IIncomeRow> second = NewRow("F1", bonus, {{"SRE", "6000"}});
        EXPECT_EQ(second->Verify(property, {}), -1);
        EXPECT_TRUE(second->ErrorMsg().contains("[05]月已填写[无住所个人数月奖金]信息"))
            << qPrintable(second->ErrorMsg());
    }
    const Ref<IIncomeRow> equity = NewRow("F1", "0109", {{"SRE", "1000"}});
    ASSERT_EQ(ManagerOf("0109")->UpdateTaxItemBasicData(equity.Get(), nullptr, 0), 0);
    EXPECT_EQ(equity->GetPropValueByName("LJXQSR"), "60000.00");
    EXPECT_EQ(equity->GetPropValueByName("MSSD"), "200.00");
    EXPECT_EQ(equity->GetPropValueByName("JMSE"), "30.00");
    EXPECT_EQ(equity->GetPropValueByName("YKJSE"),
              Read("SELECT YBTSE+100 FROM KRV_FJM_LDSDB WHERE SDXM='0109'") + ".00");
}

// One that was typed in for the old income may not stay above what the new one allows.
TEST_F(RowsTest, AChangedColumnBringsItsOwnExemptPart)
{
    const struct {
        const char *sdxm, *change, *exempt;
    } cases[] = {{"0500", "10000", "2400.00"},
                 {"0500", "20000", "4800.00"},
                 {"0708", "10000", "2500.00"},
                 {"0704", "10000", "10000.00"}};
    for (const auto &test : cases) {
        IIncomeItemManager *const manager = ManagerOf(test.sdxm);
        Enter("F3", test.sdxm, {{"SRE", "30000"}});
        ASSERT_EQ(manager->ModifyEntireColumn(Load(manager).Get(), "=", "收入", test.change, nullptr), 0);
        (void)Report(manager);
        EXPECT_EQ(Load(manager)->GetTaxItem(0)->GetPropValueByName("MSSD"), test.exempt) << test.sdxm;
        ASSERT_EQ(Save(manager, {Load(manager)->GetTaxItem(0)}, "SAVETYPE=DELETE;"), 0);
    }
}

TEST_F(RowsTest, NotEverybodyMayHaveEveryRow)
{
    GlobalSystemBusinessInfo()->SetKJYF("202405"); // who was in order in a past month still is
    const struct {
        const char *sdxm;
        QStringList persons;
    } cases[] = {
        {"0102", {"F1"}}, // employees
        {"0401", {"F2", "F3"}}, // everybody else
        {"0701", {"F1", "F2", "F3"}},
    };
    for (const auto &test : cases) {
        Ref<INsrItems> persons;
        ASSERT_EQ(ManagerOf(test.sdxm)->LoadNsrByOption(persons, true, nullptr, prWithoutRows, nullptr, {}), 0);
        QStringList found;
        for (int index = 0; index < persons->GetCount(); ++index)
            found += persons->GetNsrItem(index)->NSRID();
        found.sort();
        EXPECT_EQ(found, test.persons) << test.sdxm;
    }
}

} // namespace
