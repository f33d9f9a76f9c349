#pragma once

#include "interfaces/frame/Interface.h"

// A piece of a larger object, such as a column of a query: it lives as long as its owner, and whoever
// keeps the piece keeps the owner.
template <class I>
class PartOf : public I {
public:
    explicit PartOf(const IInterface &owner) : m_owner(owner) { }
    Q_DISABLE_COPY_MOVE(PartOf)

    void AddRef() const noexcept override { m_owner.AddRef(); }
    void Release() const noexcept override { m_owner.Release(); }

protected:
    const IInterface &m_owner;
};
