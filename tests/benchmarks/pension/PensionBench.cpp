/*
 * Times the pension pages of a company with 50,000 persons, 10,000 of whom have ten months of
 * payments. The payments are written straight into the database, then the first page and the
 * deductions are measured, and at the end a sheet with a new month for everybody is written,
 * imported and listed. That order matters, since the deductions are checked against the 10,000
 * earlier payers and the final count adds the import to the old rows.
 */
#include "fixtures/Bench.h"
#include "fixtures/Company.h"
#include "fixtures/LongestPause.h"
#include "fixtures/ManyPersons.h"
#include "fixtures/TestSystem.h"
#include "frame/ExchangeInfos.h"
#include "frame/services/ExcelService.h"
#include "frame/services/GryljManager.h"
#include "frame/services/TaxNsrManager.h"
#include "frame/services/UIService.h"
#include "interfaces/frame/IPageInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

#include <QApplication>
#include <QTemporaryDir>

constexpr int Everybody = 50000;
constexpr int Persons = 10000; // who have paid before
constexpr int Months = 10;

// Writes 100,000 rows in one transaction, because a commit for each row would make the preparation
// very slow. A failed commit aborts, as nothing after it could be measured.
static void AddPayments(int kjywrid)
{
    IDBMechanism *const database = GlobalDKDJMechanism();
    const Ref<IDBCommand> command = database->NewCommand();
    database->BeginTransaction();
    for (int row = 0; row < Persons * Months; ++row) {
        // The quotient picks the person and the remainder the month: row 23 belongs to N000002 and
        // month 202604.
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

// A month of the whole company.
static bool Import(IKRV_GryljManager &manager)
{
    // The folder and the sheet in it vanish when the function returns.
    const QTemporaryDir folder;
    const QString file = folder.filePath(QStringLiteral("pensions.xls"));
    // The sheet is built in the shared Excel service, so it is reset before the writing and again
    // before the import.
    GetExcelService()->Reset();
    IExcelCells *const cells = GetExcelService()->Sheets()->Sheet(0)->Cells();
    int column = 0;
    for (const char *heading : {"序号", "姓名", "证件类型", "证件号码", "凭证编码", "凭证类型", "缴费月度", "缴费金额"})
        cells->WriteText(column++, 0, QString::fromUtf8(heading));
    for (int line = 1; line <= Everybody; ++line) {
        const QString number = QString::number(line - 1).rightJustified(6, u'0');
        // Column 0, the running number, stays empty below its heading; the values start with the
        // name.
        column = 1;
        for (const QString &text :
             {"人员" + number, QStringLiteral("居民身份证"), "310101199001" + number, "PZ202611" + number,
              QStringLiteral("月度"), QStringLiteral("2026-11"), QStringLiteral("1000")})
            cells->WriteText(column++, line, text);
    }
    if (!GetExcelService()->SaveAs(file))
        std::abort();
    GetExcelService()->Reset();
    const Ref<TImportInfo> info = MakeRef<TImportInfo>();
    info->SetFileName(file);
    IProgressView *const view = GlobalUIService()->GetProgressView();
    // Starts here and is read right after the import, so the pause covers the import but not the
    // writing of the sheet.
    Bench::LongestPause pause;
    int result = -1;
    const double all = Bench::Milliseconds([&] { result = int(manager.ImportObjects(info.Get(), view)); });
    Bench::Line("pension import: longest pause (limit 200)", pause.Milliseconds(), "ms");
    Bench::Line("pension import (limit 10000)", all, "ms");
    Ref<IKRV_GryljItems> items = manager.GetAllItems();
    Bench::LongestPause listing;
    (void)manager.Init({});
    (void)manager.LoadObjects(items, manager.NewQueryCondition().Get(), view);
    Bench::Line("pension list: longest pause (limit 200)", listing.Milliseconds(), "ms");
    // 10,000 persons with 10 months and 50,000 imported rows make 150,000. The imported month
    // 2026-11 is none of the ten written before, so the two sets do not overlap.
    return result == 0 && items->GetCount() == Persons * Months + Everybody;
}

int main(int count, char **arguments)
{
    // Has to come before the QApplication, which picks its platform plugin when it is built.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(count, arguments);
    const TestSystem system;
    const Ref<IKjywrInfo> company = EnterCompany(QStringLiteral("A"));
    GlobalSystemBusinessInfo()->SetSDYF(QStringLiteral("202610"));
    GlobalSystemBusinessInfo()->SetSDNF(QStringLiteral("2026"));
    AddPersons(company->KJYWRID(), Everybody);
    AddPayments(company->KJYWRID());
    IKRV_GryljManager &manager = *GetGryljManager();
    GetTaxNsrManager()->GetAllNsrItems(); // which every page has read before

    int shown = 0;
    Bench::Line("pension: first page (limit 300)", Bench::Milliseconds([&] {
                    (void)manager.Init({});
                    Ref<IKRV_GryljItems> items = manager.GetAllItems();
                    (void)manager.LoadObjects(items, manager.NewQueryCondition().Get(), nullptr);
                    // Choosing the page belongs to the measured time, as the user sees rows only
                    // after it.
                    manager.GetPager()->SetPageIndex(1);
                    shown = manager.GetPageItems()->GetCount();
                }),
                "ms");
    Ref<IKRV_GryljKcItems> sums;
    Bench::Line("pension: deductions (limit 500)", Bench::Milliseconds([&] { (void)manager.InitKcItems({}, sums); }),
                "ms");
    // The import stands last in the chain, so it runs only if the page had rows and the deductions
    // cover the 10,000 payers.
    return shown > 0 && sums && sums->GetCount() == Persons && Import(manager) ? 0 : 1;
}
