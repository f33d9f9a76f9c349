/*
 * Plays a clerk's work in a company of 50,000 persons through the program's main window and
 * reports times, longest pauses, disk use and memory. The persons come from a practice authority;
 * EnterMonth then makes a month current and gives everybody a row of wages. January is calculated,
 * left and reopened, walked through step by step and sent, after which February begins by fetching
 * the earlier months. The steps build on each other, so their order is fixed.
 */
#include "fixtures/Clerk.h"
#include "fixtures/Driving.h"
#include "fixtures/IncomeBench.h"
#include "fixtures/LongestPause.h"
#include "fixtures/PracticeAuthority.h"
#include "fixtures/PracticeLogin.h"
#include "fixtures/TestSystem.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/TaxNsrManager.h"
#include "frame/services/Withholding.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/IUserConfig.h"
#include "interfaces/host/IPlatformManager.h"

#include <QDirIterator>
#include <QTreeView>

// Two months in a company of 50,000, as a clerk takes them: calculate, look again, send, and begin the next one.

static constexpr int Persons = 50000;

// Runs the event loop for at least 144 ms in twelve turns, so that work queued by one turn can
// finish in a later one and is not charged to the next measurement.
static void Settle()
{
    for (int round = 0; round < 12; ++round)
        QTest::qWait(12);
}

// The persons must already be in the database, since the rows are selected from them. ReSet
// follows the insert so that the manager does not go on with what it held before.
static void EnterMonth(const QString &month)
{
    GlobalSystemBusinessInfo()->SetSDYF(month);
    GlobalSystemBusinessInfo()->SetKJYF("202406");
    GlobalSystemBusinessInfo()->SetSDNF(month.left(4));
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    Bench::Require(command->Execute("INSERT INTO KRV_YKYJ_GZXJB(KJYWRID,WYID,NSRID,SDYF,SDXM,SRE,JBYLAOBXF,BQZXKCHJ,"
                                    "GXBZ) SELECT KJYWRID,NSRID||?1,NSRID,?1,'0101',15000,1200,1200,1 FROM "
                                    "KRV_NSRJCXXZB",
                                    {month}),
                   command->LastError());
    (void)GetYKYJCategoryManager()->ReSet();
    // Marks the download hint as shown for this company and month: company 7 in January has the
    // key 7_202401.
    const QString key = QStringLiteral("%1_%2").arg(GetGlobalVars()->GetKjywrInfo()->KJYWRID()).arg(month);
    GlobalUserConfig()->WriteValue("ShowZxfjkcHintInZCGZXJ", key, "1");
}

