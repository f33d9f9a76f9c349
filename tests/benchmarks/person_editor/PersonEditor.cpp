/*
 * Times how long the form of one person takes to its first picture in a register of 50,000. The
 * first opening is measured once; after that five persons are opened in turn and the fastest
 * counts. Each form is closed by the driver, which lets the call that shows it return.
 */
#include "fixtures/Bench.h"
#include "fixtures/Company.h"
#include "fixtures/ManyPersons.h"
#include "fixtures/ModalDriver.h"
#include "fixtures/TestSystem.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/TaxNsrManager.h"
#include "taxpayer/views/NsrEditView.h"

#include <QApplication>
#include <QTest>

// The form of one person in a register of 50,000, up to its first picture.
int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    TestSystem system;
    const Ref<IKjywrInfo> company = EnterCompany("913100001322098800");
    if (!company)
        return 1;
    AddPersons(company->KJYWRID(), 50000);
    ITaxNsrManager *const persons = GetTaxNsrManager();
    bool works = persons->Init({}, nullptr) == 0;
    GetJZDZCodeDict(); // as the list does, while the user looks for somebody
    // Lets the event loop run for a second before anything is measured.
    QTest::qWait(1000);
    for (const char *name : {"person editor: open (limit 200)", "person editor: next person (limit 50)"}) {
        double best = 1e300;
        for (int round = 0; round < 5; ++round) {
            INsrItem *const person = persons->GetAllNsrItems()->GetNsrItem(1000 + round);
            double shown = 0;
            const auto start = std::chrono::steady_clock::now();
            ModalDriver user{[&](QWidget &form) {
                form.grab();
                // Read inside the driver, after the picture and before the close.
                shown = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
                form.close();
            }};
            ShowNsrEditView(person);
            works &= user.Done();
            best = std::min(best, shown);
            // Character 15 is the o of "open" in the first name and the n of "next" in the second,
            // so the first name stops after one round and the second runs all five.
            if (round == 0 && name[15] == 'o')
                break; // the first one reads the lists
        }
        Bench::Line(name, best, "ms");
    }
    return works ? 0 : 1;
}
