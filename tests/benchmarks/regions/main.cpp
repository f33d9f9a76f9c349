// The four levels of administrative divisions: how long until they answer, and how long the window is held up.
#include "fixtures/Bench.h"
#include "fixtures/TestSystem.h"
#include "frame/services/CodeDictService.h"

#include <QApplication>

int main(int argc, char *argv[])
{
    QApplication application(argc, argv);
    const TestSystem system;
    ICodeDictService *service = GetCodeDictService();
    Ref<IJZDZCodeDict> regions;
    bool ready = false;
    double heldUp = 0;
    const double load = Bench::Milliseconds([&] {
        heldUp = Bench::Milliseconds([&] { regions = service->GetJZDZCodeDict(); });
        ready = regions->AddressCodeExist(QStringLiteral("659012505"));
    });
    Bench::Line("regions: ready", load, "ms");
    Bench::Line("regions: window held up", heldUp, "ms");
    return !ready;
}
