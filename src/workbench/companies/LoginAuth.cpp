/*
 * Runs a declaration login for one company in a modal dialog of its own and tells the caller
 * whether it went through. The login page does the work; its LoggedIn signal closes the dialog as
 * accepted, and any other way of closing it gives false.
 */
#include "LoginAuth.h"

#include "controls/forms/CustomedDlg.h"
#include "controls/style/Look.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "workbench/login/DeclarePage.h"

#include <QBoxLayout>
#include <QLabel>

bool LoginAuth(QWidget *owner, IKjywrInfo *company)
{
    // The caller gets the same false here as after a cancelled dialog, so only the message tells
    // the two apart.
    if (!company) {
        GlobalUIService()->ShowInfo(QStringLiteral("参数异常，单位信息未指定。"));
        return false;
    }
    Tfrm_CustomedDlg dialog(QStringLiteral("frmLoginAuth"), owner);
    dialog.setWindowTitle(QStringLiteral("在线登录"));
    auto *note = new QLabel(QStringLiteral("您还未取得该单位的办税授权，请输入其申报密码。"));
    note->setWordWrap(true);
    auto *page = new TDeclarePage;
    auto *layout = new QVBoxLayout(dialog.Body());
    layout->setContentsMargins(Look::Margin, Look::Gap, Look::Margin, Look::Margin);
    layout->setSpacing(2 * Look::Gap);
    layout->addWidget(note);
    layout->addWidget(page);
    page->LoginButton()->setText(QStringLiteral("确定"));
    page->LoginButton()->setDefault(true);
    dialog.SetBodySize({420, 380});
    QObject::connect(page, &TLoginPage::LoggedIn, &dialog, &QDialog::accept);

    // The page logs in by declaration password, while the person stays logged in as before.
    IDKDJCompanyManager *manager = GetDKDJCompanyManager();
    // Must be read before Enter. It is put back once the dialog has closed, after a cancel as well
    // as after a login.
    const TLoginKind kind = manager->LoginKind();
    page->Enter(company);
    const bool accepted = dialog.ShowModal() == mrOk;
    manager->SetLoginKind(kind);
    return accepted;
}
