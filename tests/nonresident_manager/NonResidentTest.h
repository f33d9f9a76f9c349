#pragma once

#include "fixtures/IncomeMonthTest.h"
#include "frame/services/NonResidents.h"
#include "interfaces/nonresident/IKRV_FJM_TaxItem.h"

// The same month with foreigners: an employee, an insurance agent and somebody else.
class NonResidentTest : public IncomeMonthTest {
protected:
    NonResidentTest()
    {
        AddForeigner("F1", "Anna Keller", 10);
        AddForeigner("F2", "Bo Lind", 21);
        AddForeigner("F3", "Cem Ak", 29);
    }

    static void AddForeigner(const char *nsrid, const char *name, int employment)
    {
        Run("INSERT INTO KRV_NSRJCXXZB(KJYWRID,NSRID,XM,ZZLX,ZZHM,GJ,CSNY,RZSGLX,NSRZT,SBFS) "
            "VALUES(?,?,?,'208','P'||?,'276','1990-01-01',?,0,1)",
            {Company(), QString(nsrid), QString(name), QString(nsrid), employment});
    }

    static IIncomeItemManager *ManagerOf(const QString &sdxm)
    {
        for (IIncomeItemManager *manager : std::initializer_list<IIncomeItemManager *>{
                 KRV_FJM_TaxItemManagerWJRZCGZXJ(), KRV_FJM_TaxItemManagerWJRYSYJJ(), KRV_FJM_TaxItemManagerQNJ(),
                 KRV_FJM_TaxItemManagerJCLDHTYCXBC(), KRV_FJM_TaxItemManagerGPQQXQSR(),
                 KRV_FJM_TaxItemManagerSSDYXSYYLJ(), KRV_FJM_TaxItemManagerLWBC(), KRV_FJM_TaxItemManagerGCSD(),
                 KRV_FJM_TaxItemManagerTXQSYFSD(), KRV_FJM_TaxItemManagerLGH(), KRV_FJM_TaxItemManagerQTCCZL(),
                 KRV_FJM_TaxItemManagerCCZRSD(), KRV_FJM_TaxItemManagerORSD()}) {
            if (manager && manager->IsOwnSDXM(sdxm))
                return manager;
        }
        return nullptr;
    }
    static Ref<IIncomeRow> NewRow(const char *nsrid, const char *sdxm, const Values &values)
    {
        return Row(ManagerOf(sdxm), nsrid, sdxm, values);
    }
};
