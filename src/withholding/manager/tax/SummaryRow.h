#pragma once

#include "TaxItem.h"

// A summary row: the income of many persons, declared as one sum for an income item and a rate.
class TKRV_YKYJ_TaxItemHZXM final : public TKRV_YKYJ_TaxItem, public virtual IKRV_YKYJ_TaxItemHZXM {
public:
    TKRV_YKYJ_TaxItemHZXM();

    const PropertyTable &Properties() const override;
    bool HasProperty(const QString &name) const override { return TIncomeRow::HasProperty(name); }
    void AssignFrom(IBusinessObject *source) override;

    Money YJCFY() const override;
    ResultCode Verify(QString &propName, const QString &params) override;
    int GetSLList(QString &list, int &defaultIndex) override;

    // The tax stands as it was entered until what it is taken from changes.
    void KeepTax() { m_taxed = {m_YNSSDE, m_SL}; }
    // Percentages, the first one is that of new rows; none for an item that has no summary rows.
    static QStringList Rates(const QString &sdxm, const QString &month);

protected:
    int DoCalcTax(const QString &params) override;

private:
    std::pair<Money, Money> m_taxed; // taxable income and rate that YNSE was worked out for
};
