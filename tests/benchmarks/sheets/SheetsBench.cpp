#include "controls/import/ImportExcelRole.h"
#include "controls/import/ShowExcelContent.h"
#include "fixtures/Company.h"
#include "fixtures/IncomeBench.h"
#include "fixtures/LongestPause.h"
#include "fixtures/ManyPersons.h"
#include "fixtures/TestSystem.h"
#include "frame/services/ClassifiedIncome.h"
#include "frame/services/ExcelService.h"
#include "frame/services/NonResidents.h"
#include "frame/services/TaxNsrManager.h"
#include "frame/sheets/ImportSheet.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/income/IKRV_ExportMgr.h"

#include <QApplication>
#include <QFile>
#include <QTemporaryDir>

namespace {

constexpr int Lines = 20000;
constexpr int Exported = 12000;

using Bench::Require;

// In megabytes: what is in memory now (VmRSS), or was at most (VmHWM).
double Memory(const char *name)
{
    QFile status(QStringLiteral("/proc/self/status"));
    Require(status.open(QIODevice::ReadOnly), status.errorString());
    const QByteArray text = status.readAll();
    return text.mid(text.indexOf(name) + 6, 20).trimmed().split(' ').first().toDouble() / 1024;
}

// How much more memory the work takes at its height than before.
template <class Work>
double MemoryOf(Work &&work)
{
    QFile reset(QStringLiteral("/proc/self/clear_refs"));
    Require(reset.open(QIODevice::WriteOnly) && reset.write("5") == 1, reset.errorString());
    reset.close();
    const double before = Memory("VmRSS:");
    work();
    return Memory("VmHWM:") - before;
}

void WriteSheet(const QString &file, const IIncomeItemManager &manager, const char *document)
{
    IExcelService *const excel = GetExcelService();
    Require(excel->Open(GlobalDKDJSubAppInfo()->HelpPath() + "zy/" + manager.GetItemCaption() + ".xls"),
            excel->LastError());
    IExcelCells &cells = *excel->ActiveSheet()->Cells();
    const int columns = cells.ColumnCount();
    for (int column = 0; column < columns; ++column) {
        const QString heading = cells.Text(column, 0).remove('*');
        for (int line = 0; line < Lines; ++line) {
            const QString number = QString::number(line).rightJustified(6, u'0');
            cells.WriteText(column, line + 1,
                            heading == "姓名"           ? "人员" + number
                                : heading == "证件类型" ? QString(document)
                                : heading == "证件号码" ? "310101199001" + number
                                : heading == "所得项目" ? QStringLiteral("其他偶然所得")
                                : heading == "收入"     ? QString::number(100 + line)
                                                        : QString());
        }
    }
    Require(excel->SaveAs(file), excel->LastError());
    excel->Reset();
}

void Import(const QByteArray &name, IIncomeItemManager &manager, const char *document, const QString &file)
{
    Require(manager.Init() == 0, manager.GetErrorInfo()->GetMessage());
    WriteSheet(file, manager, document);
    const Ref<IIncomeRows> good = manager.NewTaxItems();
    const Ref<IIncomeRows> faulty = manager.NewTaxItems();
    TExcelColumnInfoRecs rules;
    TImportedFile known;
    QString text;
    QString rowMap;
    double time = 0;
    const double memory = MemoryOf([&] {
        time = Bench::Milliseconds([&] {
            Require(GetExcelRoleText(file, "bench", manager.GetColumnInfos(), rules, known, text,
                                     GlobalDKDJSubAppInfo()->HelpPath() + "zy/" + manager.GetItemCaption() + ".xls"),
                    text);
            Require(manager.ImportExcelObjects(file, good.Get(), faulty.Get(), rules, rowMap, nullptr) == 0,
                    manager.GetErrorInfo()->GetMessage());
            QWidget view;
            view.resize(1180, 620);
            view.show();
            ShowImportExcelResult(&view, file, TBaseVSTMgr::CreateBaseVSTMgr(good.Get(), manager.GetColumnInfos()),
                                  TBaseVSTMgr::CreateBaseVSTMgr(faulty.Get(), manager.GetColumnInfos()), rules, rowMap,
                                  {});
            view.grab();
        });
    });
    Require(good->GetCount() == Lines, faulty->GetCount() ? faulty->GetTaxItem(0)->ErrorMsg() : text);
    Bench::Line(name + " import: 20,000 lines (limit 6000)", time, "ms");
    Bench::Line(name + " import: memory (limit 200)", memory, "MB");
}

// A company of 50,000 chooses its payroll: the workbook is read once, beside the windows.
void OpenLarge(IIncomeItemManager &manager, const QString &file)
{
    constexpr int lines = 50000;
    const QStringList headings{"*姓名", "*证件类型", "*证件号码", "*所得项目", "*收入", "备注"};
    IExcelService *const excel = GetExcelService();
    excel->Reset();
    IExcelCells &cells = *excel->ActiveSheet()->Cells();
    for (int column = 0; column < headings.size(); ++column)
        cells.WriteText(column, 0, headings[column]);
    const QString headed = file + "-template.xls";
    Require(excel->SaveAs(headed), excel->LastError());
    for (int line = 1; line <= lines; ++line) {
        for (int column = 0; column < headings.size(); ++column)
            cells.WriteText(column, line, headings[column] + QString::number(line));
    }
    Require(excel->SaveAs(file), excel->LastError());
    excel->Reset();
    TExcelColumnInfoRecs rules;
    TImportedFile known;
    QString text;
    Bench::LongestPause pause;
    const double time = Bench::Milliseconds([&] {
        Require(GetExcelRoleText(file, "large", manager.GetColumnInfos(), rules, known, text, headed), text);
        Require(ImportSheet(file, rules).RowCount() == lines + 1, QStringLiteral("lines"));
    });
    Bench::Line("opening 50,000 lines (limit 2500)", time, "ms");
    Bench::Line("  longest pause (limit 200)", pause.Milliseconds(), "ms");
}

void Export(int company, const QString &file)
{
    Require(
        GlobalDKDJMechanism()->NewCommand()->Execute(
            QStringLiteral("INSERT INTO KRV_FLSD_MXB(KJYWRID,SDYF,NSRID,WYID,SDXM,SRE,SL,YNSE) SELECT "
                           "KJYWRID,'202405',NSRID,NSRID,'1099',100,20,20 FROM KRV_NSRJCXXZB WHERE KJYWRID=? LIMIT ?"),
            {company, Exported}),
        QStringLiteral("no rows"));
    IKRV_ExportMgr *const exports = CategoryManager()->GetExportMgr();
    const auto run = [&](int result) { Require(result == 0, exports->GetErrorInfo()->GetMessage()); };
    double time = 0;
    const double memory = MemoryOf(
        [&] { time = Bench::Milliseconds([&] { run(exports->ExportHallExcel(file + ".zip", {}, nullptr)); }); });
    Bench::Line("hall export: 12,000 rows (limit 3000)", time, "ms");
    Bench::Line("hall export: memory (limit 200)", memory, "MB");
    Bench::Line("general form: 12,000 rows",
                Bench::Milliseconds([&] { run(exports->ExportStandardExcel(file + ".xls", nullptr)); }), "ms");
}

} // namespace

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    TestSystem system;
    const Ref<IKjywrInfo> company = EnterCompany("913100001322098800");
    Require(company.Get(), QStringLiteral("no company"));
    GlobalSystemBusinessInfo()->SetSDYF("202405");
    AddPersons(company->KJYWRID(), Lines);
    (void)GetTaxNsrManager()->Init({}, nullptr);
    const QTemporaryDir folder;
    const QString file = folder.filePath("a");
    Import("income", *KRV_FLSD_TaxItemManagerORSD(), "居民身份证", file + ".xls");
    OpenLarge(*KRV_FLSD_TaxItemManagerORSD(), file + "large.xls");
    Export(company->KJYWRID(), file);

    GlobalDKDJMechanism()->NewCommand()->Execute("UPDATE KRV_NSRJCXXZB SET ZZLX='208',GJ='276'");
    GetTaxNsrManager()->ReSet();
    Import("non-residents", *KRV_FJM_TaxItemManagerORSD(), "外国护照", file + "f.xls");
    return 0;
}
