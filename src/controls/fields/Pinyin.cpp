#include "Pinyin.h"

#include <QFile>
#include <QStringList>

#include <array>
#include <vector>

namespace {

constexpr char16_t First = 0x3400;
constexpr char16_t Last = 0x9fff;
constexpr qsizetype MostCombinations = 256;

using Letters = std::array<char, 4>; // ends with a zero

std::vector<Letters> ReadTable()
{
    std::vector<Letters> table(Last - First + 1, Letters{'?'});
    QFile file(QStringLiteral(":/fields/initials.txt"));
    if (!file.open(QIODevice::ReadOnly))
        return table;
    const QString lines = QString::fromUtf8(file.readAll());
    for (const QStringView line : QStringView(lines).split(u'\n')) {
        const qsizetype blank = line.indexOf(u' ');
        if (blank < 1 || blank > 3 || line.front() == u'#')
            continue;
        Letters letters{};
        for (qsizetype i = 0; i < blank; ++i)
            letters[i] = line[i].toLatin1();
        for (const QChar character : line.sliced(blank + 1)) {
            if (character.unicode() >= First && character.unicode() <= Last)
                table[character.unicode() - First] = letters;
        }
    }
    return table;
}

const char *Initials(QChar character)
{
    static const std::vector<Letters> table = ReadTable();
    const char16_t code = character.unicode();
    return code >= First && code <= Last ? table[code - First].data() : "?";
}

QString Quoted(const QString &key)
{
    if (!key.contains(u' ') && !key.contains(u',') && !key.contains(u'"'))
        return key;
    return u'"' + QString(key).replace(u'"', QStringLiteral("\"\"")) + u'"';
}

} // namespace

QString CharInitials(QChar character)
{
    return QString::fromLatin1(Initials(character));
}

QString TextInitials(const QString &text)
{
    QStringList keys{QString()};
    for (const QChar character : text) {
        if (character.isLowSurrogate())
            continue; // its other half already stands for the character
        const bool plain = character.unicode() < 0x80;
        const char *letters = plain ? "" : Initials(character);
        if (plain || !letters[1]) {
            for (QString &key : keys)
                key += plain ? character : QLatin1Char(*letters);
            continue;
        }
        QStringList longer;
        for (; *letters; ++letters) {
            for (qsizetype i = 0; i < keys.size() && longer.size() <= MostCombinations; ++i)
                longer += keys[i] + QLatin1Char(*letters);
        }
        keys = longer;
    }
    for (QString &key : keys)
        key = Quoted(key);
    return keys.join(u',');
}
