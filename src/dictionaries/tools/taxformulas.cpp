// Writes the formulas of classified income, as they ship.
//   taxformulas <file>

#include "law/ClassifiedItems.h"

#include <QFile>

#include <cstdio>

// The two overloads let the template below take rates kept as a plain number or inside a larger
// record.
static int PercentOf(int rate)
{
    return rate;
}
static int PercentOf(const TaxLaw::RestrictedShares &shares)
{
    return shares.rate;
}

// A formula for each time that had a rate of its own.
template <class Value>
static QByteArray Formulas(const char *code, const TaxLaw::Dated<Value> &rates)
{
    QByteArray text = QByteArray("  <individual_income_tax><sdxm_bm>") + code + "</sdxm_bm><case>jsje</case>\n";
    for (const auto *line = rates.begin(); line != rates.end(); ++line) {
        // A period ends in the month before the next line's start, so the lines must be in
        // ascending order. The day need not exist, since dates are compared as text: a next start
        // of 201901 gives 20190031, which sorts after all of 201812 and before 20190101.
        const QByteArray until = line + 1 == rates.end() ? "99991231" : QByteArray::number(line[1].from - 1) + "31";
        // Dividing by 100.0 keeps the fraction: 20 gives 0.2, where whole numbers would give 0.
        const QByteArray rate = QByteArray::number(PercentOf(line->value) / 100.0);
        text += "    <formulas_v2 qsrq=\"" + QByteArray::number(line->from) + "01\" zzrq=\"" + until
            + "\"><design_formulas><low>0</low><max>max</max><jsgs>jsje*" + rate + "</jsgs><jsgs_sl>" + rate
            + "</jsgs_sl><jsgs_sskcs>0</jsgs_sskcs></design_formulas></formulas_v2>\n";
    }
    return text + "  </individual_income_tax>\n";
}

int main(int count, char **arguments)
{
    if (count != 2) {
        std::fputs("usage: taxformulas <file>\n", stderr);
        return 2;
    }
    QByteArray text = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<taxes>\n";
    for (const ClassifiedItem &item : ClassifiedItems)
        text += Formulas(item.code, *item.rate);
    for (const char *const group : {"0800", "0900", "0901"}) // no row has them
        text += Formulas(group, TaxLaw::ClassifiedRate);
    text += Formulas("0903", TaxLaw::SharesTax);
    text += "</taxes>\n";
    QFile file(QFile::decodeName(arguments[1]));
    // The flush brings out errors that buffered writing would hide until the file closes, such as
    // a full disk.
    if (!file.open(QIODevice::WriteOnly) || file.write(text) != text.size() || !file.flush()) {
        std::fprintf(stderr, "%s: %s\n", arguments[1], qPrintable(file.errorString()));
        return 1;
    }
    return 0;
}
