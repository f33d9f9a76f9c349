/*
 * Declares typed accessors for three settings on top of a general pair that reads and writes by
 * KJYWRID, name and kind. There are no data fields: assigning a property writes to the database at
 * once.
 */
#pragma once

#include "BaseGlobalVar.h"
#include "interfaces/globals/IUserDBConfig.h"

class TUserDBConfig final : public TBaseGlobalVar, public IUserDBConfig {
public:
    const PropertyTable &Properties() const override;
    ResultCode Init(const QString &parameters, int flag) override;
    void Clear() override { } // would write over the company's settings

    bool SFJZSBMM() const override;
    void SetSFJZSBMM(bool value) override;
    QString SBMMPWD() const override;
    void SetSBMMPWD(const QString &value) override;
    bool SFSZSBMM() const override;
    void SetSFSZSBMM(bool value) override;
    // pzmc and pzlx must both equal what was given to SetConfigParam, otherwise defaultValue comes
    // back.
    QString GetConfigParam(int kjywrid, const QString &pzmc, const QString &defaultValue,
                           const QString &pzlx) const override;
    void SetConfigParam(int kjywrid, const QString &pzmc, const QString &pzvalue, const QString &pzlx,
                        const QString &pzms) override;
};
