/*
 * Declares the rows of classified income: a shared base with the steps common to its kinds, and
 * four final classes that fill in the rest. The base overrides DoCalcTax and Verify, while
 * CalcTax_HS and DoVerify stay pure virtual, so a kind can't be created without its own
 * calculation and checks. IncomeBeforeDonations is the hook through which a kind changes the
 * income that donations are measured against. The rate lookup depends on m_SDXM and m_SDYF, so
 * both have to be set before a calculation.
 */
#pragma once

#include "income/ClassifiedRates.h"
#include "income/Refusal.h"
#include "income/rows/IncomeRow.h"
#include "interfaces/classified/IKRV_FLSD_TaxItem.h"

// What all rows of classified income have in common. CalcTax and Verify belong to the kind.
class TKRV_FLSD_TaxItem : public TIncomeRow, public virtual IKRV_FLSD_TaxItem {
public:
    bool MayBeZero() const override;
    ResultCode Verify(QString &propName, const QString &params) override;
    int GetSLList(QString &list, int &defaultIndex) override;
    // Stands for the kinds that have no voucher to adjust by; TKRV_FLSD_TaxItemCCZRSD replaces it.
    int AdjustByVoucher() override { return 0; }

    TELQUIN_VALUE(bool, CanSelectSl, false)
    TELQUIN_VALUE(Money, QTHJ)

protected:
    explicit TKRV_FLSD_TaxItem(const char *name) : m_name(name) { } // stands in the log lines of the operations

    static const PropertyTable &CommonProperties();

    int DoCalcTax(const QString &params) override;
    virtual int CalcTax_HS() = 0;
    virtual void DoVerify(Findings &found) = 0;
    void VerifyCommon(Findings &found);
    // With m_SREHS 1000, m_MSSD 200 and m_SQKCXMHJ 50 this gives 750. A kind that deducts more, or
    // starts from another amount, overrides it.
    virtual Money IncomeBeforeDonations() const { return m_SREHS - m_MSSD - m_SQKCXMHJ; }

    // Built anew at each call from the current item code and month, so nothing has to be refreshed
    // when either changes.
    ClassifiedRates Rates() const { return {m_SDXM, m_SDYF}; }
    void ComputeTax(); // of the taxable income, by the row's rate
    void VerifyRate(Findings &found) const; // where there is no choice
    QString ItemName() const;
    static int Offer(const QStringList &entries, int choice, QString &list, int &defaultIndex);

    template <class Body>
    int Run(const char *operation, Body &&body)
    {
        // The label joins the class name and the operation, as in
        // "TKRV_FLSD_TaxItemLGH.GetSLList". It uses m_name because the base can't tell from its
        // own code which kind it is running for.
        return GuardedOrRefused(QByteArray(m_name) + '.' + operation, GetErrorInfo(), -1, std::forward<Body>(body));
    }

private:
    bool FollowsGift() const;
    Money MostDeductible() const; // of donations

    // The pointer is kept without copying the text, so the name has to outlive the row; the
    // constructors below pass string literals.
    const char *m_name;
};

class TKRV_FLSD_TaxItemCCZL final : public TKRV_FLSD_TaxItem, public IKRV_FLSD_TaxItemCCZL {
public:
    TKRV_FLSD_TaxItemCCZL() : TKRV_FLSD_TaxItem("TKRV_FLSD_TaxItemCCZL") { }
    const PropertyTable &Properties() const override;

    void ClearTaxData() override;

    TELQUIN_VALUE(Money, YXKCSF)
    TELQUIN_VALUE(Money, JCFY)

protected:
    int CalcTax_HS() override;
    void DoVerify(Findings &found) override;
    // Takes m_JCFY off as well: 1000 - 200 - 50 - 100 leaves 650, where the base would give 750.
    Money IncomeBeforeDonations() const override { return m_SREHS - m_MSSD - m_SQKCXMHJ - m_JCFY; }
};

class TKRV_FLSD_TaxItemLGH final : public TKRV_FLSD_TaxItem, public IKRV_FLSD_TaxItemLGH {
public:
    TKRV_FLSD_TaxItemLGH() : TKRV_FLSD_TaxItem("TKRV_FLSD_TaxItemLGH") { }
    const PropertyTable &Properties() const override;

    // The other kinds keep the inherited setter. Assigning m_SDXM directly in this class would
    // bypass whatever this override does.
    void SetSDXM(const QString &value) override;
    int GetCGYFSList(QString &list, int &defaultIndex) override;
    int GetJJBLList(QString &list, int &defaultIndex) override;
    void ClearTaxData() override;

    TELQUIN_VALUE(int, CGYFS, 0)
    TELQUIN_VALUE(bool, NCXYS, false)
    TELQUIN_VALUE(Money, JJBL)

protected:
    int CalcTax_HS() override;
    void DoVerify(Findings &found) override;
    // Starts from m_SRE instead of m_SREHS and leaves m_SQKCXMHJ out; the ratio m_JJBL is applied
    // to the difference.
    Money IncomeBeforeDonations() const override { return CentsOf(m_SRE - m_MSSD, m_JJBL); }
};

class TKRV_FLSD_TaxItemCCZRSD final : public TKRV_FLSD_TaxItem, public IKRV_FLSD_TaxItemCCZRSD {
public:
    TKRV_FLSD_TaxItemCCZRSD() : TKRV_FLSD_TaxItem("TKRV_FLSD_TaxItemCCZRSD") { }
    const PropertyTable &Properties() const override;

    int AdjustByVoucher() override;
    // Replaces the rate list of the base for this kind.
    int GetSLList(QString &list, int &defaultIndex) override;
    void ClearTaxData() override;

    TELQUIN_VALUE(Money, CCYZ)
    TELQUIN_VALUE(Money, YXKCSF)
    TELQUIN_VALUE(int, SFTGCCYZPZ, 0)
    TELQUIN_VALUE(Money, TZDK)

protected:
    int CalcTax_HS() override;
    void DoVerify(Findings &found) override;
};

// Adds no values of its own, and so keeps the inherited ClearTaxData; the three kinds above have
// own values and override it.
class TKRV_FLSD_TaxItemORSD final : public TKRV_FLSD_TaxItem, public IKRV_FLSD_TaxItemORSD {
public:
    TKRV_FLSD_TaxItemORSD() : TKRV_FLSD_TaxItem("TKRV_FLSD_TaxItemORSD") { }
    const PropertyTable &Properties() const override;

protected:
    int CalcTax_HS() override;
    void DoVerify(Findings &found) override;
};
