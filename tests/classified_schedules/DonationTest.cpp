#include "SchedulesTest.h"

namespace {

class DonationTest : public SchedulesTest {
protected:
    void Give(int person, const char *actual, const char *allowed, const char *kind = "0")
    {
        Earn(KRV_FLSD_TaxItemManagerORSD(), person, "1099",
             {{"SRE", "10000"}, {"SJJZE", actual}, {"ZYKCJZE", allowed}, {"JZLX", kind}});
    }
    TVSTGridViewer &Persons() { return GridOf("pnlMainGrd"); }
    TVSTGridViewer &Rows() { return GridOf("pnlVst"); }
    void FillIn(int row, const char *voucher, const char *amount)
    {
        Enter(Rows(), row, "SJZDWMC", "希望小学");
        Enter(Rows(), row, "SJZDWKJYWRBM", "51310000500000000X");
        Enter(Rows(), row, "JZPZH", voucher);
        Enter(Rows(), row, "JZJE", amount);
        Enter(Rows(), row, "XMMC", "助学");
    }
    static void Store(const QString &nsrid, const char *voucher, int amount)
    {
        Run("INSERT INTO KRV_FLSD_JZMXB(KJYWRID,SDYF,NSRID,MKLX,JZLX,XMMC,SJZDWMC,SJZDWKJYWRBM,JZPZH,JZJE) "
            "VALUES(?,'202405',?,2,0,'p','r','c',?,?)",
            {Company(), nsrid, QString(voucher), amount});
    }
};

} // namespace

TEST_F(DonationTest, MakesAMonthWithDeductedDonationsReady)
{
    Give(1, "5000", "3000");
    Give(2, "800.5", "800.5", "1");
    OpenSchedule(Donations);
    ASSERT_EQ(Persons().RowCount(), 2);
    EXPECT_EQ(Text(Persons(), 0, "TXZT"), "未填写");
    EXPECT_EQ(Text(Persons(), 0, "SJJZJEHZ"), "5,000.00");
    SavePicture(Window(), "donations-list", true);
    ClickWord(Persons(), 0);

    EXPECT_EQ(Label("pnlJZLX"), "限额扣除的教育和公益事业捐赠");
    EXPECT_EQ(Label("pnlYXKCDJZE"), "3,000.00");
    ASSERT_EQ(Rows().RowCount(), 1);
    Do("btnSave", {Says("行【1】【受赠单位名称】未填写，无法保存")});
    FillIn(0, "V1", "4000");
    Do("btnSave", {Says("捐赠金额总额不等于【实际捐赠额】，无法保存。")});
    EXPECT_EQ(Read("SELECT COUNT(*) FROM KRV_FLSD_JZMXB"), "0");
    ClickWord(Rows(), 0, 0);
    ASSERT_EQ(Rows().RowCount(), 2);
    FillIn(1, "V2", "1000");
    SavePicture(Window(), "donations-edit", true);
    Do("btnSave", {});
    EXPECT_EQ(Read("SELECT GROUP_CONCAT(JZPZH||'='||JZJE) FROM KRV_FLSD_JZMXB"), "V1=4000,V2=1000");
    GoBack({});
    EXPECT_EQ(Text(Persons(), 0, "TXZT"), "已填写");

    ClickWord(Persons(), 1);
    EXPECT_EQ(Label("pnlJZLX"), "全额扣除的教育和公益事业捐赠");
    FillIn(0, "V3", "800.50");
    GoBack({Presses("保存")});
    EXPECT_EQ(Text(Persons(), 1, "TXZT"), "已填写");
    GoBack({});
    EXPECT_EQ(Line(Schedules(), Donations), "捐赠情况附表|已填写|2|填写");

    GoToSending();
    EXPECT_EQ(Line(Summary(), 1), "捐赠情况附表|2|--|--|--|--|是");
    ModalDriver user{[](QWidget &countdown) { Find<QAbstractButton>(countdown, "btnFeedback")->click(); },
                     Says("申报成功。")};
    Click(Window(), "btnSent");
    Settle();
    EXPECT_TRUE(user.Done()) << Memo().toStdString();
}

TEST_F(DonationTest, KeepsTheStoredDonationsUntilTheUserSaves)
{
    Give(1, "100", "100");
    Store(Person(1), "V1", 100);
    OpenSchedule(Donations);
    ClickWord(Persons(), 0);
    Enter(Rows(), 0, "JZPZH", "V2");
    GoBack({Presses("取消")});
    EXPECT_EQ(Text(Rows(), 0, "JZPZH"), "V2");
    GoBack({Presses("不保存")});
    ClickWord(Persons(), 0);
    EXPECT_EQ(Text(Rows(), 0, "JZPZH"), "V1");

    const auto remove = [this](Qt::Key answer) {
        ModalDriver user{Says("确认删除？", answer)};
        ClickWord(Rows(), 0, 1);
        EXPECT_TRUE(user.Done());
    };
    remove(Qt::Key_Escape);
    EXPECT_EQ(Text(Rows(), 0, "JZPZH"), "V1");
    remove(Qt::Key_Return);
    ASSERT_EQ(Rows().RowCount(), 1); // an empty one
    EXPECT_EQ(Text(Rows(), 0, "JZPZH"), "");
    Declarations()->GetDeclareInfo()->SetSBBZ(dsSent); // by another window
    Do("btnSave", {Says("您本月[2024年05月]数据已经申报，不能修改明细数据！")});
    EXPECT_EQ(Read("SELECT JZPZH FROM KRV_FLSD_JZMXB"), "V1");
    GoBack({Presses("不保存")});
}

