/*
 * Runs an income manager made for the test against a month's database, to see how the common code
 * for saving, checking, finding persons and copying a month follows the steps that one kind of
 * income overrides. Rows go in through the manager or straight by SQL. What happened is then read
 * from the return code, from the message or the batch report, and from the table itself. A batch
 * can return 0 although it refused rows, so the report has to be read as well.
 */
#include "fixtures/IncomeMonthTest.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/TaxNsrManager.h"
#include "income/items/IncomeItemManager.h"
#include "interfaces/taxpayer/INsrItems.h"

#include <QFile>

namespace {

// A kind of income that takes all of the steps that others can have otherwise. Its rows are prizes.
class TestManager final : public TIncomeItemManager {
public:
    TestManager() : TIncomeItemManager("TestManager", QStringLiteral("1001")) { }

    QString GetTableName() const override { return QStringLiteral("KRV_FLSD_MXB"); }
    QString GetItemName() const override { return QStringLiteral("测试所得"); }
    QString GetItemCaption() const override { return GetItemName(); }
    bool IsOwnSDXM(const QString &code) const override { return DoGetSDXMList().contains(code); }

    // The columns that make two rows duplicates. Returned afresh at each call, so a test can
    // change them between two saves.
    QStringList keys{"NSRID", "SDXM"};
    int saved = 0; // counted in the transaction

protected:
    // Rows, lists and conditions are borrowed from the ORSD manager, so GetTableName has to name a
    // table with the columns of those rows.
    Ref<IIncomeRow> MakeRow() const override
    {
        Ref<IIncomeRow> row;
        (void)KRV_FLSD_TaxItemManagerORSD()->NewTaxItem(row);
        return row;
    }
    Ref<IIncomeRows> MakeRows() const override { return KRV_FLSD_TaxItemManagerORSD()->NewTaxItems(); }
    Ref<IIncomeQueryCondition> MakeCondition() const override
    {
        return KRV_FLSD_TaxItemManagerORSD()->NewQueryCondition();
    }
    QString DoGetColumnConfigName() const override { return QStringLiteral("KRV_FLSD_ORSD"); }
    QStringList DoGetSDXMList() const override { return {"1001", "1002"}; }
    IKRV_DeclareManager *Declarations() const override { return CategoryManager()->GetDeclareManager(); }

    // An item outside the list is refused by an exception, which NewTaxItem turns into -1 and a
    // message that names the item.
    QString DoGetNewSDXM(const QString &wanted) const override
    {
        return IsOwnSDXM(wanted) ? wanted : throw ForeignItem(wanted);
    }
    bool SupportsPreMonthCopy() const override { return true; }
    void DoCopyTaxItem(IIncomeRow &row) override { row.SetYKJSE({}); }
    QStringList DoGetKeyColumns(const IIncomeRow &) const override { return keys; }
    // Refuses only an insert, and only an income of exactly 13. In a batch this drops the one row
    // and the others go on.
    void DoBeforeSaveObject(IIncomeRow &row, RowTable::Action action) override
    {
        if (action == RowTable::Insert && row.SRE() == 13)
            throw Refusal(ecMessage, QStringLiteral("unlucky"));
    }
    // Adds before it checks, so the limit also counts the rows just saved: 10 and one more make 11
    // and throw. That undoes the rows in the table, but not the number in this field.
    void DoAfterSaveObjects(const std::vector<IIncomeRow *> &rows, const QString &) override
    {
        saved += static_cast<int>(rows.size());
        if (saved > 10)
            throw Refusal(ecMessage, QStringLiteral("too many"));
    }
};

class ItemManagerTest : public IncomeMonthTest {
protected:
    ItemManagerTest() { GlobalSystemBusinessInfo()->SetKJYF("202405"); }

    Ref<IIncomeRow> Prize(const char *nsrid, const char *amount, const QString &sdxm = "1001")
    {
        return Row(m_manager.Get(), nsrid, sdxm, {{"SRE", amount}});
    }
    QString Report() const { return IncomeMonthTest::Report(m_manager.Get()); }
    // Joins the ids in the order of the list, so the expectations fix that order too. Without a
    // month the open one is searched.
    QString PersonsBy(int option, const QString &month = {})
    {
        Ref<INsrItems> persons;
        EXPECT_EQ(m_manager->LoadNsrByOption(persons, true, nullptr, option, nullptr, month), 0);
        QStringList ids;
        for (int index = 0; index < persons->GetCount(); ++index)
            ids += persons->GetNsrItem(index)->NSRID();
        return ids.join(',');
    }

