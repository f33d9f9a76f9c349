#pragma once

#include "interfaces/income/IKRV_CategoryManager.h"

struct IKRV_YKYJ_DeclareManager;
struct IKRV_YKYJ_TaxItemManager;
struct IKRV_YKYJ_TaxItemManagerHZXM;
struct INsrItem;
struct IYKYJCalcDetail;

// The way into comprehensive income. The getters of reports, schedules, declarations and export are those that
// all declarations have.
struct IKRV_YKYJ_CategoryManager : virtual IKRV_CategoryManager {
    static constexpr char Guid[] = "{0688C2F6-B7AE-4D0F-9565-F680E8C8BF2E}";

    // The manager that has the rows of an income item, by any of its codes; null for a foreign code. 0100 is wages.
    virtual IKRV_YKYJ_TaxItemManager *GetTaxItemManager(const QString &sdxm) = 0;
    virtual QList<IKRV_YKYJ_TaxItemManager *> GetTaxItemManagers() = 0; // all fourteen
    virtual IKRV_YKYJ_DeclareManager *GetYKYJDeclareManager() = 0;
    virtual IYKYJCalcDetail *GetCalcDetail() = 0;
    virtual IKRV_YKYJ_TaxItemManagerHZXM *GetSummaryManager() = 0;
    // Takes out of the month's rows what may not be deducted from them: annuities and insurances from bonuses,
    // donations from labour, author's pay and royalties. Tells which there were; a declared month stays as it is. 0 or
    // -1.
    virtual ResultCode ClearForbiddenDeductions(bool &ofBonuses, bool &donations) = 0;
    // Whether a person has settled the year with the tax authority himself, as the user reads it. -1: it can't tell,
    // and why.
    virtual ResultCode DescribeSettlement(const INsrItem &person, const QString &year, QString &text) = 0;
};
