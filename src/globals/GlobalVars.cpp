/*
 * Hands out the program's shared services and objects, most of them made on first request by Kept
 * and then held in a member. Init reads the start type, opens the database, finds out whether the
 * running subsystem is the withholding one and, for some starts, brings up the network managers.
 * BindToNow takes a copy of the company and the periods for work on another thread; while that
 * work runs, GetKjywrInfo and GetSystemBusinessInfo answer with the copies instead of the shared
 * objects.
 */
#include "GlobalVars.h"

#include "KjywrInfo.h"
#include "KjywrInfos.h"
#include "SubAppInfo.h"
#include "SysConfig.h"
#include "SystemBusinessInfo.h"
#include "UIServiceProxy.h"
#include "UserConfig.h"
#include "UserDBConfig.h"
#include "database/BusinFuncs.h"
#include "frame/ErrorInfo.h"
#include "frame/Guarded.h"
#include "frame/Module.h"
#include "frame/SaveFile.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CZYManager.h"
#include "frame/services/ExcelService.h"
#include "frame/services/IdentityManager.h"
#include "frame/services/PlatformManager.h"
#include "frame/services/UIService.h"
#include "interfaces/spreadsheet/ITextService.h"
#include "platform/database/DataKeeper.h"
#include "platform/system/InstallationSettings.h"
#include "requests/NetManagers.h"
#include "requests/SharedParameters.h"
#include "requests/Waiting.h"

#include <QDateTime>
#include <QFile>
#include <QMutex>
#include <QScopeGuard>
#include <QScopedValueRollback>
#include <QTemporaryFile>

namespace {

constexpr int ExceptionCode = -1; // the user may see what went wrong here

// Threads ask too. Nothing is made under the lock, since that may wait for another service.
template <class I, class Make>
I *Kept(Ref<I> &object, Make make)
{
    // The mutex belongs to one instantiation, that is to one type of Make. Each member must
    // therefore be filled from a single call site: a second lambda for the same member would bring
    // a second mutex, and the two would not exclude each other.
    static QMutex mutex;
    QMutexLocker lock(&mutex);
    if (!object) {
        lock.unlock();
        // Two threads may both get here and make one each, so a maker must bear being run more
        // than once. If it throws, nothing is stored and the next request tries again.
        Ref<I> made = make();
        lock.relock();
        // Another thread may have stored its object meanwhile. That one stays, because callers may
        // already hold its bare pointer; ours is dropped.
        if (!object)
            std::swap(object, made);
    }
    return object.Get();
}

// What a thread was given to work with; the main thread has the live values.
struct BoundValues {
    // Borrowed pointers: the function made by BindToNow holds the references for as long as they
    // are set. Null means that the shared object is used.
    IKjywrInfo *company = nullptr;
    ISystemBusinessInfo *periods = nullptr;
};
// Each thread starts with two nulls, so a thread that nobody bound sees the shared objects.
thread_local BoundValues bound;

// A shared object that is ready, or an exception with the text.
template <class T>
Ref<T> Initialised(const QString &failure)
{
    const Ref<T> object = MakeRef<T>();
    // Any code but 0 throws before the object gets out, so Kept never stores one that is half
    // ready.
    if (object->Init({}, 0) != 0)
        throw Error(failure);
    return object;
}

Ref<ISubAppInfo> Describe(const QString &code, const QString &name, const QString &failure)
{
    const Ref<TSubAppInfo> application = Initialised<TSubAppInfo>(failure);
    if (application->UpdateByAppCode(code, name) != 0)
        throw Error(failure);
    return application;
}

// The caption also fills the failure text: for 税务申报 it reads 初始化税务申报信息出错！
ISubAppInfo *Sibling(Ref<ISubAppInfo> &application, const char *code, const char *name)
{
    return Kept(application, [&] {
        const QString caption = QString::fromUtf8(name);
        return Describe(QString::fromUtf8(code), caption, QStringLiteral("初始化%1信息出错！").arg(caption));
    });
}

Ref<ISubAppInfo> DescribeWithholding()
{
    const QStringList available = GetPlatformManager()->SubApps();
    // The order is the preference: where the platform lists both 57 and M9, 57 is taken.
    for (const char *code : {"03", "57", "M9"}) {
        if (available.contains(QString::fromUtf8(code)))
            return Describe(QString::fromUtf8(code), QStringLiteral("代扣代缴"),
                            QStringLiteral("初始化代扣代缴系统信息出错！"));
    }
    // Thrown rather than answered with null, so callers can use the pointer of GetDKDJSubAppInfo
    // unchecked, and a later request looks again.
    throw Error(QStringLiteral("代扣代缴系统(或采集端)不可用。"));
}

// Asks the factory for an instance on each call; the getters below keep one each, so that they
// don't share the client of GetHttpClient.
Ref<IHttpClient> NewHttpClient(const char *failure = "创建网络通信接口失败！")
{
    const Ref<IInterface> client = GetServiceFactory()->CreateInstance(QString::fromLatin1(IHttpClient::Guid));
    // The result is built while client still holds the object, which therefore outlives this
    // function.
    if (auto *transport = As<IHttpClient>(client))
        return transport;
    throw Error(QString::fromUtf8(failure));
}

// Who works with the program: the person that logged in, else the operator of this computer.
QString UserName()
{
    IIdentityManager *identity = GetIdentityManager();
    const QString person = identity ? identity->Name() : QString();
    if (!person.isEmpty())
        return person;
    ICZYManager *operators = GetCZYManager();
    // With neither service the name is empty, and WriteDKDJLog writes its row all the same.
    return operators ? operators->Name() : QString();
}

} // namespace

