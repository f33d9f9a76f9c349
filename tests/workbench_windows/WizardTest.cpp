/*
 * Runs the registration wizard by keyboard and button, from a full pass to refusals and leaving
 * early, and checks what remains of the company afterwards. The wizard is modal, so the whole
 * dialogue is prepared as handlers and expected messages before ShowRegiste is called. Its result,
 * the company it hands out and the global list are compared after it returns. The last test draws
 * the bar of steps alone and reads its colours from the picture.
 */
#include "Desk.h"
#include "frame/services/CZYManager.h"
#include "interfaces/database/IDBMechanism.h"
#include "workbench/companies/ProcedureFlow.h"
#include "workbench/companies/RegisteCompany.h"

#include <QClipboard>
#include <QSpinBox>

namespace {

class WizardTest : public Desk {
protected:
    // Types into the field like a user, so its filter for single keys applies. The focus is needed
    // because Type is given only the window.
    static void Enter(QWidget &window, const char *field, const QString &text)
    {
        Find<QLineEdit>(window, field)->clear();
        Find<QWidget>(window, field)->setFocus();
        Type(window, text);
    }

    // Works only on the first page; a refused number leaves the wizard there, so calls can follow
    // one another.
    static void EnterNumber(QWidget &window, const QString &number, const QString &again)
    {
        Enter(window, "edtNSRSBH", number);
        Enter(window, "edtQRNSRSBH", again);
        Click(window, "btnNext");
    }

    static void Leave(QWidget &window)
    {
        window.close(); // asks
    }

