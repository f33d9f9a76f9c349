/*
 * Declares the holder of the program's periods, whose values are plain texts that the .cpp file
 * compares and cuts as strings, so their fixed width matters. FollowDate sets m_dqyf and m_kjyf,
 * FollowYear derives m_sdnf from m_sdyf.
 */
#pragma once

#include "BaseGlobalVar.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

class TSystemBusinessInfo final : public TBaseGlobalVar, public ISystemBusinessInfo {
public:
    const PropertyTable &Properties() const override;
    ResultCode Init(const QString &parameters, int flag) override;

    QString SDYF() const override { return m_sdyf; }
    QString KJYF() const override { return m_kjyf; }
    QString DQYF() const override { return m_dqyf; }
    QString SDNF() const override { return m_sdnf; }
    /* The name given to Change is the one that Properties() registers for the same field; the two
       have to be kept alike. */
    void SetSDYF(const QString &value) override { Change("SDYF", m_sdyf, value); }
    void SetKJYF(const QString &value) override { Change("KJYF", m_kjyf, value); }
    void SetDQYF(const QString &value) override { Change("DQYF", m_dqyf, value); }
    void SetSDNF(const QString &value) override { Change("SDNF", m_sdnf, value); }
    bool SwitchSDYF(const QString &month, IProgressView *progress) override;
    bool IsInDeclareTime() const override;
    int GetServerCloudFlag() const override;
    bool IsServerMode() const override { return true; }

private:
    void FollowDate();
    /* Has to be called again after m_sdyf changes, since SetSDYF leaves the year alone. */
    void FollowYear();

    QString m_sdyf;
    QString m_kjyf;
    QString m_dqyf;
    QString m_sdnf;
};
