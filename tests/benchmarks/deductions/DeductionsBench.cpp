#include "deductions/views/BookReader.h"
#include "deductions/views/Import.h"
#include "fixtures/Bench.h"
#include "fixtures/Company.h"
#include "fixtures/LongestPause.h"
#include "fixtures/ManyPersons.h"
#include "fixtures/TestSystem.h"
#include "frame/services/Deductions.h"
#include "frame/services/ExcelService.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

#include <QApplication>
#include <QTemporaryDir>
#include <QTimer>

constexpr int Persons = 50000;
constexpr int Books = 20000;

// A child, a loan and an elder for each, all reported.
static void AddDeductions(int kjywrid, const QString &year)
{
    IDBMechanism *const database = GlobalDKDJMechanism();
    database->BeginTransaction();
    const auto fill = [&](const char *table, const char *columns, const char *values) {
        if (!database->NewCommand()->Execute(
                QStringLiteral("INSERT INTO KRV_ZXFJKC_%1 (KJYWRID,BSND,NSRID,%2) SELECT KJYWRID,?,NSRID,%3 FROM "
                               "KRV_NSRJCXXZB WHERE KJYWRID=?")
                    .arg(QLatin1String(table), QLatin1String(columns), QLatin1String(values)),
                {year, kjywrid}))
            std::abort();
    };
    for (const char *table : {"ZNJYZB", "ZFDKZCZB"})
        fill(table, "SBBZ,GXSJ", "2,'2026-01-05 10:00:00.000'");
    fill("SYLRZB", "SBBZ,GXSJ,NSRSF,FTFS,YKCJE", "2,'2026-01-05 10:00:00.000','10','-1',3000");
    const QString window = QStringLiteral("'%1-01-01','%1-12-31'").arg(year);
    const auto rows = [&](const char *table, const char *columns, const QString &values) {
        fill(table, (QByteArray("MXID,JLID,KCYXQQ,KCYXQZ,") + columns).constData(),
             ("hex(randomblob(16)),'J'," + window + u',' + values).toUtf8().constData());
    };
    rows("ZNJYMXB", "ZNXM,ZNZZLX,ZNZZHM,FPBL,SJYJD", QStringLiteral("'小林','291',NSRID,100,'20'"));
    rows("ZFDKZCMXB", "KCBL,GJJ_KCYXQQ,GJJ_KCYXQZ", QStringLiteral("100,") + window);
    rows("SYLRMXB", "XM,ZZLX,ZZHM", QStringLiteral("'老林','201',NSRID"));
    if (!database->Commit())
        std::abort();
}

static void List(const QString &year)
{
    const auto query = [&] {
        if (GetZXFJKCZrrXXManager()->QueryPersons({.year = year, .states = {0, 1, 2, 3, 5}}, nullptr) != 0
            || GetZXFJKCZrrXXManager()->GetAllItems()->GetCount() != Persons)
            std::abort();
    };
    query(); // the register is loaded once
    Bench::Line("deductions list (limit 500)", Bench::Milliseconds(query), "ms");
}

static void Month(const QString &year)
{
    QHash<QString, ZXFJKCAmounts> amounts;
    const auto sum = [&] {
        if (GetZXFJKCCategoryManager()->GetAccumulated(year + QStringLiteral("12"), nullptr, amounts) != 0
            || amounts.size() != Persons || amounts.begin()->ZNJY != Money(24000))
            std::abort();
    };
    Bench::LongestPause pause;
    Bench::Line("deductions month (limit 1000)", Bench::Milliseconds(sum), "ms");
    Bench::Line("deductions month: longest pause meanwhile (limit 200)", pause.Milliseconds(), "ms");
    Bench::Line("deductions month: once more", Bench::Milliseconds(sum), "ms");
}

