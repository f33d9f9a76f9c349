// The sums of ten columns over 50,000 rows.
#include "controls/grid/VstUtils.h"
#include "fixtures/Bench.h"
#include "fixtures/SampleRows.h"

#include <QApplication>

int main(int argc, char *argv[])
{
    QApplication application(argc, argv);
    const Ref<TItems> rows = SampleRows(50'000);
    QWidget window;
    TVSTGridViewer grid(&window);
    TVstUtils::InitVst(&grid, false, true);
    const char *properties[] = {"SRE", "YNSE", "SL", "TS"};
    for (int column = 0; column < 10; ++column)
        grid.Columns.Add({.PropName = properties[column % 4], .Footer = {smSum, "#,##0.00;-#,##0.00"}});
    grid.BuildColumns();
    grid.SetRows(rows.Get());
    const auto refresh = [&](const Ref<IPropValueObject> &values) {
        grid.SetValueObject(values);
        return [&grid] { grid.Refresh(); };
    };
    const auto values = MakeRef<TPropValueObject>();
    const auto texts = MakeRef<TBusinessValueObject>();
    for (const auto &[name, object] :
         {std::pair<const char *, Ref<IPropValueObject>>("footer: ten sums of values", values),
          {"footer: ten sums of texts", texts}}) {
        const auto work = refresh(object);
        double best = 1e9;
        for (int round = 0; round < 7; ++round)
            best = std::min(best, Bench::Milliseconds(work));
        Bench::Line(name, best, "ms");
    }
}
