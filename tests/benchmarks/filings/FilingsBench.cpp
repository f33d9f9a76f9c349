#include "fixtures/Bench.h"
#include "fixtures/Driving.h"
#include "fixtures/ManyPersons.h"
#include "fixtures/PracticeAuthority.h"
#include "fixtures/PracticeLogin.h"
#include "fixtures/TestSystem.h"
#include "frame/ExchangeInfos.h"
#include "frame/services/Filings.h"
#include "frame/services/TaxNsrManager.h"
#include "host/platform/MainWindow.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/host/IPlatformManager.h"

#include <QLineEdit>
#include <QTreeView>

// A listed company with a large register and a filing for many of them.
constexpr int Persons = 50000;
constexpr int Rows = 10000;

static IKRV_YHBA_DYBAManager &Manager()
{
    return *GetYHBADYBAManager();
}

static void Require(bool condition, const char *what)
{
    if (condition)
        return;
    std::fprintf(stderr, "%s: %s\n", what, qPrintable(Manager().GetErrorInfo()->GetMessage()));
    std::exit(1);
}

static Ref<IKRV_YHBA_DYBADeclareItem> NewFiling()
{
    const Ref<IKRV_YHBA_DYBADeclareItem> filing = Manager().GetKindManager("DYBA02")->NewDeclareItem();
    filing->SetPropValueByName("GPDM", "600000");
    filing->SetPropValueByName("GQJLFSGQJL", "1");
    const Ref<IItems> list = Manager().NewDeclareItems();
    list->Add(filing.Get());
    Require(Manager().SaveDeclareItems(list.Get(), "SAVETYPE=UPDATE;", nullptr) == 0, "save");
    return filing;
}

// A report that is saved whole, and filled in its own list.
static void MeasureReport(const INsrItems &persons, MainWindow &window, const QTemporaryDir &folder)
{
    IKRV_YHBA_GQJLQKBGBManager &manager = *GetYHBAGQJLQKBGBManager();
    const QString day = QDate::currentDate().toString(Qt::ISODate), file = folder.filePath("b.xls");
    const auto newReport = [&] {
        Ref<IKRV_YHBA_GQJLQKBGBSBInfo> report = manager.NewSBInfo();
        for (const auto &[field, value] : {std::pair("SSQYMC", QString("a")),
                                           {"SSQYGJ", "276"},
                                           {"BDQYMC", "b"},
                                           {"BDQYGJ", "276"},
                                           {"SSQYBDQYGX", "1"},
                                           {"GQJLXS", "4"},
                                           {"JDSSGQJLJHRQ", day}})
            report->SetPropValueByName(field, value);
        return report;
    };
    const Ref<IKRV_YHBA_GQJLQKBGBSBInfo> report = newReport(), other = newReport();
    for (int index = 0; index < Rows; ++index) {
        const Ref<IKRV_YHBA_BJLDXJBQKItem> row = manager.NewBJLDXJBQKItem();
        row->SetPerson(persons.GetNsrItem(index));
        for (const auto &[field, value] : {std::pair("ZW", QString("1")), {"SYGS", "100"}, {"SYRQ", day}})
            row->SetPropValueByName(field, value);
        report->List()->Add(row.Get());
    }
    Require(manager.ExportExcel(report.Get(), file) == 0, "export the report");
    Bench::Line("filings: import 10,000 lines into a report (limit 3000)", Bench::Milliseconds([&] {
                    Require(manager.ImportExcel(file, other.Get(), nullptr) == 0, "import into the report");
                }),
                "ms");
    Bench::Line("filings: send a report of 10,000 persons (limit 5000)",
                Bench::Milliseconds([&] { Require(manager.Declare(report.Get()) == 0, "send the report"); }), "ms");
    Bench::Line("filings: open the list of reports (limit 300)", Bench::Milliseconds([&] {
                    QString parameters;
                    (void)GlobalPlatformManager()->RunFunction("300-10-05-00-00", parameters);
                    for (int round = 0; round < 3; ++round)
                        QTest::qWait(2);
                }),
                "ms");
    auto *const page = Find<QWidget>(window, "Tfrm_GQJLQKBGBDeclare");
    auto *const list = page ? page->findChild<QTreeView *>() : nullptr;
    Require(list && list->model()->rowCount() == 1, "the report isn't listed");
    double opened = 0;
    const auto start = std::chrono::steady_clock::now();
    ModalDriver user{[&](QWidget &dialog) {
        QCoreApplication::processEvents();
        opened = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
        dialog.close();
    }};
    list->setCurrentIndex(list->model()->index(0, 3));
    QTest::keyClick(list, Qt::Key_Return);
    Require(user.Done(), "the report doesn't open");
    Bench::Line("filings: open a report (limit 500)", opened, "ms");
}

