#pragma once

#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVEdit.h"
#include "fixtures/EditFormFixture.h"
#include "frame/services/TaxNsrManager.h"
#include "frame/services/Withholding.h"
#include "income/views/IncomeEdit.h"
#include "withholding/views/forms/Forms.h"

#include <QLabel>

// Everybody is employed since 2020, in May 2024; what the forms save goes through the real managers.
class FormsTest : public EditFormFixture {
protected:
    FormsTest()
    {
        Run("UPDATE KRV_NSRJCXXZB SET RZSGLX=10, RZSGRQ='2020-01-01'");
        GetTaxNsrManager()->ReSet();
        GetYKYJPreviousTaxManager()->SetOnline(false);
        (void)GetYKYJCategoryManager()->ReSet();
    }

    static void SetPerson(const char *nsrid, const char *columns)
    {
        Run(("UPDATE KRV_NSRJCXXZB SET " + QByteArray(columns) + " WHERE NSRID='" + nsrid + "'").constData());
        GetTaxNsrManager()->ReSet();
    }
    static void EnterMonth(const char *month)
    {
        GlobalSystemBusinessInfo()->SetSDYF(QString(month));
        GlobalSystemBusinessInfo()->SetKJYF(QString(month));
        (void)GetYKYJCategoryManager()->ReSet();
    }
    static void Earn(const char *sdxm, const char *nsrid, const Values &values)
    {
        const Ref<IIncomeRow> row = Row(Manager(sdxm), nsrid, QString(sdxm), values);
        EXPECT_EQ(Save(Manager(sdxm), {row}), 0) << Message(Manager(sdxm));
    }
    static IKRV_YKYJ_TaxItemManager *Manager(const char *sdxm)
    {
        IKRV_YKYJ_TaxItemManager *const manager = GetYKYJCategoryManager()->GetTaxItemManager(QString(sdxm));
        EXPECT_EQ(manager->Init(), 0) << Message(manager);
        return manager;
    }
    // The editor as a list opens it: to add, or on a row.
    static bool Edit(const char *sdxm, IIncomeRow *row = nullptr, TIncomeEdit::TMode mode = TIncomeEdit::fmNew)
    {
        const std::unique_ptr<TIncomeEdit> form = NewReportEdit(Manager(sdxm), "06-02-01-00");
        form->Prepare(Manager(sdxm), row);
        return form->Execute(mode);
    }
    static void Pick(QWidget &form, const char *person)
    {
        (void)QTest::qWaitForWindowActive(&form, 200); // or no field notices that it is left
        ASSERT_TRUE(Find<TIntelligentSearch>(form, "edtXM")->Pick(QString(person))) << person;
    }
};
