/*
 * Takes the dialog for a forgotten local password from its first page to its end and checks the
 * new password with the operator manager. The first handler of the driver makes the clicks, and
 * the four expected messages follow in the order in which those clicks raise them.
 */
#include "workbench/login/ResetPassword.h"
#include "Desk.h"
#include "fixtures/ManyPersons.h"
#include "frame/services/CZYManager.h"

#include <QComboBox>
#include <QLineEdit>

namespace {

using ResetPasswordTest = Desk;

// Two persons are registered: both have to be named before another local password can be set.
TEST_F(ResetPasswordTest, NamesThePersonsOfTheRegister)
{
    ASSERT_NE(Register(Printer), nullptr);
    AddPersons(1, 2);
    ICZYManager *operators = GetCZYManager();
    ASSERT_EQ(operators->SetPassword("Old#2024"), 0);
    // The row is the suffix of the field names: "1" fills edtXM1, cbbZZLX1 and edtZZHM1. Person 0
    // becomes 人员000000 with the number 310101199001000000.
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
                         // Person 0 again: naming the same person twice doesn't count as naming
                         // two.
                         name(window, "2", 0, identityCard);
                         Click(window, "btnNext");
                         name(window, "2", 1, QStringLiteral("中国护照"));
                         Click(window, "btnNext");
                         name(window, "2", 1, identityCard);
                         Click(window, "btnNext");
                         Find<QLineEdit>(window, "edtXMM")->setText("New#2024");
                         Click(window, "btnNext");
                         // The click before came with the repetition still blank, which is the
                         // mismatch the last message reports.
                         Find<QLineEdit>(window, "edtQRMM")->setText("New#2024");
                         Click(window, "btnNext");
                         Click(window, "btnNext");
                     },
                     Says("姓名、证件类型、证件号码不能为空！"), Says("在系统中不存在"), Says("证件类型：中国护照"),
                     Says("两次输入的密码不一致。")};
    // Blocks until the dialog has closed, so the driver has to stand ready before this call.
    ShowResetPassword(nullptr);
    EXPECT_TRUE(user.Done());
    EXPECT_EQ(operators->VerifyPassword("New#2024"), 0);
}

} // namespace
