/*
 * Measures time and memory for declaring a small and a large month of wages, and then the longest
 * pauses while a declaration is amended, the amendment revoked and the standard table exported.
 * Fill writes 50,000 persons and six months of rows into the database. main declares February and
 * June, marks the June record as sent and accepted, and runs the remaining steps as a chain that
 * stops at the first failure, giving exit status 1.
 */
#include "fixtures/Company.h"
#include "fixtures/IncomeBench.h"
#include "fixtures/LongestPause.h"
#include "fixtures/TestSystem.h"
#include "frame/Transaction.h"
#include "frame/services/TaxNsrManager.h"
#include "frame/services/Withholding.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/income/IKRV_ExportMgr.h"

#include <QApplication>
#include <QTemporaryDir>

constexpr int Persons = 50000;

// Everybody has worked since January; June is declared. February has a quarter of the rows.
static bool Fill(int company)
{
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    // One transaction spans all inserts, and Commit is reached only if every one of them
    // succeeded.
    Transaction transaction(GlobalDKDJMechanism());
    // Runs the statement once per person, with the company as the first parameter and the person's
    // index as ?2: index 7 gives the NSRID N7. The first failure ends the loop.
    const auto insert = [&](const QString &statement, int count) {
        for (int person = 0; person < count; ++person) {
            if (!command->Execute(statement, {company, person}))
                return false;
        }
        return true;
    };
    bool done =
        insert("INSERT INTO KRV_NSRJCXXZB(KJYWRID,NSRID,GH,XM,ZZLX,ZZHM,GJ,ZRRDZDAH,ZRRDJXH) "
               "VALUES(?,'N'||?2,?2,'人员'||?2,'201','3101011990'||?2,'156','31000000000'||?2,'3021310000'||?2)",
               Persons);
    for (int month = 1; done && month <= 6; ++month) {
        // The totals grow with the month and agree with each other. March: 45,000 - 3,600 - 15,000
        // - 6,000 = 20,400, at 3 percent 612, less 408 for the two months before, leaves 204.
        // Change one factor and the others must follow.
        done = insert(
            QStringLiteral("INSERT INTO KRV_YKYJ_GZXJB(KJYWRID,SDYF,NSRID,WYID,SDXM,SRE,JBYLAOBXF,BQZXKCHJ,"
                           "ZNJYZC,LJSRE,LJZXKC,LJJCFY,YNSSDE,SL,YNSE,YINGKJSE,YKJSE,YBTSE,BZ) VALUES(?,'20240%1',"
                           "'N'||?2,HEX(RANDOMBLOB(16)),'0101',15000,1200,1200,2000*%1,15000*%1,1200*%1,5000*%1,"
                           "6800*%1,3,204*%1,204*%1,204*(%1-1),204,'工资')")
                .arg(month),
            month == 2 ? Persons / 4 : Persons);
    }
    return done && transaction.Commit();
}

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    TestSystem system;
    const Ref<IKjywrInfo> company = EnterCompany("913100001322098800");
    if (!company || !Fill(company->KJYWRID()))
        return 1;

    IKRV_DeclareManager *const manager = GetYKYJCategoryManager()->GetDeclareManager();
    // Called for its effect alone, ahead of the first measurement, so that fetching the persons
    // does not count as declaring.
    GetTaxNsrManager()->GetAllNsrItems();
    const auto [shortTime, shortMemory] = Bench::MeasureDeclaring(manager, "202402");
    // Created between the two measurements, so February's pauses stay out of it.
    Bench::LongestPause sending;
    const auto [time, memory] = Bench::MeasureDeclaring(manager, "202406");
    Bench::Line("wages declare: longest pause of 发送申报 (limit 200)", sending.Milliseconds(), "ms");
    Bench::Line("wages declare: write and zip 50,000 persons (limit 5000)", time, "ms");
    Bench::Line("wages declare: memory for 12,500 persons", shortMemory, "MB");
    Bench::Line("wages declare: memory for 50,000 persons", memory, "MB");

    // Selects June before the record is fetched, so the record is that of the month just declared.
    GlobalSystemBusinessInfo()->SetSDYF(QStringLiteral("202406"));
    const Ref<IKRV_DeclareInfo> record = manager->GetDeclareInfo();
    // Amending starts from a declaration that was sent and accepted, so both states are set by
    // hand and saved below.
    record->SetSBBZ(dsSent);
    record->SetSBFKBZ(fsAccepted);
    const QTemporaryDir folder;
    // Work succeeds when it returns 0. A failure prints -1 in place of the time and returns false,
    // which ends the chain below.
    const auto pause = [&](const char *line, auto &&work) {
        Bench::LongestPause longest;
        const bool isDone = work() == 0;
        Bench::Line(line, isDone ? longest.Milliseconds() : -1, "ms");
        return isDone;
    };
    // The order matters: the record is saved before it is amended, and there must be an amendment
    // before one can be revoked.
    const bool isAmended = manager->SaveDeclareInfo(record.Get()) == 0
        && pause("wages declare: longest pause of 更正申报 (limit 200)",
                 [&] { return manager->StartAmend(record.Get(), nullptr); })
        && pause("wages declare: longest pause of 撤销更正 (limit 200)",
                 [&] { return manager->RevokeAmend(record.Get(), nullptr); })
        && pause("wages declare: longest pause of 标准表样 (limit 200)", [&] {
                               return GetYKYJCategoryManager()->GetExportMgr()->ExportStandardExcel(
                                   folder.filePath("month.xls"), nullptr);
                           });
    if (!isAmended) {
        std::fprintf(stderr, "%s\n", manager->GetErrorInfo()->GetMessage().toUtf8().constData());
        return 1;
    }
    return 0;
}