int main(int count, char **arguments)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(count, arguments);
    TestSystem system;
    const PracticeAuthority authority;
    authority.Connect(system);
    const PracticeLogin login(lkAccount);
    GlobalSystemBusinessInfo()->SetSDYF(QDate::currentDate().toString("yyyyMM"));
    AddPersons(GlobalKjywrInfo()->KJYWRID(), Persons);
    const INsrItems &persons = *GetTaxNsrManager()->GetAllNsrItems(); // which every page has read before

    IKRV_YHBA_DYBAKindManager &kind = *Manager().GetKindManager("DYBA02");
    const Ref<IKRV_YHBA_DYBADeclareItem> filing = NewFiling();
    const Ref<IItems> rows = Manager().NewDetailItems();
    const QString day = QDate::currentDate().toString(Qt::ISODate);
    for (int index = 0; index < Rows; ++index) {
        const Ref<IKRV_YHBA_DYBAItem> row = kind.NewDetailItem(filing.Get(), "DYBA0202");
        row->SetPerson(persons.GetNsrItem(index));
        for (const auto &[field, value] :
             {std::pair("RZSGYS", QString("12")), {"SYR", day}, {"SYRSJ", "10"}, {"JLGPS", "100"}})
            row->SetPropValueByName(field, value);
        rows->Add(row.Get());
    }
    Bench::Line("filings: save 10,000 rows", Bench::Milliseconds([&] {
                    Require(kind.SaveDetailItems(rows.Get(), "SAVETYPE=INSERT;", nullptr) == 0, "save rows");
                }),
                "ms");

    MainWindow &window = system.Program().Window();
    window.resize(1366, 768);
    window.show();
    const auto settle = [] {
        for (int round = 0; round < 3; ++round)
            QTest::qWait(2);
    };
    Bench::Line("filings: open the list (limit 300)", Bench::Milliseconds([&] {
                    QString parameters;
                    (void)GlobalPlatformManager()->RunFunction("300-10-02-00-00", parameters);
                    settle();
                }),
                "ms");
    Bench::Line("filings: open a filing (limit 500)", Bench::Milliseconds([&] {
                    Click(window, "btn_Modify");
                    settle();
                }),
                "ms");
    auto *const page = Find<QWidget>(window, "Tfrm_DYBADetailViewMgr");
    Require(page, "the filing isn't shown");
    double opened = 0, typed = 0;
    {
        const auto start = std::chrono::steady_clock::now();
        ModalDriver user{[&](QWidget &dialog) {
            QCoreApplication::processEvents();
            opened = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
            auto *const name = Find<QLineEdit>(dialog, "edtEdtXM");
            name->setFocus();
            typed = Bench::Milliseconds([&] { QTest::keyClick(name, Qt::Key_1), QCoreApplication::processEvents(); });
            QTest::keyClick(name, Qt::Key_Escape);
            dialog.close();
        }};
        Click(*page, "btn_Add");
    }
    Bench::Line("filings: open the editor", opened, "ms");
    Bench::Line("filings: a key in the search (limit 50)", typed, "ms");

    const QTemporaryDir folder;
    const Ref<TExportInfo> info = MakeRef<TExportInfo>();
    info->SetFileName(folder.filePath("a.xls"));
    Bench::Line("filings: export 10,000 rows", Bench::Milliseconds([&] {
                    Require(kind.ExportDetails(filing.Get(), info.Get(), nullptr) == 0, "export");
                }),
                "ms");
    const Ref<IKRV_YHBA_DYBADeclareItem> other = NewFiling();
    const Ref<IItems> imported = Manager().NewDetailItems();
    Bench::Line("filings: import 10,000 lines (limit 3000)", Bench::Milliseconds([&] {
                    Require(kind.ImportFile(info->FileName(), other.Get(), imported.Get(), nullptr) == 0, "import");
                    Require(kind.SaveImportItems(imported.Get(), "SAVETYPE=INSERT;", nullptr) == 0, "store");
                }),
                "ms");
    Require(imported->GetCount() == Rows, "lines are missing");
    const Ref<IItems> sent = Manager().NewDeclareItems();
    sent->Add(filing.Get());
    Bench::Line("filings: send 10,000 rows (limit 5000)",
                Bench::Milliseconds([&] { Require(Manager().SendDeclare(sent.Get(), nullptr) == 0, "send"); }), "ms");
    MeasureReport(persons, window, folder);
    return 0;
}
