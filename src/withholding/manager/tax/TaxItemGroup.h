#pragma once

#include "income/Dictionaries.h"

#include <QByteArrayList>
#include <QStringList>

#include <span>

// A group of income items that one manager serves: what its rows hold and where they are stored. The managers, the
// columns of grids and sheets and the rows themselves follow from it.
struct TaxItemGroup {
    const char *codes; // the first one is that of new rows
    const char *table;
    const char *name;
    const char *entered; // columns that can be entered, beside those that all items have
    const char *computed;
    const char *employment; // kinds that may have it; empty: all but employees, "*": all
    bool cumulative; // taxed on the income since January

    QStringList Codes() const;
    bool Serves(const QString &code) const;
    bool IsEntered(QStringView column) const;
    bool Has(QStringView column) const;
    // Whether a sheet may fill the column. What a person has isn't stored with the row.
    bool Imports(const QString &propName, bool isOfPerson) const;
};

namespace TaxItemGroups {

extern const TaxItemGroup Wages; // 0101
extern const TaxItemGroup Labour; // 0401 0404 0499
extern const TaxItemGroup CumulativeLabour; // 0402 0403 0489
extern const TaxItemGroup AuthorsPay; // 0501
extern const TaxItemGroup Royalties; // 0601
extern const TaxItemGroup Bonus; // 0103
extern const TaxItemGroup InternalRetirement; // 0107
extern const TaxItemGroup Severance; // 0108
extern const TaxItemGroup ShareIncentives; // 0109
extern const TaxItemGroup Annuities; // 0110
extern const TaxItemGroup EarlyRetirement; // 0111
extern const TaxItemGroup EnterpriseHeads; // 0112
extern const TaxItemGroup Housing; // 0113
extern const TaxItemGroup DeferredPension; // 0114

std::span<const TaxItemGroup *const> All();
const TaxItemGroup *Find(const QString &code); // by a code as it is stored; null for a foreign one

} // namespace TaxItemGroups

// The tables of rows with persons.
QStringList TaxItemTables();
