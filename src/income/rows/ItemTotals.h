#pragma once

#include "IncomeGroup.h"
#include "income/StoredValue.h"

#include <QHash>

// Adds up the stored rows of a group, month by month. Those of the current month are kept until a row changes.
class INCOME_API ItemTotals {
public:
    struct Totals {
        int persons = 0;
        int rows = 0;
        QHash<QByteArray, Money> sums; // by the columns of DoGetSums
    };

    explicit ItemTotals(IncomeGroup &group) : m_group(group) { }

    Totals Current();
    Totals Of(const QString &month, const QString &what) const; // what the message of a failure names

private:
    IncomeGroup &m_group;
    std::optional<StoredValue<Totals>> m_current;
};
