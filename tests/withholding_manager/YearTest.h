#pragma once

#include "fixtures/IncomeMonthTest.h"
#include "frame/services/TaxNsrManager.h"
#include "frame/services/Withholding.h"
#include "interfaces/withholding/IKRV_YKYJ_TaxItem.h"

// A company of several months; its rows, sums and tax go through the real managers and database.
class YearTest : public IncomeMonthTest {
protected:
    YearTest()
    {
        Run("UPDATE KRV_NSRJCXXZB SET RZSGLX=10, RZSGRQ='2020-01-01'");
        GetTaxNsrManager()->ReSet();
        GetYKYJPreviousTaxManager()->SetOnline(false);
        EnterMonth("202401");
    }

    static void EnterMonth(const char *month)
    {
        GlobalSystemBusinessInfo()->SetSDYF(QString(month));
        GlobalSystemBusinessInfo()->SetKJYF(QString(month));
        GlobalSystemBusinessInfo()->SetSDNF(QString(month).left(4));
        (void)GetYKYJCategoryManager()->ReSet();
    }
    static IKRV_YKYJ_TaxItemManager *Manager(const char *sdxm)
    {
        return GetYKYJCategoryManager()->GetTaxItemManager(QString(sdxm));
    }
    static void Enter(const char *sdxm, const char *nsrid, const Values &values)
    {
        const Ref<IIncomeRow> row = Row(Manager(sdxm), nsrid, QString(sdxm), values);
        EXPECT_EQ(Save(Manager(sdxm), {row}), 0) << Message(Manager(sdxm));
    }
    // "person item tax" of the month, calculated and stored.
    static QStringList Calculate()
    {
        IYKYJUnevenTaxManager *const tax = GetYKYJUnevenTaxManager();
        EXPECT_TRUE(tax->Prepare(nullptr)) << tax->GetErrorInfo()->GetMessage().toStdString();
        EXPECT_EQ(tax->Calculate({}, {}, nullptr, {}), 0) << tax->GetErrorInfo()->GetMessage().toStdString();
        EXPECT_TRUE(tax->StoreResults(nullptr)) << tax->GetErrorInfo()->GetMessage().toStdString();
        return Taxes();
    }
    static QStringList Taxes()
    {
        QStringList lines;
        for (IKRV_YKYJ_TaxItemManager *manager : GetYKYJCategoryManager()->GetTaxItemManagers()) {
            const Ref<IIncomeQueryCondition> all = manager->NewQueryCondition();
            all->ResetIncome(true);
            const Ref<IIncomeRows> rows = Load(manager, all.Get());
            for (int index = 0; index < rows->GetCount(); ++index) {
                const IIncomeRow *const row = rows->GetTaxItem(index);
                lines += QStringList{row->NSRID(), row->SDXM(), row->YBTSE().ToText()}.join(' ');
            }
        }
        return lines;
    }
    static QStringList Marked()
    {
        QStringList persons;
        EXPECT_EQ(GetYKYJUnevenTaxManager()->GetNsrsToCalculate(persons), 0);
        return persons;
    }
};