TGlobalVars::TGlobalVars() : m_error(MakeRef<TErrorInfo>()) { }

// An empty start type, as before Init or when the parameters name none, counts as 0. Init depends
// on this when it decides about the network.
QString TGlobalVars::GetStartType()
{
    return m_startType.isEmpty() ? QStringLiteral("0") : m_startType;
}

IUIService *TGlobalVars::GetUIService()
{
    // The leading colons pick the global function; without them the member would call itself
    // without end. The same holds for the other getters that pass a request on to a function of
    // their own name.
    return Kept(m_uiService, [this] { return MakeRef<TUIServiceProxy>(this, ::GetUIService()); });
}

IExcelService *TGlobalVars::GetExcelService()
{
    return ::GetExcelService();
}

ITextService *TGlobalVars::GetTextService()
{
    static Accessor<ITextService> accessor("GetTextService", "创建文本文件管理组件接口失败！", "Default");
    return accessor.Get();
}

IBaseFuncs *TGlobalVars::GetBaseFuncs()
{
    return ::GetBaseFuncs();
}

IBusinFuncs *TGlobalVars::GetBusinFuncs()
{
    return Kept(m_businFuncs, NewBusinFuncs);
}

IPlatformManager *TGlobalVars::GetPlatformManager()
{
    return ::GetPlatformManager();
}

// A bound copy comes first. Otherwise it is the company set by SetKjywrInfo or, until there is
// one, a blank company marked UnLocalInit in BZ, so callers get an object in either case.
IKjywrInfo *TGlobalVars::GetKjywrInfo()
{
    if (bound.company)
        return bound.company;
    return Kept(m_company, [this] {
        Ref<IKjywrInfo> company = NewKjywrInfo();
        company->SetBZ(QStringLiteral("UnLocalInit"));
        return company;
    });
}

ISubAppInfo *TGlobalVars::GetDKDJSubAppInfo()
{
    return Kept(m_withholding, DescribeWithholding);
}

ISubAppInfo *TGlobalVars::GetSubAppInfo14()
{
    return Sibling(m_subApp14, "14", "税务申报");
}

ISubAppInfo *TGlobalVars::GetSubAppInfo83()
{
    return Sibling(m_subApp83, "83", "社保费申报");
}

ISubAppInfo *TGlobalVars::GetSubAppInfo13()
{
    return Sibling(m_subApp13, "13", "财务报表");
}

ISubAppInfo *TGlobalVars::GetSubAppInfo95()
{
    return Sibling(m_subApp95, "95", "生产经营所得");
}

ISubAppInfo *TGlobalVars::GetSubAppInfoB2()
{
    return Sibling(m_subAppB2, "B2", "单位社保费");
}

