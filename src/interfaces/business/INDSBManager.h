#pragma once

#include "IBusinessTaxManager.h"

struct INDSBQYItem : virtual IBusinessCompany {
    static constexpr char Guid[] = "{8C7C2133-F131-48B7-A982-22F01949CAF9}";
#define COST_ACCESS(Name) VALUE_ACCESS(Money, Name)
#define ITEM_ACCESS(Name, caption) VALUE_ACCESS(Money, Name)

    NDSB_QY_VALUES(VALUE_ACCESS, COST_ACCESS, ITEM_ACCESS)
    virtual void Reset() = 0;
    virtual void SumCBFYZE() = 0;
    virtual void SumNSTZZJE() = 0;
    virtual ResultCode Verify(QString &message) = 0;
};

struct INDSBTZZItem : virtual IBusinessInvestor {
    static constexpr char Guid[] = "{3B1E2EA2-E194-4CDB-8229-674AB5AE096E}";

    NDSB_TZZ_VALUES(VALUE_ACCESS, NO_ACCESS)
    virtual QStringList GetBMDYWLXList() const = 0; // entries of the talents' white list
    virtual void SetBMDYWLXList(const QStringList &codes) = 0;
};

struct INDSBTZZItems : virtual IItems {
    static constexpr char Guid[] = "{64AD1C73-1582-4919-B9C6-FEB588003404}";

    virtual INDSBTZZItem *GetItem(int index) const = 0;
    virtual INDSBTZZItem *FindByNSRID(const QString &nsrid) const = 0; // null when absent
    virtual void Assign(const INDSBTZZItems *source) = 0; // copies of its rows
};

// Annual settlements of business income.
struct INDSBManager : virtual IBusinessTaxManager {
    static constexpr char Guid[] = "{665F69DF-E9C5-44F3-B309-DBE1B0301A60}";

    virtual INDSBQYItem *GetNDSBQYItem() = 0;
    virtual INDSBTZZItems *GetNDSBTZZItems() = 0;
    virtual Ref<INDSBQYItem> NewNDSBQYItem() = 0;
    virtual Ref<INDSBTZZItem> NewNDSBTZZItem() = 0;
    virtual Ref<INDSBTZZItems> NewNDSBTZZItems() = 0;

    virtual ResultCode LoadNDSBData(const QString &skssqq, const QString &skssqz) = 0; // only what is stored

    // 3: the message proposes to compute a reduction again; 4: asks to go on, of many rows in a result file.
    virtual ResultCode CheckNDSBData() = 0;
    virtual ResultCode CheckNDSBData(INDSBTZZItems *items) = 0;
    virtual ResultCode CheckNDSBData4Profit() = 0;
    // 1: what to ask before a declaration is sent.
    virtual ResultCode HintedBeforeZHSBNDSB(INDSBTZZItem *row, QString &prompt, IProgressView *progress) = 0;

    virtual ResultCode SaveNDSBData() = 0;
    virtual ResultCode SaveNDSBData(INDSBTZZItems *items) = 0;
    virtual ResultCode ExportNDSBData(const QString &fileName, INDSBTZZItem *row, IInterface *unused = nullptr) = 0;

    // Special additional deductions that the person has collected. The message says how it went, also after 0 and 1
    // (nothing, or not all of it).
    virtual ResultCode FillZxfjkc(INDSBTZZItem *row, IProgressView *progress) = 0;
    virtual ResultCode ClearZxfjkc(INDSBTZZItem *row) = 0;
    virtual ResultCode QueryGdrcBmd(const QString &year, INDSBTZZItems *items, IProgressView *progress) = 0;
    virtual ResultCode ReCalculateTaxForGdrcJmse(INDSBTZZItem *row) = 0;
    // Whether the person has deducted the same elsewhere in that year. 1: ask the message; -1: it forbids to save.
    virtual ResultCode VerifyDoubleDipping(INDSBTZZItem *row, QString &message, IProgressView *progress) = 0;
};
