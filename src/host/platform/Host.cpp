#include "Host.h"

#include "HostKit.h"
#include "frame/services/CompanyStore.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/IErrorInfo.h"
#include "platform/root/ModuleLoader.h"
#include "platform/root/Root.h"
#include "platform/system/Paths.h"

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

Host::~Host()
{
    m_window.reset();
    ModuleLoader::Finish();
    CloseServiceFactory();
}

QStringList Host::LoadModules()
{
    return ModuleLoader::LoadFolder(Paths::Modules(), m_window->Id());
}

QString Host::Start()
{
    try {
        IGlobalVars *globals = GetGlobalVars();
        if (globals->Init(QStringLiteral("STARTTYPE=0;")) != 0)
            return globals->GetErrorInfo()->GetErrorText();
        GetCompanyStore()->EnterLast(); // there may be none yet
        return {};
    } catch (const std::exception &exception) {
        LogMessage(QStringLiteral("[Host.Start]") + QString::fromUtf8(exception.what()));
        return QString::fromUtf8(exception.what());
    }
}
