#pragma once

#include "IBaseGlobalVar.h"

// What the platform says about one sub-application, the folders below it (each ends with a slash)
// and its three settings files.
struct ISubAppInfo : virtual IBaseGlobalVar {
    static constexpr char Guid[] = "{21C86ECB-0028-4448-884C-4F7321805A39}";

    virtual int MainViewHandle() const = 0; // view id, 0 when there is none
    virtual QString Code() const = 0;
    virtual QString TempPath() const = 0;
    virtual QString DKDJPath() const = 0;
    virtual QString Path() const = 0;
    virtual QString ProductCode() const = 0;
    virtual QString Name() const = 0;
    virtual QString ShortName() const = 0;
    virtual QString Version() const = 0;
    virtual QString FrameLowVersion() const = 0;
    virtual QString UserDataPath() const = 0;
    virtual int SJLY() const = 0;
    virtual bool Enable() const = 0;
    virtual QString ModulesPath() const = 0;
    virtual QString ReportsPath() const = 0;
    virtual QString TemplatesPath() const = 0;
    virtual QString DataPath() const = 0;
    virtual QString HelpPath() const = 0;
    virtual QString ConfigsPath() const = 0;
    virtual QString MiscPath() const = 0;
    virtual QString BusinModulesPath() const = 0;
    virtual QString BusinConfigPath() const = 0;
    virtual QString BaseModulesPath() const = 0;
    virtual QString ImagesPath() const = 0;
    virtual QString GetRulesPath() const = 0;
    virtual QString ColumnInfoPath() const = 0;
    virtual QString DKDJUpgradePath() const = 0;
    virtual void SetMainViewHandle(int value) = 0;
    virtual void SetCode(const QString &value) = 0;
    virtual void SetTempPath(const QString &value) = 0;
    virtual void SetDKDJPath(const QString &value) = 0;
    virtual void SetPath(const QString &value) = 0;
    virtual void SetProductCode(const QString &value) = 0;
    virtual void SetName(const QString &value) = 0;
    virtual void SetShortName(const QString &value) = 0;
    virtual void SetVersion(const QString &value) = 0;
    virtual void SetFrameLowVersion(const QString &value) = 0;
    virtual void SetUserDataPath(const QString &value) = 0;
    virtual void SetSJLY(int value) = 0;
    virtual void SetEnable(bool value) = 0;
    virtual QString MakeTempFileName(const QString &extension, const QString &subFolder) = 0; // makes the folder only
    virtual QString ReadSysIni(const QString &section, const QString &key, const QString &defaultValue) const = 0;
    virtual QString ReadSysConfig(const QString &section, const QString &key, const QString &defaultValue) = 0;
    virtual QString ReadUserIni(const QString &section, const QString &key, const QString &defaultValue) const = 0;
    virtual void WriteSysIni(const QString &section, const QString &key, const QString &value) = 0;
    virtual bool WriteSysConfig(const QString &section, const QString &key, const QString &value) = 0;
    virtual void WriteUserIni(const QString &section, const QString &key, const QString &value) = 0;
    virtual bool UserIniSectionExists(const QString &section) const = 0;
    virtual void EraseUserIniSection(const QString &section) = 0;
    virtual ResultCode UpdateByAppCode(const QString &code, const QString &shortName) = 0; // 0, or -1
    virtual bool IsAltHost() const = 0;
    virtual void SetIsAltHost(bool value) = 0;
    virtual QString BplPath() const = 0;
    virtual QString QueryDataPath() const = 0;
};
