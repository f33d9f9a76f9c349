/*
 * Times a million calls each of a parameter look-up and a rounding function, and adds up their
 * results so that the compiler cannot drop the calls.
 */
#include "basefuncs/core/Params.h"
#include "fixtures/Bench.h"
#include "frame/Rounding.h"

#include <QString>

// The two functions that every row of a declaration asks many times.
int main()
{
    constexpr int calls = 1'000'000;
    const QString params = QStringLiteral("SAVETYPE=INSERT;SDYF=202401;JCFY=5000;GH=A_01;NAME=张三;");
    const QString name = QStringLiteral("GH");
    qsizetype length = 0;
    double sum = 0;
    const auto times = Bench::Compare(
        [&] {
            for (int i = 0; i < calls; ++i)
                length += Base::GetValue(params, name).size();
        },
        [&] {
            // The argument changes with each call, from 0 up to 4999.995.
            for (int i = 0; i < calls; ++i)
                sum += RoundTo(2, i * 0.005);
        });
    // Milliseconds become seconds; for a million calls that number is also the microseconds of one
    // call.
    Bench::Line("GetValue, a million calls", times.first / 1000, "s");
    Bench::Line("RoundTo, a million calls", times.second / 1000, "s");
    return length > 0 && sum > 0 ? 0 : 1;
}
