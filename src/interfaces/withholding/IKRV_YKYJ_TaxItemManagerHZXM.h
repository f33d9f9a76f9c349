#pragma once

#include "interfaces/income/IIncomeItemManager.h"

// The summary rows of all income items. A figure is that of one item, or of all for an empty code.
//
// NewTaxItem takes the item from a given row. LoadExistData tells whether the item and rate have a stored row and
// leaves the given one as it is; saved with SAVETYPE=UPDATE; it takes that row's place. SAVETYPE=DELFFYF;SDXM=<code>;
// deletes the month's rows of the item and of all that its manager serves.
struct IKRV_YKYJ_TaxItemManagerHZXM : virtual IIncomeItemManager {
    static constexpr char Guid[] = "{0DEF7DE0-8065-4EF6-9A04-A45F636274E9}";

    virtual int GetRows(const QString &sdxm) = 0; // each counts as one person
    virtual Money GetSRE(const QString &sdxm) = 0;
    virtual Money GetLJSRE(const QString &sdxm) = 0;
    virtual Money GetYKJSE(const QString &sdxm) = 0;
    virtual Money GetYBTSE(const QString &sdxm) = 0;
    virtual Money GetYNSE(const QString &sdxm) = 0;
    // The rates that the item offers: names ("3%") and values ("3"), joined by commas. False when it has none.
    virtual bool GetSLList(const QString &sdxm, const QString &month, QString &names, QString &values) = 0;
};
