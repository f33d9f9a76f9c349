// The tax of 100,000 persons in each of twelve months, as the wages rows ask for it.
#include "fixtures/Bench.h"
#include "fixtures/TestSystem.h"
#include "frame/services/CodeDictService.h"

#include <QApplication>

int main(int argc, char *argv[])
{
    QApplication application(argc, argv);
    const TestSystem system;
    const Ref<IJSGSCodeDict> formulas = GetJSGSCodeDict();
    constexpr int Persons = 100'000;

    QStringList months;
    // Pads the month to two digits: 3 gives 202103.
    for (int month = 1; month <= 12; ++month)
        months.append(QStringLiteral("2021%1").arg(month, 2, 10, QLatin1Char('0')));

    QStringList employments; // everyone has dates of their own
    for (int person = 0; person < Persons; ++person) {
        // Hiring dates run from 2015-01-01 to 2021-11-04 (person 2499), so for some persons the
        // early months of 2021 lie before the hiring.
        const QDate hired = QDate(2015, 1, 1).addDays(person % 2500);
        employments.append(QStringLiteral("RZRQ=%1;LZRQ=;RZNDJYQK=;SFKC6W=0;").arg(hired.toString("yyyyMMdd")));
    }

    Money total;
    const double cumulative = Bench::Milliseconds([&] {
        for (const QString &month : months) {
            for (int person = 0; person < Persons; ++person) {
                Money basic, rate, quickDeduction;
                formulas->CalcWageAnnualAccumulateJCFY(month, basic, employments.at(person));
                // Needs basic from the call above. Person 0 has 5000 * 12 = 60,000 before that
                // deduction, person 39,999 has 539,988.
                const double taxable = (5000 + person % 40'000) * 12 - basic.ToDouble();
                formulas->GetYearTaxRate(3, month, taxable, rate, quickDeduction);
                // The rate is a percentage: 30,000 at 3 gives 900, from which the quick deduction
                // is taken.
                total += Money::FromDouble(taxable * rate.ToDouble() / 100) - quickDeduction;
            }
        }
    });
    Bench::Line("tax: 12 x 100,000 cumulative wages", cumulative, "ms");

    for (const char *item : {"0101", "0799"}) {
        const QString code = QString::fromLatin1(item);
        const double single = Bench::Milliseconds([&] {
            // Amounts run from 0 to 89,999 and repeat from person 90,000 on; the month is
            // December, the last in the list.
            for (int person = 0; person < Persons; ++person) {
                Money tax, rate, quickDeduction;
                (void)formulas->GetSeSlSskcs(code, tax, person % 90'000, rate, quickDeduction, months.last(), "1", {});
                total += tax;
            }
        });
        // The second character tells the two codes apart: '1' in 0101, '7' in 0799.
        Bench::Line(item[1] == '1' ? "tax: 100,000 monthly wages" : "tax: 100,000 classified rows by formula", single,
                    "ms");
    }
    // The sum makes use of every computed tax, and a total of zero ends the program with status 1.
    return total.IsZero();
}
