#pragma once

#include "TaxML.h"
#include "income/IncomeMonth.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/income/IKRV_DeclareInfo.h"

// What the main reports of all declarations are made of.

// Company, period and handler. Some forms also name the department that declares, or the tax office by another element.
INCOME_API void WriteReportHead(TaxML &xml, const IKRV_DeclareInfo &record, bool withDepartment = false,
                                const char *office = "slswjg");

INCOME_API QString ReportHandler(); // who declares

// Why a row can't be declared: nobody is registered under its key. Empty when nothing hinders.
INCOME_API QString PersonFault(const INsrItem *person, const QString &nsrid);

// What forms and lists show as the income since January: without what is exempt. Labour loses its costs with it.
INCOME_API Money ShownIncomeOfYear(const QString &sdxm, Money income, Money costs, Money exempt);

// A stored rate as the reports have it: 20 is 0.2. Raises Refusal when there is none.
INCOME_API Money ReportedRate(Money percent, const INsrItem &person);

// The part of the income that is taxed; the element is empty for items that are taxed as a whole.
INCOME_API void WriteTaxedPart(TaxML &xml, const QString &sdxm, Money percent);

// The rows "r" of a table in a month, page by page, so that they are never in memory all at once. The columns may come
// from other tables that are joined.
class INCOME_API MonthRows {
public:
    MonthRows(const QString &table, const QString &columns, IncomeMonth month, const QString &joined = {});

    // Null after the last page. The columns follow the row's number, which is handed to Passed.
    Ref<IDBQuery> NextPage();
    void Passed(qint64 rowNumber) { m_before = std::max(m_before, rowNumber); }

private:
    IncomeMonth m_month;
    QString m_sql;
    qint64 m_before = 0;
    qint64 m_last = 0;
};
