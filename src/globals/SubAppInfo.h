#pragma once

#include "BaseGlobalVar.h"
#include "frame/IniText.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <optional>

class TSubAppInfo final : public TBaseGlobalVar, public ISubAppInfo {
public:
    const PropertyTable &Properties() const override;
    ResultCode Init(const QString &parameters, int flag) override;

    int MainViewHandle() const override { return m_mainViewHandle; }
    QString Code() const override { return m_code; }
    QString TempPath() const override { return m_tempPath; }
    QString DKDJPath() const override { return m_dkdjPath; }
    QString Path() const override { return m_path; }
    QString ProductCode() const override { return m_productCode; }
    QString Name() const override { return m_name; }
    QString ShortName() const override { return m_shortName; }
    QString Version() const override { return m_version; }
    QString FrameLowVersion() const override { return m_frameLowVersion; }
    QString UserDataPath() const override { return m_userDataPath; }
    int SJLY() const override { return m_sjly; }
    bool Enable() const override { return m_enable; }
    bool IsAltHost() const override { return m_isAltHost; }

    void SetMainViewHandle(int value) override { Change("MainViewHandle", m_mainViewHandle, value); }
    void SetCode(const QString &value) override { Change("Code", m_code, value); }
    void SetTempPath(const QString &value) override { Change("TempPath", m_tempPath, value); }
    void SetDKDJPath(const QString &value) override { Change("DKDJPath", m_dkdjPath, value); }
    void SetPath(const QString &value) override { Change("Path", m_path, value); }
    void SetProductCode(const QString &value) override { Change("ProductCode", m_productCode, value); }
    void SetName(const QString &value) override { Change("Name", m_name, value); }
    void SetShortName(const QString &value) override { Change("ShortName", m_shortName, value); }
    void SetVersion(const QString &value) override { Change("Version", m_version, value); }
    void SetFrameLowVersion(const QString &value) override { Change("FrameLowVersion", m_frameLowVersion, value); }
    void SetUserDataPath(const QString &value) override { Change("UserDataPath", m_userDataPath, value); }
    void SetSJLY(int value) override { Change("SJLY", m_sjly, value); }
    void SetEnable(bool value) override { Change("Enable", m_enable, value); }
    void SetIsAltHost(bool value) override { m_isAltHost = value; }

    QString ModulesPath() const override { return m_path + QStringLiteral("Modules/"); }
    QString DKDJUpgradePath() const override { return m_path + QStringLiteral("DKDJUpgrade/"); }
    QString ReportsPath() const override { return m_path + QStringLiteral("Report/"); }
    QString TemplatesPath() const override { return m_path + QStringLiteral("Misc/Template/"); }
    QString DataPath() const override { return m_userDataPath + QStringLiteral("Data/"); }
    QString HelpPath() const override { return m_path + QStringLiteral("Help/"); }
    QString ConfigsPath() const override { return m_path + QStringLiteral("Configs/"); }
    QString ColumnInfoPath() const override { return ConfigsPath() + QStringLiteral("ColumnInfos/"); }
    QString MiscPath() const override { return m_path + QStringLiteral("Misc/"); }
    QString BusinModulesPath() const override { return m_dkdjPath + QStringLiteral("CORE/"); }
    QString BusinConfigPath() const override { return m_dkdjPath + QStringLiteral("CORE/Configs/"); }
    QString BaseModulesPath() const override { return m_dkdjPath + QStringLiteral("CORE/Base/"); }
    QString ImagesPath() const override { return m_path + QStringLiteral("Image/"); }
    QString BplPath() const override { return m_path + QStringLiteral("Bpl/"); }
    QString QueryDataPath() const override { return m_path + QStringLiteral("QueryData/"); }
    QString GetRulesPath() const override { return m_path + QStringLiteral("Rules/"); }
    QString DbcFile() const { return m_dbcFile; }
    QString SysConfigFile() const { return m_sysConfigFile; }
    QString SysConfigDatFile() const { return m_path + QStringLiteral("SysConfig.dat"); }
    QString UserConfigFile() const { return m_userConfigFile; }

    QString MakeTempFileName(const QString &extension, const QString &subFolder) override;
    QString ReadSysIni(const QString &section, const QString &key, const QString &defaultValue) const override;
    QString ReadSysConfig(const QString &section, const QString &key, const QString &defaultValue) override;
    QString ReadUserIni(const QString &section, const QString &key, const QString &defaultValue) const override;
    void WriteSysIni(const QString &section, const QString &key, const QString &value) override;
    bool WriteSysConfig(const QString &section, const QString &key, const QString &value) override;
    void WriteUserIni(const QString &section, const QString &key, const QString &value) override;
    bool UserIniSectionExists(const QString &section) const override;
    void EraseUserIniSection(const QString &section) override;
    ResultCode UpdateByAppCode(const QString &code, const QString &shortName) override;

private:
    std::optional<IniText> Decipher(const QString &file);
    bool SaveSettings();
    bool OpenSettings();
    const IniText &Shipped(); // holds where nothing was written

    int m_mainViewHandle = 0;
    QString m_code;
    QString m_tempPath;
    QString m_dkdjPath;
    QString m_path;
    QString m_productCode;
    QString m_name;
    QString m_shortName;
    QString m_version;
    QString m_frameLowVersion;
    QString m_userDataPath;
    int m_sjly = 0;
    bool m_enable = false;
    bool m_isAltHost = false;
    QString m_dbcFile;
    QString m_sysConfigFile;
    QString m_userConfigFile;
    std::optional<IniText> m_settings; // what was written here
    std::optional<IniText> m_shipped;
};