ISubAppInfo *TGlobalVars::GetCurSubAppInfo()
{
    return Kept(m_current, [this]() -> Ref<ISubAppInfo> {
        const QString code = ::GetPlatformManager()->CurrentSubApp();
        // The call in the condition has filled m_withholding, so it can be returned here, and both
        // getters then share one object. Kept may be nested like this only because it makes
        // nothing under its lock.
        if (code == GetDKDJSubAppInfo()->Code())
            return m_withholding;
        return Describe(code, {}, QStringLiteral("初始化系统信息出错！"));
    });
}

ISysConfig *TGlobalVars::GetSysConfig()
{
    return Kept(m_sysConfig, [] { return Initialised<TSysConfig>(QStringLiteral("初始化系统配置信息出错！")); });
}

IUserConfig *TGlobalVars::GetUserConfig()
{
    return Kept(m_userConfig, [] { return Initialised<TUserConfig>(QStringLiteral("初始化用户配置信息出错！")); });
}

IUserDBConfig *TGlobalVars::GetUserDBConfig()
{
    return Kept(m_userDBConfig,
                [] { return Initialised<TUserDBConfig>(QStringLiteral("初始化用户数据库配置信息出错！")); });
}

// Follows the rule of GetKjywrInfo: the copy bound to this thread, else the shared periods.
ISystemBusinessInfo *TGlobalVars::GetSystemBusinessInfo()
{
    if (bound.periods)
        return bound.periods;
    return Kept(m_periods, [] { return Initialised<TSystemBusinessInfo>(QStringLiteral("初始化系统参数异常！")); });
}

INetManager *TGlobalVars::GetNetManager()
{
    return Kept(m_netManager, NewNetManager);
}

// A second object from the same maker, independent of the first; StartNetwork initialises only the
// first.
INetManager *TGlobalVars::GetNetManager2()
{
    return Kept(m_netManager2, NewNetManager);
}

INetManager *TGlobalVars::GetNetManagerJson()
{
    return Kept(m_netManagerJson, NewNetManagerJson);
}

INetManager *TGlobalVars::GetNetManagerSxfw()
{
    return Kept(m_netManagerSxfw, NewNetManagerSxfw);
}

INetManager *TGlobalVars::GetNetManagerCloud()
{
    return Kept(m_netManagerCloud, NewNetManagerCloud);
}

INetManager *TGlobalVars::GetNetManagerLog()
{
    return Kept(m_netManagerLog, NewNetManagerLog);
}

IHttpClient *TGlobalVars::GetHttpClient()
{
    static Accessor<IHttpClient> accessor("GetHttpClient", "创建基础网络通信组件接口失败！", "Default");
    return accessor.Get();
}

IHttpClient *TGlobalVars::GetJsonHttpClient()
{
    return Kept(m_jsonHttpClient, [] { return NewHttpClient(); });
}

IHttpClient *TGlobalVars::GetSxfwHttpClient()
{
    return Kept(m_sxfwHttpClient, [] { return NewHttpClient("创建税险服务平台网络通信接口失败！"); });
}

IHttpClient *TGlobalVars::GetCloudHttpClient()
{
    return Kept(m_cloudHttpClient, [] { return NewHttpClient(); });
}

IHttpClient *TGlobalVars::GetLogHttpClient()
{
    return Kept(m_logHttpClient, [] { return NewHttpClient(); });
}

// All callers get the same query, so one of them opening a statement takes the result away from
// another that is still reading.
IDBQuery *TGlobalVars::GetSharedQuery()
{
    return Kept(m_sharedQuery, [this] { return GetDKDJMechanism()->NewQuery(); });
}

void TGlobalVars::OpenDKDJMechanismByConfig(const QString &baseFolder, const QString &configFile)
{
    // Bare pointers got from GetSharedQuery before this call must not be used after it, since the
    // query is released below.
    m_database.OpenByConfig(baseFolder, configFile);
    m_sharedQuery = nullptr; // belonged to the connection before
}

Ref<IKjywrInfo> TGlobalVars::NewKjywrInfo()
{
    return MakeRef<TKjywrInfo>(false);
}

