#include "Host.h"

#include "AutoBackup.h"
#include "HostKit.h"
#include "HostSettings.h"
#include "SubApps.h"
#include "frame/Guarded.h"
#include "frame/services/CompanyStore.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/workbench/WorkbenchEntries.h"
#include "platform/root/ModuleLoader.h"
#include "platform/root/Root.h"
#include "platform/system/Paths.h"

#include <QMessageBox>

// An entry of the workbench module; null when it is not there.
template <class Function>
static Function *Workbench(const char *name)
{
    return reinterpret_cast<Function *>(
        ModuleLoader::FindExport(QStringLiteral("WorkbenchView"), QString::fromLatin1(name)));
}

Host::Host()
{
    InitServiceFactory(QStringLiteral("LOMVEX"));
    m_platform = new TPlatformManager;
    m_menu = new TMenuManager(*m_platform);
    m_window = std::make_unique<MainWindow>(*m_platform, *m_menu);

    const QString name = QStringLiteral("Default");
    IServiceFactory *root = RootServiceFactory();
    root->RegisterInstance(QString::fromLatin1(IPlatformManager::Guid), name, m_platform.Get());
    root->RegisterInstance(QString::fromLatin1(IHostKit::Guid), name, MakeRef<THostKit>(*m_platform).Get());
    root->RegisterInstance(QString::fromLatin1(IMenuManager::Guid), m_menu.Get());
}

static QString DatabaseFile()
{
    return SubApp::Folder(QStringLiteral("M9")) + QStringLiteral("Data/LOMVEXData.db");
}

// Gives what is wrong with the database, or nothing.
static QString CheckDatabase()
{
    QString fault;
    const bool looked = Guarded("Host.CheckDatabase", nullptr, false, [&fault] {
        const Ref<IDBQuery> check = GlobalDKDJMechanism()->NewQuery();
        if (!check->Open(QStringLiteral("PRAGMA quick_check(1)"), {}))
            fault = check->LastError();
        else if (!check->Eof() && check->Record()->Value(0)->AsText() != QLatin1String("ok"))
            fault = check->Record()->Value(0)->AsText();
        return true;
    });
    return looked ? fault : QStringLiteral("无法打开");
}

// Only what was good at the start and still is gets a copy: a damaged one would push out the good copies.
Host::~Host()
{
    m_window.reset();
    const QString database = DatabaseFile();
    const bool backUp = m_entered && AutoBackup::IsDue(database);
    const QString fault = backUp ? CheckDatabase() : QString();
    ModuleLoader::Finish();
    CloseServiceFactory();
    QString failure;
    if (!fault.isEmpty())
        failure = QStringLiteral("数据库文件%1已损坏（%2），本次未备份。已有的备份保留在%3。")
                      .arg(database, fault, AutoBackup::Folder());
    else if (backUp)
        failure = AutoBackup::Run(database);
    if (!failure.isEmpty())
        QMessageBox::warning(nullptr, QStringLiteral("提示"), failure);
    HostSettings().sync();
}

QStringList Host::LoadModules()
{
    return ModuleLoader::LoadFolder(Paths::Modules(), m_window->Id());
}

QString Host::Start()
{
    try {
        IGlobalVars *globals = GetGlobalVars();
        if (globals->Init(QStringLiteral("STARTTYPE=0;")) != 0) {
            QString text = globals->GetErrorInfo()->GetErrorText() + QStringLiteral("\n数据文件：") + DatabaseFile();
            if (const QString copies = AutoBackup::Folder(); !copies.isEmpty())
                text += QStringLiteral("\n备份所在文件夹：") + copies;
            return text;
        }
        GetCompanyStore()->EnterLast(); // there may be none yet
        return {};
    } catch (const std::exception &exception) {
        LogMessage(QStringLiteral("[Host.Start]") + QString::fromUtf8(exception.what()));
        return QString::fromUtf8(exception.what());
    }
}

bool Host::Enter()
{
    const auto initSubApp = Workbench<decltype(InitSubApp)>("InitSubApp");
    const auto extraInit = Workbench<decltype(ExtraInit)>("ExtraInit");
    const auto showHomePage = Workbench<decltype(ShowFrmView)>("ShowFrmView");
    if (!initSubApp || !extraInit || !showHomePage)
        return true;
    QString parameters;
    if (!initSubApp())
        return false;
    AddCommands();
    extraInit(parameters);
    if (GetParamValue(parameters, QStringLiteral("ExecuteRet")) != QLatin1String("True"))
        return false;
    m_window->OnLeave = [free = Workbench<decltype(FreeDLLProc)>("FreeDLLProc"),
                         close = Workbench<decltype(CloseCustomDBConn)>("CloseCustomDBConn")] {
        return (!free || free()) && (!close || close());
    };
    m_window->UpdateMenu();
    showHomePage(m_window->Id(), {});
    m_entered = true;
    return true;
}

// What the workbench offers besides the functions of the menu.
void Host::AddCommands()
{
    const auto command = [window = m_window->Id()](const char *name) {
        std::function<void()> run;
        if (const auto entry = Workbench<void(int)>(name))
            run = [entry, window] { entry(window); };
        return run;
    };
    const auto shown = [](const char *name) {
        return [entry = Workbench<decltype(IsShowMutiCompany)>(name)] {
            QString parameters;
            if (entry)
                entry(parameters);
            return GetParamValue(parameters, QStringLiteral("ChannelCanVisible")) == QLatin1String("1");
        };
    };
    const auto add = [&](const QString &title, const char *name, const std::function<bool()> &condition = {}) {
        if (const auto run = command(name))
            m_window->AddCommand(title, run, condition);
    };
    add(QStringLiteral("单位管理"), "ShowMutilCompanyViewer", shown("IsShowMutiCompany"));
    add(QStringLiteral("往年版本"), "SwitchVersion", shown("CanSwitchVersionVisible"));
    add(QStringLiteral("系统设置"), "ShowSystemSetting");
    add(QStringLiteral("操作手册"), "OperationClick");
    m_window->OnLoginState = command("SwitchLoginMethod");
    m_window->OnHelp = command("OperationClick");
}
