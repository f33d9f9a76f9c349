#include "controls/fields/IntelligentSearch.h"
#include "fixtures/SchedulePagesTest.h"

namespace {

// The reduction schedule in front of its user.
class ReductionsTest : public SchedulePagesTest {
protected:
    enum TColumn { Item = 1, Nature = 2, Amount = 3, Operation = 4 }; // of the dialog

    static void Claim(int person, const char *sdxm, const char *reduced, const char *exempt)
    {
        Run("INSERT INTO KRV_FLSD_MXB(KJYWRID,SDYF,NSRID,SDXM,SREHS,JMSE,MSSD) VALUES(?,'202405',?,?,100,?,?)",
            {Company(), Person(person), QString(sdxm), QString(reduced), QString(exempt)});
    }
    // Wholly exempt, through the item's own list.
    void EnterInterest()
    {
        ModalDriver user{
            [&](QWidget &form) {
                EXPECT_TRUE(Find<TIntelligentSearch>(form, "edtXM")->Pick(1));
                auto *const items = Find<QComboBox>(form, "cbbEdtSDXM");
                items->setCurrentIndex(items->findData(GetSDXMCodeDict()->GetCode0704()));
                Find<QLineEdit>(form, "edtEdtSRE")->selectAll();
                QTest::keyClicks(Find<QLineEdit>(form, "edtEdtSRE"), "1000");
                Click(form, "btnSave");
                form.close();
            },
            Says("新增成功"),
        };
        Click(Window(), "btn_Add");
        EXPECT_TRUE(user.Done());
    }
    void OpenSchedule() { Open("300-05-03-01-00"); }
};

} // namespace

TEST_F(ReductionsTest, ExemptInterestIsFilledInAndSent)
{
    Open();
    ClickCell(Reports(), 0, 6);
    Settle();
    EnterInterest();
    Click(Window(), "btnBack");
    Settle();
    Click(Window(), "btnTXFB");
    EXPECT_EQ(Line(Schedules(), 0), "减免事项附表|待完善||填写");

    ClickCell(Schedules(), 0, 0);
    Settle();
    const QString name = Read("SELECT XM FROM KRV_NSRJCXXZB WHERE NSRID=(SELECT NSRID FROM KRV_FLSD_MXB)");
    EXPECT_TRUE(Line(List(), 0).contains(name)) << qPrintable(Line(List(), 0));
    EXPECT_TRUE(Line(List(), 0).endsWith("|1000.00|未填写|填写")) << qPrintable(Line(List(), 0));
    SavePicture(Window(), "reductions-unfilled", true);
    ClickLink(List(), 0, 7,
              {
                  [&](QWidget &dialog) {
                      EXPECT_TRUE(QTest::qWaitFor([&] { return QApplication::activeWindow() == &dialog; }));
                      Expect(dialog, name, "1,000.00");
                      QTest::keyClick(dialog.focusWidget(), Qt::Key_Return); // in the first cell to fill in
                      Click(dialog, "btnSave");
                      EXPECT_TRUE(dialog.findChild<TVSTGridViewer *>()->IsEditing()) << "what is missing";
                      Choose(dialog, "国债和国家发行的金融债券利息");
                      Choose(dialog, "国债和国家发行的金融债券利息");
                      TypeInto(dialog, 0, Amount, "900");
                      SavePicture(dialog, "reductions-dialog", true);
                      Click(dialog, "btnSave");
                      TypeInto(dialog, 0, Amount, "1000");
                      Click(dialog, "btnSave");
                      Click(dialog, "btnSave"); // answers as well when nothing has changed
                      ClickCell(Items(dialog), 0, Amount); // changes nothing
                      dialog.close();
                  },
                  Says("行【1】【免税事项】未填写，无法保存。"),
                  Says("共填写了【1】条减免事项，但总免税收入[900.00]元"),
                  Says("保存成功。"),
                  Says("保存成功。"),
              });
    EXPECT_TRUE(Line(List(), 0).endsWith("|1000.00|已填写|查看")) << qPrintable(Line(List(), 0));
    EXPECT_EQ(Text("lblRS"), "填写人数：<b>1</b> 人");
    EXPECT_EQ(Text("lblJE"), "免税收入：<b>1,000.00</b> 元");
    SavePicture(Window(), "reductions-filled", true);

    Click(Window(), "KRVSpeedButton1");
    Settle();
    EXPECT_EQ(Line(Summary(), 1), "减免事项附表|1|--|--|--|--|是");
    ModalDriver user{[](QWidget &countdown) { Click(countdown, "btnFeedback"); }, Says("申报成功。")};
    Click(Window(), "btnSent");
    Settle();
    EXPECT_TRUE(user.Done());
}