    // Kept for the whole test, since one test shows the same wizard a second time.
    TFrmRegisteCompany wizard;
    Ref<IKjywrInfo> company;
};

TEST_F(WizardTest, RegistersInFourSteps)
{
    ModalDriver user{
        [&](QWidget &window) {
            SavePicture(window, "wizard-1", true);
            // Entered in small letters; the company must carry the number in capitals at the end.
            EnterNumber(window, Printer.toLower(), Printer.toLower());
            SavePicture(window, "wizard-2", true);
            EXPECT_EQ(Find<QLabel>(window, "lblNsrmc")->text(), "上海晨光印刷有限公司");
            Click(window, "btnNext");
            SavePicture(window, "wizard-3", true);
            Enter(window, "edt_XM", "张三");
            // Letters, blank and hyphen are dropped. The seven digits left are too few, and the
            // next click is refused.
            Enter(window, "edt_SJ", "1x3 8-0013");
            EXPECT_EQ(Find<QLineEdit>(window, "edt_SJ")->text(), "1380013");
            Click(window, "btnNext");
            Enter(window, "edt_SJ", "13800138000");
            Click(window, "btnNext");
            SavePicture(window, "wizard-4", true);
            EXPECT_EQ(window.focusWidget()->objectName(), "btnNext"); // Enter goes on, not back
            auto *folder = Find<QLineEdit>(window, "edt_Path");
            const QString usual = system.User() + "/backups"; // the one that is proposed is the user's own
            folder->setText(usual + "/a;b"); // the host would read "a"
            Click(window, "btnNext");
            folder->setText(usual);
            // The values just outside the range on both sides, then the upper limit itself, which
            // is accepted and ends the wizard.
            for (const int copies : {0, 101, 100}) {
                Find<QSpinBox>(window, "edtNum")->setValue(copies);
                Click(window, "btnNext");
            }
        },
        Says("11位手机号码"),
        Says("不能包含分号"),
        Says("需要大于0份"),
        Says("不能大于100份"),
    };
    ASSERT_EQ(wizard.ShowRegiste(company), IRegisterCompanyView::Registered);
    EXPECT_TRUE(user.Done());
    EXPECT_EQ(company->KJYWRBM(), Printer);
    EXPECT_EQ(GlobalKjywrInfo()->KJYWRBM(), Printer);
    EXPECT_EQ(GetCZYManager()->Name(), "张三");
}

// Whatever goes wrong in the first step, the user reads why and the companies stay as they were.
TEST_F(WizardTest, AFailedRegistrationChangesNothing)
{
    ASSERT_NE(Register(Printer), nullptr);
    const QString unknown = QStringLiteral("91310115MA19999999");
    ModalDriver user{
        [&](QWidget &window) {
            // Each entry passes the checks before its own: 9131 is repeated correctly but too
            // short, and the unknown number has the right form but isn't found. The messages below
            // keep this order.
            EnterNumber(window, "", "");
            EnterNumber(window, "9131 0115", "9131 0115");
            // Both are valid numbers, so nothing but the difference between them can be refused.
            EnterNumber(window, Caterer, Printer);
            EnterNumber(window, "9131", "9131");
            EnterNumber(window, unknown, unknown);
            // Registering sends two requests. The reply is lost once at either of them, and
            // neither may leave a second company behind.
            for (const char *request : {"NL001", "NL002"}) {
                Failure lost;
                lost.kind = Failure::LostReply;
                authority.Fail(request, lost);
                EnterNumber(window, Caterer, Caterer);
            }
            EXPECT_EQ(Companies()->Companies()->Count(), 1);

            EnterNumber(window, Caterer, Caterer); // now it works, and takes the place of the other
            Click(window, "btnPre");
            Click(window, "btnNext"); // once more is no second company
            Leave(window);
        },
        Says("请输入纳税人识别号"),
        Says("只允许输入数字或字母"),
        Says("两次输入的纳税人识别号不一致"),
        Says("长度不正确"),
        Says("未查询到该纳税人识别号"),
        Says("没有连接到税务局"),
        Says("没有连接到税务局"),
        Says("软件设置还未完成"),
    };
    EXPECT_EQ(wizard.ShowRegiste(company), IRegisterCompanyView::Cancelled);
    EXPECT_TRUE(user.Done());
    // Leaving hands out no company, even though the second step had been reached and the list
    // already holds the new one.
    EXPECT_EQ(company, nullptr);
    ASSERT_EQ(Companies()->Companies()->Count(), 1);
    EXPECT_EQ(Companies()->Companies()->First()->KJYWRBM(), Caterer);
    EXPECT_NE(Register(Printer), nullptr); // back with its data

    // The host has undone what was registered when the wizard comes up again.
    ModalDriver later{[](QWidget &window) {
                          // Shown again, the wizard begins at the number and not at the step where
                          // it was left.
                          EXPECT_TRUE(Find<QWidget>(window, "edtNSRSBH")->isVisible());
                          Leave(window);
                      },
                      Says("软件设置还未完成")};
    EXPECT_EQ(wizard.ShowRegiste(company), IRegisterCompanyView::Cancelled);
}

TEST_F(WizardTest, TheSecondNumberCantBePasted)
{
    ModalDriver user{
        [&](QWidget &window) {
            QGuiApplication::clipboard()->setText(Printer);
            auto *again = Find<QLineEdit>(window, "edtQRNSRSBH");
            // Three ways to paste: the usual shortcut, the older one, and the middle button that
            // inserts the selection on X11.
            QTest::keyClick(again, Qt::Key_V, Qt::ControlModifier);
            QTest::keyClick(again, Qt::Key_Insert, Qt::ShiftModifier);
            QTest::mouseClick(again, Qt::MiddleButton);
            EXPECT_EQ(again->text(), "");
            // The field has to refuse by itself; emptying the clipboard of the user would also
            // have left it blank.
            EXPECT_EQ(QGuiApplication::clipboard()->text(), Printer);
            Leave(window);
        },
        Says("软件设置还未完成"),
    };
    EXPECT_EQ(wizard.ShowRegiste(company), IRegisterCompanyView::Cancelled);
    EXPECT_EQ(Companies()->Companies()->Count(), 0);
}

// The bar before the first ring, between the rings and behind the last: o beside the current step.
TEST(ProcedureFlowTest, MarksTheWayToAndFromTheCurrentStep)
{
    // A plain TEST has no Desk behind it, so the system is set up here and must outlive the
    // widget.
    const TestSystem system;
    TProcedureFlow flow(4, {"一"});
    // The places probed below are fixed for this width; another one would move the bars away from
    // them.
    flow.resize(862, flow.height());
    // Step n colours bars n and n+1 of five: step 2 gives .oo.. with the second and third. Steps
    // outside 1 to 4 count as the nearest one, so 0 looks like 1 and 7 like 4.
    const std::pair<int, const char *> cases[] = {{0, "oo..."}, {1, "oo..."}, {2, ".oo.."},
                                                  {3, "..oo."}, {4, "...oo"}, {7, "...oo"}};
    for (const auto &[step, marks] : cases) {
        flow.LocateFlow(step);
        const QImage picture = flow.grab().toImage();
        std::string seen;
        for (const int x : {136, 271, 431, 591, 726}) {
            const QColor bar = picture.pixelColor(x, 34);
            // Tells a warm colour from grey without fixing the exact shade: in grey, red and blue
            // are nearly equal and the difference stays under 20.
            seen += bar.red() - bar.blue() > 20 ? 'o' : '.';
        }
        EXPECT_EQ(seen, marks) << step;
    }
}

} // namespace
