/*
 * Replaces a forgotten local password after the user has named persons already known to the
 * system. ShowResetPassword asks the operator manager how many are needed and opens a modal dialog
 * of three pages: identity, new password, success. NextStep moves through them with one button,
 * and a page is left just when its check succeeds. With no persons to name, the dialog begins at
 * the password page.
 */
#include "ResetPassword.h"

#include "LoginPage.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/style/Look.h"
#include "frame/services/CZYManager.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"

#include <QGridLayout>
#include <QLabel>
#include <QStackedWidget>

TfrmResetPassword::TfrmResetPassword(int persons, QWidget *owner)
    : Tfrm_CustomedDlg(QStringLiteral("frmResetPassword"), owner), m_pages(new QStackedWidget)
{
    setWindowTitle(QStringLiteral("重置登录密码"));
    auto *done = new QLabel(QStringLiteral("<b>新密码设置成功！</b><br><br>现在您可使用新密码重新登录系统"));
    done->setTextFormat(Qt::RichText);
    done->setAlignment(Qt::AlignCenter);
    // NextStep and the start page go by these positions: 0 is the identity, 1 the password, 2 the
    // success message. A page put in between would shift them.
    m_pages->addWidget(NewIdentityPage(persons));
    m_pages->addWidget(NewPasswordPage());
    m_pages->addWidget(done);
    auto *layout = new QVBoxLayout(Body());
    layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
    layout->addWidget(m_pages);
    SetBodySize({620, 240});
    m_next = AddButton("btnNext", QStringLiteral("下一步"));
    m_cancel = AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose);
    connect(m_next, &QAbstractButton::clicked, this, &TfrmResetPassword::NextStep);
    connect(m_cancel, &QAbstractButton::clicked, this, &QDialog::reject);
    // m_rows is empty when persons is 0, so its first element may be touched just in the other
    // case. Both page builders must have run by now, as they fill m_rows and m_password.
    m_pages->setCurrentIndex(persons > 0 ? 0 : 1);
    (persons > 0 ? m_rows[0].name : m_password)->setFocus();
}

// Builds one line of fields per person and keeps the fields in m_rows for CheckIdentity. The hint
// takes grid row 0 and the titles row 1, so persons begin at row 2: three of them fill rows 2 to
// 4, and row 5 takes the spare height.
QWidget *TfrmResetPassword::NewIdentityPage(int persons)
{
    auto *page = new QWidget;
    auto *grid = new QGridLayout(page);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setVerticalSpacing(12);
    grid->addWidget(new QLabel(QStringLiteral("请先输入当前系统中已存在的人员信息，以完成身份验证：")), 0, 0, 1, 3);
    const QStringList titles{QStringLiteral("姓名"), QStringLiteral("证件类型"), QStringLiteral("证件号码")};
    for (int column = 0; column < 3; ++column)
        grid->addWidget(new QLabel(titles[column]), 1, column);
    const QStringList types = GetZZLXCodeDict()->GetNameList().split(QStringLiteral("\r\n"), Qt::SkipEmptyParts);
    for (int row = 0; row < persons; ++row) {
        const PersonRow edits{new TKRVEdit, new TKRVComboBox, new TKRVEdit};
        edits.name->setObjectName(QStringLiteral("edtXM%1").arg(row + 1));
        edits.documentType->setObjectName(QStringLiteral("cbbZZLX%1").arg(row + 1));
        edits.number->setObjectName(QStringLiteral("edtZZHM%1").arg(row + 1));
        // Placed before the real types, so that a new box shows a request to choose and not a type
        // nobody picked.
        edits.documentType->addItem(QStringLiteral("－请选择－"));
        edits.documentType->addItems(types);
        grid->addWidget(edits.name, row + 2, 0);
        grid->addWidget(edits.documentType, row + 2, 1);
        grid->addWidget(edits.number, row + 2, 2);
        m_rows.push_back(edits);
    }
    grid->setColumnStretch(0, 2);
    grid->setColumnStretch(1, 3);
    grid->setColumnStretch(2, 3);
    grid->setRowStretch(persons + 2, 1);
    return page;
}

