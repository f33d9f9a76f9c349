#pragma once

#include "InterfacedObject.h"
#include "interfaces/frame/IItems.h"

#include <vector>

// The list that managers hand out, and the base of the lists with more to offer.
class TItems : public TInterfacedObject, public virtual IItems {
public:
    IInterface *Get(int index) const override;
    int GetCount() const override { return static_cast<int>(m_items.size()); }
    ChangeHandler GetOnChange() const override { return m_onChange; }
    void SetOnChange(ChangeHandler handler) override { m_onChange = std::move(handler); }
    void Put(int index, IInterface *item) override;
    void Clear() override;
    void Delete(int index) override;
    void Exchange(int index1, int index2) override;
    int Add(IInterface *item) override;

private:
    Ref<IInterface> &Checked(int index);

    std::vector<Ref<IInterface>> m_items;
    ChangeHandler m_onChange;
};
