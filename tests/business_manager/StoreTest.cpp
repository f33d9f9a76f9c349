/*
 * Follows declarations through the database: saving, loading, correcting, withdrawing a correction
 * and matching with a new assessment. The fixture stores a first investor with one row in each
 * attached table, so a test starts from a saved state, changes rows in memory or tables by SQL,
 * and then stores or reloads. Attached counts the rows as digits, which shows at a glance which
 * table has lost or gained one. A correction keeps the former state in tables of the same names
 * with BG at the end, and withdrawing it moves that state back.
 */
#include "BusinessTest.h"

namespace {

// The order fixes the digits of Attached: reductions, health policies, pension accounts, treaty.
constexpr const char *AttachedTables[] = {"KRV_SCJY_JMSXB", "KRV_SCJY_SYJKBXMXB", "KRV_SCJY_SYYLBXMXB",
                                          "KRV_SCJY_SSXDSXB"};

// An investor with everything that can belong to him.
class StoreTest : public AdvanceTest {
protected:
    // The tax is computed before the attachments are there, so the stored figures don't contain
    // them yet. A test that wants them to count calls Earn again.
    StoreTest()
    {
        Earn();
        Fill(Row(0));
        Store();
    }

    static void Fill(IBusinessInvestor &row)
    {
        Give(&row, row.GetJMSXItems(), GetJMSXManager()->NewJMSXItem(),
             {{"JMSXDM", "SXA031900042"}, {"JMXZDM", "0005012710"}, {"JMSE", "100.10"}});
        Give(&row, row.GetSYJKBXItems(), GetSYJKBXManager()->NewSYJKBXItem(),
             {{"SYSBM", "201800000000000001"}, {"BDSXRQ", "2026-01-01"}, {"JZBQKCJE", "200"}});
        Give(&row, row.GetSYYLBXItems(), GetSYYLBXManager()->NewSYYLBXItem(), {{"SYYLZHBH", "A1"}, {"BQKCJE", "300"}});
        // The quote in the name would break an SQL statement that puts it in unescaped.
        Set(row.GetSSXDItem(), {{"JMG_MC", "O'Neill"}, {"JMSE", "50"}});
        Donate(&row, "1000");
    }
    // Rows of the first investor in each table, donations last: "1111 1"
    static std::string Attached(const QString &suffix = {}, const char *report = "BBLB=1")
    {
        // Counts by report and not by investor. It speaks for the first one only because no other
        // has attachments; a foreign row in these tables would be counted too.
        QString counts;
        for (const char *table : AttachedTables)
            counts += QString::number(Count(table + suffix, report));
        return (counts + " " + QString::number(Count("KRV_FLSD_JZMXB" + suffix, "MKLX=4"))).toStdString();
    }
    // Reads the period from the database again, so changes that weren't stored are lost. Take rows
    // from the manager afresh afterwards.
    static void Reload() { EXPECT_EQ(Manager().Init(From, To), 0) << Said(&Manager()); }
};

} // namespace

