#include "PlainText.h"

#include <algorithm>

namespace {

constexpr QChar WideBlank(0x3000);

bool IsWide(QChar letter)
{
    return (letter >= u'！' && letter <= u'～') || letter == WideBlank;
}

} // namespace

QString Narrow(const QString &text)
{
    if (std::none_of(text.begin(), text.end(), IsWide))
        return text;
    QString narrow = text;
    for (QChar &letter : narrow) {
        if (IsWide(letter))
            letter = letter == WideBlank ? u' ' : QChar(letter.unicode() - u'！' + u'!');
    }
    return narrow;
}

QString PlainNumber(const QString &number)
{
    const auto isPlain = [](QChar letter) {
        return letter > u' ' && letter < u'\x7f' && letter != u'\'' && !(letter >= u'a' && letter <= u'z');
    };
    if (std::all_of(number.begin(), number.end(), isPlain))
        return number;
    QString plain = Narrow(number);
    plain.removeIf([](QChar letter) { return letter.isSpace() || !letter.isPrint(); });
    while (plain.startsWith(u'\'') || plain.startsWith(u'‘') || plain.startsWith(u'’'))
        plain.remove(0, 1);
    return plain.toUpper();
}

QString WithoutDashes(const QString &text)
{
    static const QString dashes = QStringLiteral("-－–—―/／");
    const auto isNothing = [](QChar letter) { return letter.isSpace() || dashes.contains(letter); };
    return std::all_of(text.begin(), text.end(), isNothing) ? QString() : text;
}
