#include "fixtures/Bench.h"
#include "fixtures/Company.h"
#include "fixtures/TestSystem.h"
#include "frame/Transaction.h"
#include "frame/services/ClassifiedIncome.h"
#include "frame/services/NonResidents.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

#include <QApplication>

constexpr int Persons = 20000;

// Everyone has transferred shares, given something away and has a reduction and a treaty, with stored rows behind each.
static bool Fill(int company)
{
    static constexpr const char *statements[] = {
        "INSERT INTO KRV_NSRJCXXZB(KJYWRID,NSRID,GH,XM,ZZLX,ZZHM,GJ) VALUES(?,?2,?2,?2,'201',?2,'156')",
        "INSERT INTO KRV_FLSD_MXB(KJYWRID,SDYF,NSRID,WYID,SDXM,SRE,JMSE,ZYKCJZE,SJJZE) "
        "VALUES(?,'202405',?2,?2,'0905',100,5,7,7)",
        "INSERT INTO KRV_FLSD_JMMXB(KJYWRID,SDYF,NSRID,SDXM,JMSX,JMXZ,JMJE) VALUES(?,'202405',?2,'0905','A','B',5)",
        "INSERT INTO KRV_FLSD_JZMXB(KJYWRID,SDYF,NSRID,XMMC,SJZDWMC,SJZDWKJYWRBM,JZPZH,JZJE) "
        "VALUES(?,'202405',?2,'a','b','c','d',7)",
        "INSERT INTO KRV_FLSD_GQZRFB(KJYWRID,SDYF,NSRID,GQZRWYID) VALUES(?,'202405',?2,?2)",
        "INSERT INTO KRV_FLSD_GQZR_MXB(KJYWRID,SDYF,NSRID,GQZRWYID,CRF_ZRHTBH) VALUES(?,'202405',?2,?2,'C')",
        "INSERT INTO KRV_FJM_FLDSDB(KJYWRID,SDYF,NSRID,WYID,SDXM,SRE,XDJM) VALUES(?,'202405',?2,?2,'0799',100,5)",
        "INSERT INTO KRV_FJM_SSXDSXB(KJYWRID,SDYF,NSRID,FLDBID,SDXM,XDNRDM) VALUES(?,'202405',?2,?2,'0799','07')",
    };
    Transaction transaction(GlobalDKDJMechanism());
    for (const char *statement : statements) {
        const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
        for (int person = 0; person < Persons; ++person) {
            if (!command->Execute(statement, {company, "N" + QString::number(person)}))
                return false;
        }
    }
    return transaction.Commit();
}

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    TestSystem system;
    const Ref<IKjywrInfo> company = EnterCompany("913100001322098800");
    if (!company || !Fill(company->KJYWRID()))
        return 1;
    GlobalSystemBusinessInfo()->SetSDYF(QStringLiteral("202405"));

    int result = 0;
    const auto measure = [&result](const char *name, auto &&work) {
        Bench::Line(name, Bench::Milliseconds([&] { result |= work(); }), "ms");
    };
    const QString month = GlobalSystemBusinessInfo()->SDYF();
    IKRV_JMXXManager *const reductions = KRV_FLSD_JMXXManager();
    IKRV_JZXXManager *const donations = KRV_FLSD_JZXXManager();
    IGQZRFB_Manager *const transfers = FLSD_GQZRFB_Manager();
    IKRV_FJM_JMXXManager *const treaties = KRV_FJM_JMXXManager();
    (void)reductions->Init(month, {}); // loads the persons
    measure("schedules: load 20,000 reductions", [&] { return reductions->Init(month, "FORCEUPDATE"); });
    measure("schedules: check 20,000 reductions", [&] {
        QString messages;
        return reductions->VerifyJMSummarys(reductions->GetJMSESummarys(), messages);
    });
    measure("schedules: save 20,000 reductions",
            [&] { return reductions->SaveObjects(reductions->GetJMSESummarys(), "SAVETYPE=UPDATE;", nullptr); });
    measure("schedules: load 20,000 donors", [&] { return donations->Init(month, "FORCEUPDATE"); });
    measure("schedules: check 20,000 donors", [&] { return donations->Verify(); });
    measure("schedules: save 20,000 donors",
            [&] { return donations->SaveObjects(donations->GetJZXXSummerys(), {}, nullptr); });
    measure("schedules: load 20,000 transfers", [&] { return !transfers->Init(0, nullptr); });
    measure("schedules: save 20,000 transfers",
            [&] { return transfers->SaveObjects(transfers->GetGQZRItems(), false, nullptr); });
    measure("schedules: load 20,000 treaties", [&] { return treaties->Init(month, "FORCEUPDATE"); });
    measure("schedules: save 20,000 treaties",
            [&] { return treaties->SaveSSXDObjects(treaties->GetSSXDItems(), {}, nullptr); });
    return result == 0 && treaties->GetSSXDItems()->GetCount() == Persons
            && reductions->GetJMSESummarys()->GetCount() == Persons && transfers->GetGQZRItems()->GetCount() == Persons
        ? 0
        : 1;
}
