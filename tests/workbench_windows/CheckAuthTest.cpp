/*
 * Drives CheckAuth through its password window with scripted answers and compares the login token
 * before and after. CheckAuth takes the company's number from a parameter text and writes
 * returncode and returnmsg back into the same text.
 */
#include "Desk.h"
#include "fixtures/PracticeLogin.h"
#include "frame/ParamText.h"
#include "frame/services/SBMMManager.h"
#include "interfaces/workbench/WorkbenchEntries.h"

#include <QLineEdit>

namespace {

using CheckAuthTest = Desk;

// Whoever gives up stays logged in as before; the right password replaces the login.
TEST_F(CheckAuthTest, ChangesTheLoginByTheRightPasswordOnly)
{
    const PracticeLogin login(lkDeclarePassword);
    ASSERT_NE(Register(Caterer), nullptr);
    const QString token = GetSBMMManager()->Token();
    // Joins code and message: "0校验不通过。" is returncode 0 followed by its returnmsg.
    const auto check = [](const QString &company) {
        QString parameters = "KJYWRBM=" + company;
        CheckAuth(parameters);
        return GetParamText(parameters, "returncode") + GetParamText(parameters, "returnmsg");
    };
    const auto type = [](const QString &password) {
        // Captures a copy of the password, since the handler runs after type has returned.
        return [password](QWidget &window) {
            Find<QLineEdit>(window, "edtSBMM")->setText(password);
            Click(window, "btnSBMM");
            window.close();
        };
    };
    // The first two handlers serve the first check of Caterer, the third its second check. The
    // number "1" has none: it has to be refused without a window.
    ModalDriver user{type("wrong"), Says("密码错误"), [](QWidget &window) {
                         // the picture of this company's next login
                         auto *code = Find<QLineEdit>(window, "edtYZM");
                         ASSERT_TRUE(code->isVisible());
                         window.close();
                     }};
    EXPECT_EQ(check("1"), "0没有找到对应的企业。");
    EXPECT_EQ(check(Caterer), "0校验不通过。");
    EXPECT_EQ(check(Caterer), "0校验不通过。");
    EXPECT_EQ(GetSBMMManager()->Token(), token);
    EXPECT_TRUE(user.Done());

    ModalDriver other{type("Practice123")};
    EXPECT_EQ(check(Printer), "1校验通过。");
    EXPECT_NE(GetSBMMManager()->Token(), token);
    EXPECT_NE(GetSBMMManager()->Token(), "");
}

} // namespace
