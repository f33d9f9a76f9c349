/*
 * Measures the time from opening a payment page to having its rows on the screen. The practice
 * authority is connected and the login made before the persons are downloaded, and this
 * preparation stays outside the timing. The four pages then open one after another in the same
 * window, and a line is printed for each.
 */
#include "fixtures/Driving.h"
#include "fixtures/IncomeBench.h"
#include "fixtures/PracticeAuthority.h"
#include "fixtures/PracticeLogin.h"
#include "fixtures/TestSystem.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/host/IPlatformManager.h"

#include <QTreeView>

// How soon the pages show what investors owe, the authority's answer included.

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    TestSystem system;
    PracticeAuthority authority;
    authority.Connect(system);
    const PracticeLogin login(lkAccount, PracticeLogin::OtherCompany, PracticeLogin::OwnerOfBoth);
    Bench::Require(GetTaxNsrManager()->DownloadNsrItems(QStringLiteral("138000"), nullptr) == 0, "no persons");
    authority.GoTo("2026-07-10");
    QWidget &window = system.Program().Window();
    window.resize(1366, 760);
    window.show();
    const std::pair<const char *, const char *> pages[] = {
        {"300-15-01-00-00", "business pay: agreement page (limit 200)"},
        {"300-15-02-00-00", "business pay: voucher page (limit 200)"},
        {"300-15-04-00-00", "business pay: UnionPay page (limit 200)"},
        {"300-15-05-00-00", "business pay: code page (limit 200)"}};
    for (const auto &[function, name] : pages) {
        const double start = Bench::Now();
        QString parameters;
        Bench::Require(GlobalPlatformManager()->RunFunction(QLatin1String(function), parameters), parameters);
        // A page counts as shown once a visible panel of this name has rows in its tree. Hidden
        // panels are passed over, so rows on a page that is not in view cannot end the timing.
        const auto isShown = [&] {
            for (const QWidget *panel : window.findChildren<QWidget *>(QStringLiteral("pnlVST"))) {
                if (panel->isVisible() && panel->findChild<QTreeView *>()->model()->rowCount() > 0)
                    return true;
            }
            return false;
        };
        // Waiting through Qt keeps events running; a plain loop would block the answer it waits
        // for.
        while (!isShown())
            QTest::qWait(1);
        // Grabbing renders the window, so the time includes the painting.
        window.grab();
        Bench::Line(name, Bench::Now() - start, "ms");
    }
}
