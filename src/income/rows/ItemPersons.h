#pragma once

#include "IncomeGroup.h"
#include "income/IncomeMonth.h"

#include <QSet>

struct IProgressView;

// The persons who can have rows of a group. What is refused raises a Refusal.
class INCOME_API ItemPersons {
public:
    explicit ItemPersons(IncomeGroup &group) : m_group(group) { }

    INsrItems *OfMonth(); // all of them, kept as long as month and company are the same; null when they can't be read
    void Forget() { m_isRead.Reset(); }

    void Find(const QString &params, INsrItems &persons) const;
    // Adds those whose rows are as the option says.
    void FindByRows(const IIncomeRows *rows, const QString &month, int option, INsrItems &persons,
                    IProgressView *progress) const;
    // Of the given rows, or of the stored ones of a month; having chooses among these by their sums.
    QSet<QString> OfRows(const IIncomeRows *rows, const QString &month, const char *having) const;

private:
    bool ExpectsIncome(const INsrItem &person) const;

    IncomeGroup &m_group;
    MonthCache<bool> m_isRead;
    Ref<INsrItems> m_persons; // empty when they could not be read
};
