#pragma once

#include "law/TaxLaw.h"

#include <QStringList>

#include <span>

// A column of TaxItemColumns.def.
struct TaxItemColumn {
    enum UseOf { Entered, EnteredOfYear, Adjusted, Computed, Calculated, CalculatedOfYear, Kept };

    const char *name;
    const char *group;
    UseOf use;
    const char *caption;
    const char *items;
    const char *element = nullptr;
    TaxLaw::Since since = 0;

    static constexpr bool IsEntered(UseOf use) { return use <= Adjusted; }
    static constexpr bool IsOfYear(UseOf use) { return use == EnteredOfYear || use == CalculatedOfYear; }
    bool IsEntered() const { return IsEntered(use); }
    bool IsCalculated() const { return use == Calculated || use == CalculatedOfYear; }
    bool IsDeductionOf(QLatin1StringView sum) const { return IsEntered() && sum == QLatin1StringView(group); }
};

namespace TaxItemColumns {

constexpr char SpecialAdditional[] = "LJZXFJKC";

std::span<const TaxItemColumn> All();
const TaxItemColumn *Find(QStringView name); // in any letter case; null for a foreign one
bool IsOpenIn(const QString &property, const QString &month); // by its name or path
// The entered ones of a group, each with a prefix.
QStringList DeductionsOf(const char *group, const QString &prefix = {});
inline QString SumOf(const char *group, const QString &prefix = {})
{
    return DeductionsOf(group, prefix).join(u'+');
}

} // namespace TaxItemColumns