// Whatever an investor has takes his key, comes back to him, and goes with him.
TEST_F(StoreTest, KeepsAllThatBelongsToAnInvestor)
{
    EXPECT_EQ(Attached(), "1111 1");
    EXPECT_EQ(Count("KRV_SCJY_JMSXB", "NSRID='" + Row(0).NSRID() + "' AND SKSSQZ='" + To + "'"), 1);
    // Adds a reduction of somebody who isn't in the declaration. After loading it must not turn up
    // with either investor.
    Run("INSERT INTO KRV_SCJY_JMSXB(KJYWRID,NSRID,SKSSQQ,SKSSQZ,BBLB,JMSE) SELECT KJYWRID,'gone',SKSSQQ,SKSSQZ,1,7 "
        "FROM "
        "KRV_SCJY_JMSXB");
    Reload();
    ASSERT_EQ(Rows().GetCount(), 2);
    EXPECT_EQ(Texts(Row(0).GetJMSXItems()->GetItem(0), {"JMSXDM", "JMSE"}), "SXA031900042/100.10");
    EXPECT_EQ(Row(0).GetSYJKBXItems()->GetTotal(), Money(200));
    EXPECT_EQ(Row(0).GetSYYLBXItems()->GetTotal(), Money(300));
    EXPECT_EQ(Texts(Row(0).GetSSXDItem(), {"JMG_MC", "JMSE"}), "O'Neill/50.00");
    EXPECT_EQ(Row(0).GetScheduleItem()->GetItems()->GetCount(), 1);
    EXPECT_EQ(Row(1).GetJMSXItems()->GetCount() + Row(1).GetScheduleItem()->GetItems()->GetCount(), 0);

    // A copy has all of it, and objects of its own.
    const Ref<IYJSBTZZItem> copy = Manager().NewYJSBTZZItem();
    copy->AssignFrom(&Row(0));
    // Changing the copy shows whether the two share their lists: the original must still total
    // 100.10 below.
    copy->GetJMSXItems()->GetItem(0)->SetJMSE(1);
    EXPECT_EQ(copy->GetScheduleItem()->GetItems()->GetCount(), 1);
    EXPECT_EQ(Texts(copy->GetSSXDItem(), {"JMG_MC"}), "O'Neill");
    EXPECT_EQ(Texts(copy->GetDeclareInfo(), {"SBZT"}), "1");
    EXPECT_EQ(Row(0).GetJMSXItems()->GetTotal(), Money::FromDouble(100.10));

    // Has to go first, or Attached would still count it after the investor is deleted.
    Run("DELETE FROM KRV_SCJY_JMSXB WHERE NSRID='gone'");
    Row(0).SetUPDATESTATUS(rsDeleted);
    // Takes the marked row out of the list and out of the tables in one call. The other investor
    // keeps his figures and his record.
    ASSERT_EQ(Manager().DeleteInvalidYJSBTZZItems(), 0) << Said(&Manager());
    EXPECT_EQ(Rows().GetCount(), 1);
    EXPECT_EQ(Attached(), "0000 0");
    EXPECT_EQ(Count("KRV_SCJY_YJSB_TZZXX"), 1);
    EXPECT_EQ(Count("KRV_SCJY_SBZB"), 1);
}

// The company's part is everybody's: whoever's tax follows from it is stored again with it.
TEST_F(StoreTest, StoresTheTaxThatBelongsToTheCompanysPart)
{
    Reload();
    // Only the income changes, yet the second investor's figures follow: (900000 - 500000) * 40 %
    // - 30000 = 130000. After loading, that value can come only from his stored row.
    Earn("900000");
    Store();
    Reload();
    EXPECT_EQ(Texts(&Company(), {"SRZE"}) + " " + Texts(&Row(1), {"YNSSDE", "UPDATESTATUS"}), "900000.00 130000.00/0");
}

TEST_F(StoreTest, ForgetsADeletedTreaty)
{
    // Calculates again with the attachments in place: 100.10 from the reduction and 50 from the
    // treaty.
    Earn();
    EXPECT_EQ(Texts(&Row(0), {"JMSE"}), "150.10");
    Row(0).GetSSXDItem()->SetUPDATESTATUS(rsDeleted);
    // The treaty's mark says what is to go, the row's mark that it has changes to store.
    Row(0).SetUPDATESTATUS(rsChanged);
    Store();
    EXPECT_EQ(Attached(), "1110 1");
    // The deleted treaty must not count in a later calculation either, nor come back with the next
    // save.
    Earn();
    EXPECT_EQ(Texts(&Row(0), {"JMSE"}), "100.10");
    Store();
    EXPECT_EQ(Attached(), "1110 1");
}

