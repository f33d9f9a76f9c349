/*
 * Measures how the classified income list copes with a large company: it enters the company, sets
 * the month, adds 50,000 persons and loads the register before MeasureRows runs on the list with
 * 20,000 as its count.
 */
#include "fixtures/Company.h"
#include "fixtures/IncomeBench.h"
#include "fixtures/ManyPersons.h"
#include "fixtures/TestSystem.h"
#include "frame/services/ClassifiedIncome.h"
#include "frame/services/TaxNsrManager.h"

#include <QApplication>

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    TestSystem system;
    const Ref<IKjywrInfo> company = EnterCompany("913100001322098800");
    Bench::Require(company != nullptr, "no company");
    GlobalSystemBusinessInfo()->SetSDYF("202405");
    AddPersons(company->KJYWRID(), 50000);
    Bench::Require(GetTaxNsrManager()->Init({}, nullptr) == 0, "no register");
    Bench::MeasureRows("classified", KRV_FLSD_TaxItemManagerLGH(), 20000);
    return 0;
}
