#include "KjywrInfos.h"

int TKjywrInfos::TempCount() const
{
    int count = 0;
    for (int index = 0; index < Count(); ++index)
        count += Item(index)->IsTemp();
    return count;
}

void TKjywrInfos::ReplaceByCode(const QString &kjywrbm, IKjywrInfo *company)
{
    if (const int index = IndexOfCode(kjywrbm); index >= 0)
        Put(index, company);
}

void TKjywrInfos::ReplaceByKey(int kjywrid, IKjywrInfo *company)
{
    if (const int index = IndexOfKey(kjywrid); index >= 0)
        Put(index, company);
}

int TKjywrInfos::IndexOf(const IKjywrInfo *company) const
{
    return Find([&](const IKjywrInfo *known) { return known == company; });
}

void TKjywrInfos::Insert(int index, IKjywrInfo *company)
{
    for (int last = Add(company); last > index; --last)
        Exchange(last, last - 1);
}

int TKjywrInfos::Remove(IKjywrInfo *company)
{
    const int index = IndexOf(company);
    if (index >= 0)
        Delete(index);
    return index;
}

int TKjywrInfos::IndexOfKey(int kjywrid) const
{
    return Find([&](const IKjywrInfo *known) { return known->KJYWRID() == kjywrid; });
}

int TKjywrInfos::IndexOfCode(const QString &kjywrbm) const
{
    return Find([&](const IKjywrInfo *known) { return known->KJYWRBM().compare(kjywrbm, Qt::CaseInsensitive) == 0; });
}
