/*
 * Entry points through which menus and channels query or change the state of the workbench:
 * visibility, login check, choice of company, switching of version and login method, settings and
 * manual. Functions that take a QString answer by writing fields into that same parameter text,
 * which the caller then reads. Those that take an int act directly and report through messages.
 * Every entry runs its work inside Run, and the manual window is the one object kept between
 * calls.
 */
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/FrontWindow.h"
#include "controls/forms/WebAddress.h"
#include "controls/style/Look.h"
#include "frame/Guarded.h"
#include "frame/ParamText.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/HostKit.h"
#include "frame/services/PlatformManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/workbench/ICompanyViews.h"
#include "interfaces/workbench/WorkbenchEntries.h"
#include "platform/system/InstallationSettings.h"
#include "platform/system/Paths.h"
#include "platform/system/ViewMessages.h"
#include "workbench/companies/CompanyMgrView.h"
#include "workbench/companies/DeclareToken.h"
#include "workbench/companies/LoginAuth.h"

#include <QApplication>
#include <QDir>
#include <QLayout>
#include <QPointer>
#include <QUrl>

namespace {

template <class Body>
void Run(const char *operation, Body &&body)
{
    // Guarded wants a result and a fallback of the same type; the bodies have none, so true is
    // supplied here.
    Guarded(operation, nullptr, false, [&] {
        body();
        return true;
    });
}

QPointer<Tfrm_CustomedDlg> manual; // while it is open

// The manual's chapters are named after the areas of the functions: 02 of "M9300-02-01-00-00". Windows that belong to
// no page name theirs.
QString ManualChapter()
{
    // Starts at the front window and climbs through its parents; the nearest window that names a
    // chapter wins. The page position is used only if none does.
    for (const QWidget *window = FrontWindow(); window; window = window->parentWidget()) {
        if (const QString chapter = window->property("ManualChapter").toString(); !chapter.isEmpty())
            return chapter;
    }
    return GetPlatformManager()->NavigationPosition().section(u'-', 1, 1);
}

void SetVisible(QString &parameters, bool visible)
{
    parameters = SetParamText(parameters, QStringLiteral("ChannelCanVisible"),
                              visible ? QStringLiteral("1") : QStringLiteral("0"));
}

} // namespace

void CheckAuth(QString &parameters)
{
    Run("CheckAuth", [&] {
        // Both fields are written together on each regular way out. If something throws before
        // that, the text comes back without a new returncode.
        const auto answer = [&](bool passed, const QString &message) {
            parameters = SetParamText(parameters, QStringLiteral("returncode"),
                                      passed ? QStringLiteral("1") : QStringLiteral("0"));
            parameters = SetParamText(parameters, QStringLiteral("returnmsg"), message);
        };
        const QString code = GetParamText(parameters, QStringLiteral("KJYWRBM"));
        const Ref<IKjywrInfo> company = GetDKDJCompanyManager()->Companies()->FindByCode(code);
        if (!company)
            return answer(false, QStringLiteral("没有找到对应的企业。"));
        DeclareToken token;
        token.Clear();
        // The old token is cleared before the login, and the new one is kept only after a pass.
        const bool passed = LoginAuth(FrontWindow(), company.Get());
        if (passed)
            token.KeepNew();
        answer(passed, passed ? QStringLiteral("校验通过。") : QStringLiteral("校验不通过。"));
    });
}

void ShowSCJY_CL(QString &parameters)
{
    Run("ShowSCYJ_CL", [&] { SetVisible(parameters, GlobalKjywrInfo()->IsSCJYCompany()); });
}

void CanSwitchVersionVisible(QString &parameters)
{
    Run("CanSwitchVersionVisible", [&] {
        SetVisible(parameters,
                   QDir(GetPlatformManager()->PlatformPath() + QStringLiteral("AppModules/GRSDS")).exists());
    });
}

void IsShowMutiCompany(QString &parameters)
{
    // Visible for every version code except 10.
    Run("IsShowMutiCompany", [&] { SetVisible(parameters, HostKit()->AppVerTypeCode() != u"10"); });
}

