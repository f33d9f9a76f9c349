#pragma once

#include "interfaces/deductions/IKRV_ZXFJKC_CategoryManager.h"
#include "interfaces/withholding/IKRV_YKYJ_TaxItemManager.h"

#include <array>

// What persons may deduct from January to the month, by NSRID.
QHash<QString, ZXFJKCAmounts> CollectedDeductions(const QString &month, INsrItems *persons);
// By the column of wages that holds it.
std::array<std::pair<const char *, Money>, 6> ColumnsOf(const ZXFJKCAmounts &collected);

// Who deducts more or less from the month's wages than was collected, or than the law allows. They are looked for again
// once something else has changed than the results of the month's calculation.
class DeductionHints {
public:
    TDeductionHints Get(); // its lists are the caller's

private:
    TDeductionHints m_found; // who has settled the year included
    QString m_version; // of the data that they were found in
    bool m_restOnResults = false;
};
