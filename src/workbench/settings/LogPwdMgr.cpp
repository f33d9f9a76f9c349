/*
 * The page that switches the local login password on and off and changes it. The operator manager
 * holds the password, and its HasPassword decides whether the page offers a first password or a
 * change. Ticking the box only opens the fields, and Save stores the password once Fault finds
 * nothing wrong. Unticking goes through Abandon, which asks for the present password before it
 * removes it. ShowState brings captions, visibility and contents in line after each of these
 * steps.
 */
#include "LogPwdMgr.h"

#include "SettingsPage.h"
#include "controls/fields/KRVCheckBox.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVSpeedButton.h"
#include "controls/style/Look.h"
#include "frame/Guarded.h"
#include "frame/services/CZYManager.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"

#include <QApplication>
#include <QClipboard>
#include <QFormLayout>
#include <QLabel>

// Members are initialised in the order of their declaration, so m_form has to stay declared before
// the three password fields, which AddPassword puts into it. Their order there is also the order
// of the rows.
Tfrm_LogPwdMgr::Tfrm_LogPwdMgr()
    : Tfrm_CustomedViewer(QStringLiteral("frmLogPwdMgr")), m_use(new TKRVCheckBox), m_form(new QFormLayout),
      m_old(AddPassword(m_form, "edtYMM")), m_new(AddPassword(m_form, "edtXMM")),
      m_again(AddPassword(m_form, "edtQRMM")), m_open(new TKRVCheckBox),
      m_save(new TKRVSpeedButton(QStringLiteral("保存")))
{
    m_use->setObjectName(QStringLiteral("chkLogPwd"));
    m_use->setText(QStringLiteral("启用登录密码"));
    m_open->setText(QStringLiteral("显示密码"));
    m_save->setObjectName(QStringLiteral("btnSave"));
    auto *rule = new QLabel(QStringLiteral("（密码8-20位，由字母、数字和符号中的至少两种组成。）"));
    rule->setForegroundRole(QPalette::PlaceholderText);
    m_form->setVerticalSpacing(2 * Look::Gap);
    m_form->setLabelAlignment(Qt::AlignRight | Qt::AlignVCenter);
    m_form->addRow(QString(), rule);
    m_form->addRow(QString(), m_open);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(Look::Margin, Look::Margin, Look::Margin, Look::Margin);
    layout->setSpacing(Look::Margin);
    layout->addWidget(m_use);
    layout->addLayout(m_form);
    layout->addWidget(m_save, 0, Qt::AlignLeft);
    layout->addStretch();

    // Only the repeat field is watched; eventFilter compares against it.
    m_again->installEventFilter(this);
    const bool used = GetCZYManager()->HasPassword();
    m_use->setChecked(used);
    ShowState(used);
    // "clicked" comes from the user alone, not from setChecked, so setting the box in code does
    // not run Use.
    connect(m_use, &QAbstractButton::clicked, this, &Tfrm_LogPwdMgr::Use);
    connect(m_save, &QAbstractButton::clicked, this, &Tfrm_LogPwdMgr::Save);
    // "toggled", unlike "clicked", also reports changes made in code. ShowState relies on that:
    // when it unticks the box, the fields are masked again.
    connect(m_open, &QAbstractButton::toggled, this, [this](bool open) {
        for (QLineEdit *edit : {m_old, m_new, m_again})
            edit->setEchoMode(open ? QLineEdit::Normal : QLineEdit::Password);
    });
}

// The password has to be typed twice, not copied.
bool Tfrm_LogPwdMgr::eventFilter(QObject *watched, QEvent *event)
{
    // QEvent::Enter is the mouse pointer entering the field, not the Enter key. The whole
    // clipboard is emptied then, whatever it held.
    if (watched == m_again && event->type() == QEvent::Enter)
        QApplication::clipboard()->clear();
    return Tfrm_CustomedViewer::eventFilter(watched, event);
}

QLineEdit *Tfrm_LogPwdMgr::AddPassword(QFormLayout *form, const char *name)
{
    auto *edit = new TKRVEdit;
    edit->setObjectName(QString::fromLatin1(name));
    // Matches the upper limit of 20 in the rule shown below the fields.
    edit->setMaxLength(20);
    edit->setMaximumWidth(320);
    edit->setEchoMode(QLineEdit::Password);
    // The blank is needed: for an empty text the form layout creates no label, and ShowState looks
    // the label up to give it its caption.
    form->addRow(QStringLiteral(" "), edit);
    return edit;
}

// Chooses between first password and change by HasPassword, not by the argument, which only says
// whether the fields and the save button can be used. Call it after each change to the stored
// password.
void Tfrm_LogPwdMgr::ShowState(bool editable)
{
    const bool changes = GetCZYManager()->HasPassword();
    const auto caption = [&](QLineEdit *edit, const QString &text) {
        qobject_cast<QLabel *>(m_form->labelForField(edit))->setText(text);
    };
    caption(m_old, QStringLiteral("请输入原密码："));
    caption(m_new, changes ? QStringLiteral("请输入新密码：") : QStringLiteral("请输入登录密码："));
    caption(m_again, changes ? QStringLiteral("请确认新密码：") : QStringLiteral("请确认登录密码："));
    m_old->setVisible(changes);
    // The label is hidden separately, since hiding the field leaves its caption standing.
    m_form->labelForField(m_old)->setVisible(changes);
    m_open->setChecked(false);
    m_save->setEnabled(editable);
    for (QLineEdit *edit : {m_old, m_new, m_again}) {
        edit->clear();
        edit->setEnabled(editable);
    }
}

