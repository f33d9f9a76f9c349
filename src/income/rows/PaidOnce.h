#pragma once

#include "frame/PropertyText.h"
#include "frame/services/BaseFuncs.h"
#include "interfaces/income/IIncomeRow.h"

// What other lists had added before one list with about the same amounts took the place of all, as an export does that
// comes back: it isn't paid in the next month either. It stands beside what the lists brought.
class PaidOnce {
public:
    Money Of(const IIncomeRow &row, const QString &propName) const
    {
        return PropertyText::ToMoney(GetBaseFuncs()->GetValue(row.GetPropValueByName(m_lists), Key(propName)));
    }
    void Set(IIncomeRow &row, const QString &propName, Money amount) const
    {
        if (amount == Of(row, propName))
            return;
        QString lists = row.GetPropValueByName(m_lists);
        if (amount.IsZero())
            GetBaseFuncs()->DeleteValue(lists, Key(propName));
        else
            GetBaseFuncs()->SetValue(lists, Key(propName), amount.ToText());
        row.SetPropValueByName(m_lists, lists);
    }

private:
    static QString Key(const QString &propName) { return QStringLiteral("ONCE.") + propName; }

    const QString m_lists = QStringLiteral("XJJE");
};
