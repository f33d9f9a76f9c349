#include "fixtures/Bench.h"
#include "fixtures/Company.h"
#include "fixtures/ManyPersons.h"
#include "fixtures/TestSystem.h"
#include "frame/services/GryljManager.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/frame/IPageInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

#include <QApplication>

constexpr int Persons = 10000;
constexpr int Months = 10;

static void AddPayments(int kjywrid)
{
    IDBMechanism *const database = GlobalDKDJMechanism();
    const Ref<IDBCommand> command = database->NewCommand();
    database->BeginTransaction();
    for (int row = 0; row < Persons * Months; ++row) {
        const QString person = "N" + QString::number(row / Months).rightJustified(6, u'0');
        const QString month = QString::number(202601 + row % Months);
        command->Execute(
            QStringLiteral("INSERT INTO KRV_GRYLJB(KJYWRID,NSRID,SDYF,PZBM,SDNF,BSZT,YZZT,JFJE,GXSJ,CJLSH,WYID) "
                           "VALUES(?,?,?,?,'2026',1,1,1000,'2026-06-01 08:00:00',?,?)"),
            {kjywrid, person, month, "PZ" + month + person, QString::number(row), QString::number(row)});
    }
    if (!database->Commit())
        std::abort();
}

int main(int count, char **arguments)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(count, arguments);
    const TestSystem system;
    const Ref<IKjywrInfo> company = EnterCompany(QStringLiteral("A"));
    GlobalSystemBusinessInfo()->SetSDYF(QStringLiteral("202610"));
    GlobalSystemBusinessInfo()->SetSDNF(QStringLiteral("2026"));
    AddPersons(company->KJYWRID(), Persons);
    AddPayments(company->KJYWRID());
    IKRV_GryljManager &manager = *GetGryljManager();
    GetTaxNsrManager()->GetAllNsrItems(); // which every page has read before

    int shown = 0;
    Bench::Line("pension: first page (limit 300)", Bench::Milliseconds([&] {
                    (void)manager.Init({});
                    Ref<IKRV_GryljItems> items = manager.GetAllItems();
                    (void)manager.LoadObjects(items, manager.NewQueryCondition().Get(), nullptr);
                    manager.GetPager()->SetPageIndex(1);
                    shown = manager.GetPageItems()->GetCount();
                }),
                "ms");
    Ref<IKRV_GryljKcItems> sums;
    Bench::Line("pension: deductions (limit 500)", Bench::Milliseconds([&] { (void)manager.InitKcItems({}, sums); }),
                "ms");
    return shown > 0 && sums && sums->GetCount() == Persons ? 0 : 1;
}
