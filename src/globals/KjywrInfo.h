/*
 * Generates a company's accessors and fields from KjywrProperties.def, which is included twice
 * with other meanings for TOLD, PLAIN and OWN. The flag given at construction decides whether told
 * setters store at once or record a change for the batch.
 */
#pragma once

#include "BaseGlobalVar.h"
#include "interfaces/globals/IKjywrInfo.h"

class TKjywrInfo final : public TBaseGlobalVar, public IKjywrInfo {
public:
    explicit TKjywrInfo(bool isTemp) : m_IsTemp(isTemp) { }

    const PropertyTable &Properties() const override;
    ResultCode Init(const QString &parameters, int flag) override;
    void Clear() override;
    bool Marked() const override { return m_marked; }
    void SetMarked(bool value) override { m_marked = value; }
    bool IsSCJYCompany() const override;

#define ACCESSORS(Type, Name, Store)                                                                                   \
    Type Name() const override                                                                                         \
    {                                                                                                                  \
        return m_##Name;                                                                                               \
    }                                                                                                                  \
    void Set##Name(Argument<Type> value) override                                                                      \
    {                                                                                                                  \
        Store;                                                                                                         \
    }
#define TOLD(Type, Name, ...) ACCESSORS(Type, Name, Change(#Name, m_##Name, value))
/* Stores at once even inside a batch, so CancelUpdate has no recorded change to drop for it. */
#define PLAIN(Type, Name, ...) ACCESSORS(Type, Name, m_##Name = value)
/* No accessors come from here; the second inclusion still gives it a field. */
#define OWN(...)
#include "KjywrProperties.def"
#undef ACCESSORS

private:
    bool StoresDirectly() const override
    {
        return m_IsTemp;
    }

/* What follows the name in the list becomes the initial value; with nothing there, the braces give
   zero, false or an empty object. */
#define TOLD(Type, Name, ...) Type m_##Name{__VA_ARGS__};
#define PLAIN TOLD
#define OWN TOLD
#include "KjywrProperties.def"
    /* Not in the list, so the property table doesn't know it. */
    bool m_marked = false;
};
