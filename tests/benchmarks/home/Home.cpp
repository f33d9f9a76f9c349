/*
 * Times the way from a finished login to a painted home page in a company with 50,000 persons.
 * Login and data are set up once; then each of three rounds enters the company, builds a fresh
 * page, shows it and grabs its picture. The fastest round is printed, and the exit code is 1 if a
 * round could not enter the company or left the checked button without text.
 */
#include "fixtures/Bench.h"
#include "fixtures/ManyPersons.h"
#include "fixtures/ModalDriver.h"
#include "fixtures/PracticeAuthority.h"
#include "fixtures/PracticeLogin.h"
#include "fixtures/TestSystem.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/globals/IKjywrInfos.h"
#include "workbench/home/KRVHomePage.h"

#include <QApplication>
#include <QPushButton>

// What follows a login: the company becomes current and its home page can be used.
int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    TestSystem system;
    PracticeAuthority authority;
    authority.Connect(system);
    const PracticeLogin login(lkAccount);
    IDKDJCompanyManager *companies = GetDKDJCompanyManager();
    IKjywrInfo *company = companies->Companies()->First();
    AddPersons(company->KJYWRID(), 50000);

    const ModalDriver closed({}); // the messages that come with the home page
    bool usable = true;
    // Far above a real time, so the first round replaces it.
    double best = 1e300;
    for (int round = 0; round < 3; ++round) {
        // Stands before the stopwatch, so the reset itself is not counted.
        GetTaxNsrManager()->ReSet();
        best = std::min(best, Bench::Milliseconds([&] {
                            usable &= companies->Enter(company, QStringLiteral("IgnoreLogin=1;"), nullptr);
                            Tfrm_KRVHomePage page;
                            page.resize(1000, 728);
                            page.show();
                            QCoreApplication::processEvents();
                            page.grab();
                            usable &= !page.findChild<QPushButton *>("dtSDYF")->text().isEmpty();
                        }));
    }
    Bench::Line("home page after a login, 50,000 persons", best, "ms");
    return usable ? 0 : 1;
}
