// One key stroke in the search box of a company with 50,000 persons, from the key to the painted list.
#include "controls/fields/IntelligentSearch.h"
#include "controls/style/Look.h"
#include "fixtures/Bench.h"

#include <QApplication>
#include <QTest>

int main(int argc, char *argv[])
{
    QApplication application(argc, argv);
    Look::Apply();
    const QString family = QStringLiteral("张李王赵陈杨黄周吴徐孙马朱胡林郭何高罗郑单仇曾解");
    const QString given = QStringLiteral("伟芳娜秀英敏静丽强磊军洋勇艳杰娟涛明超兰霞平刚桂");
    TIntelligentSearch search;
    const double filling = Bench::Milliseconds([&] {
        for (int i = 0; i < 50'000; ++i) {
            const QString name = QString(family[i % 24]) + given[i / 24 % 24] + given[i / 576 % 24];
            search.AddItem(QStringLiteral("%1[%2]").arg(name).arg(310101190001010000 + i));
        }
    });
    search.show();
    search.activateWindow();
    search.setFocus();
    QApplication::processEvents();

    double slowest = 0;
    for (const char *typed : {"zw", "3101011900010499", "zzzz"}) {
        search.selectAll();
        for (const char *key = typed; *key; ++key) {
            QWidget *target = QApplication::activePopupWidget();
            slowest = std::max(slowest, Bench::Milliseconds([&] {
                                   QTest::keyClick(target ? target : &search, *key);
                                   QApplication::processEvents();
                               }));
        }
    }
    Bench::Line("search: add 50,000 persons", filling, "ms");
    Bench::Line("search: slowest key stroke", slowest, "ms");
}
