#pragma once

#include "frame/ValueRecord.h"
#include "interfaces/payment/ISCJYTaxPay.h"

#include <QJsonArray>

// What investors owe and have paid, as the page of payments holds it.

VALUE_RECORD(TSCJYQSXXItem, ISCJYQSXXItem, SCJY_QSXX_VALUES)
VALUE_RECORD(TSCJYSFXYItem, ISCJYSFXYItem, SCJY_SFXY_VALUES)
VALUE_RECORD(TSCJYTaxPayJSPZItem, ISCJYTaxPayJSPZItem, SCJY_JSPZ_VALUES)
VALUE_RECORD(TSCJYTaxPayCondition, ISCJYTaxPayCondition, SCJY_CONDITION_VALUES)

class TSCJYQSXXItems final : public TItemsOf<ISCJYQSXXItems, ISCJYQSXXItem> {
public:
    QString JKQX() const override
    {
        QString first;
        for (int index = 0; index < GetCount(); ++index) {
            if (const QString day = GetItem(index)->JKQX(); !day.isEmpty() && (first.isEmpty() || day < first))
                first = day;
        }
        return first;
    }
    Money YBTYE() const override { return Sum(&ISCJYQSXXItem::YBTYE); }
    Money ZNJ() const override { return Sum(&ISCJYQSXXItem::ZNJ); }

private:
    Money Sum(Money (ISCJYQSXXItem::*amount)() const) const
    {
        Money sum;
        for (int index = 0; index < GetCount(); ++index)
            sum += (GetItem(index)->*amount)();
        return sum;
    }
};

class TSCJYSFXYItems final : public TItemsOf<ISCJYSFXYItems, ISCJYSFXYItem> {
public:
    ISCJYSFXYItem *FindByKey(const QString &sfxydjuuid) const override
    {
        for (int index = 0; index < GetCount(); ++index) {
            if (GetItem(index)->SFXYDJUUID() == sfxydjuuid)
                return GetItem(index);
        }
        return nullptr;
    }
};

class TSCJYTaxPayItem final : public TBusinessObject, public ISCJYTaxPayItem {
public:
    const PropertyTable &Properties() const override
    {
        using T = TSCJYTaxPayItem;
        static const auto table = PropertyTable(BaseProperties()) SCJY_TAXPAY_VALUES(VALUE_FIELD, PERCENT_FIELD);
        return table;
    }
    SCJY_TAXPAY_VALUES(VALUE_MEMBER, PERCENT_MEMBER)

public:
    void AssignFrom(IBusinessObject *source) override
    {
        TBusinessObject::AssignFrom(source);
        const auto *const other = As<TSCJYTaxPayItem>(source);
        if (!other || other == this)
            return;
        state = other->state;
        answered = other->answered;
        m_debts->Clear();
        for (int index = 0; index < other->m_debts->GetCount(); ++index) {
            const auto row = MakeRef<TSCJYQSXXItem>();
            row->AssignFrom(other->m_debts->GetItem(index));
            m_debts->Add(row.Get());
        }
        m_agreements->Clear(); // nobody changes them
        for (int index = 0; index < other->m_agreements->GetCount(); ++index)
            m_agreements->Add(other->m_agreements->GetItem(index));
    }

    int JKZT() const override
    {
        bool hasDebt = false, isUnclear = false;
        for (int index = 0; index < m_debts->GetCount(); ++index) {
            const ISCJYQSXXItem &row = *m_debts->GetItem(index);
            if (!row.FZSUUID().isEmpty())
                continue;
            if (row.JKZT() == bpDue)
                return bpDue;
            hasDebt = true;
            isUnclear |= row.JKZT() == bpUnclear;
        }
        return isUnclear ? int(bpUnclear) : hasDebt ? int(bpPaid) : state;
    }
    int QSZT() const override
    {
        const int payment = JKZT();
        if (payment == bpUnclear)
            return bpUnclear;
        return payment != bpPaid && m_debts->YBTYE() + m_debts->ZNJ() <= Money() ? -1 : 0;
    }
    ISCJYQSXXItems *QSXXItems() const override { return m_debts.Get(); }
    ISCJYSFXYItems *SFXYItems() const override { return m_agreements.Get(); }

    int state = bpDue; // without debts
    QJsonArray answered; // the debts as they came

private:
    const Ref<TSCJYQSXXItems> m_debts = MakeRef<TSCJYQSXXItems>();
    const Ref<TSCJYSFXYItems> m_agreements = MakeRef<TSCJYSFXYItems>();
};

class TSCJYJKJLCXItem final : public TBusinessObject, public ISCJYJKJLCXItem {
public:
    const PropertyTable &Properties() const override
    {
        using T = TSCJYJKJLCXItem;
        static const auto table = PropertyTable(BaseProperties()) SCJY_JKJL_VALUES(VALUE_FIELD, PERCENT_FIELD);
        return table;
    }
    SCJY_JKJL_VALUES(VALUE_MEMBER, PERCENT_MEMBER)

public:
    QList<QByteArray> certificates; // pictures, once they were issued
};

class TSCJYTaxPayItems final : public TItemsOf<ISCJYTaxPayItems, ISCJYTaxPayItem> { };
class TSCJYJKJLCXItems final : public TItemsOf<ISCJYJKJLCXItems, ISCJYJKJLCXItem> { };
class TSCJYTaxPayJSPZItems final : public TItemsOf<ISCJYTaxPayJSPZItems, ISCJYTaxPayJSPZItem> { };