// Ticking stores no password; HasPassword stays as it was until Save. Unticking needs the password
// only if one is stored, otherwise the fields are just closed.
void Tfrm_LogPwdMgr::Use(bool use)
{
    if (use) {
        GlobalUIService()->ShowInfo(QStringLiteral("系统已为您启用登录密码验证功能，请先设置登录密码，保存成功后，"
                                                   "您下次需输入密码，验证通过后方可进入系统。"));
        GetGlobalVars()->WriteDKDJLog(QStringLiteral("启用登录密码验证功能。"));
    } else if (GetCZYManager()->HasPassword() && !Abandon()) {
        // The click has already removed the tick, so it is put back when the password was not
        // given up. The fields keep their contents, as ShowState is skipped.
        m_use->setChecked(true);
        return;
    }
    ShowState(use);
    if (use)
        m_new->setFocus();
}

// Asks until the password is right or the dialog is cancelled. An empty or wrong entry gets a
// message and another round; cancelling or a failed removal returns false, and Use then restores
// the tick.
bool Tfrm_LogPwdMgr::Abandon()
{
    ICZYManager *operators = GetCZYManager();
    for (QString password; GlobalUIService()->InputDialog(QStringLiteral("登录密码"), password, {}, true);) {
        if (password.trimmed().isEmpty()) {
            GlobalUIService()->ShowInfo(QStringLiteral("登录密码不能为空！"));
        } else if (operators->VerifyPassword(password.trimmed()) != 0) {
            GlobalUIService()->ShowInfo(operators->ErrorInfo()->GetMessage());
        } else if (operators->SetPassword({}) != 0) {
            LogMessage(QStringLiteral("[Tfrm_LogPwdMgr.chkLogPwdClick]") + operators->ErrorInfo()->GetMessage());
            GlobalUIService()->ShowInfo(QStringLiteral("保存设置失败。"));
            return false;
        } else {
            GlobalUIService()->ShowInfo(QStringLiteral("登录密码验证功能已取消，请注意系统使用安全！"));
            GetGlobalVars()->WriteDKDJLog(QStringLiteral("取消登录密码验证功能。"));
            return true;
        }
    }
    return false;
}

// Returns the first fault found, or an empty string. The field is set ahead of each group of
// checks, so it fits whichever message is returned; without a fault it has no meaning.
QString Tfrm_LogPwdMgr::Fault(QLineEdit *&field) const
{
    ICZYManager *operators = GetCZYManager();
    const bool changes = operators->HasPassword();
    const QString old = m_old->text().trimmed();
    const QString password = m_new->text().trimmed();
    field = m_old;
    if (changes && old.isEmpty())
        return QStringLiteral("请输入原密码。");
    field = m_new;
    // Two empty entries are equal and pass on to the next check, which asks for a password. "abc"
    // against an empty repeat stops here as a mismatch.
    if (password != m_again->text().trimmed())
        return QStringLiteral("两次输入的密码不一致。");
    if (password.isEmpty())
        return changes ? QStringLiteral("请输入新密码。") : QStringLiteral("请输入登录密码。");
    // VerifyPassword returns 0 for the stored password, so success here means that the new one is
    // the old one.
    if (changes && operators->VerifyPassword(password) == 0)
        return QStringLiteral("新密码不能等于原密码。");
    if (operators->CheckPasswordRule(password) != 0)
        return operators->ErrorInfo()->GetMessage();
    field = m_old;
    return changes && operators->VerifyPassword(old) != 0 ? QStringLiteral("原密码错误。") : QString();
}

void Tfrm_LogPwdMgr::Save()
{
    ICZYManager *operators = GetCZYManager();
    QLineEdit *field = nullptr;
    const QString fault = Fault(field);
    if (!fault.isEmpty()) {
        GlobalUIService()->ShowInfo(fault);
        field->setFocus();
        return field->selectAll();
    }
    // Asked before SetPassword, because afterwards a first password could not be told from a
    // change.
    const bool changes = operators->HasPassword();
    operators->SetQuestionAnswered(1);
    if (operators->SetPassword(m_new->text().trimmed()) != 0) {
        LogMessage(QStringLiteral("[Tfrm_LogPwdMgr.btnSaveClick]") + operators->ErrorInfo()->GetMessage());
        return GlobalUIService()->ShowInfo(QStringLiteral("密码保存失败。"));
    }
    GlobalUIService()->ShowInfo(changes ? QStringLiteral("修改密码成功。") : QStringLiteral("保存密码成功。"));
    // Empties the fields and, now that a password exists, shows the field for the old one.
    ShowState(true);
}

extern "C" TELQUIN_API int ShowLogPwdMgr(int, const QString &, QString &)
{
    return Guarded("ShowLogPwdMgr", nullptr, -1, []() -> int {
        auto *const page = new Tfrm_LogPwdMgr;
        // Nothing here keeps the pointer, so the page deletes itself when it is closed; the caller
        // gets only its id.
        page->setAttribute(Qt::WA_DeleteOnClose);
        return page->Id();
    });
}
static const SettingsEntry showLogPwdMgr({"M9302-04-02-00-00", "登录密码", 100, &ShowLogPwdMgr});
