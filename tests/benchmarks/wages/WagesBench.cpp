/*
 * Times a month of wages work for a company of 50,000 persons: copying the month before,
 * computing, storing, loading a page, changing single cells and importing a workbook. main writes
 * the persons and five earlier months straight into the database, then goes through the steps in
 * the order of a real month. Import runs last, over the rows already stored for June. Every timed
 * step passes through Require, which ends the process at the first failure.
 */
#include "fixtures/Bench.h"
#include "fixtures/Company.h"
#include "fixtures/ManyPersons.h"
#include "fixtures/TestSystem.h"
#include "frame/services/ExcelService.h"
#include "frame/services/TaxNsrManager.h"
#include "frame/services/Withholding.h"
#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/frame/IPageInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/income/IIncomeRows.h"

#include <QApplication>
#include <QTemporaryDir>

#include <cstdlib>

constexpr int Persons = 50000;

// Exits with status 1, so the time of a step is printed only when the step succeeded.
static void Require(bool done, const char *what)
{
    if (done)
        return;
    std::fprintf(stderr, "%s failed\n", what);
    std::exit(1);
}

// Both months are set before ReSet, so that what the manager takes up afterwards belongs to the
// new month.
static void EnterMonth(const QString &month)
{
    GlobalSystemBusinessInfo()->SetSDYF(month);
    GlobalSystemBusinessInfo()->SetKJYF(month);
    (void)GetYKYJCategoryManager()->ReSet();
}

// A workbook of 20,000 persons' wages, read, computed, checked and saved over the stored rows.
static void Import(IKRV_YKYJ_TaxItemManager *wages)
{
    // Must not exceed Persons, because line n takes the person with index n.
    constexpr int lines = 20000;
    const QTemporaryDir folder;
    const QString file = folder.filePath(QStringLiteral("wages.xls"));
    const QStringList headings{"姓名",           "证件类型",   "证件号码",   "本期收入",    "基本养老保险费",
                               "基本医疗保险费", "失业保险费", "住房公积金", "累计子女教育"};
    IExcelService *const excel = GetExcelService();
    excel->Reset();
    IExcelCells &cells = *excel->ActiveSheet()->Cells();
    TExcelColumnInfoRecs rules;
    for (const QString &heading : headings) {
        // The number of rules so far is the index of the next column, which keeps rule n and
        // column n together.
        const int column = static_cast<int>(rules.size());
        cells.WriteText(column, 0, heading);
        rules.push_back({wages->GetColumnInfos()->PropNameOfCaption(heading), heading, column, heading, false, {}});
    }
    const INsrItems &persons = *GetTaxNsrManager()->GetAllNsrItems();
    // Row 0 holds the headings, so person n goes to row n + 1.
    for (int line = 0; line < lines; ++line) {
        const INsrItem &person = *persons.GetNsrItem(line);
        cells.WriteText(0, line + 1, person.XM());
        cells.WriteText(1, line + 1, QStringLiteral("居民身份证"));
        cells.WriteText(2, line + 1, person.ZZHM());
        // The first three columns are text. Column 3 gets an income of 12500.5, columns 4 to 8 get
        // 304 to 308.
        for (int column = 3; column < headings.size(); ++column)
            cells.WriteNumber(column, line + 1, column == 3 ? 12500.5 : 300 + column);
    }
    Require(excel->SaveAs(file), "Writing the workbook");
    excel->Reset();

    const Ref<IIncomeRows> good = wages->NewTaxItems();
    const Ref<IIncomeRows> faulty = wages->NewTaxItems();
    QString map;
    const double read = Bench::Milliseconds([&] {
        Require(wages->ImportExcelObjects(file, good.Get(), faulty.Get(), rules, map, nullptr) == 0, "Importing");
    });
    // All 20,000 lines must arrive in the good list; a single line missing there ends the run. The
    // check stands between the two timings and is counted in neither.
    Require(good->GetCount() == lines, "Checking the lines");
    const double save = Bench::Milliseconds(
        [&] { Require(wages->SaveObjects(good.Get(), QStringLiteral("SAVETYPE=INSERT;"), nullptr) == 0, "Saving"); });
    Bench::Line("wages import (limit 10000)", read + save, "ms");
}

