#pragma once

#include "frame/Items.h"
#include "interfaces/globals/IKjywrInfos.h"

class TKjywrInfos final : public TItems, public IKjywrInfos {
public:
    int Count() const override { return GetCount(); }
    int TempCount() const override;
    IKjywrInfo *FindByCode(const QString &kjywrbm) const override { return Item(IndexOfCode(kjywrbm)); }
    IKjywrInfo *FindByKey(int kjywrid) const override { return Item(IndexOfKey(kjywrid)); }
    IKjywrInfo *Item(int index) const override { return As<IKjywrInfo>(Get(index)); }
    void ReplaceByCode(const QString &kjywrbm, IKjywrInfo *company) override;
    void ReplaceByKey(int kjywrid, IKjywrInfo *company) override;
    void PutItem(int index, IKjywrInfo *company) override { Put(index, company); }
    IKjywrInfo *First() const override { return Item(0); }
    int IndexOf(const IKjywrInfo *company) const override;
    void Insert(int index, IKjywrInfo *company) override;
    IKjywrInfo *Last() const override { return Item(Count() - 1); }
    int Remove(IKjywrInfo *company) override;
    void ClearItems() override { Clear(); }
    void DeleteItem(int index) override { Delete(index); }
    int AddItem(IKjywrInfo *company) override { return Add(company); }
    int IndexOfKey(int kjywrid) const override;
    int IndexOfCode(const QString &kjywrbm) const override;

private:
    template <class Condition>
    int Find(Condition &&condition) const
    {
        for (int index = 0; index < Count(); ++index) {
            if (condition(Item(index)))
                return index;
        }
        return -1;
    }
};
