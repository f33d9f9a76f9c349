#include "interfaces/workbench/WorkbenchEntries.h"

#include "ExitBackup.h"
#include "ModuleLog.h"
#include "RegionLauncher.h"
#include "Repairs.h"
#include "frame/Guarded.h"
#include "frame/ParamText.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/HostKit.h"
#include "frame/services/IdentityManager.h"
#include "interfaces/basefuncs/IBaseFuncs.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISysConfig.h"
#include "workbench/companies/CompanyMgrView.h"
#include "workbench/companies/DeclareToken.h"
#include "workbench/companies/Departments.h"
#include "workbench/companies/OperatorForms.h"
#include "workbench/companies/RegisteCompany.h"
#include "workbench/companies/SelectQYXX.h"
#include "workbench/home/KRVHomePage.h"
#include "workbench/login/LoginViewer.h"
#include "workbench/settings/DatabaseVersion.h"

#include <QFileInfo>
#include <QPointer>
#include <QProcess>

namespace {

// Made at the login, shown again and again, gone with the module.
struct Windows {
    Windows()
    {
        IDKDJCompanyManager *manager = GetDKDJCompanyManager();
        manager->SetRegisterCompanyView(&wizard);
        manager->SetCompanySelectView(&companies);
        manager->SetLoginViewer(&login);
        manager->SetBureauCompanyPicker(&registrations);
        manager->SetBranchSetView(&department);
        manager->SetDepartmentPicker(&departments);
        manager->SetOperatorCollectView(&person);
        manager->SetWelcomeView(&welcome);
    }
    ~Windows()
    {
        if (IDKDJCompanyManager *manager = GetDKDJCompanyManager()) {
            manager->SetRegisterCompanyView(nullptr);
            manager->SetCompanySelectView(nullptr);
            manager->SetLoginViewer(nullptr);
            manager->SetBureauCompanyPicker(nullptr);
            manager->SetBranchSetView(nullptr);
            manager->SetDepartmentPicker(nullptr);
            manager->SetOperatorCollectView(nullptr);
            manager->SetWelcomeView(nullptr);
            manager->SetOnLogined(nullptr);
        }
    }
    Q_DISABLE_COPY_MOVE(Windows)

    TFrmRegisteCompany wizard;
    TFrmCompanyMgrView companies;
    Tfrm_LoginViewer login;
    TfrmSelectQYXX registrations;
    TFrmAddCompanyBMXX department;
    Tfrm_SelectBM departments;
    Tfrm_CZYDataCollect person;
    TfrmDkdjWelcome welcome;
};

std::unique_ptr<Windows> windows;
QPointer<Tfrm_KRVHomePage> homePage; // belongs to the main window

int OnLoginedEvent(int)
{
    return Guarded("OnLoginedEvent", nullptr, -1, [] {
        if (homePage) {
            PostViewMessage(homePage->Id(), hmRefresh);
            PostViewMessage(homePage->Id(), hmFetchNews);
        }
        return 0;
    });
}

void CloseDatabase()
{
    GlobalDKDJMechanism()->Database()->SetOpen(false); // it opens again by itself
}

// Some hosts let the user in without a login.
bool MayEnterWithoutLogin()
{
    return GlobalSysConfig()->HostLogin() && GlobalDKDJSubAppInfo()->IsAltHost();
}

// Where several people share the computer their data is cleared afterwards. False when the user wants a copy and
// there is none.
bool LeaveHall()
{
    const int answer = GlobalUIService()->ShowButtons(
        QStringLiteral("提醒"),
        QStringLiteral("退出后，系统中的数据将自动清空。如希望保留数据，请先通过【备份恢复】功能进行备份并拷走数据后，"
                       "再退出系统。"),
        QStringLiteral("我要备份;我要退出;"));
    if (answer == 1) {
        if (homePage)
            homePage->StopRequests();
        CloseDatabase();
        if (!BackupAllDatabases())
            return false;
    }
    const QFileInfo tool(GlobalDKDJSubAppInfo()->Path() + QStringLiteral("/Data/HallTool.exe"));
    QProcess::startDetached(tool.filePath(), {QStringLiteral("Event=OnExit")}, tool.path());
    return true;
}

const bool finalProc = [] {
    RegisterFinalProc([] {
        GetGlobalVars()->SetDBErrorHandler(nullptr);
        windows.reset();
        delete homePage;
    });
    return true;
}();

} // namespace

