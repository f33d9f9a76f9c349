// A list of 50,000 rows and 30 columns: shown, selected, sorted and scrolled; beside it a plain tree view
// with the same rows.
#include "controls/grid/VstUtils.h"
#include "fixtures/Bench.h"
#include "fixtures/SampleRows.h"

#include <QApplication>
#include <QScrollBar>
#include <QTreeView>

namespace {

constexpr int Rows = 50'000;
constexpr int Columns = 30;
const QStringList Properties = {"GH", "XM", "RZSJ", "SRE", "YNSE", "SL", "TS", "SFJM", "BZ"};

class PlainModel final : public QAbstractTableModel {
public:
    explicit PlainModel(const IItems *items) : m_items(items) { }

    int rowCount(const QModelIndex &parent) const override { return parent.isValid() ? 0 : m_items->GetCount(); }
    int columnCount(const QModelIndex &) const override { return Columns; }
    QVariant data(const QModelIndex &index, int role) const override
    {
        return role == Qt::DisplayRole
            ? m_items->At<IBusinessObject>(index.row())->GetPropValueByName(Properties[index.column() % 9])
            : QVariant();
    }

private:
    const IItems *m_items;
};

void Paint(QWidget &widget)
{
    widget.repaint();
    QApplication::processEvents();
}

} // namespace

int main(int argc, char *argv[])
{
    QApplication application(argc, argv);
    const Ref<TItems> rows = SampleRows(Rows);

    QWidget window;
    window.resize(1400, 900);
    auto *grid = new TVSTGridViewer(&window);
    TVstUtils::InitVst(grid, true, true);
    grid->SetAllowSort(true);
    grid->SetValueObject(MakeRef<TBusinessValueObject>());
    grid->Columns.Add({.Width = 30, .Fixed = true});
    for (int column = 0; column < Columns; ++column)
        grid->Columns.Add({.Caption = Properties[column % 9],
                           .PropName = Properties[column % 9],
                           .Width = 100,
                           .Fixed = column < 2,
                           .SortType = column % 9 < 3 ? stText : stNumber});
    grid->BuildColumns();
    window.show();

    QTreeView plain;
    plain.resize(window.size());
    plain.setUniformRowHeights(true);
    plain.show();
    Paint(window);

    const Bench::Times fill = Bench::Compare(
        [&] {
            grid->SetRows(rows.Get());
            Paint(window);
        },
        [&] {
            PlainModel model(rows.Get());
            plain.setModel(&model);
            Paint(plain);
            plain.setModel(nullptr);
        });
    Bench::Line("grid: show 50,000 rows", fill.first, "ms", fill.first / fill.second);
    Bench::Line("grid: select all", Bench::Milliseconds([&] {
                    grid->SelectAll(true);
                    Paint(window);
                }),
                "ms");
    std::vector<IBusinessObject *> some;
    for (int row = 0; row < Rows; row += Rows / 8'000)
        some.push_back(rows->At<IBusinessObject>(row));
    grid->SelectAll(false);
    Bench::Line("grid: tick 8,000 rows", Bench::Milliseconds([&] {
                    grid->SetChecked(some, true);
                    Paint(window);
                }),
                "ms");
    const std::pair<const char *, const char *> sorts[] = {{"grid: sort by amount", "SRE"},
                                                           {"grid: sort by name", "XM"}};
    for (const auto &[name, property] : sorts)
        Bench::Line(name, Bench::Milliseconds([&] {
                        grid->SortRows(property, true);
                        Paint(window);
                    }),
                    "ms");
    QScrollBar *bar = grid->Main()->verticalScrollBar();
    QScrollBar *across = grid->Main()->horizontalScrollBar();
    double slowest = 0;
    for (int step = 0; step < 100; ++step) {
        slowest = std::max(slowest, Bench::Milliseconds([&] {
                               bar->setValue(bar->value() + 700);
                               across->setValue(step * 20);
                               QApplication::processEvents();
                           }));
    }
    Bench::Line("grid: slowest frame while scrolling", slowest, "ms");
}
