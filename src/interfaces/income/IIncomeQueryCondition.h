#pragma once

#include "interfaces/frame/IQueryCondition.h"
#include "interfaces/frame/Money.h"

#include <QDate>

// Which income rows a list shows. Amounts of -1 and the empty date (0100-01-01) set no bound.
struct IIncomeQueryCondition : virtual IQueryCondition {
    virtual QString SDXM() const = 0;
    virtual QDate QSRQ() const = 0;
    virtual QDate ZZRQ() const = 0;
    virtual QString NSRID() const = 0;
    virtual QString SDYF_Q() const = 0;
    virtual QString SDYF_Z() const = 0;
    virtual Money SRE_Q() const = 0;
    virtual Money SRE_Z() const = 0;
    virtual Money SE_Q() const = 0;
    virtual Money SE_Z() const = 0;

    virtual void SetSDXM(const QString &value) = 0;
    virtual void SetQSRQ(const QDate &value) = 0;
    virtual void SetZZRQ(const QDate &value) = 0;
    virtual void SetNSRID(const QString &value) = 0;
    virtual void SetSDYF_Q(const QString &value) = 0;
    virtual void SetSDYF_Z(const QString &value) = 0;
    virtual void SetSRE_Q(Money value) = 0;
    virtual void SetSRE_Z(Money value) = 0;
    virtual void SetSE_Q(Money value) = 0;
    virtual void SetSE_Z(Money value) = 0;

    virtual void ResetIncome(bool clearSDXM) = 0; // back to every row of the current income month
};
