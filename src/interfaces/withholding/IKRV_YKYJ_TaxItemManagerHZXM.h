#pragma once

#include "interfaces/income/IIncomeItemManager.h"

// The summary rows of all income items. A figure is that of one item, or of all for an empty code.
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
