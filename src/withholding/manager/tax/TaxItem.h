#pragma once

#include "TaxRates.h"
#include "income/rows/ForeignPay.h"
#include "income/rows/IncomeRow.h"
#include "interfaces/withholding/IKRV_YKYJ_TaxItem.h"
#include "withholding/items/TaxItemColumns.h"

// The sums of a person's income item from January to the month before.
struct EarlierMonths {
    bool exist = false;
    Money SRE;
    Money FY;
    Money MSSD;
    Money ZXKC;
    Money QTKC;
    Money ZYKCDJZE;
    Money JMSE;
    Money withheld;
};

// What the tax of a row depends on beside the row and its person.
struct TaxBasis {
    EarlierMonths earlier;
    bool otherSums = false; // the person has sums of another item that is taxed over the year
    Employment::Months employed; // before he left and came back
    std::optional<Employment::Post> former; // which the row is paid for, when he does other work since
    bool deducts60000 = false; // at once, instead of 5,000 a month
    std::optional<Money> keptJCFY; // an amendment doesn't compute it anew
    Money wages; // of this month
};

// A row of comprehensive income. It works out and checks itself without a database.
class TKRV_YKYJ_TaxItem : public TIncomeRow, public virtual IKRV_YKYJ_TaxItem {
public:
    const PropertyTable &Properties() const override;

    // With the path of a form, BQZXKC.ZFGJJ, or without.
    bool HasProperty(const QString &name) const override;
    QString GetPropValueByName(const QString &name) const override;
    void SetPropValueByName(const QString &name, const QString &text) override;

    void SetSDXM(const QString &value) override;
    void SetMSSD(Money value) override;
    Money SREHS() const override { return m_SRE; }
    Money LJZXFJKCHJ() const override { return SumOf(TaxItemColumns::SpecialAdditional); }
    Money StatutoryMSSD() const override;

    bool MayBeZero() const override;
    ResultCode Verify(QString &propName, const QString &params) override;
    bool AwaitsTax(const QString &property) const; // it is still that of an earlier entry
    int GetSLList(QString &list, int &defaultIndex) override;

    const TaxItemGroup &Group() const;
    void StartMonth(); // leaves out what belongs to the month that the row was copied from
    // Raises when the tax can't be computed.
    void ComputeTax(const TaxBasis &basis, const TaxRates &rates);
    // What a year's income can be reduced by for payments to a personal pension.
    static Money PensionLimit(const QString &month)
    {
        return TaxLaw::PensionOfYear.HoldsIn(month) ? TaxLaw::PensionOfYear.In(month) : 0;
    }
    // What the limit of donations is taken from, for items that are taxed alone.
    Money IncomeBeforeDonations() const;
    int Fingerprint() const; // of all that was entered
    // What a calculation changes.
    static QByteArrayList ResultColumns();

#define AMOUNT(Name, ...) TELQUIN_VALUE(Money, Name)
#define COUNT(Name, ...) TELQUIN_VALUE(int, Name, 0)
#define TEXT(Name, ...) TELQUIN_VALUE(QString, Name)
#define SHARED(...)
#include "interfaces/withholding/TaxItemColumns.def"

protected:
    // A column with the member that holds it.
    struct Column : TaxItemColumn {
        Money TKRV_YKYJ_TaxItem::*amount = nullptr;
        int TKRV_YKYJ_TaxItem::*count = nullptr;
        QString TKRV_YKYJ_TaxItem::*text = nullptr;

        QByteArray Path() const { return *group ? QByteArray(group) + '.' + name : QByteArray(name); }
    };
    static std::span<const Column> Columns();

    Money SumOf(std::string_view group) const; // of its entered amounts
    bool IsTooEarly(Findings &found, const Column &column) const;
    int DoCalcTax(const QString &params) override;

private:
    // The columns that the rows of a group are entered with, and those that only others have.
    struct Entries {
        std::vector<const Column *> own;
        std::vector<const Column *> foreign;
    };
    const Entries &EnteredColumns() const;

    enum Item {
        Wages = 101,
        Bonus = 103,
        InternalRetirement = 107,
        Severance = 108,
        ShareIncentives = 109,
        Annuities = 110,
        EarlyRetirement = 111,
        EnterpriseHeads = 112,
        Housing = 113,
        DeferredPension = 114,
        GeneralLabour = 401,
        InsuranceAgents = 402,
        SecuritiesBrokers = 403,
        LegalAid = 404,
        OtherContinuousLabour = 489,
        OtherLabour = 499,
        AuthorsPay = 501,
        Royalties = 601,
    };

    Item Code() const
    {
        return static_cast<Item>(m_SDXM.toInt());
    }
    void ClearForeignColumns();
    void ApportionForeignPay();
    ForeignPay Pay() const
    {
        return {m_SYGS, m_JNTS, m_JWTS, m_JNZF, m_JWZF};
    }
    void DeriveExemption();
    Money Costs() const;
    void Accumulate(const TaxBasis &basis, const TaxRates &rates);
    void Tax(Money taxable, TaxRates::Rate rate, int times = 1);
    void TaxInternalRetirement(const TaxBasis &basis, const TaxRates &rates);
    void TaxAnnuity(const TaxRates &rates);

    Money m_exemptOf; // the income that MSSD was set for
    mutable const TaxItemGroup *m_group = nullptr;
};

using TaxItemRef = Ref<TKRV_YKYJ_TaxItem>;
