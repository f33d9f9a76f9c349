/*
 * Keeps the count inside the object, starting at zero: the first AddRef makes a holder, and the
 * Release that takes the count from 1 to 0 deletes the object.
 */
#pragma once

#include "interfaces/frame/Interface.h"

#include <atomic>

// Counts references and goes with the last one.
class TInterfacedObject : public virtual IInterface {
public:
    void AddRef() const noexcept override { m_references.fetch_add(1, std::memory_order_relaxed); }
    void Release() const noexcept override
    {
        // fetch_sub gives the count from before, hence 1; acq_rel lets the deleting thread see
        // what the other holders wrote.
        if (m_references.fetch_sub(1, std::memory_order_acq_rel) == 1)
            delete this;
    }

protected:
    TInterfacedObject() = default;
    // A copy has no holders yet, so its count starts at zero.
    TInterfacedObject(const TInterfacedObject &) : TInterfacedObject() { }
    TInterfacedObject &operator=(const TInterfacedObject &) { return *this; }
    ~TInterfacedObject() override = default;

    int References() const { return m_references.load(std::memory_order_relaxed); }

private:
    mutable std::atomic<int> m_references = 0;
};
