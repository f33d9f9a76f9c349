#include "Desk.h"
#include "fixtures/ManyPersons.h"
#include "frame/services/CZYManager.h"
#include "workbench/login/AccountPage.h"
#include "workbench/settings/LogPwdMgr.h"
#include "workbench/login/OfflinePages.h"
#include "workbench/login/VirtualKeyboard.h"

#include <QComboBox>
#include <QLineEdit>

namespace {

using LocalPasswordTest = Desk;

// Two persons are registered: both have to be named before another local password can be set.
TEST_F(LocalPasswordTest, WhoForgotItNamesPersonsOfTheRegister)
{
    ASSERT_NE(Register(Printer), nullptr);
    AddPersons(1, 2);
    ICZYManager *operators = GetCZYManager();
    ASSERT_EQ(operators->SetPassword("Old#2024"), 0);
    const auto name = [](QWidget &window, const char *row, int person, const QString &type) {
        const auto find = [&](const QString &field) { return window.findChild<QWidget *>(field + row); };
        qobject_cast<QLineEdit *>(find("edtXM"))->setText(QStringLiteral("人员00000%1").arg(person));
        qobject_cast<QComboBox *>(find("cbbZZLX"))->setCurrentText(type);
        qobject_cast<QLineEdit *>(find("edtZZHM"))->setText(QStringLiteral("31010119900100000%1").arg(person));
    };
    const QString identityCard = QStringLiteral("居民身份证");
    ModalDriver user{[&](QWidget &window) {
                         EXPECT_FALSE(window.findChild<QWidget *>("edtXM3"));
                         name(window, "1", 0, identityCard);
                         SavePicture(window, "reset-password");
                         Click(window, "btnNext");
                         name(window, "2", 0, identityCard);
                         Click(window, "btnNext");
                         name(window, "2", 1, QStringLiteral("中国护照"));
                         Click(window, "btnNext");
                         name(window, "2", 1, identityCard);
                         Click(window, "btnNext");
                         Find<QLineEdit>(window, "edtXMM")->setText("New#2024");
                         Click(window, "btnNext");
                         Find<QLineEdit>(window, "edtQRMM")->setText("New#2024");
                         Click(window, "btnNext");
                         Click(window, "btnNext");
                     },
                     Says("姓名、证件类型、证件号码不能为空！"), Says("在系统中不存在"), Says("证件类型：中国护照"),
                     Says("两次输入的密码不一致。")};
    TOfflineLoginPage page;
    page.Enter(nullptr);
    Find<QLineEdit>(page, "edtConventionPassword")->setText("Old#2024");
    Find<QAbstractButton>(page, "lblForgotten")->click();
    EXPECT_TRUE(user.Done());
    EXPECT_EQ(Find<QLineEdit>(page, "edtConventionPassword")->text(), "");
    EXPECT_EQ(operators->VerifyPassword("New#2024"), 0);
}

TEST_F(LocalPasswordTest, IsSetChangedAndAbandonedInTheSettings)
{
    Tfrm_LogPwdMgr page;
    page.show();
    auto *use = Find<QAbstractButton>(page, "chkLogPwd");
    const auto refuses = [&](const char *text, const QString &old, const QString &password, const QString &again) {
        ModalDriver user{Says(QString::fromUtf8(text))};
        Find<QLineEdit>(page, "edtYMM")->setText(old);
        Find<QLineEdit>(page, "edtXMM")->setText(password);
        Find<QLineEdit>(page, "edtQRMM")->setText(again);
        Click(page, "btnSave");
        EXPECT_TRUE(user.Done()) << text;
    };
    {
        ModalDriver user{Says("请先设置登录密码")};
        use->click();
        EXPECT_TRUE(user.Done());
    }
    refuses("请输入登录密码。", {}, {}, {});
    refuses("密码8-20位", {}, "short", "short");
    refuses("保存密码成功。", {}, "First#2024", "First#2024");
    SavePicture(page, "login-password");
    refuses("请输入原密码。", {}, "Next#2024", "Next#2024");
    refuses("两次输入的密码不一致。", "First#2024", "Next#2024", "next#2024");
    refuses("新密码不能等于原密码。", "wrong", "First#2024", "First#2024");
    refuses("原密码错误。", "wrong", "Next#2024", "Next#2024");
    refuses("修改密码成功。", "First#2024", "Next#2024", "Next#2024");

    // Only who knows it may do without.
    const auto type = [](const QString &password) {
        return [password](QWidget &window) {
            Type(window, password);
            Press(window, Qt::Key_Return);
        };
    };
    ModalDriver user{type("First#2024"), Says("密码错误。"), [](QWidget &window) { window.close(); }, type("Next#2024"),
                     Says("登录密码验证功能已取消")};
    use->click();
    EXPECT_TRUE(use->isChecked() && GetCZYManager()->HasPassword());
    use->click();
    EXPECT_FALSE(use->isChecked() || GetCZYManager()->HasPassword());
    EXPECT_TRUE(user.Done());
}

// The next Enter doesn't log in without the code.
TEST_F(LocalPasswordTest, EnterLeadsToTheCodeThatIsNeeded)
{
    TAccountPage page;
    page.show();
    page.Enter(nullptr);
    Find<QLineEdit>(page, "edtAccount")->setText("13800138000");
    Find<QLineEdit>(page, "edtPassword")->setText("wrong");
    ModalDriver user{Says("密码错误")};
    Click(page, "btnStatic");
    EXPECT_TRUE(user.Done());
    Find<QLineEdit>(page, "edtPassword")->setFocus();
    Press(page, Qt::Key_Return);
    QCoreApplication::processEvents();
    EXPECT_EQ(page.focusWidget(), Find<QWidget>(page, "edtAccountYZM"));
}

// Typed with the mouse, whatever places the keys have.
TEST_F(LocalPasswordTest, IsTypedOnTheScreen)
{
    TPasswordEdit edit;
    edit.show();
    const auto open = [&] {
        TvirKeyboardForm::Toggle(&edit);
        return edit.findChild<TvirKeyboardForm *>();
    };
    TvirKeyboardForm *keyboard = open();
    ASSERT_TRUE(keyboard);
    SavePicture(*keyboard, "keyboard");
    const auto press = [&](int key) {
        QTest::mouseClick(keyboard, Qt::LeftButton, {}, TvirKeyboardForm::Cell(key).center());
    };
    const QStringList keys = keyboard->Keys();
    ASSERT_EQ(keys.size(), 68);
    EXPECT_FALSE(keys[31][0].isLetterOrNumber());
    EXPECT_TRUE(keys[32][0].isLetter() && keys[57][0].isLetter() && keys[58][0].isDigit());
    press(static_cast<int>(keys.indexOf("a")));
    press(70); // capitals
    press(static_cast<int>(keys.indexOf("b")));
    press(static_cast<int>(keys.indexOf("7")));
    press(static_cast<int>(keys.indexOf("#")));
    EXPECT_EQ(edit.text(), "aB7#");
    press(68); // back
    press(69); // blank
    EXPECT_EQ(edit.text(), "aB7 ");
    EXPECT_FALSE(open()) << "the same field hides it";
    const QPointer<TvirKeyboardForm> again = open();
    EXPECT_NE(again->Keys(), keys);
    QTest::keyClick(&edit, Qt::Key_Escape);
    EXPECT_FALSE(again && again->isVisible());
}

} // namespace