// A declaration that is built anew begins without the treaty that the former one had.
TEST_F(StoreTest, ForgetsTheTreatyOfAFormerDeclaration)
{
    ASSERT_EQ(Manager().InitByHDXX(From, To), 0) << Said(&Manager());
    Earn();
    Store();
    Reload();
    Earn();
    // The attachments of the former declaration are gone from the tables, and only the donation is
    // still there.
    EXPECT_EQ(Texts(&Row(0), {"JMSE"}) + " " + Attached(), "0.00 0000 1");
}

TEST_F(StoreTest, StoresAllOrNothing)
{
    // A row that was never filled in is nothing to keep.
    Row(1).SetUPDATESTATUS(rsNew);
    Store();
    // The fixture had stored both investors. The save has thus also removed the record of the row
    // that now counts as new.
    EXPECT_EQ(Count("KRV_SCJY_YJSB_TZZXX"), 1);

    // The last table fails: the whole save is undone, and deleted rows stay in the list.
    Run("CREATE TRIGGER stop BEFORE INSERT ON KRV_FLSD_JZMXB BEGIN SELECT RAISE(ABORT, 'stop'); END");
    Company().SetSRZE(1);
    Row(0).SetUPDATESTATUS(rsChanged);
    Row(1).SetUPDATESTATUS(rsDeleted);
    EXPECT_EQ(Manager().DeleteInvalidYJSBTZZItems(), -1);
    EXPECT_NE(Said(&Manager()), "");
    EXPECT_EQ(Rows().GetCount(), 2);
    EXPECT_EQ(Attached(), "1111 1");
    // The income of 1 was set in memory only; the table still has the former one.
    EXPECT_EQ(Count("KRV_SCJY_YJSB_QYXX", "SRZE=800000"), 1);

    // An empty list is refused without a message, so a caller can't rely on there being one.
    const Ref<IYJSBTZZItems> none = Manager().NewYJSBTZZItems();
    EXPECT_EQ(Manager().SaveYJSBData(none.Get()), -1);
    EXPECT_EQ(Said(&Manager()), "");
}

// What is declared can be corrected, and the correction withdrawn, with all that belongs to it.
TEST_F(StoreTest, CorrectsWhatWasDeclared)
{
    // Only what has been declared can be corrected; the stored row is still open.
    EXPECT_EQ(Manager().CheckCanRunGZForTZZItem(&Row(0)), -1);
    EXPECT_EQ(Said(&Manager()), Row(0).GetHDXXTZZItem()->XM().toStdString() + " 未申报成功，不能启动更正预缴申报。");
    Declare(&Row(0), brAdvance);
    Reload();
    ASSERT_TRUE(Row(0).SBLock());
    EXPECT_EQ(Manager().CheckCanRunGZForTZZItem(&Row(0)), 0) << "nothing later was declared";
    const Ref<IYJSBTZZItem> later = Manager().NewYJSBTZZItem();
    later->AssignFrom(&Row(0));
    // The later period is a copy with another last day. That it was merely sent is enough to turn
    // the answer from 0 into 4.
    later->SetSKSSQZ("2026-09-30");
    Declare(later.Get(), brAdvance, bsSent);
    EXPECT_EQ(Manager().CheckCanRunGZForTZZItem(&Row(0)), 4) << "the next quarter credits this one's tax";

    const Ref<IYJSBTZZItems> chosen = Manager().NewYJSBTZZItems();
    chosen->Add(&Row(0));
    // Copies the declared state to the BG tables and leaves the current rows where they are, now
    // open again and marked as a correction.
    ASSERT_EQ(Manager().RunGZ(chosen.Get(), nullptr), 0) << Said(&Manager());
    EXPECT_EQ(Attached("BG"), "1111 1");
    Reload();
    EXPECT_EQ(Texts(Row(0).GetDeclareInfo(), {"SBZT", "SBLX", "SBCS"}), "1/1/1");
    // Nothing has been changed yet, so withdrawing needs no question. It answers 1 once the
    // company's income differs from the kept one.
    EXPECT_EQ(Manager().CheckCanRollBackGZForTZZItem(&Row(0)), 0) << Said(&Manager());

    // Empties two tables of the current state, so that the withdrawal has to bring their rows back
    // and not merely leave them alone.
    Row(0).GetJMSXItems()->Clear();
    Row(0).GetScheduleItem()->GetItems()->Clear();
    Row(0).SetUPDATESTATUS(rsChanged);
    Company().SetSRZE(900000);
    Store();
    EXPECT_EQ(Attached(), "0111 0");
    EXPECT_EQ(Manager().CheckCanRollBackGZForTZZItem(&Row(0)), 1) << "the company's part comes back for all";
    EXPECT_TRUE(QString::fromStdString(Said(&Manager())).endsWith("都将恢复到启动更正前，是否继续？"));
    // Set in memory only. The company's part is shared, so putting back the former one would
    // contradict what the other has declared with the new one.
    Row(1).SetSBZT(bsDeclared);
    EXPECT_EQ(Manager().CheckCanRollBackGZForTZZItem(&Row(0)), -1) << "somebody has declared with it";

    chosen->Clear();
    // The list still held the row from before Reload; it has to be the one that the manager works
    // with now.
    chosen->Add(&Row(0));
    ASSERT_EQ(Manager().RollBackGZ(chosen.Get(), nullptr), 0) << Said(&Manager());
    EXPECT_EQ(Attached(), "1111 1");
    // The kept state is used up by the withdrawal, so a second one has nothing to go back to.
    EXPECT_EQ(Attached("BG"), "0000 0");
    EXPECT_EQ(Texts(&Company(), {"SRZE"}), "800000.00");
    EXPECT_EQ(Texts(Row(0).GetDeclareInfo(), {"SBZT", "SBLX", "SBCS"}), "4/0/0");

    // Without what was kept nothing is withdrawn, and nothing is lost.
    chosen->Clear();
    chosen->Add(&Row(0));
    EXPECT_EQ(Manager().RollBackGZ(chosen.Get(), nullptr), -1);
    EXPECT_NE(Said(&Manager()), "");
    EXPECT_EQ(Attached(), "1111 1");
}

