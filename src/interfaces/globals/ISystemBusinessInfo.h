#pragma once

#include "IBaseGlobalVar.h"

struct IProgressView;

// The periods that the whole program works in: months as "yyyyMM", the year in four digits.
struct ISystemBusinessInfo : virtual IBaseGlobalVar {
    static constexpr char Guid[] = "{436C45E8-A9DA-4AB3-8B07-CEBBA8297D21}";

    virtual QString SDYF() const = 0; // income month
    virtual QString KJYF() const = 0; // withholding month
    virtual QString DQYF() const = 0; // month in which the program started
    virtual QString SDNF() const = 0; // income year
    virtual void SetSDYF(const QString &value) = 0; // alone; SwitchSDYF takes everything else along
    virtual void SetKJYF(const QString &value) = 0;
    virtual void SetDQYF(const QString &value) = 0;
    virtual void SetSDNF(const QString &value) = 0;
    // To another income month, with everything that follows it; without one to the current withholding month.
    virtual bool SwitchSDYF(const QString &month, IProgressView *progress) = 0;
    virtual bool IsInDeclareTime() const = 0;
    virtual int GetServerCloudFlag() const = 0;
    virtual bool IsServerMode() const = 0;
};
