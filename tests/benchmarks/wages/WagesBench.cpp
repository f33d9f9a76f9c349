#include "fixtures/Bench.h"
#include "fixtures/Company.h"
#include "fixtures/ManyPersons.h"
#include "fixtures/TestSystem.h"
#include "frame/services/Withholding.h"
#include "interfaces/frame/IPageInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/income/IIncomeRows.h"

#include <QApplication>

#include <cstdlib>

constexpr int Persons = 50000;

static void Require(bool done, const char *what)
{
    if (done)
        return;
    std::fprintf(stderr, "%s failed\n", what);
    std::exit(1);
}

static void EnterMonth(const QString &month)
{
    GlobalSystemBusinessInfo()->SetSDYF(month);
    GlobalSystemBusinessInfo()->SetKJYF(month);
    GetYKYJCategoryManager()->ReSet();
}

// Everybody has had wages since January; June copies May, computes and saves.
int main(int argc, char **argv)
{
    const QApplication application(argc, argv);
    const TestSystem system;
    const Ref<IKjywrInfo> company = EnterCompany(QStringLiteral("A"));
    AddPersons(company->KJYWRID(), Persons);
    GetYKYJPreviousTaxManager()->SetOnline(false);
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    for (int month = 202401; month <= 202405; ++month) {
        Require(
            command->Execute(QStringLiteral("INSERT INTO KRV_YKYJ_GZXJB(KJYWRID,WYID,NSRID,SDYF,KJYF,SDXM,QSRQ,ZZRQ,"
                                            "SRE,ZFGJJ,BQZXKCHJ,YBTSE) SELECT KJYWRID,NSRID||?1,NSRID,?1,?1,'0101',"
                                            "'2024-01-01','2024-01-31',12000,1200,1200,174 FROM KRV_NSRJCXXZB"),
                             {QString::number(month)}),
            "Adding rows");
    }
    EnterMonth(QStringLiteral("202406"));
    IKRV_YKYJ_TaxItemManager *const wages = GetYKYJCategoryManager()->GetTaxItemManager(QStringLiteral("0101"));
    IYKYJUnevenTaxManager *const tax = GetYKYJUnevenTaxManager();
    QString text;
    const double copy = Bench::Milliseconds(
        [&] { Require(wages->ImportFromPreMonth(QStringLiteral("202406"), text, nullptr, nullptr) == 0, "Copying"); });
    const double calculation =
        Bench::Milliseconds([&] { Require(tax->Calculate({}, {}, nullptr, {}) == 0, "Calculating"); });
    const double storing = Bench::Milliseconds([&] { Require(tax->StoreResults(nullptr), "Storing"); });
    Bench::Line("wages month (limit 10000)", copy + calculation + storing, "ms");
    Bench::Line("  computation alone (limit 3000)", calculation, "ms");

    Ref<IIncomeRows> rows = wages->GetQueryItems();
    const double page = Bench::Milliseconds([&] {
        Require(wages->LoadObjects(rows, true, true, wages->GetQueryCondition(), nullptr, nullptr) == 0, "Loading");
        wages->GetPageInfo()->FillPage();
    });
    Bench::Line("wages page (limit 300)", page, "ms");
    IIncomeRow *const row = rows->GetTaxItem(0);
    const double cell = Bench::Milliseconds([&] {
        wages->SetItemValueByPropName(row, QStringLiteral("SRE"), QStringLiteral("13000"));
        row->CalcTax({});
        QString caption;
        Require(wages->VerifyObject(row, caption, {}) >= 0, "Checking");
        Require(wages->SaveObject(row, QStringLiteral("SAVETYPE=UPDATE;")) == 0, "Saving");
    });
    Bench::Line("wages cell (limit 50)", cell, "ms");
    return 0;
}
