#include "fixtures/Bench.h"
#include "fixtures/TestSystem.h"
#include "frame/services/CompanyStore.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/IDBMechanism.h"
#include "interfaces/IKjywrInfo.h"

#include <QApplication>
#include <QDate>

constexpr int Persons = 50000;

static void Fill(int kjywrid)
{
    IDBMechanism *const database = GlobalDKDJMechanism();
    const Ref<IDBCommand> command = database->NewCommand();
    database->BeginTransaction();
    for (int person = 0; person < Persons; ++person) {
        const QString number = QString::number(person).rightJustified(6, u'0');
        command->Execute(
            QStringLiteral("INSERT INTO KRV_NSRJCXXZB (KJYWRID,NSRID,GH,XM,ZZLX,ZZHM,NSRSBH,GJ,XB,CSNY,SBZT,RZZT,"
                           "ZRRDZDAH,RZSGLX,RZSGRQ,LXDH,KHYH,YHZH,LXDZ_SHENG,LXDZ_XXDZ,GXSJ) "
                           "VALUES (?,?,?,?,'201',?,?,'156',1,'1990-01-01',2,2,?,10,'2020-01-01',?,'102','6222'||?,"
                           "'310000','川沙路1号','2024-01-01')"),
            {kjywrid, "N" + number, "GH" + number, "人员" + number, "310101199001" + number, "310101199001" + number,
             "310000000000" + number, "13800" + number, number});
    }
    if (!database->Commit())
        std::abort();
}

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    TestSystem system;
    const Ref<IKjywrInfo> company = GetGlobalVars()->NewKjywrInfo();
    company->SetKJYWRMC(QStringLiteral("上海晨光印刷有限公司"));
    company->SetYXBZ(true);
    if (!GetCompanyStore()->Save(company.Get()) || !GetCompanyStore()->Enter(company.Get()))
        return 1;
    Fill(company->KJYWRID());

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
