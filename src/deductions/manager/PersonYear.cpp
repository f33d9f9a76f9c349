#include "PersonYear.h"

int PersonYear::State() const
{
    for (const Ref<TDeductionHeader> &header : headers) {
        if (header)
            return header->SBBZ();
    }
    return dsToReport;
}

void PersonYear::SetState(int state)
{
    for (const Ref<TDeductionHeader> &header : headers) {
        if (header)
            header->SetStored(state, header->GXSJ());
    }
}

bool PersonYear::IsEmpty() const
{
    return !family && std::ranges::none_of(headers, [](const Ref<TDeductionHeader> &header) { return bool(header); });
}

bool PersonYear::HasRows() const
{
    return std::ranges::any_of(headers,
                               [](const Ref<TDeductionHeader> &header) { return header && !header->Rows().empty(); });
}

void PersonYear::CopySpouse()
{
    for (const Ref<TDeductionHeader> &header : headers) {
        if (header && family)
            header->SetSpouse(true, family->XM(), family->ZZLX(), family->ZZHM());
        else if (header)
            header->SetSpouse(false, {}, {}, {});
    }
}

bool PersonYear::HasOwnEntries() const
{
    return std::ranges::any_of(
        headers, [](const Ref<TDeductionHeader> &header) { return header && header->IsCollectedByTaxpayer(); });
}

static bool AreAlike(const TBusinessObject &object, const TBusinessObject &other)
{
    static const QSet<QString> passedOver = {"GXSJ", "XH", "HASPO", "POXM", "POZZLX", "POZZHM"}; // the spouse's copy
    const PropertyTable &properties = object.Properties();
    for (int index = 0; index < properties.Count(); ++index) {
        const PropertyInfo &property = properties.At(index);
        if (property.value(object) != property.value(other) && !passedOver.contains(property.name))
            return false;
    }
    return true;
}

bool PersonYear::IsLike(const PersonYear &other) const
{
    if (isAlone != other.isAlone || bool(family) != bool(other.family) || (family && !AreAlike(*family, *other.family)))
        return false;
    for (size_t group = 0; group < headers.size(); ++group) {
        if (bool(headers[group]) != bool(other.headers[group]))
            return false;
        if (!headers[group])
            continue;
        const std::vector<TDeductionRow *> rows = headers[group]->Rows(), others = other.headers[group]->Rows();
        if (!AreAlike(*headers[group], *other.headers[group])
            || !std::ranges::equal(rows, others,
                                   [](const auto *row, const auto *known) { return AreAlike(*row, *known); }))
            return false;
    }
    return true;
}