TEST_F(ReductionsTest, ChangesAreNotLostOnTheWayThroughTheRecords)
{
    Claim(0, "1001", "10", "0");
    Claim(1, "1001", "30", "0");
    Claim(2, "1001", "20", "0");
    OpenSchedule();
    List()->header()->sectionClicked(5); // by amount
    ClickLink(List(), 1, 7,
              {
                  [&](QWidget &dialog) {
                      EXPECT_TRUE(QTest::qWaitFor([&] { return QApplication::activeWindow() == &dialog; }));
                      QTreeView *const items = Items(dialog);
                      const auto *const previous = Find<QAbstractButton>(dialog, "btnPrev");
                      const auto *const next = Find<QAbstractButton>(dialog, "btnNext");
                      Expect(dialog, Name(2), "20.00");
                      EXPECT_TRUE(previous->isEnabled() && next->isEnabled());
                      ClickCell(items, 0, Item);
                      Choose(dialog, "自然灾害造成重大损失减征个人所得税");
                      Choose(dialog, "自然灾害造成重大损失减征个人所得税");
                      ClickCell(items, 0, Item);
                      Choose(dialog, "其他");
                      // Each item has natures of its own, this one has just one.
                      EXPECT_EQ(Line(items, 0), "1|其他|其他|20.00|增加  删除");
                      TypeInto(dialog, 0, Amount, "20.01");
                      ClickCell(items, 0, Operation, 30); // add
                      EXPECT_EQ(Line(items, 0), "1|其他|其他|20.01|删除");
                      EXPECT_EQ(Line(items, 1), "2|||0.00|增加  删除");
                      ClickCell(items, 1, Operation, -30); // delete
                      EXPECT_EQ(items->model()->rowCount(), 1);

                      Click(dialog, "btnNext"); // cancelled
                      Expect(dialog, Name(2), "20.00");
                      Click(dialog, "btnNext"); // refused, for the sum
                      Expect(dialog, Name(2), "20.00");
                      Click(dialog, "btnNext"); // dropped
                      Expect(dialog, Name(1), "30.00");
                      EXPECT_FALSE(next->isEnabled());
                      Click(dialog, "btnPrev");
                      EXPECT_EQ(Line(items, 0), "1|||20.00|增加  删除");
                      dialog.close();
                  },
                  Says("确认要删除第2条减免事项吗？"),
                  Presses("取消"),
                  Presses("保存"),
                  Says("共填写了【1】条减免事项，但总减免税额[20.01]元"),
                  Presses("不保存"),
              });
    EXPECT_EQ(Read("SELECT COUNT(*) FROM KRV_FLSD_JMMXB"), "0");
}

