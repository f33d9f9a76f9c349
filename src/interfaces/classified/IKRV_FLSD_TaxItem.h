#pragma once

#include "interfaces/income/IIncomeRow.h"

// A row of classified income.
struct IKRV_FLSD_TaxItem : virtual IIncomeRow {
    static constexpr char Guid[] = "{657CBAED-9DA1-4174-87F7-DF62C9184EA8}";

    virtual bool CanSelectSl() const = 0;
    virtual Money QTHJ() const = 0;
    virtual void SetCanSelectSl(bool value) = 0;
    virtual void SetQTHJ(Money value) = 0;
    virtual int AdjustByVoucher() = 0; // after the voucher of a transfer was ticked or not
};

// Interest, dividends and bonuses.
struct IKRV_FLSD_TaxItemLGH : virtual IKRV_FLSD_TaxItem {
    static constexpr char Guid[] = "{866E850D-05F3-4F0D-B843-28DC93B34425}";

    virtual int CGYFS() const = 0; // months the shares were held; 13 is more than twelve
    virtual bool NCXYS() const = 0;
    virtual void SetCGYFS(int value) = 0;
    virtual void SetNCXYS(bool value) = 0;
    virtual int GetCGYFSList(QString &list, int &defaultIndex) = 0;
    virtual Money JJBL() const = 0; // the taxable share in percent
    virtual void SetJJBL(Money value) = 0;
    virtual int GetJJBLList(QString &list, int &defaultIndex) = 0;
};

// Property lease.
struct IKRV_FLSD_TaxItemCCZL : virtual IKRV_FLSD_TaxItem {
    static constexpr char Guid[] = "{88EB0CAB-6376-4781-85EF-988C10502B87}";

    virtual Money YXKCSF() const = 0;
    virtual Money JCFY() const = 0;
    virtual void SetYXKCSF(Money value) = 0;
    virtual void SetJCFY(Money value) = 0;
};

// Property transfer.
struct IKRV_FLSD_TaxItemCCZRSD : virtual IKRV_FLSD_TaxItem {
    static constexpr char Guid[] = "{3E2FE4B7-651B-4EE7-BF71-CD1A5387F101}";

    virtual Money YXKCSF() const = 0;
    virtual Money CCYZ() const = 0;
    virtual int SFTGCCYZPZ() const = 0; // 1: there is a voucher of what the property cost
    virtual Money TZDK() const = 0;
    virtual void SetYXKCSF(Money value) = 0;
    virtual void SetCCYZ(Money value) = 0;
    virtual void SetSFTGCCYZPZ(int value) = 0;
    virtual void SetTZDK(Money value) = 0;
};

// Occasional income.
struct IKRV_FLSD_TaxItemORSD : virtual IKRV_FLSD_TaxItem {
    static constexpr char Guid[] = "{20117B7A-3930-4131-8396-95186DA08528}";
};
