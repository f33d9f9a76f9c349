#pragma once

#include "Reductions.h"
#include "interfaces/business/INDSBManager.h"
#include "interfaces/business/IYJSBManager.h"
#include "interfaces/income/IKRV_ScheduleManager.h"

VALUE_RECORD(TYJXXItem, IYJXXItem, YJXX_VALUES)

// An investor's row with all that belongs to it.
class TBusinessInvestor : public TBusinessObject, public virtual IBusinessInvestor {
public:
    void AssignFrom(IBusinessObject *source) override;
    bool SBLock() const override { return m_SBZT == bsSent || m_SBZT == bsDeclared; }
    // What the row says, which the policies and accounts have to make up.
    virtual Money HealthInsurance() const = 0;
    virtual Money PensionInsurance() const = 0;
    // What it deducts before donations.
    virtual Money Deducted() const = 0;

    // Rows, treaty and donations are stored under the investor's key.
    void GiveKey(int bblb);
    bool HasBeen(TRowStatus status) const { return m_UPDATESTATUS == status; }
    void MarkChanged() // new and deleted rows stay what they are
    {
        if (HasBeen(rsUnchanged))
            m_UPDATESTATUS = rsChanged;
    }

    QString failure; // why its tax can't be computed

    INVESTOR_VALUES(VALUE_MEMBER, PERCENT_MEMBER)
#define PART(Type, Name)                                                                                               \
public:                                                                                                                \
    Type *Get##Name() const override                                                                                   \
    {                                                                                                                  \
        return m_##Name.Get();                                                                                         \
    }                                                                                                                  \
    void Set##Name(Type *value) override                                                                               \
    {                                                                                                                  \
        m_##Name = value;                                                                                              \
    }                                                                                                                  \
                                                                                                                       \
private:                                                                                                               \
    Ref<Type> m_##Name;
    INVESTOR_PARTS(PART)
#undef PART

protected:
    TBusinessInvestor();
};

// The name for messages: the assessment's, or else the register's.
QString NameOf(const IBusinessInvestor &investor);

#define NO_MEMBER(Name)
#define SHARED_FIELD(Name) .template Field<&T::m_##Name>(#Name)

class TYJSBTZZItem final : public TBusinessInvestor, public IYJSBTZZItem {
public:
    const PropertyTable &Properties() const override { return Table(); }
    static const PropertyTable &Table();

    Money GetZXKCHJ() const override { return m_JBYLAOBXF + m_JBYLBXF + m_SYBXF + m_ZFGJJ; }
    Money GetYFQDDQTKCHJ() const override { return m_SYJKBX + m_SYYLBX + m_QTKC; }
    Money HealthInsurance() const override { return m_SYJKBX; }
    Money PensionInsurance() const override { return m_SYYLBX; }
    Money Deducted() const override { return m_TZZJCFY + GetZXKCHJ() + GetYFQDDQTKCHJ(); }

    YJSB_TZZ_VALUES(VALUE_MEMBER, NO_MEMBER)
};

class TNDSBTZZItem final : public TBusinessInvestor, public INDSBTZZItem {
public:
    const PropertyTable &Properties() const override { return Table(); }
    static const PropertyTable &Table();

    void AssignFrom(IBusinessObject *source) override;
    QStringList GetBMDYWLXList() const override { return m_talentCodes; }
    void SetBMDYWLXList(const QStringList &codes) override { m_talentCodes = codes; }
    Money HealthInsurance() const override { return m_YFQDDQTKC_SYJKBX; }
    Money PensionInsurance() const override { return m_YFQDDQTKC_SYYLBX; }
    Money Deducted() const override { return m_YXKCDGRFYJQTKC + m_TZDK; }
    void SumDeductions();

    NDSB_TZZ_VALUES(VALUE_MEMBER, NO_MEMBER)

private:
    QStringList m_talentCodes;
};

using TYJSBTZZItems = TInvestorList<IYJSBTZZItems, IYJSBTZZItem>;

class TNDSBTZZItems final : public TInvestorList<INDSBTZZItems, INDSBTZZItem> {
public:
    void Assign(const INDSBTZZItems *source) override;
};

// Whether all values have the same texts, in any letter case.
bool HasSameTexts(const IBusinessObject &one, const IBusinessObject *other);

class TYJSBQYItem final : public TBusinessObject, public IYJSBQYItem {
public:
    const PropertyTable &Properties() const override { return Table(); }
    static const PropertyTable &Table();

    bool Equals(IBusinessObject *other) const override { return HasSameTexts(*this, other); }

    YJSB_QY_VALUES(VALUE_MEMBER, PERCENT_MEMBER)
};

class TNDSBQYItem final : public TBusinessObject, public INDSBQYItem {
public:
    const PropertyTable &Properties() const override { return Table(); }
    static const PropertyTable &Table();

    bool Equals(IBusinessObject *other) const override { return HasSameTexts(*this, other); }
    void Reset() override { Clear(); }
    void SumCBFYZE() override;
    void SumNSTZZJE() override;
    ResultCode Verify(QString &message) override;
    // The caption of the first adjustment below zero.
    QString FindNegative() const;

#define COST_MEMBER(Name) TELQUIN_VALUE(Money, Name)
#define ITEM_MEMBER(Name, caption) TELQUIN_VALUE(Money, Name)
    NDSB_QY_VALUES(VALUE_MEMBER, COST_MEMBER, ITEM_MEMBER)
};
