#pragma once

#include "IBaseCodeDict.h"

// Tax formulas that apply to foreign staff (外籍人员适用公式).
struct ISYGSCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{3658AFF7-1DD8-4998-889C-C5043E981063}";

    virtual QString GetFormulaCode0() const = 0;
    virtual QString GetFormulaName0() const = 0;
    virtual QString GetFormulaCode1() const = 0;
    virtual QString GetFormulaName1() const = 0;
    virtual QString GetFormulaCode2() const = 0;
    virtual QString GetFormulaName2() const = 0;
    virtual QString GetFormulaCode3() const = 0;
    virtual QString GetFormulaName3() const = 0;
    virtual QString GetFormulaCode4() const = 0;
    virtual QString GetFormulaName4() const = 0;
    virtual QString GetFormulaCode5() const = 0;
    virtual QString GetFormulaName5() const = 0;
    virtual QString GetFormulaCode6() const = 0;
    virtual QString GetFormulaName6() const = 0;
    virtual QString GetFormulaCode7() const = 0;
    virtual QString GetFormulaName7() const = 0;
    virtual QString GetFormulaCode8() const = 0;
    virtual QString GetFormulaName8() const = 0;

    // The formula of a person by domicile, treaty, position and code of accumulated days; empty when none fits.
    virtual QString GetFormulaCode(bool hasDomicile, bool isTreatyResident, bool isExecutive,
                                   const QString &daysCode) const = 0;
};
