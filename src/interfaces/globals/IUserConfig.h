#pragma once

#include "IBaseGlobalVar.h"

#include <QDateTime>

// Settings of the person who works with the program, in an ini file of their own.
struct IUserConfig : virtual IBaseGlobalVar {
    static constexpr char Guid[] = "{DA7530E1-096F-4C9A-AD65-6C2E1BF88AD3}";

    virtual QString FirstYM() const = 0;
    virtual bool HideNsr() const = 0;
    virtual bool UseAuth() const = 0;
    virtual int SendMethod() const = 0;
    virtual int BackMethod() const = 0;
    virtual bool TipShow() const = 0;
    virtual QString ReadImportRule(const QString &key) const = 0;
    virtual QString ReadImportRuleExcel(const QString &key) const = 0;
    virtual QString ExpNsrType() const = 0;
    virtual QDateTime LastSBFKTime() const = 0;
    virtual QString NavBtnPosition() const = 0;
    virtual QString BackupPath() const = 0;
    virtual QString HideMenus() const = 0;
    virtual bool ReadPanelHidden(const QString &key) const = 0;
    virtual void SetFirstYM(const QString &value) = 0;
    virtual void SetHideNsr(bool value) = 0;
    virtual void SetUseAuth(bool value) = 0;
    virtual void SetSendMethod(int value) = 0;
    virtual void SetBackMethod(int value) = 0;
    virtual void SetTipShow(bool value) = 0;
    virtual void WriteImportRule(const QString &key, const QString &value) = 0;
    virtual void WriteImportRuleExcel(const QString &key, const QString &value) = 0;
    virtual void SetExpNsrType(const QString &value) = 0;
    virtual void SetLastSBFKTime(const QDateTime &value) = 0;
    virtual void SetNavBtnPosition(const QString &value) = 0;
    virtual void SetBackupPath(const QString &value) = 0;
    virtual void SetHideMenus(const QString &value) = 0;
    virtual void WritePanelHidden(const QString &key, bool value) = 0;
    virtual QString ReadValue(const QString &section, const QString &key, const QString &defaultValue) const = 0;
    virtual void WriteValue(const QString &section, const QString &key, const QString &value) = 0;
    virtual void EraseSection(const QString &section) = 0;
    virtual bool SectionExists(const QString &section) const = 0;
    virtual QDateTime LastSMZCMXZTime() const = 0;
    virtual void SetLastSMZCMXZTime(const QDateTime &value) = 0;
    virtual bool EditionSwitch() const = 0;
    virtual void SetEditionSwitch(bool value) = 0;
    virtual bool EditionSwitch2() const = 0;
};
