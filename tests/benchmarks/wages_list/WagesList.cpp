/*
 * Opens the list of wages with 50,000 rows in real widgets and times the opening, two sorts and an
 * export of everything. The rows are written straight into the database, then the list is driven
 * through its grid and its export menu. Two callbacks answer the file dialog and the closing
 * message, and the second prints the export's times. The flag works gathers the outcomes and
 * decides the exit status.
 */
#include "controls/grid/GridViewer.h"
#include "fixtures/Bench.h"
#include "fixtures/Company.h"
#include "fixtures/LongestPause.h"
#include "fixtures/ManyPersons.h"
#include "fixtures/ModalDriver.h"
#include "fixtures/TestSystem.h"
#include "frame/services/TaxNsrManager.h"
#include "frame/services/Withholding.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/globals/IUserConfig.h"
#include "withholding/views/Pages.h"

#include <QApplication>
#include <QFileDialog>
#include <QMenu>
#include <QPushButton>
#include <QTemporaryDir>
#include <QTest>

// The list of wages with 50,000 persons in the month.
int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    TestSystem system;
    const Ref<IKjywrInfo> company = EnterCompany("913100001322098800");
    if (!company)
        return 1;
    // The same month stands in the INSERT and in the hint's key below; the three must agree.
    GlobalSystemBusinessInfo()->SetSDYF("202405");
    AddPersons(company->KJYWRID(), 50000);
    // Runs after AddPersons, so the manager meets the new persons. If it fails, the rows are not
    // inserted.
    bool works = GetTaxNsrManager()->Init({}, nullptr) == 0 // as the home page does
        && GlobalDKDJMechanism()->NewCommand()->Execute(
            "INSERT INTO KRV_YKYJ_GZXJB(KJYWRID,WYID,NSRID,SDYF,SDXM,SRE) "
            "SELECT KJYWRID,NSRID,NSRID,'202405','0101',8000 FROM KRV_NSRJCXXZB",
            {});
    const QString key = QStringLiteral("%1_202405").arg(company->KJYWRID());
    GlobalUserConfig()->WriteValue("ShowZxfjkcHintInZCGZXJ", key, "1"); // no reminder to download

    QWidget *list = nullptr;
    const double open = Bench::Milliseconds([&] {
        list = qobject_cast<QWidget *>(FindView(ShowIncomeItem("SDXM=0101;NbFuncCode=06-02-01-00;")));
        const auto *const grid = list->findChild<TVSTGridViewer *>();
        list->resize(1180, 620);
        list->show();
        // Handles events until rows appear or the wait times out. A timeout is kept in works, but
        // the run goes on.
        works &= QTest::qWaitFor([&] { return grid->RowCount() > 0; });
        // Forces a full painting, so the time covers what the user sees and not just the loading.
        list->grab();
    });
    Bench::Line("wages list: open with 50,000 rows (limit 300)", open, "ms");
    for (const char *column : {"XM", "SRE"}) {
        auto *const grid = list->findChild<TVSTGridViewer *>();
        const double sort = Bench::Milliseconds([&] {
            grid->OnSort(*grid->Columns.GetItem(grid->Columns.IndexOfPropName(column)), false);
            list->grab();
        });
        Bench::Line((QByteArray("wages list: sort by ") + column + " (limit 200)").constData(), sort, "ms");
    }

    const QTemporaryDir folder;
    const QString file = folder.filePath("wages.xls");
    double start = 0;
    // Stays empty until the file dialog is accepted, so pauses before the export are not counted.
    std::optional<Bench::LongestPause> pause;
    ModalDriver user{[&](QWidget &dialog) {
                         dynamic_cast<QFileDialog &>(dialog).selectFile(file);
                         // Taken before accept, which may run the export before it returns.
                         start = Bench::Now();
                         pause.emplace();
                         // accept is protected in QFileDialog, so it is called by name.
                         QMetaObject::invokeMethod(&dialog, "accept");
                     },
                     [&](QWidget &message) {
                         Bench::Line("wages list: export 50,000 rows (limit 1500)", Bench::Now() - start, "ms");
                         Bench::Line("wages list: longest pause meanwhile (limit 200)", pause->Milliseconds(), "ms");
                         QTest::keyClick(&message, Qt::Key_Return);
                     }};
    // If no entry has this text, nothing is exported, the wait below times out and the exit status
    // is 1.
    for (QAction *const entry : list->findChild<QPushButton *>("pc_Export")->menu()->actions()) {
        if (entry->text() == "导出全部")
            entry->trigger();
    }
    // The size is looked at only after both dialogs were answered; a file of a million bytes or
    // less counts as a failure.
    works &= QTest::qWaitFor([&] { return user.Done(); }) && QFile(file).size() > 1000000;
    // The widget must go while the application and the test system still exist.
    delete list;
    return works ? 0 : 1;
}
