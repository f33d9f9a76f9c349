#include "fixtures/Clerk.h"
#include "fixtures/PagesTest.h"
#include "frame/services/Withholding.h"

namespace {

using testing::Contains;
using testing::HasSubstr;

class SendingTest : public PagesTest {
protected:
    void EarnWages(int person, const char *amount)
    {
        Run("UPDATE KRV_NSRJCXXZB SET RZSGLX=10,RZSGRQ='2020-01-01' WHERE NSRID=?", {Person(person)});
        GetTaxNsrManager()->ReSet();
        IKRV_YKYJ_TaxItemManager *const wages = GetYKYJCategoryManager()->GetTaxItemManager("0101");
        EXPECT_EQ(wages->Init(), 0);
        Earn(wages, person, "0101", {{"SRE", amount}});
    }
    static IKRV_DeclareInfo &Record() { return *GetYKYJCategoryManager()->GetDeclareManager()->GetDeclareInfo(); }
    void GoTo(const char *step)
    {
        Click(Window(), step);
        Settle();
        Settle();
    }
};

// From the calculation to the accepted declaration, and on to its amendment.
TEST_F(SendingTest, SendsAndAmendsAMonth)
{
    EarnWages(0, "30000");
    Clerk clerk({"继续申报", "立即获取", "确定", "关闭"});
    Open("300-06-01-00-00");
    GoTo("btnSBBBS");
    EXPECT_EQ(Line(Summary(), 0), "综合所得预扣预缴表|--|30000.00|0.00|0.00|0.00|0.00|是");
    Click(Window(), "btnSent"); // not calculated yet
    Settle();
    EXPECT_THAT(clerk.heard, Contains(HasSubstr("存在人员的税款未进行计算，不能申报")));
    EXPECT_EQ(Record().SBBZ(), dsOpen);

    GoTo("btnTaxCalc");
    GoTo("btnSBBBS");
    EXPECT_EQ(Line(Summary(), 0, Summary()->model()->index(0, 0)),
              "正常工资薪金所得|1|30000.00|30000.00|150.00|0.00|150.00|是");
    SavePicture(Window(), "income-to-send");
    Click(Window(), "btnSent");
    Settle();
    EXPECT_EQ(Record().SBFKBZ(), fsAccepted) << Record().SBFKXX().toStdString();
    EXPECT_THAT(clerk.heard, Contains(HasSubstr("申报成功")));
    EXPECT_EQ(Buttons(), (QStringList{"获取反馈", "作废申报", "更正申报"}));
    SavePicture(Window(), "income-sent");

    Click(Window(), "btnUpdate");
    Settle();
    EXPECT_THAT(clerk.heard, Contains(HasSubstr("是否确认要进行更正申报？")));
    EXPECT_EQ(Record().SBLX(), dtAmendment);
    Click(Window(), "btnCancel");
    Settle();
    EXPECT_EQ(Record().SBBZ(), dsSent);
    for (const std::string &text : clerk.heard)
        RecordProperty("heard", text);
}

} // namespace
