#include "fixtures/LongestPause.h"
#include "fixtures/PracticeAuthority.h"
#include "fixtures/PracticeLogin.h"
#include "fixtures/ResidentNumber.h"
#include "fixtures/TestSystem.h"
#include "frame/Items.h"
#include "frame/services/Deductions.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

#include <QApplication>

// A large company tells the tax authority about its persons and their deductions, and asks for what others have told.
constexpr int Persons = 50000;

static void Require(bool condition, const IErrorInfo *error)
{
    if (condition)
        return;
    std::fprintf(stderr, "%s\n", qPrintable(error->GetMessage()));
    std::exit(1);
}

template <class Work>
static void Measure(const char *name, Work &&work)
{
    Bench::LongestPause pause;
    Bench::Line(name, Bench::Milliseconds(work), "ms");
    Bench::Line("  longest pause (limit 200)", pause.Milliseconds(), "ms");
}

static void EnterPersons()
{
    ITaxNsrManager &manager = *GetTaxNsrManager();
    const Ref<INsrItems> persons = manager.NewNsrItems();
    for (int number = 0; number < Persons; ++number) {
        const Ref<INsrItem> person = manager.NewNsrItem();
        person->SetXM(QStringLiteral("林一"));
        person->SetZZLX(QStringLiteral("201"));
        person->SetZZHM(ResidentNumber(number));
        person->SetGJ(QStringLiteral("156"));
        person->DeriveFromProp(QStringLiteral("ZZHM"));
        person->SetLXDH(QStringLiteral("13900000001"));
        person->SetRZSGRQ(QDate(2020, 1, 1));
        persons->AddNsrItem(person.Get());
    }
    Require(manager.SaveNsrItems(persons.Get(), QStringLiteral("SAVETYPE=INSERT;"), nullptr) == 0,
            manager.GetErrorInfo());
}

// A child for each, as if an import had just put it there.
static void EnterDeductions(const QString &year)
{
    const int kjywrid = GlobalKjywrInfo()->KJYWRID();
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
    fill("ZNJYZB", "SBBZ,GXSJ", "0,'2026-01-05 10:00:00.000'");
    fill("ZNJYMXB", "MXID,JLID,CJLY,CZBZ,XH,GX,ZNXM,ZNZZLX,ZNZZHM,ZNGJDQ,ZNCSNY,SJYJD,SJYRQQ,SJYRQZ,JDGJDQ,JDXX,FPBL",
         "hex(randomblob(16)),'','1',0,1,'2','小林','291',NSRID,'156','2014-03-01','20','2020-09-01','2029-06-30',"
         "'156','川沙小学',100");
    if (!database->Commit())
        std::abort();
    Require(GetZXFJKCCategoryManager()->Recompute(nullptr) == 0, GetZXFJKCCategoryManager()->GetErrorInfo());
}

int main(int argc, char *argv[])
{
    QApplication application(argc, argv);
    TestSystem system;
    PracticeAuthority authority(0);
    authority.Connect(system, 300);
    const PracticeLogin login(lkAccount);
    EnterPersons();

    ITaxNsrManager &persons = *GetTaxNsrManager();
    IProgressView *const view = GlobalUIService()->GetProgressView();
    Measure("persons: report 50,000 (limit 25000)",
            [&] { Require(persons.SubmitNsrItems(persons.GetAllNsrItems(), {}, view) == 0, persons.GetErrorInfo()); });
    if (persons.GetReportedNormalCount() != Persons)
        return 1;

    IKRV_ZXFJKC_ZrrXXManager &deductions = *GetZXFJKCZrrXXManager();
    const QString year = GlobalSystemBusinessInfo()->SDNF();
    EnterDeductions(year);
    const auto query = [&] {
        Require(deductions.QueryPersons({.year = year, .states = {0, 1, 2, 3, 5}}, nullptr) == 0,
                deductions.GetErrorInfo());
    };
    query();
    Measure("deductions: report 50,000 (limit 5000)", [&] {
        const Ref<IItems> reported = MakeRef<TItems>();
        Require(
            deductions.CheckBeforeReport(deductions.GetAllItems(), reported.Get(), view, [](bool, int) { return true; })
                    == 0
                && deductions.ReportPersons(reported.Get(), view) == 0,
            deductions.GetErrorInfo());
    });
    query();
    for (int index = 0; index < Persons; index += 1000) {
        if (deductions.GetAllItems()->At<IKRV_ZXFJKC_ZRRXXItem>(index)->SBBZ() != dsReported)
            return 1;
    }
    Measure("deductions: download 50,000 (limit 5000)",
            [&] { Require(deductions.DownloadDeductions(nullptr, view) == 0, deductions.GetErrorInfo()); });
    IKRV_ZXFJKC_CategoryManager &news = *GetZXFJKCCategoryManager();
    const auto takeNews = [&] { Require(news.TakeNews(view) == 0, news.GetErrorInfo()); };
    takeNews(); // the clock is known to the second, and what is younger than that comes again
    Measure("deductions: nothing new of 50,000 (limit 500)", takeNews);
}
