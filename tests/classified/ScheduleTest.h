/*
 * Puts income rows straight into the table for the tests of attached schedules, takes persons away
 * by SQL, and turns a manager's last error into text for a failed check.
 */
#pragma once

#include "fixtures/IncomeMonthTest.h"
#include "frame/FormatSQL.h"
#include "frame/services/TaxNsrManager.h"

// The attached schedules of May 2024. Income rows are put straight into their table.
class ScheduleTest : public IncomeMonthTest {
protected:
    static void AddIncome(const char *nsrid, const char *sdxm, const Values &amounts, const char *wyid = nullptr)
    {
        QStringList columns{"KJYWRID", "SDYF", "NSRID", "SDXM", "WYID"};
        QStringList values{QString::number(Company()), "'202405'", QuoteSQL(nsrid), QuoteSQL(sdxm),
                           wyid ? QuoteSQL(wyid) : QStringLiteral("NULL")};
        Values all = amounts;
        // The given amounts win over the default: without SRE the row gets 1000, with {"SRE", "9"}
        // it gets 9.
        all.insert({{"SRE", amounts.value("SRE", "1000")}});
        columns += all.keys();
        values += all.values();
        Run(QStringLiteral("INSERT INTO KRV_FLSD_MXB(%1) VALUES(%2)")
                .arg(columns.join(','), values.join(','))
                .toUtf8());
    }
    static void RemovePerson(const char *nsrid)
    {
        Run("DELETE FROM KRV_NSRJCXXZB WHERE NSRID=?", {QString(nsrid)});
        // The SQL above bypasses the manager, so it is reset afterwards.
        GetTaxNsrManager()->ReSet();
    }
    template <class Manager>
    static std::string ErrorOf(Manager *manager)
    {
        return manager->GetErrorInfo()->GetMessage().toStdString();
    }
};
