#pragma once

#include <QStringList>

#include <span>

// A column of TaxItemColumns.def.
struct TaxItemColumn {
    enum UseOf { Entered, EnteredOfYear, Adjusted, Computed, ComputedOfYear, Kept };

    const char *name;
    const char *group;
    UseOf use;
    const char *caption;
    const char *items;
    const char *element = nullptr;

    static constexpr bool IsEntered(UseOf use) { return use <= Adjusted; }
    static constexpr bool IsOfYear(UseOf use) { return use == EnteredOfYear || use == ComputedOfYear; }
    bool IsEntered() const { return IsEntered(use); }
    bool IsDeductionOf(QLatin1StringView sum) const { return IsEntered() && sum == QLatin1StringView(group); }
};

namespace TaxItemColumns {

constexpr char SpecialAdditional[] = "LJZXFJKC";

std::span<const TaxItemColumn> All();
const TaxItemColumn *Find(QStringView name); // in any letter case; null for a foreign one
// Care of infants is deducted since 2022.
bool IsOpenIn(const QString &property, const QString &month);
// The entered ones of a group, each with a prefix.
QStringList DeductionsOf(const char *group, const QString &prefix = {});
inline QString SumOf(const char *group, const QString &prefix = {})
{
    return DeductionsOf(group, prefix).join(u'+');
}

} // namespace TaxItemColumns
