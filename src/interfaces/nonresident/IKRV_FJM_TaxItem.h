#pragma once

#include "interfaces/income/IIncomeRow.h"

// The rows of non-residents' income. Each income item has an interface of its own, with what only its rows have.

#define AMOUNT(Name)                                                                                                   \
    virtual Money Name() const = 0;                                                                                    \
    virtual void Set##Name(Money value) = 0;
#define COUNT(Name)                                                                                                    \
    virtual int Name() const = 0;                                                                                      \
    virtual void Set##Name(int value) = 0;

struct IKRV_FJM_TaxItem : virtual IIncomeRow {
    static constexpr char Guid[] = "{BFA28A12-8F18-44AB-985B-91D6C94EE75C}";

    virtual bool IsLDSD() const = 0; // income from work
    AMOUNT(JCFY)
    AMOUNT(XDJM) // tax reduced by a treaty
};

// Income of a period that may have been worked, and paid, at home and abroad.
struct IKRV_FJM_TaxItemByDays : virtual IKRV_FJM_TaxItem {
    virtual QString SYGS() const = 0; // a code of ISYGSCodeDict; empty or 7 and 8: SRE is entered
    virtual void SetSYGS(const QString &value) = 0;
    AMOUNT(JNTS) // half days count
    AMOUNT(JWTS)
    AMOUNT(JNZF)
    AMOUNT(JWZF)
    virtual Money GZTS() const = 0; // all days
    virtual Money SRZE() const = 0; // all that was paid
};

// Normal wages.
struct IKRV_FJM_TaxItemWJRZCGZXJ : virtual IKRV_FJM_TaxItemByDays {
    static constexpr char Guid[] = "{A9C17327-9AA9-4711-8FA8-4FFC7D40B48F}";
};

// A bonus for several months.
struct IKRV_FJM_TaxItemWJRYSYJJ : virtual IKRV_FJM_TaxItemByDays {
    static constexpr char Guid[] = "{8F9421F7-0334-4ACB-98C9-4BAE53816D7F}";

    AMOUNT(YXKCSF)
};

// A compensation for the end of a contract.
struct IKRV_FJM_TaxItemJCLDHTYCXBC : virtual IKRV_FJM_TaxItem {
    static constexpr char Guid[] = "{22E5ABC6-A17F-4C6F-8BA2-511FE0864CD5}";

    AMOUNT(SJGZNXS) // years of service
    virtual int GetSJGZNXSList(QString &list, int &defaultIndex) = 0; // joined by commas
};

// Equity incentives. Deductions and taxes are those since January.
struct IKRV_FJM_TaxItemGPQQXQSR : virtual IKRV_FJM_TaxItemByDays {
    static constexpr char Guid[] = "{E14FAAF9-A463-4F91-8D5E-47E221DD1D8A}";

    AMOUNT(LJXQSR) // of the year's earlier months
    COUNT(GDYFS) // see CGYFSToCaption
    AMOUNT(BCYNSSDE)
    virtual int GetGDYFSList(QString &list, int &defaultIndex) = 0;
};

// Labour remuneration.
struct IKRV_FJM_TaxItemLWBC : virtual IKRV_FJM_TaxItem {
    static constexpr char Guid[] = "{65D372F4-2476-4E0B-9383-17805D3B3E43}";

    virtual Money FY() const = 0;
    AMOUNT(YXKCSF)
    AMOUNT(ZYCB)
};

// Author's pay.
struct IKRV_FJM_TaxItemGCSD : virtual IKRV_FJM_TaxItem {
    static constexpr char Guid[] = "{DD0622EC-8346-4230-9105-3ADFC228DF96}";

    virtual Money FY() const = 0;
};

// Royalties.
struct IKRV_FJM_TaxItemTXQSYFSD : virtual IKRV_FJM_TaxItem {
    static constexpr char Guid[] = "{390D2CE5-6180-4692-A587-77931F9573CC}";

    virtual Money FY() const = 0;
    AMOUNT(XDSL) // the treaty's rate in percent, -1 without one
};

// The bonus of a year. It depends on the wages of its month.
struct IKRV_FJM_TaxItemQNJ : virtual IKRV_FJM_TaxItem {
    static constexpr char Guid[] = "{7C4FBE71-876F-4083-A00D-98CC95EB3897}";

    AMOUNT(YXKCSF)
    AMOUNT(DYGZ)
    AMOUNT(DYGZJCFY)
    AMOUNT(YGZXJSDYJCFYECE)
    virtual int CheckGzxjExist(QString &message) = 0; // 0 when the person's wages are there
};

// A deferred commercial pension.
struct IKRV_FJM_TaxItemSSDYXSYYLJ : virtual IKRV_FJM_TaxItem {
    static constexpr char Guid[] = "{17FAA79D-EBEE-4E0D-A446-BA68910B1CDC}";

    virtual Money CalcMSSD() const = 0; // what is exempt at least
};

// Income other than from work.
struct IKRV_FJM_TaxItemFLDSD : virtual IKRV_FJM_TaxItem {
    static constexpr char Guid[] = "{604202C3-CFCD-411F-B9B3-55DCCA3E9C73}";
};

// Interest, dividends and bonuses.
struct IKRV_FJM_TaxItemLGH : virtual IKRV_FJM_TaxItemFLDSD {
    static constexpr char Guid[] = "{3082448D-F43C-483B-8F86-3495258D85F9}";

    AMOUNT(XDSL) // the treaty's rate in percent, -1 without one
    AMOUNT(JJBL) // the taxable share in percent
    virtual bool NCXYS() const = 0;
    virtual void SetNCXYS(bool value) = 0;
    virtual int GetJJBLList(QString &list, int &defaultIndex) = 0;
};

// Property lease.
struct IKRV_FJM_TaxItemCCZL : virtual IKRV_FJM_TaxItemFLDSD {
    static constexpr char Guid[] = "{96AA6F82-3C48-414C-BCA8-A694D67ECE61}";

    AMOUNT(YXKCSF)
};

// Property transfer.
struct IKRV_FJM_TaxItemCCZRSD : virtual IKRV_FJM_TaxItemFLDSD {
    static constexpr char Guid[] = "{51106276-4CDE-45E7-B6BE-249B17806E0E}";

    AMOUNT(YXKCSF)
    AMOUNT(CCYZ)
    COUNT(SFTGCCYZPZ) // 1: there is a voucher of what the property cost
    AMOUNT(TZDK)
    AMOUNT(QTHJ)
};

// Occasional income.
struct IKRV_FJM_TaxItemORSD : virtual IKRV_FJM_TaxItemFLDSD {
    static constexpr char Guid[] = "{82EB2EF1-D7A2-442B-93D0-E88B8B22F0CB}";
};

#undef AMOUNT
#undef COUNT