    const Ref<TestManager> m_manager = MakeRef<TestManager>();
};

// The stored 100 becomes 5000 under an item that can't be computed, so CalcTax fails and the row
// keeps the reason in CalcError. From then on verifying, single saving and batch saving are
// refused for this reason, while deleting still works.
TEST_F(ItemManagerTest, ARowThatCouldNotBeComputedStaysOut)
{
    Run("INSERT INTO KRV_FLSD_MXB(KJYWRID,SDYF,SDXM,NSRID,WYID,SRE,YNSE) VALUES(?,'202405','1001','N1','A',100,20)",
        {Company()});
    const Ref<IIncomeRow> row = Load(m_manager.Get())->GetTaxItem(0);
    row->SetSRE(5000);
    row->SetSDXM("1007"); // which the law doesn't know
    ASSERT_NE(row->CalcTax({}), 0);

    QString caption;
    EXPECT_EQ(m_manager->VerifyObject(row.Get(), caption, {}), -1);
    EXPECT_EQ(m_manager->SaveObject(row.Get(), "SAVETYPE=UPDATE;"), -1);
    EXPECT_EQ(Message(m_manager.Get()), row->CalcError().toStdString());
    EXPECT_EQ(Save(m_manager.Get(), {row}, "SAVETYPE=UPDATE;"), -1);
    EXPECT_TRUE(Report().contains(row->CalcError()));
    Ref<IIncomeRow> copy;
    ASSERT_EQ(m_manager->NewTaxItem(copy), 0);
    const QString id = copy->WYID();
    copy->AssignFrom(row.Get());
    // The copy gets its own WYID back, so what is inserted is a row beside the stored one and not
    // the same row again. The failed computation came along with the other values.
    copy->SetWYID(id);
    EXPECT_EQ(m_manager->SaveObject(copy.Get(), "SAVETYPE=INSERT;"), -1);
    EXPECT_EQ(Message(m_manager.Get()), row->CalcError().toStdString()) << "a copy is no better";
    EXPECT_EQ(Read("SELECT SUM(SRE) FROM KRV_FLSD_MXB"), "100");
    EXPECT_EQ(m_manager->SaveObject(row.Get(), "SAVETYPE=DELETE;"), 0) << Message(m_manager.Get());
}

TEST_F(ItemManagerTest, ATableThatLacksAColumnGivesItsReason)
{
    const Ref<IIncomeRow> row = Prize("N1", "100");
    Run("DROP TABLE KRV_FLSD_MXB", {});
    // The new table has the identifying columns but none for amounts, so the INSERT itself fails
    // in the database, and its text has to come through to the message.
    Run("CREATE TABLE KRV_FLSD_MXB(KJYWRID INTEGER, SDYF TEXT, SDXM TEXT, NSRID TEXT, WYID TEXT)", {});
    EXPECT_EQ(m_manager->SaveObject(row.Get(), "SAVETYPE=INSERT;"), -1);
    EXPECT_NE(Message(m_manager.Get()).find("no column"), std::string::npos) << Message(m_manager.Get());
}

TEST_F(ItemManagerTest, TheStepsOfAKindDecide)
{
    // 13 is refused before it is inserted and 20 is stored, so the batch returns 0 and the current
    // count and sum are 1 and 20.
    EXPECT_EQ(Save(m_manager.Get(), {Prize("N1", "13"), Prize("N2", "20")}), 0);
    EXPECT_TRUE(Report().contains("新增出错:unlucky"));
    EXPECT_EQ(m_manager->GetCurrentRC(), 1);
    EXPECT_EQ(m_manager->GetCurrentSRE(), 20);

    // The key is a matter of the kind: here one row for an item and rate.
    m_manager->SetDuplicateCheck(true);
    m_manager->keys = {"SDXM", "SL"};
    // 30 has the item and rate of the stored 20 and replaces it, whereas 40 belongs to item 1002
    // and is added.
    EXPECT_EQ(Save(m_manager.Get(), {Prize("N2", "30"), Prize("N3", "40", "1002")}), 0);
    EXPECT_EQ(Read("SELECT GROUP_CONCAT(NSRID||'='||SRE) FROM KRV_FLSD_MXB"), "N2=30,N3=40");

    m_manager->saved = 10;
    EXPECT_EQ(m_manager->SaveObject(Prize("N1", "50").Get(), "SAVETYPE=INSERT;"), -1);
    EXPECT_EQ(Message(m_manager.Get()), "too many");
    EXPECT_EQ(Read("SELECT SUM(SRE) FROM KRV_FLSD_MXB"), "70") << "undone together";

    Ref<IIncomeRow> foreign = KRV_FLSD_TaxItemManagerORSD()->NewTaxItems()->GetTaxItem(0);
    // NewTaxItem takes the wanted item from the row it is given. This one comes with 0701, which
    // isn't among 1001 and 1002.
    ASSERT_EQ(KRV_FLSD_TaxItemManagerLGH()->NewTaxItem(foreign), 0);
    EXPECT_EQ(m_manager->NewTaxItem(foreign), -1);
    EXPECT_EQ(Message(m_manager.Get()), "不支持的所得项目类型[0701]！");
}

TEST_F(ItemManagerTest, PersonsAreFoundByTheirRows)
{
    Run("UPDATE KRV_NSRJCXXZB SET NSRZT=1 WHERE NSRID='N3'");
    // The UPDATE went past the manager of persons, which has to read them again before the new
    // state of N3 counts.
    GetTaxNsrManager()->ReSet();
    EXPECT_EQ(PersonsBy(prWithoutRows), "N1,N2") << "who may have one";
    // N1 has a row of 0 and N2 has 5 and -5, which sum to 0, so both have rows but no income. N3
    // has 9 and is found by it despite its state. The one company is bound to all four rows
    // through ?1.
    Run("INSERT INTO KRV_FLSD_MXB(KJYWRID,SDYF,SDXM,NSRID,WYID,SRE) VALUES(?1,'202405','1001','N1','A',0),"
        "(?1,'202405','1002','N2','B',5),(?1,'202405','1002','N2','C',-5),(?1,'202405','1001','N3','D',9)",
        {Company()});
    EXPECT_EQ(PersonsBy(prWithoutRows), "");
    EXPECT_EQ(PersonsBy(prWithoutIncome), "N1,N2");
    EXPECT_EQ(PersonsBy(prWithIncome), "N3");
    EXPECT_EQ(PersonsBy(prNoLongerFit), "") << "who has left is still paid";
    EXPECT_EQ(PersonsBy(prWithoutRows, "202404"), "N1,N2");

    // Prizes of nothing aren't acceptable: everybody is named, nothing is stored.
    Run("DELETE FROM KRV_FLSD_MXB");
    // The call itself succeeds. Each of the three persons, N3 included, gets a refusal in the
    // report because an income of 0 fails the check.
    ASSERT_EQ(m_manager->GenerateZeroSRObjects(GetTaxNsrManager()->GetAllNsrItems(), nullptr, nullptr, "SDXM=1002;"),
              0);
    EXPECT_EQ(Report().count("项目[收入]不能小于等于0！"), 3);
    EXPECT_EQ(Read("SELECT COUNT(*) FROM KRV_FLSD_MXB"), "0");
}

TEST_F(ItemManagerTest, LastMonthIsCopied)
{
    QString text;
    const auto copy = [&](const char *month) { return m_manager->ImportFromPreMonth(month, text, nullptr, nullptr); };
    EXPECT_EQ(copy("202405"), 0) << "there is nothing";
    AddPerson("N4", "4", "四");
    AddPerson("N5", "5", "五");
    Run("UPDATE KRV_NSRJCXXZB SET RZSGRQ='2024-06-01' WHERE NSRID='N4'");
    Run("UPDATE KRV_NSRJCXXZB SET NSRZT=1 WHERE NSRID='N5'");
    GetTaxNsrManager()->ReSet();
    // Saved rows go into the open month, so April is opened for the source rows and May again
    // before the copying.
    GlobalSystemBusinessInfo()->SetSDYF("202404");
    for (const char *person : {"N1", "N2", "N3", "N4"})
        ASSERT_EQ(m_manager->SaveObject(Prize(person, "100").Get(), "SAVETYPE=INSERT;"), 0);
    ASSERT_EQ(m_manager->SaveObject(Prize("N5", "100").Get(), "SAVETYPE=INSERT;"), 0);
    Run("INSERT INTO KRV_FLSD_MXB(KJYWRID,SDYF,SDXM,NSRID,WYID,SRE) VALUES(?,'202404','1001','gone','G',1)",
        {Company()});
    GlobalSystemBusinessInfo()->SetSDYF("202405");
    ASSERT_EQ(m_manager->SaveObject(Prize("N2", "7").Get(), "SAVETYPE=INSERT;"), 0);

    // Six rows of April meet one of May. N1 and N3 are copied; N2 already has its 7, N4 is
    // employed only from June, N5 isn't in the normal state and "gone" has no person, which makes
    // the four failures.
    ASSERT_EQ(copy("202405"), 0) << Message(m_manager.Get());
    const QString report = Report();
    EXPECT_TRUE(report.contains("成功【2】条，失败【4】条，失败原因：")) << report.toStdString();
    for (const char *reason : {"该人员数据已存在，不能覆盖。", "人员状态为[非正常]。",
                               "人员[任职受雇日期]大于当前月份。", "存在无对应人员的无效数据。"})
        EXPECT_TRUE(report.contains(reason)) << reason;
    // Amount and date stand together without a separator: 1002024-05-01 is 100 and 2024-05-01. The
    // copies carry the first day of May, and N2 keeps its 7.
    EXPECT_EQ(Read("SELECT GROUP_CONCAT(NSRID||'='||SRE||QSRQ) FROM (SELECT * FROM KRV_FLSD_MXB WHERE SDYF='202405' "
                   "ORDER BY NSRID)"),
              "N1=1002024-05-01,N2=72024-05-01,N3=1002024-05-01");
    EXPECT_EQ(copy("202405"), 6) << "everybody has a row";
    EXPECT_EQ(copy("202406"), -1) << "from the month that is open";
}

} // namespace