// Workbooks of employees with a child, an elder and studies.
static QStringList WriteBooks(const QString &folder, const QString &year, const QString &extension)
{
    const QString file = GlobalDKDJSubAppInfo()->HelpPath() + QStringLiteral("zy/专项附加扣除信息导入模版.xls");
    QStringList files;
    IExcelService *const excel = GetExcelService();
    if (!excel->Open(file))
        std::abort();
    const auto put = [&](const char *sheet, int row, std::initializer_list<const char *> texts) {
        int column = 1;
        for (const char *text : texts)
            excel->Sheets()->Find(QString::fromUtf8(sheet))->Cells()->WriteText(column++, row, QString::fromUtf8(text));
    };
    put("子女教育支出", 2,
        {"子", "小林", "中国护照", "T", "2014-03-01", "中国", "义务教育", "2020-09", "2029-06", "", "中国", "川沙小学",
         "100%"});
    put("赡养老人支出", 1, {"", "是"});
    put("赡养老人支出", 4, {"老林", "中国护照", "E", "中国", "父母", "1950-01-01"});
    put("继续教育支出", 3, {"2025-09", "2029-06", "大学本科"});
    for (int number = 0; number < Books; ++number) {
        const QString digits = QString::number(number).rightJustified(6, u'0');
        IExcelCells *const page = excel->Sheets()->Find(QStringLiteral("首页"))->Cells();
        page->WriteText(3, 0, year);
        page->WriteText(3, 1, QStringLiteral("居民身份证"));
        page->WriteText(9, 1, QStringLiteral("310101199001") + digits);
        excel->Sheets()->Find(QStringLiteral("子女教育支出"))->Cells()->WriteText(4, 2, QStringLiteral("T") + digits);
        excel->Sheets()->Find(QStringLiteral("赡养老人支出"))->Cells()->WriteText(3, 4, QStringLiteral("E") + digits);
        files.append(folder + u'/' + QString::number(number) + extension);
        if (!excel->SaveAs(files.last()))
            std::abort();
    }
    return files;
}

static void Forget()
{
    for (const char *table : {"ZNJYZB", "ZNJYMXB", "JXJYZB", "XLJYMXB", "SYLRZB", "SYLRMXB"})
        GlobalDKDJMechanism()->NewCommand()->Execute(QStringLiteral("DELETE FROM KRV_ZXFJKC_") + QLatin1String(table));
}

static void Import(const QString &year, const QString &extension)
{
    const QTemporaryDir folder;
    const QStringList files = WriteBooks(folder.path(), year, extension);
    double longest = 0; // between two moments at which the window could answer
    auto last = std::chrono::steady_clock::now();
    QTimer pulse;
    QObject::connect(&pulse, &QTimer::timeout, &pulse, [&] {
        const auto now = std::chrono::steady_clock::now();
        longest = std::max(longest, std::chrono::duration<double, std::milli>(now - last).count());
        last = now;
    });
    pulse.start(5);
    TBookImport import;
    const double time = Bench::Milliseconds([&] { import.Run(files, false, nullptr); });
    for (const TBookImport::Outcome &outcome : import.outcomes) {
        if (outcome.kind != BookReader::Imported) {
            std::printf("%s\n", qPrintable(outcome.text));
            std::abort();
        }
    }
    const QByteArray name = "deductions: import 20,000 " + extension.toLatin1();
    Bench::Line((name + " (limit 20000)").constData(), time, "ms");
    Bench::Line((name + ": longest pause").constData(), longest, "ms");
    Forget();
}

int main(int argc, char *argv[])
{
    QApplication application(argc, argv);
    TestSystem system;
    const int kjywrid = EnterCompany("A")->KJYWRID();
    const QString year = GlobalSystemBusinessInfo()->SDNF();
    AddPersons(kjywrid, Persons);
    if (GetTaxNsrManager()->GetAllNsrItems()->GetCount() != Persons) // the page has loaded them before anything else
        return 1;
    for (const char *extension : {".xls", ".xlsx"}) // most people's are of the second kind
        Import(year, QLatin1String(extension));
    AddDeductions(kjywrid, year);
    List(year);
    Month(year);
}
