#pragma once

#include "interfaces/frame/IBusinessObject.h"
#include "interfaces/frame/IItems.h"
#include "interfaces/frame/Money.h"
#include "interfaces/frame/ResultCode.h"

struct IErrorInfo;

// An income of a person whose appeal was right.
struct IYyssRyxxItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{5B70D6FE-E8F6-4800-9A72-16CC97534BB7}";

    virtual QString gj() const = 0;
    virtual QString nsrsbh() const = 0;
    virtual QString sdxm() const = 0;
    virtual QString sfzjhm() const = 0;
    virtual QString sfzjlx() const = 0;
    virtual QString skssqq() const = 0;
    virtual QString skssqz() const = 0;
    virtual QString sre() const = 0;
    virtual QString ssclrq() const = 0;
    virtual QString xm() const = 0;
    virtual QString zrrdah() const = 0;
    virtual void Setgj(const QString &value) = 0;
    virtual void Setnsrsbh(const QString &value) = 0;
    virtual void Setsdxm(const QString &value) = 0;
    virtual void Setsfzjhm(const QString &value) = 0;
    virtual void Setsfzjlx(const QString &value) = 0;
    virtual void Setskssqq(const QString &value) = 0;
    virtual void Setskssqz(const QString &value) = 0;
    virtual void Setsre(const QString &value) = 0;
    virtual void Setssclrq(const QString &value) = 0;
    virtual void Setxm(const QString &value) = 0;
    virtual void Setzrrdah(const QString &value) = 0;
};

struct IYyssRyxxItems : virtual IItems {
    static constexpr char Guid[] = "{7356A45F-85AE-455A-ADAD-9BD1AC818346}";

    virtual IYyssRyxxItem *GetItem(int index) const = 0; // null outside the list
    virtual void SetItem(int index, IYyssRyxxItem *item) = 0;
};

// How the company has corrected its own income tax for it. Months are "yyyy-MM", also with a day behind them.
struct IQysdsZgqkItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{933335C6-996D-443E-AC73-14139C386DCC}";

    virtual Money JE() const = 0; // by how much costs were reduced
    virtual QString QTQKSM() const = 0; // an explanation
    virtual QString SBRQ() const = 0; // when it was declared
    virtual QString SKSSQQ() const = 0; // the first month
    virtual QString SKSSQZ() const = 0; // the last one
    virtual IErrorInfo *GetErrorInfo() const = 0;
    virtual void SetJE(Money value) = 0;
    virtual void SetQTQKSM(const QString &value) = 0;
    virtual void SetSBRQ(const QString &value) = 0;
    virtual void SetSKSSQQ(const QString &value) = 0;
    virtual void SetSKSSQZ(const QString &value) = 0;
    // All, or the property that VERIFY_PROP names; 0 when in order.
    virtual ResultCode Verify(const QString &params) = 0;
};

struct IQysdsZgqkItems : virtual IItems {
    static constexpr char Guid[] = "{DCAE8AE2-3F0F-45B1-A9C7-98DE3A4B2C63}";

    virtual IQysdsZgqkItem *GetItem(int index) const = 0; // null outside the list
    virtual void SetItem(int index, IQysdsZgqkItem *item) = 0;
};

// A file that proves something.
struct IZmclItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{54A60551-85F1-4702-8966-932FAEE37FD9}";

    virtual bool IsNew() const = 0; // added by the user
    virtual QString archiveId() const = 0;
    virtual QString fileBytes() const = 0; // Base64
    virtual QString fileName() const = 0;
    virtual void SetIsNew(bool value) = 0;
    virtual void SetarchiveId(const QString &value) = 0;
    virtual void SetfileBytes(const QString &value) = 0;
    virtual void SetfileName(const QString &value) = 0;
};

struct IZmclItems : virtual IItems {
    static constexpr char Guid[] = "{197521C6-FA26-43EE-A050-F9456046A100}";

    virtual IZmclItem *GetItem(int index) const = 0; // null outside the list
    virtual void SetItem(int index, IZmclItem *item) = 0;
};

// The verification of a company's own income tax, or the inquiry that follows it.
struct IQysdshcInfo : virtual IBusinessObject {
    static constexpr char Guid[] = "{8FEB8D94-E0C3-49F9-B8D0-C82B7ADCD9D6}";

    virtual QString bz() const = 0;
    virtual QString nsrdah() const = 0;
    virtual QString rwdh() const = 0; // shown to the user
    virtual QString rwfs() const = 0;
    virtual QString rwxh() const = 0; // the key
    virtual QString rwzt() const = 0; // 15 open, 32 finished
    virtual QString ssnd() const = 0; // the tax year
    virtual QString bjqx() const = 0; // until when
    virtual QString zgswry() const = 0;
    virtual QString xsczmcl() const = 0; // the proofs asked for, a JSON array of names
    virtual IErrorInfo *GetErrorInfo() const = 0;
    virtual void Setbz(const QString &value) = 0;
    virtual void Setnsrdah(const QString &value) = 0;
    virtual void Setrwdh(const QString &value) = 0;
    virtual void Setrwfs(const QString &value) = 0;
    virtual void Setrwxh(const QString &value) = 0;
    virtual void Setrwzt(const QString &value) = 0;
    virtual void Setssnd(const QString &value) = 0;
    virtual void Setbjqx(const QString &value) = 0;
    virtual void Setzgswry(const QString &value) = 0;
    virtual void Setxsczmcl(const QString &value) = 0;
    virtual IZmclItems *ysczmcl() const = 0; // files
    virtual void Setysczmcl(IZmclItems *value) = 0;
    virtual IQysdsZgqkItems *cgqkList() const = 0; // what was corrected
    virtual void SetcgqkList(IQysdsZgqkItems *value) = 0;
    virtual IYyssRyxxItems *ydxxList() const = 0; // whom it is about
    virtual void SetydxxList(IYyssRyxxItems *value) = 0;
    virtual ResultCode CheckQysdsZgqkItem() = 0; // every correction; the first error stands in GetErrorInfo
};
