#include "fixtures/Bench.h"
#include "fixtures/Company.h"
#include "fixtures/ManyPersons.h"
#include "fixtures/TestSystem.h"
#include "frame/services/TaxNsrManager.h"

#include <QApplication>

constexpr int Persons = 50000;

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    TestSystem system;
    const Ref<IKjywrInfo> company = EnterCompany("913100001322098800");
    if (!company)
        return 1;
    AddPersons(company->KJYWRID(), Persons);

    ITaxNsrManager *const manager = GetTaxNsrManager();
    double load = 1e300;
    for (int round = 0; round < 5; ++round) {
        manager->ReSet();
        load = std::min(load, Bench::Milliseconds([&] { manager->Init({}, nullptr); }));
    }
    if (manager->GetAllNsrItems()->GetCount() != Persons)
        return 1;
    Bench::Line("persons: load 50,000", load, "ms");

    int found = 0;
    manager->FindNsrByID("N000000");
    const double lookUp = Bench::Milliseconds([&] {
        for (int person = 0; person < Persons; ++person)
            found += manager->FindNsrByID("N" + QString::number(person).rightJustified(6, u'0')) != nullptr;
    });
    Bench::Line("persons: 50,000 look-ups by id", lookUp, "ms");

    const Ref<INsrQueryCondition> condition = manager->NewNsrQueryCondition();
    condition->SetXM(QStringLiteral("0049"));
    const Ref<INsrItems> matches = manager->NewNsrItems();
    Bench::Line("persons: query by part of a name",
                Bench::Milliseconds([&] { manager->FindNsrItems(matches.Get(), condition.Get(), nullptr); }), "ms");
    return found == Persons && matches->GetCount() > 0 ? 0 : 1;
}
