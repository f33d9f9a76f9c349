#include "fixtures/PagesTest.h"

using ReportPageTest = PagesTest;

TEST_F(ReportPageTest, ClearsAnItemOnlyWhileTheMonthIsOpen)
{
    EarnByLuck(0, "1000");
    Open();
    const auto clear = [&](std::initializer_list<ModalDriver::Step> steps) {
        ModalDriver user(steps);
        ClickCell(Reports(), 3, 6, -30);
        Settle();
        EXPECT_TRUE(user.Done());
        return Read("SELECT COUNT(*) FROM KRV_FLSD_MXB");
    };
    Declarations()->GetDeclareInfo()->SetSBBZ(dsSent);
    EXPECT_EQ(clear({Says("您本月[202405]数据已经申报，不能删除数据！")}), "1");
    Declarations()->GetDeclareInfo()->SetSBBZ(dsOpen);
    EXPECT_EQ(clear({Says("确定删除该所得项目数据吗？", Qt::Key_Escape)}), "1");
    EXPECT_EQ(clear({Says("确定删除该所得项目数据吗？")}), "0");
    EXPECT_EQ(Line(Reports(), 3), "偶然所得|未填写|0|0.00|0.00|0.00|填写");
    EXPECT_EQ(clear({}), "0"); // beside the only link left
}

TEST_F(ReportPageTest, ShowsReportsOfOneCategoryBelowIt)
{
    ConfigureReports(R"(<?xml version="1.0" encoding="UTF-8"?>
<Root>
  <RepType TYPE="1">
    <RepCategory CODE="0" CAPTION="停用"><Report CLASS="{18CE97B8-ABDA-4F3C-ABA1-DAD74C2FEF93}" CAPTION="租赁"
      ENABLE="FALSE" NbFuncCode="300-05-02-02-00"/></RepCategory>
    <RepCategory CODE="1" CAPTION="两项">
      <Report CLASS="{A4C65384-F6F3-450D-8714-54CA883A3FF7}" CAPTION="偶然" ENABLE="TRUE" NbFuncCode="300-05-02-06-00"/>
      <Report CLASS="{A0D55D8C-0E5E-4AD1-BCA6-595D9B4F5C37}" CAPTION="利息" ENABLE="TRUE" NbFuncCode="300-05-02-01-00"/>
    </RepCategory>
    <RepCategory CODE="2" CAPTION="一项"><Report CLASS="{14313DF7-AAF6-4422-B037-6F35C40C262B}" CAPTION="转让"
      ENABLE="TRUE" NbFuncCode="300-05-02-03-00"/></RepCategory>
  </RepType>
  <RepType TYPE="2"><RepCategory CODE="3" CAPTION="捐赠"><Report CLASS="" CAPTION="捐赠扣除附表" ENABLE="TRUE"
    NbFuncCode="300-19-01-00-00"/></RepCategory></RepType>
</Root>)");
    Run("INSERT INTO KRV_FLSD_MXB(KJYWRID,SDYF,NSRID,SDXM,SREHS,YNSE,YBTSE,ZYKCJZE,SJJZE) "
        "VALUES(?,'202405',?,'1099',100,20,20,5,5)",
        {Company(), Person(0)});
    Open();
    ASSERT_EQ(Reports()->model()->rowCount(), 2);
    EXPECT_EQ(Line(Reports(), 0), "两项|--|--|--|--|--|--");
    EXPECT_EQ(Line(Reports(), 1), "转让|未填写|0|0.00|0.00|0.00|填写");
    const QModelIndex category = Reports()->model()->index(0, 0);
    EXPECT_TRUE(Reports()->isExpanded(category));
    EXPECT_EQ(Line(Reports(), 0, category), "偶然|已填写|1|100.00|20.00|20.00|填写  清除数据");
    SavePicture(Window(), "classified-categories");
    Click(Window(), "btnTXFB");
    EXPECT_EQ(Line(Schedules(), 0), "捐赠扣除附表|待完善||填写");

    PostViewMessage(RegisterView(Find<QWidget>(Window(), "DeclarationPage")), 0x2B11, 3); // as schedules do
    Settle();
    const QModelIndex report = Summary()->model()->index(0, 0);
    EXPECT_EQ(Line(Summary(), 0, report), "两项|--|--|--|--|--|--");
    EXPECT_EQ(Line(Summary(), 0, Summary()->model()->index(0, 0, report)), "偶然|1|100.00|20.00|0.00|20.00|是");
    EXPECT_EQ(Line(Summary(), 1), "捐赠扣除附表|0|--|--|--|--|否");
    EXPECT_TRUE(Memo().contains(GetTaxNsrManager()->GetAllNsrItems()->GetNsrItem(0)->XM())) << qPrintable(Memo());
    SavePicture(Window(), "classified-sending-categories");
}
