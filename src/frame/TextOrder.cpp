/*
 * Splits a text into a front in capitals and the number at its end.
 */
#include "TextOrder.h"

QString FoldLatin(QString text)
{
    const auto small = [](QChar letter) { return letter >= QLatin1Char('a') && letter <= QLatin1Char('z'); };
    if (std::any_of(text.cbegin(), text.cend(), small)) {
        for (QChar &letter : text) {
            if (small(letter))
                letter = QChar(letter.unicode() - ('a' - 'A'));
        }
    }
    return text;
}

TextThenNumber::TextThenNumber(const QString &text)
{
    // For ab012 the scan stops at 2, giving AB and 12; without final digits the number is 0.
    qsizetype start = text.size();
    while (start > 0 && text[start - 1] >= QLatin1Char('0') && text[start - 1] <= QLatin1Char('9'))
        --start;
    front = FoldLatin(text.left(start));
    number = QStringView(text).sliced(start).toLongLong();
}
