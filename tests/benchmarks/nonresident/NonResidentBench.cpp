/*
 * Times the rows and the declaration of 20,000 non-residents for one month. Company, month and
 * persons are prepared first, then the shared helpers measure the rows and, after them, the
 * writing of the declaration.
 */
#include "fixtures/Company.h"
#include "fixtures/IncomeBench.h"
#include "fixtures/ManyPersons.h"
#include "fixtures/TestSystem.h"
#include "frame/services/NonResidents.h"
#include "frame/services/TaxNsrManager.h"

#include <QApplication>

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    TestSystem system;
    const Ref<IKjywrInfo> company = EnterCompany("913100001322098800");
    Bench::Require(company != nullptr, "no company");
    GlobalSystemBusinessInfo()->SetSDYF("202405");
    AddPersons(company->KJYWRID(), 20000);
    // Turns the added persons into foreigners directly in the database, before Init reads the
    // register from there.
    GlobalDKDJMechanism()->NewCommand()->Execute("UPDATE KRV_NSRJCXXZB SET ZZLX='208',GJ='276'");
    Bench::Require(GetTaxNsrManager()->Init({}, nullptr) == 0, "no register");
    Bench::MeasureRows("non-residents", KRV_FJM_TaxItemManagerWJRZCGZXJ(), 20000);
    const Bench::Declaring declaring =
        Bench::MeasureDeclaring(KRV_FJM_CategoryManager()->GetDeclareManager(), "202405");
    Bench::Line("non-residents: write and zip 20,000 rows (limit 3000)", declaring.time, "ms");
    return 0;
}
