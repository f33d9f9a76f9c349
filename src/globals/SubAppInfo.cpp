#include "SubAppInfo.h"

#include "frame/Guarded.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IBaseFuncs.h"
#include "interfaces/host/IPlatformManager.h"
#include "platform/system/Paths.h"

#include <QDir>
#include <QFile>
#include <QScopeGuard>
#include <QUuid>

namespace {

// What a run of the program left behind goes at the next start, never while someone may use it.
void EmptyOnce(const QString &folder)
{
    static QSet<QString> emptied;
    const QString name = QDir(folder).canonicalPath();
    if (emptied.contains(name))
        return;
    emptied.insert(name);
    GlobalBaseFuncs()->DeleteDirTree(folder, true);
}

} // namespace

const PropertyTable &TSubAppInfo::Properties() const
{
    using T = TSubAppInfo;
    static const auto table = PropertyTable(BaseProperties())
                                  .Property<&T::MainViewHandle, &T::SetMainViewHandle>("MainViewHandle")
                                  .Property<&T::Code, &T::SetCode>("Code")
                                  .Property<&T::ProductCode, &T::SetProductCode>("ProductCode")
                                  .Property<&T::Name, &T::SetName>("Name")
                                  .Property<&T::ShortName, &T::SetShortName>("ShortName")
                                  .Property<&T::Version, &T::SetVersion>("Version")
                                  .Property<&T::FrameLowVersion, &T::SetFrameLowVersion>("FrameLowVersion")
                                  .Property<&T::UserDataPath, &T::SetUserDataPath>("UserDataPath")
                                  .Property<&T::SJLY, &T::SetSJLY>("SJLY")
                                  .Property<&T::IsAltHost, &T::SetIsAltHost>("IsAltHost")
                                  .Property<&T::Enable, &T::SetEnable>("Enable")
                                  .ReadOnly<&T::DbcFile>("DbcFile")
                                  .ReadOnly<&T::SysConfigFile>("SysConfigFile")
                                  .ReadOnly<&T::SysConfigDatFile>("SysConfigDatFile")
                                  .ReadOnly<&T::UserConfigFile>("UserConfigFile")
                                  .Property<&T::DKDJPath, &T::SetDKDJPath>("DKDJPath")
                                  .Property<&T::Path, &T::SetPath>("Path")
                                  .Property<&T::TempPath, &T::SetTempPath>("TempPath")
                                  .ReadOnly<&T::ModulesPath>("ModulesPath")
                                  .ReadOnly<&T::DKDJUpgradePath>("DKDJUpgradePath")
                                  .ReadOnly<&T::ReportsPath>("ReportsPath")
                                  .ReadOnly<&T::TemplatesPath>("TemplatesPath")
                                  .ReadOnly<&T::DataPath>("DataPath")
                                  .ReadOnly<&T::HelpPath>("HelpPath")
                                  .ReadOnly<&T::ConfigsPath>("ConfigsPath")
                                  .ReadOnly<&T::ColumnInfoPath>("ColumnInfoPath")
                                  .ReadOnly<&T::MiscPath>("MiscPath")
                                  .ReadOnly<&T::BusinModulesPath>("BusinModulesPath")
                                  .ReadOnly<&T::BusinConfigPath>("BusinConfigPath")
                                  .ReadOnly<&T::BaseModulesPath>("BaseModulesPath")
                                  .ReadOnly<&T::ImagesPath>("ImagesPath")
                                  .ReadOnly<&T::BplPath>("BplPath")
                                  .ReadOnly<&T::QueryDataPath>("QueryDataPath");
    return table;
}

ResultCode TSubAppInfo::Init(const QString &, int)
{
    const LogScope scope(QStringLiteral("TSubAppInfo.Init"));
    return 0;
}

ResultCode TSubAppInfo::UpdateByAppCode(const QString &code, const QString &shortName)
{
    return Guarded("TSubAppInfo.UpdateByAppCode", GetErrorInfo(), -1, [&] {
        IPlatformManager *platform = GlobalPlatformManager();
        const QString path = platform->SubAppPath(code);
        if (path.isEmpty())
            throw Error(QStringLiteral("没有子系统%1的目录。").arg(code));

        if (path != m_path)
            m_settings.reset(); // they belong to the folder
        Clear();
        SetCode(code);
        SetEnable(platform->SubAppEnabled(code));
        SetName(platform->SubAppName(code));
        SetShortName(shortName.isEmpty() ? m_name : shortName);
        SetDKDJPath(platform->SubAppPath(QStringLiteral("57")));
        SetPath(path);
        SetUserDataPath(platform->SubAppUserPath(code));
        SetProductCode(platform->SubAppProductCode(code));
        SetVersion(platform->SubAppVersion(code));
        SetFrameLowVersion(platform->SubAppFrameLowVersion(code));
        m_dbcFile = platform->SubAppDbcFile(code);
        m_sysConfigFile = platform->SubAppSysConfigFile(code);
        m_userConfigFile = platform->SubAppUserConfigFile(code);
        SetTempPath(path + QStringLiteral("temp/"));
        if (!QDir().mkpath(m_tempPath))
            throw Error(QStringLiteral("无法创建临时目录：%1").arg(m_tempPath));
        EmptyOnce(m_tempPath);
        return 0;
    });
}