bool InitSubApp()
{
    const bool started = Guarded("InitSubApp", nullptr, false, [] {
        WriteModuleLog(QStringLiteral("InitSubApp"));
        HostKit()->SplashStatus(QStringLiteral("正在初始化系统..."));
        IDKDJCompanyManager *manager = GetDKDJCompanyManager();
        const bool ready = manager && manager->Init();
        HostKit()->CloseSplash();
        if (!ready) {
            WriteModuleLog(QStringLiteral("init failed!"));
            GlobalUIService()->ShowInfo(manager ? manager->ErrorInfo()->GetMessage()
                                                : QStringLiteral("初始化基础服务组件异常，请联系主管税务机关。"));
        }
        return ready;
    });
    if (started) {
        RepairData();
        ExecuteFuWuZhongXin();
    }
    Tfrm_KRVHomePage::SetCurrentState(0);
    return started;
}

void ExtraInit(QString &parameters)
{
    const bool loggedIn = Guarded("ExtraInit", nullptr, false, [&parameters] {
        DebugLog(QStringLiteral("ExtraInit 参数：") + parameters);
        HostKit()->SplashStatus(QStringLiteral("正在初始化，请稍候..."));
        if (!windows)
            windows = std::make_unique<Windows>();
        IDKDJCompanyManager *manager = GetDKDJCompanyManager();
        manager->SetOnLogined(&OnLoginedEvent);
        GetGlobalVars()->SetDBErrorHandler(&ShowDBErrorInterceptor);
        manager->ErrorInfo()->Clear();
        const bool entered = manager->Login(GlobalUIService()->GetProgressView());
        GlobalUIService()->ShowInfo(manager->ErrorInfo()->GetMessage());
        if (!entered && !MayEnterWithoutLogin())
            return false;
        LogMessage(QStringLiteral("进入系统!"));
        return true;
    });
    parameters = SetParamText(parameters, QStringLiteral("ExecuteRet"),
                              loggedIn ? QStringLiteral("True") : QStringLiteral("False"));
    if (!loggedIn)
        parameters = SetParamText(parameters, QStringLiteral("returncode"), QStringLiteral("1"));
    HostKit()->CloseSplash();
}

// The login window above the work that is open. Who doesn't get in again works on offline, and the main window
// says so.
void LoginAgain(QString &parameters)
{
    const bool back = Guarded("LoginAgain", nullptr, false, [] {
        if (!windows || windows->login.isVisible())
            return false;
        IDKDJCompanyManager *manager = GetDKDJCompanyManager();
        const Ref<IKjywrInfo> current = manager->Companies()->FindByKey(GlobalKjywrInfo()->KJYWRID());
        Ref<IKjywrInfo> company = current;
        DeclareToken token;
        const bool entered = current && windows->login.ShowLogin(company, {}) == 0 && manager->LoginKind() != lkOffline
            && ((manager->LoginKind() == lkDeclarePassword && company == current)
                || windows->companies.Select(manager->LoginKind(), current.Get(), {}) == current);
        if (entered)
            token.KeepNew();
        else
            manager->SetLoginKind(lkOffline);
        OnLoginedEvent(0);
        return entered;
    });
    parameters =
        SetParamText(parameters, QStringLiteral("ExecuteRet"), back ? QStringLiteral("True") : QStringLiteral("False"));
}

bool ShowFrmView(int, const QString &parameters)
{
    return Guarded("ShowFrmView", nullptr, false, [&] {
        if (!homePage) {
            homePage = new Tfrm_KRVHomePage;
            GlobalDKDJSubAppInfo()->SetMainViewHandle(homePage->Id());
        }
        HostKit()->ModuleFormShowProc(homePage->Id(), parameters);
        return true;
    });
}

bool FreeDLLProc()
{
    const bool leaves = Guarded("FreeDLLProc", nullptr, false, [] {
        Tfrm_KRVHomePage::SetCurrentState(3);
        if (GetGlobalVars()->HallToolExists() && !CompanySwitchPending && !LeaveHall())
            return false;
        CloseDatabase();
        GlobalBaseFuncs()->KillAllProcessByFileName(QStringLiteral("SecGuard.exe"));
        return true;
    });
    LogMessage(QStringLiteral("退出系统!"));
    return leaves;
}

bool CloseCustomDBConn()
{
    Guarded("CloseCustomDBConn", nullptr, false, [] {
        CloseDatabase();
        if (GetDKDJCompanyManager()->LoginKind() != lkOffline)
            GetIdentityManager()->Logout();
        return true;
    });
    return true;
}