// Must be called on the thread whose values are wanted: company, periods, login and wait limit are
// all taken now, not when the work runs. Later changes to the shared objects don't reach the
// copies.
std::function<void(const std::function<void()> &work)> TGlobalVars::BindToNow()
{
    // Made as a temporary one, so its setters store at once instead of recording changes for a
    // batch.
    const Ref<TKjywrInfo> company = MakeRef<TKjywrInfo>(true);
    company->AssignFrom(GetKjywrInfo());
    const Ref<TSystemBusinessInfo> periods = MakeRef<TSystemBusinessInfo>();
    periods->AssignFrom(GetSystemBusinessInfo());
    // The function owns the copies. Runs of the same function share them, so what one run changes
    // in them the next one sees.
    return [company, periods, login = LoginOfNow(), limit = WaitLimit](const std::function<void()> &work) {
        const QScopedValueRollback waits(WaitLimit, limit);
        // The earlier binding is kept, not just cleared, so calls can nest: work bound to A that
        // runs work bound to B has A again afterwards.
        const BoundValues before = std::exchange(bound, {company.Get(), periods.Get()});
        // Runs when the work throws, too; otherwise the thread would go on with pointers to copies
        // that may be gone.
        const auto unbind = qScopeGuard([&] { bound = before; });
        login(work);
    };
}

Ref<IKjywrInfos> TGlobalVars::NewKjywrInfos()
{
    return MakeRef<TKjywrInfos>();
}

QString TGlobalVars::GetDBConfigKey()
{
    return InstallationSetting(QStringLiteral("Keys/DatabaseConfig"));
}

QString TGlobalVars::GetFileCryptKey()
{
    return InstallationSetting(QStringLiteral("Keys/FileCipher"));
}

QString TGlobalVars::GetCryptKey()
{
    return InstallationSetting(QStringLiteral("Keys/QueryFiles"));
}

QString TGlobalVars::GetTicketFlag()
{
    // The search is case-sensitive: a start text with the word in small letters gives 0.
    return ::GetPlatformManager()->StartText().contains(QLatin1String("TICKET")) ? QStringLiteral("1")
                                                                                 : QStringLiteral("0");
}

bool TGlobalVars::HallToolExists()
{
    return QFile::exists(GetDKDJSubAppInfo()->Path() + QStringLiteral("/Data/HallTool.exe"));
}

// Returns 0 or -1, with the reason in the error info. During the call GetIniting is true and
// GetInited false, also when the program had been initialised before.
ResultCode TGlobalVars::Init(const QString &parameters)
{
    m_inited = false;
    m_initing = true;
    const bool started = Guarded(
        "TGlobalVars.Init", m_error.Get(), false,
        [&] {
            // Must come before GetStartType is asked below, which would otherwise answer for the
            // previous parameters.
            m_startType = GetBaseFuncs()->GetValue(parameters, QStringLiteral("STARTTYPE"));
            if (!ProbeDatabase())
                return false;
            // Decides from here on whether GetCurAppMechanism gives a connection or null. A failed
            // probe returns earlier and leaves the former value.
            m_isWithholding = GetDKDJSubAppInfo()->Code() == GetCurSubAppInfo()->Code();
            // Other start types succeed without a network: their managers are not initialised
            // here.
            if (GetStartType() == QLatin1String("0") || IsFixedEdition()) {
                if (!StartNetwork(parameters))
                    return false;
                DescribeCurrent();
            }
            m_runFlag = 3;
            m_runText.clear();
            return true;
        },
        ExceptionCode);
    // Outside the guarded body, so that the flag is also taken back when a step inside has failed.
    m_initing = false;
    m_inited = started;
    return started ? 0 : -1;
}