// What was declared on another computer has a record here and no figures. They are gone again when its correction is
// withdrawn, and the investor who has declared here keeps his.
TEST_F(StoreTest, WithdrawsACorrectionOfWhatWasDeclaredElsewhere)
{
    for (int row = 0; row < 2; ++row)
        Declare(&Row(row), brAdvance);
    // Taken as text before the rows are rebuilt, so it stays valid for the whole test.
    const QString elsewhere = "NSRID='" + Row(1).NSRID() + "'";
    // Runs one correction from start to withdrawal. An ASSERT in here leaves only the lambda, and
    // the test goes on after the call.
    const auto correct = [&] {
        // Builds the rows from the assessment, as there are no stored figures for this investor to
        // load.
        ASSERT_EQ(Manager().InitByHDXX(From, To), 0) << Said(&Manager());
        const Ref<IYJSBTZZItems> chosen = Manager().NewYJSBTZZItems();
        chosen->Add(&Row(1));
        ASSERT_EQ(Manager().RunGZ(chosen.Get(), nullptr), 0) << Said(&Manager());
        Row(1).SetUPDATESTATUS(rsChanged);
        Earn();
        Store();
        EXPECT_EQ(Count("KRV_SCJY_YJSB_TZZXX", elsewhere), 1);
        ASSERT_EQ(Manager().CheckCanRollBackGZForTZZItem(&Row(1)), 0) << Said(&Manager());
        ASSERT_EQ(Manager().RollBackGZ(chosen.Get(), nullptr), 0) << Said(&Manager());
        EXPECT_EQ(Count("KRV_SCJY_YJSB_TZZXX", elsewhere), 0);
        EXPECT_EQ(Count("KRV_SCJY_SBZB", elsewhere + " AND SBZT=4 AND SBLX=0 AND SBCS=0"), 1);
    };
    // Removes the figures but not the record of the declaration, which is the state after
    // declaring on another computer.
    Run("DELETE FROM KRV_SCJY_YJSB_TZZXX WHERE " + elsewhere);
    correct();
    // One row of the first investor and one of the company, with the income he declared.
    EXPECT_EQ(Count("KRV_SCJY_YJSB_TZZXX") + Count("KRV_SCJY_YJSB_QYXX", "SRZE=800000"), 2);
    // Now nobody has figures here. The company's row that the correction creates then belongs to
    // no one once it is withdrawn, and must go as well.
    Run("DELETE FROM KRV_SCJY_YJSB_TZZXX");
    Run("DELETE FROM KRV_SCJY_YJSB_QYXX");
    correct();
    EXPECT_EQ(Count("KRV_SCJY_YJSB_QYXX"), 0) << "nobody has a row with it";
}

