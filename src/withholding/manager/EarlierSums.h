#pragma once

#include "income/IncomeMonth.h"
#include "tax/TaxItem.h"

#include <QSet>

// What everybody earned here from January to the month before, by person and income item.
class EarlierSums {
public:
    // Online the sums are those that the tax authority has, else those of the rows stored here and, for months before
    // the first of these, the authority's. Raises when they can't be read.
    EarlierSums(const IncomeMonth &month, bool isOnline);

    EarlierMonths Of(const QString &nsrid, const QString &sdxm) const { return m_sums.value({nsrid, sdxm}); }
    // Sums of another item that is taxed over the year.
    bool HasOther(const QString &nsrid, const QString &sdxm) const;

private:
    void AddRows(const IncomeMonth &month, const QString &from);
    void AddDownload(const IncomeMonth &month, const QString &last);

    QHash<std::pair<QString, QString>, EarlierMonths> m_sums;
};

// The first month from which on every month before this one has rows or a declaration here; this month itself when the
// one before has none.
QString FirstMonthHere(const IncomeMonth &month);

// The serial numbers of the year's earlier declarations that hold.
QString EarlierSerials(const IncomeMonth &month);
