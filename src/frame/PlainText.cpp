/*
 * Cleans typed or pasted text in steps that build on one another: PlainNumber starts with Narrow,
 * and Narrow with WithoutMarks. They first look whether there is anything to change and otherwise
 * give the text back as it came.
 */
#include "PlainText.h"

#include <algorithm>

namespace {

constexpr QChar WideBlank(0x3000);

bool IsWide(QChar letter)
{
    // The wide letters lie in the same order as "!" to "~"; the wide blank lies apart and needs
    // its own case.
    return (letter >= u'！' && letter <= u'～') || letter == WideBlank;
}

bool IsMark(QChar letter)
{
    // This category holds, for example, the zero width space.
    return letter.category() == QChar::Other_Format;
}

} // namespace

QString WithoutMarks(const QString &text)
{
    return std::any_of(text.begin(), text.end(), IsMark) ? QString(text).removeIf(IsMark) : text;
}

QString Narrow(const QString &text)
{
    QString narrow = WithoutMarks(text);
    if (std::none_of(narrow.cbegin(), narrow.cend(), IsWide))
        return narrow;
    for (QChar &letter : narrow) {
        // '１' is 16 behind '！', and 16 behind '!' is '1'.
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
    // Comes first, since it turns a wide apostrophe into the plain one removed below: "＇ａ 1" ends
    // as "A1".
    QString plain = Narrow(number);
    plain.removeIf([](QChar letter) { return letter.isSpace(); });
    // Those at the beginning go, one within the number stays.
    while (plain.startsWith(u'\'') || plain.startsWith(u'‘') || plain.startsWith(u'’'))
        plain.remove(0, 1);
    return plain.toUpper();
}

QString WithoutDashes(const QString &text)
{
    static const QString dashes = QStringLiteral("-－–—―/／");
    const auto isNothing = [](QChar letter) { return letter.isSpace() || dashes.contains(letter); };
    // "- -" gives nothing, "A-1" stays whole.
    return std::all_of(text.begin(), text.end(), isNothing) ? QString() : text;
}
