/*
 * Times sorting 20,000 objects by a named property and sets it against std::sort over the bare
 * keys. main fills the rows with random values, and Measure runs for three properties, each with
 * its key type and a reader that takes the key from a row. The last figure on a line is the ratio
 * of the two best times.
 */
#include "fixtures/Bench.h"
#include "frame/BusinessObject.h"
#include "frame/Items.h"
#include "frame/SortImpl.h"
#include "frame/TextOrder.h"

#include <random>

namespace {

class TRow final : public TBusinessObject {
public:
    const PropertyTable &Properties() const override
    {
        // Built once, on the first call, and shared by all rows. The names must match the texts
        // that main passes to Measure.
        static const auto table =
            PropertyTable(BaseProperties()).Field<&TRow::m_xm>("XM").Field<&TRow::m_je>("JE").Field<&TRow::m_gh>("GH");
        return table;
    }
    QString m_xm;
    Money m_je;
    QString m_gh;
};

// Sorting a list by a property against std::sort over the keys alone.
template <class Key, class Read>
void Measure(const char *property, const std::vector<Ref<TRow>> &rows, Read read)
{
    // Read once outside the timing, so std::sort is charged for ordering alone.
    std::vector<Key> extracted;
    for (const auto &row : rows)
        extracted.push_back(read(*row));
    std::vector<Key> keys;
    const Ref<IItems> items = new TItems;
    const Ref<TSortImpl> sort = new TSortImpl(items.Get());
    double best[] = {1e300, 1e300};
    for (int round = 0; round < 15; ++round) {
        // Both sides start each round from the unsorted order; otherwise later rounds would sort
        // sorted data.
        items->Clear();
        for (const auto &row : rows)
            items->Add(row.Get());
        keys = extracted;
        best[0] = std::min(best[0], Bench::Milliseconds([&] { sort->Sort(QString::fromLatin1(property), true); }));
        best[1] = std::min(best[1], Bench::Milliseconds([&] { std::sort(keys.begin(), keys.end()); }));
    }
    const QByteArray name = QByteArray("sort: 20,000 objects by ") + property;
    Bench::Line(name, best[0], "ms", best[0] / best[1]);
}

} // namespace

int main()
{
    // The fixed seed gives the same rows on every run.
    std::mt19937 random(1);
    const QString letters = QStringLiteral("张王李赵陈刘杨黄周吴芳伟娜敏静丽强磊军洋");
    std::vector<Ref<TRow>> rows;
    for (int index = 0; index < 20000; ++index) {
        auto *row = rows.emplace_back(new TRow).Get();
        // Three of 20 letters make at most 8,000 names, so 20,000 rows are sure to hold equal
        // keys.
        for (int letter = 0; letter < 3; ++letter)
            row->m_xm += letters[static_cast<qsizetype>(random() % static_cast<size_t>(letters.size()))];
        row->m_je = Money::FromCount(random() % 1'000'000'000);
        row->m_gh = QStringLiteral("GH%1").arg(random() % 100'000);
    }
    Measure<QString>("XM", rows, [](const TRow &row) { return row.m_xm; });
    Measure<Money>("JE", rows, [](const TRow &row) { return row.m_je; });
    Measure<TextThenNumber>("GH", rows, [](const TRow &row) { return TextThenNumber(row.m_gh); });
}
