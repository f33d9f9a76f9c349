#pragma once

#include "IBusinessTaxManager.h"

// How the taxable income is found, SBFS.
enum TCollectionMethod {
    cmBooks = 1,
    cmLastYear = 2,
    cmRateOfIncome = 3,
    cmRateOfCosts = 4,
    cmOtherRateOfIncome = 5,
    cmAssessedIncome = 6,
    cmRateOfTax = 7,
};

struct IYJSBQYItem : virtual IBusinessCompany {
    static constexpr char Guid[] = "{332BFA76-B181-482A-B488-8D81C6E6E95F}";

    YJSB_QY_VALUES(VALUE_ACCESS, PERCENT_ACCESS)
};

struct IYJSBTZZItem : virtual IBusinessInvestor {
    static constexpr char Guid[] = "{1A94F425-BB52-4DC8-92DF-04ED8B960614}";

    YJSB_TZZ_VALUES(VALUE_ACCESS, NO_ACCESS)
    virtual Money GetZXKCHJ() const = 0; // special deductions
    virtual Money GetYFQDDQTKCHJ() const = 0; // other deductions fixed by law
};

struct IYJSBTZZItems : virtual IItems {
    static constexpr char Guid[] = "{FCCD9C04-061E-4F57-A7AA-5C00AD21E1AB}";

    virtual IYJSBTZZItem *GetItem(int index) const = 0;
    virtual IYJSBTZZItem *FindByNSRID(const QString &nsrid) const = 0; // null when absent
};

// Whether a company may defer its tax. QYHXLXDM: its size.
struct IYQJNInfo : virtual IBusinessObject {
    static constexpr char Guid[] = "{AFE862C4-9D4B-4923-8738-91F1E02CB5E3}";

    YQJN_VALUES(VALUE_ACCESS, PERCENT_ACCESS)
};

// Advance declarations of business income.
struct IYJSBManager : virtual IBusinessTaxManager {
    static constexpr char Guid[] = "{76BEAE87-EC7B-4A58-A8CA-C168C2B8779B}";

    virtual IYJSBQYItem *GetYJSBQYItem() = 0;
    virtual IYJSBTZZItems *GetYJSBTZZItems() = 0;
    virtual void SetYJSBQYItem(IYJSBQYItem *item) = 0;
    virtual void SetYJSBTZZItems(IYJSBTZZItems *items) = 0;
    virtual Ref<IYJSBQYItem> NewYJSBQYItem() = 0;
    virtual Ref<IYJSBTZZItem> NewYJSBTZZItem() = 0;
    virtual Ref<IYJSBTZZItems> NewYJSBTZZItems() = 0;

    // 1 and 4: the assessment has changed, the message says what to do. Investors who left it come back in two lists:
    // those whose rows are open, and those who have declared or correct something.
    virtual ResultCode MatchWithHDXX(const QString &skssqq, const QString &skssqz, Ref<IYJSBTZZItems> &open,
                                     Ref<IYJSBTZZItems> &declared) = 0;
    virtual ResultCode DownloadHDXX_SNYYNSSDE(const QString &skssqq, const QString &skssqz,
                                              IProgressView *progress) = 0;
    virtual bool GetLastFilledYJSBTZZItems(Ref<IYJSBTZZItems> &items) = 0;

    virtual ResultCode CheckYJSBData() = 0;
    virtual ResultCode CheckYJSBData(IYJSBTZZItems *items) = 0;
    virtual ResultCode CheckYjsbData4Profit() = 0;
    virtual QString GetSBFSName(unsigned code) = 0;
    virtual bool CanKeepNegativeYBTSE(const QString &skssqz) = 0;
    virtual void ResetTax() = 0;

    virtual ResultCode SaveObject() = 0;
    virtual ResultCode SaveYJSBData(IYJSBTZZItems *items) = 0;
    virtual bool SaveYJSBQYItem() = 0;
    virtual ResultCode DeleteInvalidYJSBTZZItems() = 0; // saves, and removes deleted rows from the list
    virtual ResultCode ExportYJSBData(const QString &fileName, IYJSBTZZItem *row, IInterface *unused = nullptr) = 0;

    virtual Ref<IYQJNInfo> NewYQJNInfo() = 0;
    virtual ResultCode QueryYqjnxx(const QString &skssqq, const QString &skssqz, Ref<IYQJNInfo> &info) = 0;
    virtual ResultCode QuerySfscsb(const QString &skssqq, const QString &skssqz, Ref<IYQJNInfo> &info) = 0;
    virtual ResultCode SaveYqjnqygm(const QString &qyhxlxDm, const QString &year) = 0;
};