bool TGlobalVars::ProbeDatabase()
{
    // Catches for itself instead of leaving it to Guarded, because the user is to get a reason
    // along with the message.
    try {
        GetDKDJMechanism()->Database()->SetOpen(true);
        return true;
    } catch (const std::exception &exception) {
        LogMessage(QStringLiteral("[TGlobalVars.DoInit]") + QString::fromUtf8(exception.what()));
        QString reason = ExplainFault(QString::fromUtf8(exception.what())).reason;
        QTemporaryFile probe(GetDKDJSubAppInfo()->Path() + QStringLiteral("Data/XXXXXX"));
        const QByteArray page(1 << 16, 0); // a full disk still takes an empty file
        // The folder is tried only if the exception itself gave no reason. A write may stay in the
        // buffer, so the 65536 bytes count as written only after the flush.
        if (reason.isEmpty() && !(probe.open() && probe.write(page) == page.size() && probe.flush()))
            reason = WriteFault(probe.fileTemplate());
        m_error->SetError(2000001, QStringLiteral("连接代扣代缴数据库失败！") + reason);
        return false;
    }
}

// Without the first manager the program can't start; the others only leave their error.
bool TGlobalVars::StartNetwork(const QString &parameters)
{
    const auto start = [&](INetManager *manager) {
        if (manager->Init(parameters) == 0)
            return true;
        // There is one error info for all managers, so a later failure replaces an earlier one,
        // and Init can return 0 with a text left here.
        m_error->Assign(manager->GetErrorInfo());
        return false;
    };
    if (!start(GetNetManager()))
        return false;
    start(GetNetManagerJson());
    start(GetNetManagerCloud());
    return true;
}

void TGlobalVars::DescribeCurrent()
{
    const ISubAppInfo *current = GetCurSubAppInfo();
    LogSeparator();
    DebugLog(QStringLiteral("当前子系统信息:"));
    DebugLog(QStringLiteral("子系统简码：") + current->Code());
    DebugLog(QStringLiteral("子系统产品代码：") + current->ProductCode());
    DebugLog(QStringLiteral("子系统名称：") + current->Name());
    DebugLog(QStringLiteral("子系统简称：") + current->ShortName());
    DebugLog(QStringLiteral("子系统版本：") + current->Version());
    DebugLog(QStringLiteral("子系统路径：") + current->Path());
    DebugLog(QStringLiteral("子系统用户目录：") + current->UserDataPath());
    LogSeparator();
}

// Returns 0 if the number is registered, 3 if not, and -1 if the question could not be answered.
ResultCode TGlobalVars::DoCheckDKDJReged(const QString &taxpayerNumber)
{
    return Guarded(
        "TGlobalVars.DoCheckDKDJReged", m_error.Get(), -1,
        [&] {
            const auto notRegistered = [&] {
                m_error->SetError(2000003, QStringLiteral("代扣代缴尚未注册，请先注册代扣代缴系统。"));
                return 3;
            };
            // An empty number or a platform without registration is settled without touching the
            // database.
            if (taxpayerNumber.isEmpty() || ::GetPlatformManager()->Registration().isEmpty())
                return notRegistered();
            const Ref<IDBQuery> query = GetDKDJMechanism()->NewQuery();
            if (!query->Open(QStringLiteral("SELECT KJYWRID FROM KJYWRXXB WHERE NSRSBH=?"), {taxpayerNumber})) {
                LogMessage(query->LastError());
                m_error->SetError(2000002, QStringLiteral("查询当前企业信息出错，请检查代扣代缴安装是否正确！"));
                return -1;
            }
            // Any row with the number will do; unlike the company list, this doesn't ask for
            // YXBZ=1.
            return query->Eof() ? notRegistered() : 0;
        },
        ExceptionCode);
}

void TGlobalVars::WriteDKDJLog(const QString &text)
{
    // Without an error info, so a log entry that fails leaves the error of the action being logged
    // untouched.
    Guarded("TGlobalVars.WriteDKDJLog", nullptr, false, [&] {
        const Ref<IDBCommand> command = GetDKDJMechanism()->NewCommand();
        // On a bound thread the row gets the key of the bound company, not of the one now shared.
        if (!command->Execute(QStringLiteral("INSERT INTO RZB (KJYWRID, YHM, CZSJ, CZNR) VALUES (?,?,?,?)"),
                              {GetKjywrInfo()->KJYWRID(), UserName(), QDateTime::currentDateTime(), text}))
            throw Error(command->LastError());
        return true;
    });
}

static const ServiceRegistration<IGlobalVars, TGlobalVars> registration;
