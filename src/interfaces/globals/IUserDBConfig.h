#pragma once

#include "IBaseGlobalVar.h"

// Settings of one company, kept in the database by company key, name and kind. The named ones
// belong to the current company.
struct IUserDBConfig : virtual IBaseGlobalVar {
    static constexpr char Guid[] = "{DA7530E1-096F-4C9A-AD65-6C2E1BF88AD4}";

    virtual bool SFJZSBMM() const = 0; // whether the declaration password is remembered
    virtual void SetSFJZSBMM(bool value) = 0;
    virtual QString SBMMPWD() const = 0; // the remembered declaration password
    virtual void SetSBMMPWD(const QString &value) = 0;
    virtual QString GetConfigParam(int kjywrid, const QString &pzmc, const QString &defaultValue,
                                   const QString &pzlx) const = 0;
    virtual void SetConfigParam(int kjywrid, const QString &pzmc, const QString &pzvalue, const QString &pzlx,
                                const QString &pzms) = 0;
    virtual bool SFSZSBMM() const = 0; // whether a declaration password has been set
    virtual void SetSFSZSBMM(bool value) = 0;
};
