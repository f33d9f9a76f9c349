#pragma once

#include "InterfacedObject.h"
#include "interfaces/frame/IItems.h"

// Sorts a list in place by one property of its items. Equal items keep their order, and so do those
// that can't be compared.
class TSortImpl final : public TInterfacedObject, public ISortIntf {
public:
    explicit TSortImpl(IItems *items) : m_items(items) { }

    CompareHandler GetOnCompare() const override { return m_onCompare; }
    void SetOnCompare(CompareHandler handler) override { m_onCompare = std::move(handler); }
    void Sort(const QString &property, bool ascending) override;

private:
    Ref<IItems> m_items;
    CompareHandler m_onCompare;
};
