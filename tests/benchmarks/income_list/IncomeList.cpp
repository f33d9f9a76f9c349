/*
 * Fills one month with 20,000 rows and then times what a user does with the real widgets: open the
 * list, sort it, open the edit form twice and delete the selected rows. The steps share one list
 * and one grid, so their order counts; the delete comes last, and its check expects the full
 * 20,000 rows before it. Results are gathered in one flag, which becomes the exit code.
 */
#include "classified/views/Forms.h"
#include "controls/grid/GridViewer.h"
#include "fixtures/Bench.h"
#include "fixtures/Company.h"
#include "fixtures/Driving.h"
#include "fixtures/ManyPersons.h"
#include "fixtures/TestSystem.h"
#include "frame/services/ClassifiedIncome.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/income/IIncomeRow.h"
#include "interfaces/income/IIncomeRows.h"

#include <QApplication>

// The list and its edit form with 50,000 persons and 20,000 rows in the month.
int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    TestSystem system;
    const Ref<IKjywrInfo> company = EnterCompany("913100001322098800");
    if (!company)
        return 1;
    GlobalSystemBusinessInfo()->SetSDYF("202405");
    AddPersons(company->KJYWRID(), 50000);
    bool works = GetTaxNsrManager()->Init({}, nullptr) == 0; // as the home page does
    IIncomeItemManager *const manager = KRV_FLSD_TaxItemManagerORSD();
    const Ref<IIncomeRows> rows = manager->NewTaxItems();
    for (int person = 0; person < 20000; ++person) {
        Ref<IIncomeRow> row;
        (void)manager->NewTaxItem(row);
        // Person 42 becomes N000042, so the ids have six digits throughout.
        row->SetNSRID("N" + QString::number(person).rightJustified(6, u'0'));
        row->SetSRE(100 + person);
        works &= row->CalcTax({}) == 0;
        rows->AddTaxItem(row.Get());
    }
    works &= manager->SaveObjects(rows.Get(), "SAVETYPE=INSERT;", nullptr) == 0;

    QWidget *list = nullptr;
    TVSTGridViewer *grid = nullptr;
    const double open = Bench::Milliseconds([&] {
        list = qobject_cast<QWidget *>(FindView(ShowORSDList(0)));
        grid = list->findChild<TVSTGridViewer *>();
        list->resize(1180, 620);
        list->show();
        // The event loop runs while waiting, so the time includes the arrival of the rows; a
        // timeout turns the flag false.
        works &= QTest::qWaitFor([&] { return grid->RowCount() > 0; });
        list->grab();
    });
    Bench::Line("income list: open", open, "ms");
    const double sort = Bench::Milliseconds([&] {
        grid->OnSort(*grid->Columns.GetItem(grid->Columns.IndexOfPropName("XM")), false);
        list->grab();
    });
    Bench::Line("income list: sort", sort, "ms");

    for (const char *name : {"edit form: first time", "edit form: again"}) {
        double shown = 0;
        // The clock starts before the click and is read inside the handler, right after the first
        // picture, so closing the form is not counted.
        const auto start = std::chrono::steady_clock::now();
        ModalDriver user{[&](QWidget &form) {
            form.grab();
            shown = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
            form.close();
        }};
        Click(*list, "btn_Add");
        works &= user.Done();
        Bench::Line(name, shown, "ms");
    }

    grid->SelectAll(true);
    // Must exist before the click, because the dialogs open during it: Return answers the
    // question, then the report is closed.
    ModalDriver user{[](QWidget &question) { QTest::keyClick(&question, Qt::Key_Return); },
                     [](QWidget &report) { report.close(); }};
    const double remove = Bench::Milliseconds([&] { Click(*list, "btn_Del"); });
    // A page of 1000 taken from 20,000 rows leaves 19,000.
    works &= user.Done() && manager->GetQueryItems()->GetCount() == 19000;
    Bench::Line("income list: delete a page of 1000", remove, "ms");
    delete list;
    return works ? 0 : 1;
}
