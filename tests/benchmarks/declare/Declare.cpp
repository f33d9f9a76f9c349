#include "fixtures/Company.h"
#include "fixtures/IncomeBench.h"
#include "fixtures/TestSystem.h"
#include "frame/Transaction.h"
#include "frame/services/ClassifiedIncome.h"
#include "frame/services/TaxNsrManager.h"

#include <QApplication>

constexpr int Rows = 20000;
constexpr int ManyRows = 3 * Rows;

static bool Fill(int company)
{
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    Transaction transaction(GlobalDKDJMechanism());
    const auto insert = [&](const char *statement, int count) {
        for (int row = 0; row < count; ++row) {
            if (!command->Execute(statement, {company, row % Rows}))
                return false;
        }
        return true;
    };
    const char *const row =
        "INSERT INTO KRV_FLSD_MXB(KJYWRID,SDYF,NSRID,WYID,SDXM,SRE,SL,YNSSDE,YNSE,YINGKJSE,YBTSE,BZ) "
        "VALUES(?,'%1','N'||?2,HEX(RANDOMBLOB(16)),'1001',1234.5,20,1234.5,246.9,246.9,246.9,'五月份')";
    return insert("INSERT INTO KRV_NSRJCXXZB(KJYWRID,NSRID,GH,XM,ZZLX,ZZHM,GJ,ZRRDZDAH,ZRRDJXH) "
                  "VALUES(?,'N'||?2,?2,'人员'||?2,'201','3101011990'||?2,'156','31000000000'||?2,'3021310000'||?2)",
                  Rows)
        && insert(QString(row).arg("202405").toUtf8(), Rows) && insert(QString(row).arg("202406").toUtf8(), ManyRows)
        && transaction.Commit();
}

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    TestSystem system;
    const Ref<IKjywrInfo> company = EnterCompany("913100001322098800");
    if (!company || !Fill(company->KJYWRID()))
        return 1;

    IKRV_DeclareManager *const manager = CategoryManager()->GetDeclareManager();
    GetTaxNsrManager()->GetAllNsrItems();
    const auto [time, memory] = Bench::MeasureDeclaring(manager, "202405");
    Bench::Line("declare: write and zip 20,000 rows", time, "ms");
    Bench::Line("declare: memory for 20,000 rows", memory, "MB");
    const auto [longTime, longMemory] = Bench::MeasureDeclaring(manager, "202406");
    Bench::Line("declare: write and zip 60,000 rows", longTime, "ms");
    Bench::Line("declare: memory for 60,000 rows", longMemory, "MB");
    return 0;
}