void ShowMutilCompanyViewer(int mainWindow)
{
    Run("ShowMutilCompanyViewer", [&] {
        IDKDJCompanyManager *manager = GetDKDJCompanyManager();
        ICompanySelectView *selector = manager ? manager->Selector() : nullptr;
        if (!selector) {
            LogMessage(QStringLiteral("ShowMutilCompanyViewer: no company manager or no company list"));
            return GlobalUIService()->ShowInfo(QStringLiteral("系统异常，请联系主管税务机关。"));
        }
        // Cleared here and again before Enter, so that the message at the end belongs to the last
        // step taken and not to an earlier one.
        manager->ErrorInfo()->Clear();
        DeclareToken token;
        const Ref<IKjywrInfo> company = selector->Select(
            manager->LoginKind(), nullptr, SetParamText({}, QStringLiteral("ShowDelete"), QStringLiteral("1")));
        // The open views are asked only once a company was chosen, and before Enter changes
        // anything. A refusal drops the switch and resets the pending flag, just as a failed Enter
        // does; a cancelled choice touches neither.
        if (company && SendViewMessage(mainWindow, vmLeaveViews) == ViewRefuses) {
            CompanySwitchPending = false;
        } else if (company) {
            manager->ErrorInfo()->Clear();
            if (manager->Enter(company.Get(), {}, GlobalUIService()->GetProgressView()))
                token.KeepNew();
            else
                CompanySwitchPending = false;
        }
        GlobalUIService()->ShowInfo(manager->ErrorInfo()->GetMessage());
    });
}

void SwitchVersion(int)
{
    Run("SwitchVersion", [] {
        if (GlobalUIService()->Confirm(QStringLiteral(
                "系统已不支持往年业务的在线办理，只能进行本地查看和操作，如有需要，请前往办税服务厅处理")))
            GetPlatformManager()->SwitchSubApp(QStringLiteral("93"), GlobalKjywrInfo()->KJYWRBM());
    });
}

void SwitchLoginMethod(int)
{
    Run("SwitchLoginMethod", [] {
        // The question is put only in the offline state; with any other login kind the call ends
        // without effect.
        if (GetDKDJCompanyManager()->LoginKind() == lkOffline
            && GlobalUIService()->Confirm(QStringLiteral("当前为离线登录状态，是否确定要退出并切换到在线登录方式？")))
            GetPlatformManager()->Restart();
    });
}

void ShowSystemSetting(int)
{
    Run("ShowSystemSetting", [] {
        QString parameters = QStringLiteral("FunTitle=系统设置;");
        parameters = SetParamText(parameters, QStringLiteral("NoVisibleMenus"),
                                  QStringLiteral("|M9302-01-01-00-00|M9302-01-02-00-00"));
        parameters = SetParamText(parameters, QStringLiteral("curSubApp"), GetPlatformManager()->CurrentSubApp());
        // The text goes in as arguments and comes back with the outcome: after a failure its
        // ExecuteMsg holds the reason to show.
        if (!GetPlatformManager()->RunFunction(QStringLiteral("01010-01-09"), parameters))
            GlobalUIService()->ShowInfo(GetParamText(parameters, QStringLiteral("ExecuteMsg")));
    });
}

void OperationClick(int)
{
    Run("OperationClick", [] {
        // A configured address takes the place of the local manual, and then no chapter is passed
        // on.
        const QString address = InstallationSetting(QStringLiteral("Workbench/Manual"), {});
        if (!address.isEmpty())
            return OpenWebPage(QUrl(address));
        const QString page = Paths::Data() + QStringLiteral("/manual/manual.html#") + ManualChapter();
        QWidget *const dialog = QApplication::activeModalWidget();
        // Modality has to match the present situation: a manual opened beside the work is rebuilt
        // as modal once a modal dialog is active, and the reverse. Deleting it empties the
        // QPointer, so the code below creates a new one.
        if (manual && manual->isModal() != (dialog != nullptr))
            delete manual; // a dialog that was opened since would block it
        if (manual) {
            GetPlatformManager()->ShowWebPage(manual->Body(), page);
            return manual->raise();
        }
        manual = new Tfrm_CustomedDlg(QStringLiteral("frmManual"), FrontWindow());
        // Closing destroys the window, which resets the QPointer; the next call then starts
        // afresh.
        manual->setAttribute(Qt::WA_DeleteOnClose);
        manual->setWindowTitle(QStringLiteral("操作手册"));
        manual->SetBodySize({760, 600});
        manual->SetMaximizable();
        GetPlatformManager()->ShowWebPage(manual->Body(), page);
        manual->Body()->layout()->setContentsMargins(Look::Margin, Look::Gap, Look::Gap, Look::Gap);
        // Set before show, because Qt applies a change of modality only when the window is next
        // shown.
        manual->setModal(dialog); // else it stays beside the work
        manual->show();
    });
}