// Adds up the files in the folder and everything below it; an empty folder gives 0.
static qint64 BytesIn(const QString &folder)
{
    qint64 bytes = 0;
    for (QDirIterator files(folder, QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
        files.next();
        bytes += files.fileInfo().size();
    }
    return bytes;
}

// Resident memory at this moment, in MB. The kernel gives it in kB, so a line with 204800 kB
// returns 200. Without such a line the result is 0.
static double MemoryNow()
{
    QFile status("/proc/self/status");
    Bench::Require(status.open(QIODevice::ReadOnly), "no status");
    for (const QByteArray &line : status.readAll().split('\n')) {
        if (line.startsWith("VmRSS:"))
            return line.simplified().split(' ')[1].toDouble() / 1024;
    }
    return 0;
}

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    TestSystem system;
    PracticeAuthority authority(Persons);
    authority.Connect(system, 600);
    const PracticeLogin login(lkAccount);
    Bench::Require(GetTaxNsrManager()->DownloadNsrItems("138000", nullptr) == 0,
                   GetTaxNsrManager()->GetErrorInfo()->GetMessage());
    // Changes the downloaded persons directly in the database, which is why the manager is reset
    // and asked for them again before the month is entered.
    GlobalDKDJMechanism()->NewCommand()->Execute("UPDATE KRV_NSRJCXXZB SET RZSGLX=10,RZSGRQ='2020-01-01',LZRQ=''", {});
    GetTaxNsrManager()->ReSet();
    GetTaxNsrManager()->GetAllNsrItems();
    EnterMonth("202401");

    QWidget &window = system.Program().Window();
    window.resize(1200, 760);
    window.show();
    Clerk clerk({"继续申报", "立即获取", "确定", "关闭"});
    // Settles first, so that leftovers of the last step do not count. The short wait and the grab
    // come before the reading, so follow-up work and painting do.
    const auto pauseOf = [&](const char *name, const std::function<void()> &act) {
        Settle();
        Bench::LongestPause pause;
        act();
        QTest::qWait(20);
        window.grab();
        Bench::Line((QByteArray("wages month: longest pause ") + name + " (limit 200)").constData(),
                    pause.Milliseconds(), "ms");
    };
    QString parameters;
    pauseOf("opening the declaration",
            [&] { Bench::Require(GlobalPlatformManager()->RunFunction("300-06-01-00-00", parameters), parameters); });
    Settle();
    IKRV_DeclareManager *const declarations = GetYKYJCategoryManager()->GetDeclareManager();
    // Clicks a step and returns the longest pause. The elapsed time, which includes the 5 ms wait
    // and the painting, is printed only when a name is given; nullptr is for steps that merely
    // lead elsewhere.
    const auto open = [&](const char *step, const char *name) {
        Bench::LongestPause pause;
        const double start = Bench::Now();
        QTest::mouseClick(Find<QWidget>(window, step), Qt::LeftButton);
        QTest::qWait(5);
        window.grab();
        if (name)
            Bench::Line(name, Bench::Now() - start, "ms");
        return pause.Milliseconds();
    };

    Bench::PeakMemory();
    const double pause = open("btnTaxCalc", "wages month: calculate 50,000 persons (limit 1000)");
    Bench::Line("wages month: longest pause meanwhile (limit 200)", pause, "ms");
    // Leaves the calculation so that the next click really opens it again, this time with its
    // results in place.
    open("btnSBBBS", nullptr);
    Settle();
    open("btnTaxCalc", "wages month: calculation opened again (limit 200)");
    open("btnSBBBS", nullptr);
    Settle();

    // Between the steps, and back from a list: nothing has changed meanwhile.
    const auto click = [&](const char *button) {
        // The button is captured by value because the returned function outlives this call; the
        // window lives as long as main.
        return [&, button] { QTest::mouseClick(Find<QWidget>(window, button), Qt::LeftButton); };
    };
    pauseOf("to the first step", click("btnTXBB"));
    const auto *const items = Find<QWidget>(window, "frmZHSDSB")->findChild<QTreeView *>();
    // The first row's cell in column 4, in the coordinates of the viewport, which is why the click
    // goes there and not to the tree itself. It lands 16 pixels from the left edge: a cell that
    // begins at 200 is hit at 216.
    const QRect fill = items->visualRect(items->model()->index(0, 4));
    QTest::mouseClick(items->viewport(), Qt::LeftButton, {}, {fill.left() + 16, fill.center().y()});
    // Relies on the click above having opened the list, where this button is found.
    pauseOf("back from the list", click("btnBack"));
    pauseOf("to the calculation", click("btnTaxCalc"));
    pauseOf("to the schedules", click("btnTXFB"));
    pauseOf("to the report", click("btnSBBBS"));

    // Taken just before sending, so the difference below is what the declaration added. The second
    // count waits for Settle, to include files written a little later.
    const qint64 before = BytesIn(GlobalDKDJSubAppInfo()->Path());
    {
        Bench::LongestPause sending;
        const double start = Bench::Now();
        QTest::mouseClick(Find<QWidget>(window, "btnSent"), Qt::LeftButton);
        Bench::Line("wages month: send the declaration (limit 3000)", Bench::Now() - start, "ms");
        Bench::Line("wages month: longest pause meanwhile (limit 200)", sending.Milliseconds(), "ms");
    }
    Settle();
    Bench::Line("wages month: files kept of a declaration (limit 20)",
                double(BytesIn(GlobalDKDJSubAppInfo()->Path()) - before) / 1e6, "MB");
    // February may begin only after January was accepted.
    Bench::Require(declarations->GetDeclareInfo()->SBFKBZ() == fsAccepted, declarations->GetDeclareInfo()->SBFKXX());

    EnterMonth("202402");
    Bench::Line("wages month: fetch the earlier months (limit 3000)", Bench::Milliseconds([] {
                    IYKYJPreviousTaxManager *const earlier = GetYKYJPreviousTaxManager();
                    // Only -1 is a failure; 0 passes like any other result.
                    Bench::Require(earlier->Download(GlobalUIService()->GetProgressView()) != -1,
                                   earlier->GetErrorInfo()->GetMessage());
                }),
                "ms");
    Bench::Line("wages month: memory at most (limit 450)", Bench::PeakMemory(), "MB");
    // Watches for work that goes on after the fetching has returned.
    Bench::LongestPause afterwards;
    QTest::qWait(1500);
    Bench::Line("wages month: longest pause afterwards (limit 200)", afterwards.Milliseconds(), "ms");
    // A key press that enters nothing but counts as a touch, so the idle time starts here.
    QTest::keyClick(&window, Qt::Key_Shift);
    QTest::qWait(6000); // until nobody has touched the program for a while
    // What is still held now, unlike the peak printed above.
    Bench::Line("wages month: memory afterwards (limit 300)", MemoryNow(), "MB");
    return 0;
}
