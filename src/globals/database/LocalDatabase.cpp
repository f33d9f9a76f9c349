#include "LocalDatabase.h"

#include "ConnectionConfig.h"
#include "frame/Log.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISysConfig.h"
#include "interfaces/host/IPlatformManager.h"
#include "platform/database/DataKeeper.h"
#include "platform/system/InstallationSettings.h"
#include "platform/system/Paths.h"
#include "platform/system/Sharing.h"

#include <QCoreApplication>
#include <QDir>
#include <QScopeGuard>
#include <QTemporaryDir>

namespace {

const QString MainConnection = QStringLiteral("LOMVEXMainCon");

void UpdateTables(IDBMechanism *connection)
{
    UpdateSchema(connection, Paths::Data() + QStringLiteral("/schema"));
}

// Gives a database that still has the previous password the current one, unless another process does it already.
void ReKey(IDBMechanism *connection, const QString &dataFolder)
{
    RemoveDBKeyBuffer(dataFolder);
    if (GlobalSysConfig()->DBNeedResetPwd() != 1)
        return;
    IPlatformManager *const platform = GlobalPlatformManager();
    platform->ShowStatusText(QStringLiteral("正在进行系统更新，请勿强制关闭软件！"));
    const auto hide = qScopeGuard([&] { platform->HideStatusText(); });
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);

    NamedMutex mutex(QStringLiteral("CHGPWD_LOMVEXDATA.DB"));
    if (!mutex.Lock(0)) {
        LogMessage(QStringLiteral("Jump ChgP"));
        return;
    }
    const auto unlock = qScopeGuard([&] { mutex.Unlock(); });
    try {
        connection->Database()->ChangePassword(InstallationSetting(QStringLiteral("Database/Password")));
        ChgDBKeyBuffer(dataFolder, true);
    } catch (const std::exception &exception) {
        // The previous password still opens it, and the next start tries again.
        LogMessage(QStringLiteral("[ChgPwd异常]") + QString::fromUtf8(exception.what()));
    }
}

} // namespace

IDBMechanism *LocalDatabase::Connection()
{
    if (m_ours)
        return m_connection;
    if (GlobalSysConfig()->DBConnectType() == 1) {
        Hold(OpenEnciphered());
    } else if (GetGlobalVars()->GetStartType() != QLatin1String("0")) {
        Hold(OpenInstallationConfig());
    } else {
        IDBMechanism *const connection = GlobalPlatformManager()->Connection(MainConnection);
        if (!connection)
            throw Error(QStringLiteral("连接代扣代缴数据库失败！"));
        if (connection != m_connection)
            UpdateTables(connection);
        m_connection = connection;
    }
    return m_connection;
}

void LocalDatabase::Hold(IDBMechanism *connection)
{
    m_connection = connection;
    m_ours = connection != nullptr;
}

IDBService *LocalDatabase::Service()
{
    if (!m_service) {
        m_service = NewDBService();
        IServiceFactory *const root = GetServiceFactory();
        root->RegisterInstance(QString::fromLatin1(IDBService::Guid), root->ApplicationCode(), m_service.Get());
    }
    return m_service.Get();
}

IDBMechanism *LocalDatabase::OpenEnciphered()
{
    IPlatformManager *const platform = GlobalPlatformManager();
    const QString dataFolder =
        (platform->IsSharedEdition() ? platform->SubAppUserPath(QStringLiteral("M9")) : GlobalDKDJSubAppInfo()->Path())
        + QStringLiteral("Data/");
    QDir().mkpath(dataFolder);

    IDBMechanism *connection = nullptr;
    const auto opensWith = [&](const char *setting) {
        const QString config = BuildDBConfigXml(dataFolder, InstallationSetting(QString::fromUtf8(setting)));
        if (!Service()->LoadConfigText(GlobalDKDJSubAppInfo()->Path(), config))
            throw Error(QStringLiteral("加载数据库配置文件[]出错！"));
        connection = Service()->Connection(MainConnection);
        // The time alone would come without a look into the file.
        const Ref<IDBCommand> probe = connection->NewCommand();
        return probe->Execute(QStringLiteral(" SELECT datetime('now'); SELECT count(*) FROM sqlite_master"));
    };
    if (opensWith("Database/Password")) {
        ChgDBKeyBuffer(dataFolder, false);
    } else if (opensWith("Database/PreviousPassword")) {
        ReKey(connection, dataFolder);
    } else if (!opensWith("Database/Password")) { // it may only have been out of reach for a while
        LogMessage(QStringLiteral("[TGlobalVars.GetSecretDKDJMechanism]数据库无法打开，可能已经损坏！"));
        return connection; // every statement will tell why
    }
    UpdateTables(connection);
    return connection;
}

IDBMechanism *LocalDatabase::OpenInstallationConfig()
{
    const QString folder = GlobalPlatformManager()->PlatformPath() + QStringLiteral("AppModules/");
    QString file = folder + QStringLiteral("LOMVEX/AppComs/DB/LOMVEXDB.dbc");
    if (!QFile::exists(file))
        file = folder + QStringLiteral("PRAVEN/AppComs/DB/PRAVENDB.dbc");
    LoadConfig(GlobalDKDJSubAppInfo()->Path(), file);
    IDBMechanism *connection = Service()->Connection(MainConnection);
    if (!connection)
        connection = Service()->Connection(QStringLiteral("GRSDSMainCon"));
    if (!connection)
        throw Error(QStringLiteral("加载数据库配置文件[%1]出错！").arg(file));

    const QString provider = QStringLiteral("Provider=wxsqlite3.dll");
    QString text = connection->ConnectionString();
    if (const qsizetype position = text.indexOf(provider); position >= 0)
        text.replace(position, provider.size(),
                     QStringLiteral("Provider=%1wxsqlite3.dll").arg(GlobalDKDJSubAppInfo()->DKDJPath()));
    connection->SetConnectionString(text);
    UpdateTables(connection);
    return connection;
}

void LocalDatabase::OpenByConfig(const QString &baseFolder, const QString &configFile)
{
    LoadConfig(baseFolder, configFile);
    IDBMechanism *const connection = Service()->Connection(MainConnection);
    if (connection)
        UpdateTables(connection);
    Hold(connection);
}

void LocalDatabase::LoadConfig(const QString &baseFolder, const QString &configFile)
{
    if (!QFile::exists(configFile))
        throw Error(QStringLiteral("数据库配置文件[%1]不存在！").arg(configFile));
    // The plain text holds a password: only this user can look into the folder, and it goes on every path.
    const QTemporaryDir folder;
    const QString plain = folder.filePath(QStringLiteral("db.xml"));
    if (GetBaseFuncs()->DecryptFileEx(configFile, plain, GetGlobalVars()->GetDBConfigKey()) != 0)
        throw Error(QStringLiteral("解析数据库配置文件[%1]出错！").arg(configFile));
    if (!Service()->LoadConfigFile(baseFolder, plain))
        throw Error(QStringLiteral("加载数据库配置文件[%1]出错！").arg(configFile));
}
