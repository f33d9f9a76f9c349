#pragma once

#include "interfaces/frame/IBusinessObject.h"
#include "interfaces/frame/IItems.h"

// A person, or a declared income, about which the tax authority has doubts.
struct IRiskItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{FAF640B5-F101-4709-AF7C-27E968B70D14}";

    virtual QString bqsr() const = 0;
    virtual int KJYWRID() const = 0;
    virtual QString nsrxm() const = 0;
    virtual QString zjlxDm() const = 0;
    virtual QString zjlxmc() const = 0;
    virtual QString zjhm() const = 0;
    virtual QString gjhdqmc() const = 0;
    virtual QString gjhdqszDm() const = 0;
    virtual QString sbpzzl() const = 0;
    virtual QString sbrq() const = 0;
    virtual QString sdxmmc() const = 0;
    virtual QString skssqq() const = 0;
    virtual QString skssqz() const = 0;
    virtual QString ybtse() const = 0;
    virtual QString ydlxDm() const = 0;
    virtual void Setbqsr(const QString &value) = 0;
    virtual void SetKJYWRID(int value) = 0;
    virtual void Setnsrxm(const QString &value) = 0;
    virtual void SetzjlxDm(const QString &value) = 0;
    virtual void Setzjlxmc(const QString &value) = 0;
    virtual void Setzjhm(const QString &value) = 0;
    virtual void Setgjhdqmc(const QString &value) = 0;
    virtual void SetgjhdqszDm(const QString &value) = 0;
    virtual void Setsbpzzl(const QString &value) = 0;
    virtual void Setsbrq(const QString &value) = 0;
    virtual void Setsdxmmc(const QString &value) = 0;
    virtual void Setskssqq(const QString &value) = 0;
    virtual void Setskssqz(const QString &value) = 0;
    virtual void Setybtse(const QString &value) = 0;
    virtual void SetydlxDm(const QString &value) = 0;
    virtual QString zrrdah() const = 0;
    virtual void Setzrrdah(const QString &value) = 0;
    virtual QString yzpzzlDm() const = 0;
    virtual void SetyzpzzlDm(const QString &value) = 0;
    virtual QString GetSKSSYF() const = 0; // the month, yyyyMM
    virtual QString GetSBBMC() const = 0; // the name of the declaration's form
};

struct IRiskItems : virtual IItems {
    static constexpr char Guid[] = "{4ACD947B-D4AB-481C-B1FD-7B49E3A4F24E}";

    virtual IRiskItem *GetItem(int index) const = 0; // null outside the list
    virtual void SetItem(int index, IRiskItem *item) = 0;
    virtual int AddItem(IRiskItem *item) = 0; // its index
    virtual Ref<IRiskItems> FilterByYdlxDm(const QString &ydlxDm) const = 0;
    virtual int IndexOfItem(IRiskItem *item) const = 0; // -1 when absent
    virtual QString GetSKSSYFList() const = 0; // the months, separated by commas
};