// Everybody has had wages since January; June copies May, computes and saves.
int main(int argc, char **argv)
{
    const QApplication application(argc, argv);
    const TestSystem system;
    const Ref<IKjywrInfo> company = EnterCompany(QStringLiteral("A"));
    AddPersons(company->KJYWRID(), Persons);
    GetYKYJPreviousTaxManager()->SetOnline(false);
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    // The month is bound once and used three times as ?1. Joined to NSRID it gives each person a
    // separate WYID for each month: an NSRID of 7 becomes 7202401 in January and 7202402 in
    // February.
    for (int month = 202401; month <= 202405; ++month) {
        Require(
            command->Execute(QStringLiteral("INSERT INTO KRV_YKYJ_GZXJB(KJYWRID,WYID,NSRID,SDYF,KJYF,SDXM,QSRQ,ZZRQ,"
                                            "SRE,ZFGJJ,BQZXKCHJ,YBTSE) SELECT KJYWRID,NSRID||?1,NSRID,?1,?1,'0101',"
                                            "'2024-01-01','2024-01-31',12000,1200,1200,174 FROM KRV_NSRJCXXZB"),
                             {QString::number(month)}),
            "Adding rows");
    }
    // June has to be current before the managers are fetched and the copy begins.
    EnterMonth(QStringLiteral("202406"));
    IKRV_YKYJ_TaxItemManager *const wages = GetYKYJCategoryManager()->GetTaxItemManager(QStringLiteral("0101"));
    IYKYJUnevenTaxManager *const tax = GetYKYJUnevenTaxManager();
    QString text;
    const double copy = Bench::Milliseconds(
        [&] { Require(wages->ImportFromPreMonth(QStringLiteral("202406"), text, nullptr, nullptr) == 0, "Copying"); });
    const double calculation =
        Bench::Milliseconds([&] { Require(tax->Calculate({}, {}, nullptr, {}) == 0, "Calculating"); });
    // StoreResults reports success as true, while the calls before it report it as 0, hence no
    // comparison here.
    const double storing = Bench::Milliseconds([&] { Require(tax->StoreResults(nullptr), "Storing"); });
    // The first line adds up the three steps; the second repeats the computation alone, which has
    // a tighter limit.
    Bench::Line("wages month (limit 10000)", copy + calculation + storing, "ms");
    Bench::Line("  computation alone (limit 3000)", calculation, "ms");

    Ref<IIncomeRows> rows = wages->GetQueryItems();
    // Filling the page belongs to the measured time, as loading the rows alone does not finish the
    // page.
    const double page = Bench::Milliseconds([&] {
        Require(wages->LoadObjects(rows, true, true, wages->GetQueryCondition(), nullptr, nullptr) == 0, "Loading");
        wages->GetPageInfo()->FillPage();
    });
    Bench::Line("wages page (limit 300)", page, "ms");
    constexpr int cells = 20;
    // The mean of 20 edits, since the total is divided by cells. An edit is the whole chain: set
    // the income, compute the tax, check the row and save it. The loaded page must hold at least
    // 20 rows.
    const double cell = Bench::Milliseconds([&] {
                            for (int index = 0; index < cells; ++index) {
                                IIncomeRow *const row = rows->GetTaxItem(index);
                                wages->SetItemValueByPropName(row, QStringLiteral("SRE"), QStringLiteral("13000"));
                                (void)row->CalcTax({});
                                QString caption;
                                // Zero and positive results both pass; a negative one ends the
                                // run.
                                Require(wages->VerifyObject(row, caption, {}) >= 0, "Checking");
                                Require(wages->SaveObject(row, QStringLiteral("SAVETYPE=UPDATE;")) == 0, "Saving");
                            }
                        })
        / cells;
    Bench::Line("wages cell (limit 50)", cell, "ms");
    Import(wages);
    return 0;
}
