#pragma once

#include "ScheduleLists.h"
#include "frame/BusinessObject.h"
#include "frame/Value.h"
#include "interfaces/income/IInsuranceManager.h"
#include "interfaces/taxpayer/INsrItem.h"

#include <optional>

// The records of both insurance schedules. A person's record uses the columns of its kind.

class INCOME_API TInsuranceItem final : public TBusinessObject, public IInsuranceItem {
public:
    const PropertyTable &Properties() const override { return Table(); }
    static const PropertyTable &Table();

    TELQUIN_VALUE(int, KJYWRID, 0)
    TELQUIN_VALUE(QString, NSRID)
    TELQUIN_VALUE(QString, SDYF)
    TELQUIN_VALUE(QString, SYSBM)
    TELQUIN_VALUE(QDate, BDSXRQ, PropertyText::ClearedDate)
    TELQUIN_VALUE(QString, SYYLZHBH)
    TELQUIN_VALUE(QString, SBKCYF_Q)
    TELQUIN_VALUE(QString, SBKCYF_Z)
    TELQUIN_VALUE(QString, BSJYM)
    TELQUIN_VALUE(Money, NDBF)
    TELQUIN_VALUE(Money, YDBF)
    TELQUIN_VALUE(Money, BQKCJE)
};

class INCOME_API TInsuranceItems final : public TRecords<IInsuranceItems, IInsuranceItem> { };

class INCOME_API TInsuranceSummary final : public TBusinessObject, public IInsuranceSummary {
public:
    const PropertyTable &Properties() const override;

    void AssignFrom(IBusinessObject *source) override; // its items too
    int KJYWRID() const override { return m_KJYWRID; }
    QString NSRID() const override { return m_NSRID; }
    QString SDYF() const override { return m_SDYF; }
    INsrItem *GetNsr() const override { return m_person.Get(); }
    Money Amount() const override { return m_amount; }
    IInsuranceItems *GetItems() const override { return m_items.Get(); }
    Money GetTotal() const override;
    int GetTXZT() const override;

    void SetPerson(int company, const QString &month, const QString &nsrid);
    void SetRequired(Money amount, Money income)
    {
        m_amount = amount;
        m_income = income;
    }
    void SetItems(const Ref<TInsuranceItems> &items) { m_items = items; }
    Money Income() const { return m_income; } // of the rows that deduct it

private:
    int m_KJYWRID = 0;
    QString m_NSRID;
    QString m_SDYF;
    Ref<INsrItem> m_person;
    Money m_amount;
    Money m_income;
    Ref<TInsuranceItems> m_items = MakeRef<TInsuranceItems>();
};

class INCOME_API TInsuranceSummarys final : public TRecords<IInsuranceSummarys, IInsuranceSummary> {
public:
    int GetTXZT() const override;
    int GetPersonCount() const override;
    Money GetTotal() const override;
    TInsuranceSummary *Find(const QString &nsrid) const;

private:
    KeyIndex m_index;
};

struct InsuranceFault {
    QString field; // empty for the whole
    QString message;
};

// What tells health from pension insurance: its columns and the law. Business income has the same rules.
struct INCOME_API InsuranceKind {
    QByteArrayList columns; // of the policy or account, as they are stored; the first tells one from the other
    bool hasOwner; // nobody else may use a policy
    std::optional<InsuranceFault> (*findFault)(const IInsuranceItem &item, const QDate &lastDay);
    QString (*repeated)(const IInsuranceItem &item); // entered twice
    QString (*keyOf)(const IInsuranceItem &item);

    static const InsuranceKind Health;
    static const InsuranceKind Pension;
};

// The most that a month deducts of pension insurance: 6 % of the income, 1,000, and what is paid in the year.
INCOME_API Money PensionInsuranceLimit(Money income, Money premiums);
