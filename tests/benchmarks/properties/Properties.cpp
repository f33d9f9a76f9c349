/*
 * Compares two ways to read properties as text by name: the table of TRow and Qt's own meta-object
 * in ObjectRow. Both sides hold ten thousand objects and are asked for the same names, which come
 * from the first row's table.
 */
#include "Row.h"
#include "fixtures/Bench.h"

// Sixty properties of ten thousand objects, read as text by name, as a grid or an export does it.
int main()
{
    std::vector<Ref<TRow>> rows;
    std::vector<std::unique_ptr<ObjectRow>> objects;
    for (int index = 0; index < 10000; ++index) {
        rows.emplace_back(new TRow);
        objects.push_back(std::make_unique<ObjectRow>());
    }
    QStringList names;
    std::vector<QByteArray> plainNames;
    for (int index = 0; index < rows.front()->GetPropCount(); ++index) {
        names.append(rows.front()->GetPropName(index));
        // QObject::property wants a plain C string, so the names are converted ahead and the
        // conversion is not timed.
        plainNames.push_back(names.back().toLatin1());
    }

    qsizetype length = 0, objectLength = 0;
    const auto times = Bench::Compare(
        [&] {
            // Starts from zero on each run, so the sum is that of the last run.
            length = 0;
            for (const auto &row : rows) {
                for (const QString &name : names)
                    length += row->GetPropValueByName(name).size();
            }
        },
        [&] {
            objectLength = 0;
            for (const auto &object : objects) {
                for (const QByteArray &name : plainNames)
                    objectLength += object->property(name).toString().size();
            }
        });
    Bench::Line("properties: read by name", times.first, "ms");
    // Above 1 means that Qt's way took longer than the table.
    Bench::Line("properties: QObject::property", times.second, "ms", times.second / times.first);
    return length > 0 && objectLength > 0 ? 0 : 1;
}
