#include "fixtures/PagesTest.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QLineEdit>

namespace {

// A month whose classified income has been declared: 20 % of 7,500.00 are owed.
class PaymentPageTest : public PagesTest {
protected:
    PaymentPageTest()
    {
        m_authority.GoTo("2024-06-10");
        EarnByLuck(0, "7500");
        const Ref<IKRV_DeclareInfo> record = Declarations()->GetDeclareInfo();
        EXPECT_EQ(Declarations()->Declare(record.Get(), nullptr), 0);
        EXPECT_EQ(Declarations()->Feedback(record.Get(), nullptr), 0);
        GlobalDKDJSubAppInfo()->WriteSysConfig("SysConfig", "AutoFeedbackTime", "0");
    }
};

const ModalDriver::Step PressesEnter = [](QWidget &window) { QTest::keyClick(&window, Qt::Key_Return); };

} // namespace

TEST_F(PaymentPageTest, PaysByAgreement)
{
    Open("300-07-01-00-00");
    EXPECT_EQ(Line(Grid("pnlVST"), 0), "|分类所得代扣代缴表|正常申报|1500.00|0.00|2024-06-17|未缴款");
    SavePicture(Window(), "payment-agreement");
    Do("btnTaxPay",
       {[](QWidget &form) {
            SavePicture(form, "payment-choice");
            Click(form, "btnOK");
        },
        Says("缴款请求已接收成功。"), Says("[分类所得代扣代缴表] 缴款成功。")});
    EXPECT_EQ(Grid("pnlVST")->model()->rowCount(), 0);
    EXPECT_EQ(Declarations()->GetDeclareInfo()->KKFKBZ(), psPaid);
    Do("btnTaxPay", {Says("请选择需要缴款的记录。")});
}

TEST_F(PaymentPageTest, ListsVouchersForTheBank)
{
    Open("300-07-03-00-00");
    EXPECT_EQ(Line(Grid("pnlVST"), 0), "|分类所得代扣代缴表|正常申报|1500.00|0.00|2024-06-17");
    SavePicture(Window(), "payment-voucher");
    Do("btnExport", {Says("请选择需要导出银行端缴税凭证的记录。")});
    Do("btnYKJCX",
       {[](QWidget &form) {
            SavePicture(form, "payment-issued");
            Click(form, "btnZF");
            form.close();
        },
        Says("请选择需要作废的记录。")});
}

TEST_F(PaymentPageTest, OffersThePaymentPlatform)
{
    ModalDriver user{[](QWidget &form) {
        SavePicture(form, "payment-upgrade");
        Click(form, "btnOK");
    }};
    Open("300-20-00-00-00");
    EXPECT_TRUE(user.Done());
    EXPECT_EQ(Grid("pnlVST")->model()->rowCount(), 1);
    SavePicture(Window(), "payment-platform");
    Do("btnTaxPay", {Says("请选择需要缴税的记录。")});
}
