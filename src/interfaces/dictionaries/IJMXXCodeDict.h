#pragma once

#include "interfaces/frame/Interface.h"

// Relief items with their natures (减免事项, 减免性质) and tax treaties with their contents.
// Lists hold one entry a line, each ended by CR LF; what is not found gives an empty text.
struct IJMXXCodeDict : virtual IInterface {
    static constexpr char Guid[] = "{B0537904-AF81-411C-A932-58A11DBCE252}";

    virtual QString GetItemCodes() const = 0;
    virtual QString GetItemNames() const = 0;
    virtual QString GetNatureCodes(const QString &itemCode) const = 0;
    virtual QString GetNatureNames(const QString &itemCode) const = 0;
    virtual QString GetValidItemCodes() const = 0;
    virtual QString GetValidItemNames() const = 0;
    virtual QString GetValidNatureCodes(const QString &itemCode) const = 0;
    virtual QString GetValidNatureNames(const QString &itemCode) const = 0;
    virtual QString GetContentCodes() const = 0;
    virtual QString GetContentNames() const = 0;
    virtual bool GetEnabled() const = 0; // the data is there and holds for the month
    virtual QString GetInterestCode() const = 0;
    virtual QString GetDividendCode() const = 0;
    virtual QString GetRoyaltyCode() const = 0;
    virtual QString GetStartMonth() const = 0;
    virtual QString GetItemName(const QString &itemCode) const = 0;
    virtual QString GetValidItemCode(const QString &itemName) const = 0;
    virtual QString GetNatureName(const QString &itemCode, const QString &natureCode) const = 0;
    virtual QString GetValidNatureCode(const QString &itemCode, const QString &natureName) const = 0;
    virtual QString GetContentName(const QString &contentCode) const = 0;
    virtual QString GetContentCode(const QString &contentName) const = 0;
    virtual void Update(const QString &month) = 0; // reads the data again; an empty month is the current income month
    virtual Ref<IJMXXCodeDict> NewInstance() const = 0;
    virtual QString GetDisabilityItemCode() const = 0;

    // Fixed preference items and legal bases of the treaty contents.
    virtual QString GetTreatyItemCode(const QString &contentCode) const = 0;
    virtual QString GetTreatyItemName(const QString &contentCode) const = 0;
    virtual QString GetTreatyBasisCode(const QString &contentCode, const QString &itemCode) const = 0;
    virtual QString GetTreatyBasisName(const QString &contentCode, const QString &itemCode) const = 0;

    virtual QString GetTreatyCodes() const = 0;
    virtual QString GetValidTreatyCodes() const = 0;
    virtual QString GetTreatyNames() const = 0;
    virtual QString GetValidTreatyNames() const = 0;
    virtual QString GetTreatyName(const QString &treatyCode) const = 0;
    virtual QString GetTreatyCode(const QString &treatyName) const = 0;

    virtual QString GetTreatyItemNameByCode(const QString &contentCode, const QString &itemCode) const = 0;
    virtual QString GetTreatyItemCodeByName(const QString &contentCode, const QString &itemName) const = 0;
    virtual QString GetTreatyBasisNameByCode(const QString &contentCode, const QString &itemCode,
                                             const QString &basisCode) const = 0;
    virtual QString GetTreatyBasisCodeByName(const QString &contentCode, const QString &itemCode,
                                             const QString &basisName) const = 0;
    virtual QString GetDisabilityItemCodeFixed() const = 0;
    virtual QString GetDisabilityItemName() const = 0;

    // The same as the data has them.
    virtual QString GetContentItemCode(const QString &contentCode) const = 0;
    virtual QString GetContentItemName(const QString &contentCode) const = 0;
    virtual QString GetContentBasisCode(const QString &contentCode) const = 0;
    virtual QString GetContentBasisName(const QString &contentCode) const = 0;
};