TEST_F(DonationTest, LetsTheKindBeChosenWhereBothAreDeducted)
{
    Give(1, "100", "100");
    Earn(KRV_FLSD_TaxItemManagerCCZL(), 1, "0801",
         {{"SRE", "9000"}, {"SJJZE", "50"}, {"ZYKCJZE", "50"}, {"JZLX", "1"}});
    Give(2, "100", "100");
    OpenSchedule(Donations);
    ClickWord(Persons(), 0);
    EXPECT_EQ(Label("pnlJZLX"), "全额+限额");
    FillIn(0, "V1", "150");
    Do("btnSave", {Says("行【1】【扣除类型】未填写，无法保存")});
    Enter(Rows(), 0, "JZLX", "限额扣除");
    EXPECT_EQ(Text(Rows(), 0, "JZLX"), "限额扣除");
    EXPECT_EQ(Text(Rows(), 0, "SJZDWMC"), ""); // other receivers are allowed
    GoBack({Presses("不保存")});
    ClickWord(Persons(), 1);
    EXPECT_EQ(Text(Rows(), 0, "JZLX"), "限额扣除");
    EXPECT_FALSE(OpenCell(Rows(), 0, "JZLX"));
    GoBack({});
}

TEST_F(DonationTest, OnlyShowsADeclaredMonth)
{
    Give(1, "100", "100");
    Store(Person(3), "unneeded", 5); // it may be what was declared
    Open();
    Click(Window(), "btnTXFB");
    Run("UPDATE KRV_FLSD_SBZB SET SBBZ=2");
    Declarations()->ClearDeclareInfo();
    OpenFromSchedules(Donations);
    EXPECT_EQ(Text(Persons(), 0, "CZ"), "查看");
    ClickWord(Persons(), 0);
    EXPECT_EQ(Rows().RowCount(), 0);
    EXPECT_FALSE(Find<QWidget>(Window(), "btnSave")->isEnabled());
    EXPECT_EQ(Read("SELECT COUNT(*) FROM KRV_FLSD_JZMXB"), "1");
}

TEST_F(DonationTest, OffersToDeleteWhatIsNoLongerDeducted)
{
    Give(1, "100", "100");
    Store(Person(1), "V1", 100);
    Store(Person(3), "V2", 30);
    ModalDriver user{[](QWidget &dialog) {
                         SavePicture(dialog, "donations-errors", true);
                         Click(dialog, "btnCancel");
                     },
                     [](QWidget &dialog) {
                         const auto &grid = *dialog.findChild<TVSTGridViewer *>();
                         ASSERT_EQ(grid.RowCount(), 1);
                         EXPECT_EQ(Text(grid, 0, "JZJE"), "30.00");
                         EXPECT_EQ(Text(grid, 0, "CWXX"), "未填写准予扣除的捐赠额，无需填写准予扣除的捐赠附表");
                         Click(dialog, "btnOK");
                     }};
    OpenSchedule(Donations);
    EXPECT_EQ(Read("SELECT COUNT(*) FROM KRV_FLSD_JZMXB"), "2");
    GoBack({});
    OpenFromSchedules(Donations);
    EXPECT_TRUE(user.Done());
    EXPECT_EQ(Read("SELECT GROUP_CONCAT(JZPZH) FROM KRV_FLSD_JZMXB"), "V1");
}

TEST_F(DonationTest, FindsPersonsByTheirStateAndDocument)
{
    Give(1, "100", "100");
    Give(2, "100", "100");
    Store(Person(2), "V1", 60);
    OpenSchedule(Donations);
    Click(Window(), "btn_Find");
    SavePicture(Window(), "donations-search", true);
    const auto find = [this](const char *box, const QString &entry) {
        Find<QComboBox>(Window(), box)->setCurrentText(entry);
        Click(Window(), "btnSearch");
        return Persons().RowCount();
    };
    EXPECT_EQ(find("cbxEdtTXZT", "已填写"), 0);
    EXPECT_EQ(find("cbxEdtTXZT", "填写不完整"), 1);
    EXPECT_EQ(Text(Persons(), 0, "TXZT"), "填写不完整");
    EXPECT_EQ(find("cbxEdtZZLX", "中国护照"), 0);
    Click(Window(), "btnClear");
    EXPECT_EQ(find("cbxEdtZZLX", "居民身份证"), 2);
}

TEST_F(DonationTest, ListsWhoHasLeftTheRegister)
{
    Give(1, "100", "100");
    Run("DELETE FROM KRV_NSRJCXXZB WHERE NSRID=?", {Person(1)});
    GetTaxNsrManager()->ReSet();
    OpenSchedule(Donations);
    ASSERT_EQ(Persons().RowCount(), 1);
    EXPECT_EQ(Text(Persons(), 0, "XM"), "");
    ClickWord(Persons(), 0);
    EXPECT_EQ(Label("pnlXM"), "");
    FillIn(0, "V1", "100");
    Do("btnSave", {});
    EXPECT_EQ(Read("SELECT COUNT(*) FROM KRV_FLSD_JZMXB d JOIN KRV_FLSD_MXB USING(KJYWRID,SDYF,NSRID)"), "1");
}
