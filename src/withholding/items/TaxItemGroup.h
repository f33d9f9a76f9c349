#pragma once

#include "law/TaxLaw.h"

#include <QStringList>

#include <span>

// A group of income items that one manager serves: what its rows hold, how they are taxed and where they appear. The
// managers, grids, sheets, forms and checks follow from it.
struct TaxItemGroup {
    const char *codes; // the first one is that of new rows
    const char *table;
    const char *name;
    const char *menuName = ""; // where two groups share an item
    const char *reportName = nullptr; // below the report, if another
    int menuPlace; // in the first step and in the calculation
    int reportPlace; // below the report
    const char *function; // of its page in the menu
    const char *checkKeys; // under which the check of a declaration names its faults
    const char *calculation; // the layout of its list of the calculation, KRV_YKYJ_CalcTax...
    const char *entered = ""; // columns that other groups compute; TaxItemColumns.def tells which ones each has
    const char *employment; // kinds that may have it; empty: all but employees, "*": all
    const TaxLaw::Dated<TaxLaw::Brackets> &rates;
    bool cumulative = false; // taxed on the income since January

    bool RestsOnYear() const; // its tax, or whether it may be paid at all, depends on the year's earlier months

    QStringList Codes() const;
    QString FirstCode() const { return Codes().constFirst(); }
    QStringList Rates(const QString &month) const; // percentages, the lowest first
    QStringList SummaryCodes() const; // of those that can be declared without persons
    bool Serves(const QString &code) const;
    bool IsEntered(QStringView column) const;
    bool IsCalculated(const QString &column) const; // with the tax
    bool Has(QStringView column) const;
    // How the group calls a column, by its name and its usual caption.
    QString CaptionOf(QStringView column, const QString &usual) const;
    // Whether a sheet may fill the column. What a person has isn't stored with the row.
    bool Imports(const QString &propName, bool isOfPerson) const;
    // What the calculation calls its items, and how it tells groups apart that share a code.
    QString CalculatedCode() const;
    QString CalculatedParams() const;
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
std::vector<const TaxItemGroup *> InOrderOf(int TaxItemGroup::*place);
const TaxItemGroup *Find(const QString &code); // by a code as it is stored; null for a foreign one

} // namespace TaxItemGroups

// Agents, brokers and students have a kind of continuous labour each; others have none.
QString ContinuousLabourOf(int employment);

// The tables of rows with persons.
QStringList TaxItemTables();
