/*
 * Measures how long the program takes to reach its login window. One untimed walk first registers
 * a user in a temporary folder; seven timed walks then start with that same folder, and the
 * fastest counts.
 */
#include "fixtures/Bench.h"
#include "fixtures/PracticeAuthority.h"
#include "fixtures/TestSystem.h"
#include "fixtures/Walk.h"

#include <QApplication>

// From the start of the process to a login window that can be used, with a warm disk.
int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    TestSystem system;
    const PracticeAuthority authority;
    authority.Connect(system);
    const QTemporaryDir user;
    const auto walk = [&](const QStringList &steps) {
        if (Walk(user.path(), steps) != 0)
            qFatal("the program was left at another place");
    };
    const QString number = "91310115MA10000015";
    // The timed walks reuse the folder this one leaves behind, so it has to come first and
    // succeed.
    walk({"edtNSRSBH=" + number, "edtQRNSRSBH=" + number, "btnNext", "?已获取以下办税信息", "btnNext", "edt_XM=张三",
          "edt_SJ=13800138000", "btnNext", "开始使用", "我已知晓", "确定", "?忘记密码", "."});
    double best = 1e300;
    for (int round = 0; round < 7; ++round)
        best = std::min(best, Bench::Milliseconds([&] { walk({"?忘记密码", "."}); }));
    Bench::Line("start to login window", best, "ms");
}
