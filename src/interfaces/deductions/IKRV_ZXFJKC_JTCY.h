#pragma once

#include "interfaces/frame/IBusinessObject.h"

struct IErrorInfo;
struct INsrItem;

// The family of a person in a year, of which only the spouse is collected. Published properties: XM, ZZLX, ZZHM, GJDQ
// and BZ, all of the spouse.
struct IKRV_ZXFJKC_JTCY : virtual IBusinessObject {
    static constexpr char Guid[] = "{5B7E2E7F-2E51-4C8B-8F0C-2B7E4D0A1158}";

    virtual QString NSRID() const = 0;
    virtual QString BSND() const = 0;
    virtual void SetPerson(const INsrItem *person, const QString &year) = 0;
    virtual bool HasSpouse() const = 0;
    virtual void SetHasSpouse(bool has) = 0;

    virtual QString XM() const = 0;
    virtual QString ZZLX() const = 0;
    virtual QString ZZHM() const = 0;
    virtual QString GJDQ() const = 0;
    virtual QString BZ() const = 0;
    virtual int YZZT() const = 0; // identity: 0 not verified, 1 verified, 2 failed
    virtual bool IsOfTaxpayer() const = 0; // he entered the spouse himself

    virtual IErrorInfo *ErrorInfo() = 0;
    // All of the spouse, or with VERIFY_PROP=<property>; that one alone. -1 when it isn't acceptable.
    virtual ResultCode Verify(const QString &parameters) = 0;
};

struct IKRV_ZXFJKC_JTCYManger : virtual IBusinessObject {
    static constexpr char Guid[] = "{DCA905F3-6FC3-4BA1-A5A2-31FE85F2DC08}";

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual Ref<IKRV_ZXFJKC_JTCY> NewFamilyRecord() = 0;
    virtual ResultCode LoadFamilyRecord(const QString &year, const INsrItem *person, Ref<IKRV_ZXFJKC_JTCY> &record) = 0;
    virtual ResultCode SaveFamilyRecord(IKRV_ZXFJKC_JTCY *record) = 0;
};