QString TSubAppInfo::MakeTempFileName(const QString &extension, const QString &subFolder)
{
    const QDir folder(m_tempPath + subFolder);
    folder.mkpath(QStringLiteral("."));
    return folder.filePath(QUuid::createUuid().toString() + extension);
}

// The settings file as an ini text; nothing when it can't be deciphered.
std::optional<IniText> TSubAppInfo::Decipher(const QString &file)
{
    const QString plain = MakeTempFileName(QStringLiteral(".ini"), {});
    const auto remove = qScopeGuard([&] { QFile::remove(plain); });
    QFile text(plain);
    if (!GlobalBaseFuncs()->CommonDecryptFile(file, plain, GetGlobalVars()->GetFileCryptKey(), false)
        || !text.open(QIODevice::ReadOnly))
        return std::nullopt;
    const QByteArray bytes = text.readAll();
    // With a wrong key the cipher gives noise; writing on top of that would lose what the file holds.
    if (!bytes.trimmed().isEmpty() && !bytes.trimmed().startsWith('['))
        return std::nullopt;
    return IniText(bytes);
}

bool TSubAppInfo::SaveSettings()
{
    const QString plain = MakeTempFileName(QStringLiteral(".ini"), {});
    const auto remove = qScopeGuard([&] { QFile::remove(plain); });
    QFile text(plain);
    const QByteArray bytes = m_settings->ToBytes();
    if (!text.open(QIODevice::WriteOnly) || text.write(bytes) != bytes.size() || !text.flush())
        return false;
    text.close();
    // The cipher writes beside the file and moves the new one into its place.
    return GlobalBaseFuncs()->CommonEncryptFile(plain, SysConfigDatFile(), GetGlobalVars()->GetFileCryptKey(), false);
}

bool TSubAppInfo::OpenSettings()
{
    if (m_settings)
        return true;
    if (QFile::exists(SysConfigDatFile())) {
        m_settings = Decipher(SysConfigDatFile());
    } else {
        m_settings.emplace();
        if (!SaveSettings())
            m_settings.reset();
    }
    if (!m_settings)
        LogMessage(QStringLiteral("[TSubAppInfo.OpenSettings]无法读取配置文件：%1").arg(SysConfigDatFile()));
    return m_settings.has_value();
}

const IniText &TSubAppInfo::Shipped()
{
    if (m_shipped)
        return *m_shipped;
    const QString file = Paths::Data() + QStringLiteral("/SysConfig.dat");
    m_shipped = Decipher(file);
    if (!m_shipped) {
        LogMessage(QStringLiteral("[TSubAppInfo.Shipped]无法读取配置文件：%1").arg(file));
        m_shipped.emplace();
    }
    return *m_shipped;
}

QString TSubAppInfo::ReadSysConfig(const QString &section, const QString &key, const QString &defaultValue)
{
    const QString shipped = Shipped().Value(section, key, defaultValue);
    return OpenSettings() ? m_settings->Value(section, key, shipped) : shipped;
}

bool TSubAppInfo::WriteSysConfig(const QString &section, const QString &key, const QString &value)
{
    if (!OpenSettings())
        return false;
    m_settings->SetValue(section, key, value);
    return SaveSettings();
}

QString TSubAppInfo::ReadSysIni(const QString &section, const QString &key, const QString &defaultValue) const
{
    return GlobalBaseFuncs()->IniReadString(m_sysConfigFile, section, key, defaultValue);
}

QString TSubAppInfo::ReadUserIni(const QString &section, const QString &key, const QString &defaultValue) const
{
    return GlobalBaseFuncs()->IniReadString(m_userConfigFile, section, key, defaultValue);
}

void TSubAppInfo::WriteSysIni(const QString &section, const QString &key, const QString &value)
{
    GlobalBaseFuncs()->IniWriteString(m_sysConfigFile, section, key, value);
}

void TSubAppInfo::WriteUserIni(const QString &section, const QString &key, const QString &value)
{
    GlobalBaseFuncs()->IniWriteString(m_userConfigFile, section, key, value);
}

bool TSubAppInfo::UserIniSectionExists(const QString &section) const
{
    return GlobalBaseFuncs()->IniSectionExists(m_userConfigFile, section);
}

void TSubAppInfo::EraseUserIniSection(const QString &section)
{
    GlobalBaseFuncs()->IniEraseSection(m_userConfigFile, section);
}
