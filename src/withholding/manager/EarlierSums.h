#pragma once

#include "income/IncomeMonth.h"
#include "tax/TaxItem.h"

#include <QSet>

// What everybody earned here from January to the month before, by person and income item.
class EarlierSums {
public:
    // Online the sums are those that the tax authority has, else those of the rows stored here and, for months before
    // the first of these, the authority's. Raises when they can't be read.
    explicit EarlierSums(const IncomeMonth &month, const QString &nsrid = {}); // of one person or everybody

    bool IsIncomplete() const { return m_isIncomplete; } // a download is missing

    EarlierMonths Of(const QString &nsrid, const QString &sdxm) const { return m_sums.value({nsrid, sdxm}); }
    // Sums of another item that is taxed over the year.
    bool HasOther(const QString &nsrid, const QString &sdxm) const;

private:
    void AddRows(const IncomeMonth &month, const QString &from);
    void AddShareIncentives(const IncomeMonth &month);
    void AddDownload(const IncomeMonth &month, const QString &last);

    QString m_whose; // condition
    QHash<std::pair<QString, QString>, EarlierMonths> m_sums;
    bool m_isIncomplete = false;
};

// Whether the earlier months come from the tax authority alone.
bool UsesOnlineSums();

// The first month from which on every month before this one has rows or a declaration here; this month itself when the
// one before has none.
QString FirstMonthHere(const IncomeMonth &month);

// The serial numbers of the year's earlier declarations that hold, by the records stored here.
QString EarlierSerials(const IncomeMonth &month);
// Of the declarations that the downloaded sums up to the month before are made of; nothing without a download.
std::optional<QString> DownloadedSerials(const IncomeMonth &month);
