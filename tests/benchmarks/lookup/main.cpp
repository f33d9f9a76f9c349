// Code to name and back in a dictionary, against a plain hash of the same texts.
#include "fixtures/Bench.h"
#include "fixtures/TestSystem.h"
#include "frame/services/CodeDictService.h"

#include <QApplication>

// Both sides make the same round trips over the same texts, as the hashes are filled from the
// dictionary's own answers. The exit code is the comparison itself: 0 when something was found, 1
// when nothing was.
int main(int argc, char *argv[])
{
    QApplication application(argc, argv);
    const TestSystem system;
    const Ref<IGJDQCodeDict> countries = GetGJDQCodeDict();
    const QStringList codes = countries->GetCodeList().split(QStringLiteral("\r\n"), Qt::SkipEmptyParts);
    QHash<QString, QString> nameByCode;
    QHash<QString, QString> codeByName;
    for (const QString &code : codes) {
        nameByCode.insert(code, countries->GetNameByCode(code));
        // If two codes share a name, the later one replaces the earlier here.
        codeByName.insert(countries->GetNameByCode(code), code);
    }

    constexpr int Rounds = 2000;
    // Adding up the sizes keeps the compiler from dropping look-ups whose results nobody uses.
    qsizetype found = 0;
    const auto [dictionary, hash] = Bench::Compare(
        [&] {
            for (int round = 0; round < Rounds; ++round) {
                for (const QString &code : codes)
                    found += countries->GetCodeByName(countries->GetNameByCode(code)).size();
            }
        },
        [&] {
            for (int round = 0; round < Rounds; ++round) {
                for (const QString &code : codes)
                    found += codeByName.value(nameByCode.value(code)).size();
            }
        });
    // Two look-ups for each code in each round: 200 codes would give 2 * 2000 * 200 = 800,000.
    const double lookUps = 2.0 * Rounds * static_cast<double>(codes.size());
    Bench::Line("lookup: code to name and back", dictionary * 1e6 / lookUps, "ns", dictionary / hash);
    return found == 0;
}