// One that fails doesn't hold up the others.
TEST_F(StoreTest, CorrectsEachInvestorOnHisOwn)
{
    for (int row = 0; row < 2; ++row)
        Declare(&Row(row), brAdvance);
    // Only the first investor has a reduction to keep, so the trigger stops him and not the
    // second.
    Run("CREATE TRIGGER stop BEFORE INSERT ON KRV_SCJY_JMSXBBG BEGIN SELECT RAISE(ABORT, 'stop'); END");
    // One failure makes the whole call return -1, even though the other correction was started.
    // The message names just the one that failed.
    EXPECT_EQ(Manager().RunGZ(&Rows(), nullptr), -1);
    EXPECT_EQ(Said(&Manager()),
              "\n\r" + Row(0).GetHDXXTZZItem()->XM().toStdString() + " 启动更正失败，原因为：执行数据库操作失败");
    Reload();
    EXPECT_EQ(Texts(&Row(0), {"SBZT", "SBLX"}) + " " + Texts(&Row(1), {"SBZT", "SBLX"}), "4/0 1/1");
    // The company's part is kept once, for the correction that succeeded.
    EXPECT_EQ(Count("KRV_SCJY_YJSB_QYXXBG"), 1);
}

// How a stored declaration and a new assessment come together.
TEST_F(StoreTest, FollowsTheAssessment)
{
    Ref<IYJSBTZZItems> open, declared;
    // Starts from the stored state each time, so what an earlier match has added or changed in
    // memory doesn't carry over. Both lists are cleared because MatchWithHDXX fills them.
    const auto match = [&] {
        Reload();
        open = declared = nullptr;
        return static_cast<int>(Manager().MatchWithHDXX(From, To, open, declared));
    };
    EXPECT_EQ(match(), 0) << Said(&Manager());
    EXPECT_EQ(open->GetCount() + declared->GetCount(), 0);

    m_authority.Fail("NR001", {.kind = Failure::Refused, .errorCode = "10001", .errorMessage = "系统维护"});
    EXPECT_EQ(match(), -1);
    EXPECT_EQ(Said(&Manager()), "查询核定信息失败，失败原因【系统维护】");

    // Who has left comes back to the caller; who is new joins.
    const QJsonArray investors = m_authority.Document("business", PracticeLogin::Company)["tzzList"].toArray();
    const INsrItem &person = *GetTaxNsrManager()->GetAllNsrItems()->GetNsrItem(5);
    QJsonObject joined = investors[1].toObject();
    joined["zzlx"] = person.ZZLX();
    joined["zzhm"] = person.ZZHM();
    joined["xm"] = person.XM();
    joined["zrrdah"] = person.ZRRDZDAH();
    QJsonObject stranger = joined;
    stranger["zrrdah"] = "310000000000009999";
    stranger["zzhm"] = "310115199001019999"; // not in the register
    // The second investor is left out, a registered person takes his place, and the third entry is
    // in no register. The result is three rows: the two stored ones and the one who joined. The
    // unknown person gets none.
    Assess({{"tzzList", QJsonArray{investors[0], joined, stranger}}});
    ASSERT_EQ(match(), 0) << Said(&Manager());
    ASSERT_EQ(Rows().GetCount(), 3);
    EXPECT_EQ(Row(2).NSRID(), person.NSRID());
    EXPECT_EQ(Row(2).UPDATESTATUS(), rsChanged);
    ASSERT_EQ(open->GetCount(), 1);
    // Who has left stays in the manager's rows as well; removing him is up to the caller.
    EXPECT_EQ(open->GetItem(0), &Row(1));

    // Another rate: with somebody declared it has to wait, and who must keep books is told so.
    Declare(&Row(1), brAdvance);
    // The stored rate is 0.1199 and the new one 0.1234. Both round to 0.12, so the change is
    // noticed only if more than two decimals are compared.
    Run("UPDATE KRV_SCJY_YJSB_QYXX SET JSBS=1, YSSDL=0.1199");
    Assess({{"jsbs", "1"}, {"yssdl", "0.1234"}});
    // The answer 1 has two meanings. Here somebody is in the declared list and the stored figures
    // have to wait; further down nobody is, and the declaration has been built anew.
    EXPECT_EQ(match(), 1);
    EXPECT_EQ(Said(&Manager()),
              "当前税款所属期核定信息发生变化，若需要采用新的核定信息，请先启动更正并重新进入当前菜单。");
    EXPECT_EQ(declared->GetCount(), 1);
    Assess({{"czyy", "2"}});
    EXPECT_EQ(match(), 4);
    const INsrItem &second = *GetTaxNsrManager()->FindNsrByID(Row(1).NSRID());
    EXPECT_EQ(Said(&Manager()),
              "企业为增值税一般纳税人，需采用查账征收方式进行申报，请先启动更正申报并重新进入当前菜单，需要更正申报的纳"
              "税人清单如下："
              "\n\r"
                  + second.XM().toStdString() + "[居民身份证:" + second.ZZHM().toStdString() + "]\n\r");

    // With no one declared any more, the new assessment can take effect at once: the rate and the
    // SBFS change, and the income starts from 0 again.
    Run("UPDATE KRV_SCJY_SBZB SET SBZT=1");
    EXPECT_EQ(match(), 1) << "built anew";
    EXPECT_EQ(Said(&Manager()), "由于核定信息发生变化，需要重新填写当前属期的报表。");
    EXPECT_EQ(Texts(&Company(), {"YSSDL", "SBFS", "SRZE"}), "0.1234/7/0.00");
    EXPECT_EQ(Rows().GetCount(), 2);
}

