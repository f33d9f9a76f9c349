#pragma once

#include "interfaces/frame/IQueryCondition.h"

struct INsrItem;

// XM, ZZHM and PreciseQuery filter by the person. A state of -1, or any other that doesn't exist, stands for all.
struct IKRV_GryljQueryCondition : virtual IQueryCondition {
    static constexpr char Guid[] = "{6C627B09-522E-4DA7-B8ED-D71509D98FC3}";

    virtual int BSZT() const = 0;
    virtual INsrItem *NsrItem() const = 0;
    virtual QString PZBM() const = 0; // a part of the voucher code
    virtual QString SDNF() const = 0; // year of SDYF, else the current one
    virtual QString SDYF() const = 0;
    virtual int YZZT() const = 0;
    virtual void SetBSZT(int value) = 0;
    virtual void SetNsrItem(INsrItem *value) = 0;
    virtual void SetPZBM(const QString &value) = 0;
    virtual void SetSDYF(const QString &value) = 0;
    virtual void SetYZZT(int value) = 0;
};