QWidget *TfrmResetPassword::NewPasswordPage()
{
    auto *page = new QWidget;
    auto *grid = new QGridLayout(page);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setVerticalSpacing(12);
    // Each field takes two grid rows, its own and one for the rule below it. The calls with 0 and
    // 2 therefore fill rows 0 to 3, and row 4 takes the rest of the height.
    const auto add = [&](int row, const char *name, const QString &caption) {
        auto *edit = new TPasswordEdit;
        edit->setObjectName(QString::fromLatin1(name));
        edit->setMaxLength(20);
        auto *rule = new QLabel(QStringLiteral("（密码8-20位，由字母、数字和符号中的至少两种组成。）"));
        rule->setForegroundRole(QPalette::PlaceholderText);
        grid->addWidget(new QLabel(caption), row, 0, Qt::AlignRight);
        grid->addWidget(edit, row, 1);
        grid->addWidget(rule, row + 1, 1);
        return edit;
    };
    m_password = add(0, "edtXMM", QStringLiteral("请输入登录密码："));
    m_again = add(2, "edtQRMM", QStringLiteral("请确认登录密码："));
    grid->setRowStretch(4, 1);
    return page;
}

// On pages 0 and 1 the button runs that page's check and moves on if it succeeds; on page 2 it
// closes the dialog. After a failed check the page stays, as the check itself has told the user
// why.
void TfrmResetPassword::NextStep()
{
    const int step = m_pages->currentIndex();
    if (step == 2)
        return accept();
    if (!(step == 0 ? CheckIdentity() : SavePassword()))
        return;
    m_pages->setCurrentIndex(step + 1);
    if (step == 0) {
        m_password->setFocus();
    } else {
        // The new password has been set by now and there is nothing left to cancel. The remaining
        // button becomes the one that confirms and closes.
        m_cancel->hide();
        m_next->setText(QStringLiteral("确定"));
        m_next->setFocus();
    }
}

// Hands over all rows at once, with each document type translated from its shown name to its code.
// The manager judges them together, so the message doesn't depend on a single row here.
bool TfrmResetPassword::CheckIdentity() const
{
    QList<NamedPerson> persons;
    for (const PersonRow &row : m_rows)
        persons.append({row.name->text().trimmed(), GetZZLXCodeDict()->GetCodeByName(row.documentType->currentText()),
                        row.number->text().trimmed()});
    if (GetCZYManager()->VerifyPersons(persons) == 0)
        return true;
    GlobalUIService()->ShowInfo(GetCZYManager()->ErrorInfo()->GetMessage());
    return false;
}

// Both entries are trimmed before they are compared, so blanks around one of them don't matter.
// Two empty fields are equal and pass the first test, which is why emptiness is tested next. The
// manager's SetPassword comes last, after the rule has been met; its failure gets a fixed text, a
// broken rule the manager's own.
bool TfrmResetPassword::SavePassword()
{
    ICZYManager *operators = GetCZYManager();
    const QString password = m_password->text().trimmed();
    QString message;
    if (password != m_again->text().trimmed())
        message = QStringLiteral("两次输入的密码不一致。");
    else if (password.isEmpty())
        message = QStringLiteral("请输入登录密码。");
    else if (operators->CheckPasswordRule(password) != 0)
        message = operators->ErrorInfo()->GetMessage();
    else if (operators->SetPassword(password) != 0)
        message = QStringLiteral("密码保存失败。");
    else
        return true;
    GlobalUIService()->ShowInfo(message);
    m_password->setFocus();
    return false;
}

// A negative count signals an error that the manager can explain. Zero is valid and leads straight
// to the new password. The dialog is a temporary that lives until ShowModal returns.
void ShowResetPassword(QWidget *owner)
{
    const int persons = GetCZYManager()->PersonsToName();
    if (persons < 0)
        GlobalUIService()->ShowInfo(GetCZYManager()->ErrorInfo()->GetMessage());
    else
        TfrmResetPassword(persons, owner).ShowModal();
}