TEST_F(StoreTest, KeepsSharesFromPeriodToPeriod)
{
    // The assessment gives him 60, so 70 in the next period can come only from what was stored.
    Row(0).SetFPBL(70);
    Row(0).SetUPDATESTATUS(rsChanged);
    Store();
    ASSERT_EQ(Manager().InitByHDXX(From, "2026-09-30"), 0) << Said(&Manager());
    EXPECT_EQ(Texts(&Row(0), {"FPBL"}) + " " + Texts(&Row(1), {"FPBL"}), "70.0000 40.0000");
    Row(1).SetUPDATESTATUS(rsNew);
    Store();
    EXPECT_EQ(Count("KRV_SCJY_SBZB", "SKSSQZ='2026-09-30'"), 1) << "what isn't stored has no record";

    // What is declared keeps its figures.
    Declare(&Row(0), brAdvance);
    Reload();
    // Needed a second time: the first call declared the period that ends in September, and Reload
    // has gone back to the one that ends in June.
    Declare(&Row(0), brAdvance);
    Reload();
    // Clears the figures of the open row but not its share. The declared row keeps 300000 * 60 % -
    // 30000 = 150000, calculated before its share became 70.
    Manager().ResetTax();
    EXPECT_EQ(Texts(&Row(0), {"YNSSDE", "UPDATESTATUS"}), "150000.00/0");
    EXPECT_EQ(Texts(&Row(1), {"YNSSDE", "FPBL", "UPDATESTATUS"}), "0.00/40.0000/3");
}