TEST_F(ReductionsTest, ADeclaredMonthIsOnlyShown)
{
    Claim(0, "1001", "10", "0");
    Run("INSERT INTO KRV_FLSD_JMMXB(KJYWRID,NSRID,SDYF,SDXM,JMSX,JMXZ,JMJE,JMFS) "
        "VALUES(?,?,'202405','1001','SXA031999999','0005129999',10,0),(?,'gone','202405','1001','A','B',5,0)",
        {Company(), Person(0), Company()});
    Run("INSERT INTO KRV_FLSD_SBZB(KJYWRID,SDYF,KJYF,SBBZ,SBFKBZ) VALUES(?,'202405','202406',2,3)", {Company()});
    OpenSchedule();
    EXPECT_FALSE(Find<QWidget>(Window(), "pc_Import")->isEnabled());
    ClickLink(List(), 0, 7, {[&](QWidget &dialog) {
                  EXPECT_EQ(Line(Items(dialog), 0), "1|其他|其他|10.00|--");
                  EXPECT_FALSE(Find<QWidget>(dialog, "btnSave")->isEnabled());
                  ClickCell(Items(dialog), 0, Amount);
                  EXPECT_FALSE(OpenEditor<QLineEdit>(dialog));
                  SavePicture(dialog, "reductions-declared");
                  dialog.close();
              }});
    EXPECT_EQ(Read("SELECT COUNT(*) FROM KRV_FLSD_JMMXB"), "2"); // they back the declaration

    Run("UPDATE KRV_FLSD_SBZB SET SBBZ=1,SBFKBZ=0");
    ModalDriver told{Says("减免附表本月存在无效数据，已经自动清除。")};
    OpenSchedule();
    EXPECT_TRUE(told.Done());
    EXPECT_EQ(Read("SELECT COUNT(*) FROM KRV_FLSD_JMMXB"), "1");
}

TEST_F(ReductionsTest, ListsWhatWasAskedFor)
{
    Claim(0, "1001", "10", "5");
    Claim(0, "1099", "20", "0");
    Claim(1, "1001", "40", "0");
    Run("INSERT INTO KRV_FLSD_JMMXB(KJYWRID,NSRID,SDYF,SDXM,JMSX,JMXZ,JMJE,JMFS) "
        "VALUES(?,?,'202405','1001','SXA031999999','0005129999',10,0),(?,?,'202405','1099','A','B',5,0)",
        {Company(), Person(0), Company(), Person(0)});
    QString parameters;
    ASSERT_TRUE(GlobalPlatformManager()->RunFunction("300-05-03-01-00", parameters));
    Click(Window(), "btnSSXD"); // the second half of a double click, before the page is loaded
    Settle();
    EXPECT_EQ(List()->model()->headerData(5, Qt::Horizontal).toString(), "免税收入");
    EXPECT_EQ(List()->model()->rowCount(), 1);
    Click(Window(), "btnJSSX");
    EXPECT_EQ(List()->model()->headerData(5, Qt::Horizontal).toString(), "减免税额");
    EXPECT_EQ(List()->model()->rowCount(), 3);
    EXPECT_EQ(Text("lblRS"), "填写人数：<b>1</b> 人"); // one person with two items
    EXPECT_EQ(Text("lblJE"), "减免税额：<b>30.00</b> 元");

    Click(Window(), "btn_Find");
    const struct {
        const char *name;
        int state;
        const char *amounts;
    } cases[] = {{"", 1, "40.00"}, {"", 2, "10.00"}, {"", 3, "20.00"}, {"nobody", 0, ""}, {nullptr, 0, "40.00"}};
    for (const auto &each : cases) {
        Click(Window(), "btnClear");
        Find<QLineEdit>(Window(), "edtEdtXM")->setText(each.name ? each.name : ' ' + Name(1));
        Find<QComboBox>(Window(), "cbxEdtTXZT")->setCurrentIndex(each.state);
        Click(Window(), "btnSearch");
        QStringList amounts;
        for (int row = 0; row < List()->model()->rowCount(); ++row)
            amounts << List()->model()->index(row, 5).data().toString();
        EXPECT_EQ(amounts.join('|'), each.amounts);
    }
    SavePicture(Window(), "reductions-search", true);

    Click(Window(), "btnBack");
    GlobalSystemBusinessInfo()->SetSDYF("201905"); // before exempt income was reported
    Run("UPDATE KRV_FLSD_MXB SET SDYF='201905'");
    OpenSchedule();
    EXPECT_FALSE(Find<QWidget>(Window(), "pnlHint")->isVisible());
    EXPECT_EQ(List()->model()->rowCount(), 3);
}
