#include "NumberPattern.h"

#include "frame/Rounding.h"

#include <QStringList>

#include <cmath>

namespace {

struct Piece {
    QChar letter;
    bool literal;
};

using Section = QList<Piece>;

bool IsDigit(const Piece &piece)
{
    return !piece.literal && (piece.letter == u'0' || piece.letter == u'#');
}

bool Is(const Piece &piece, char16_t letter)
{
    return !piece.literal && piece.letter == letter;
}

QList<Section> Split(const QString &pattern)
{
    QList<Section> sections(1);
    QChar quote;
    for (const QChar letter : pattern) {
        if (quote.isNull() ? letter == u'\'' || letter == u'"' : letter == quote)
            quote = quote.isNull() ? letter : QChar();
        else if (quote.isNull() && letter == u';')
            sections.emplace_back();
        else
            sections.back().append({letter, !quote.isNull()});
    }
    return sections;
}

QString Write(const Section &section, double value)
{
    int places = 0; // digits before and behind the point
    int decimals = 0;
    int needed = 0; // decimals that are written even when they are 0
    bool grouped = false;
    bool behind = false;
    for (const Piece &piece : section) {
        if (Is(piece, u'.')) {
            behind = true;
        } else if (Is(piece, u',')) {
            grouped = true;
        } else if (IsDigit(piece)) {
            ++(behind ? decimals : places);
            if (behind && piece.letter == u'0')
                needed = decimals;
        }
    }
    const QStringList parts = QString::number(std::abs(RoundTo(decimals, value)), 'f', decimals).split(u'.');
    const QString whole = parts.at(0) == QLatin1String("0") ? QString() : parts.at(0);
    QString fraction = parts.value(1);
    while (fraction.size() > needed && fraction.endsWith(u'0'))
        fraction.chop(1);

    QString text;
    const auto put = [&](int place, bool always) { // counted from the point to the left
        if (place > whole.size() && !always)
            return;
        text += place > whole.size() ? QChar(u'0') : whole.at(whole.size() - place);
        if (grouped && place > 1 && place % 3 == 1)
            text += u',';
    };
    int place = places;
    bool always = false;
    behind = false;
    for (const Piece &piece : section) {
        if (Is(piece, u'.') && places + decimals > 0 && !behind) {
            behind = true;
            if (!fraction.isEmpty())
                text += u'.' + fraction;
        } else if (IsDigit(piece) && !behind) {
            if (place == places) {
                for (auto surplus = static_cast<int>(whole.size()); surplus > places; --surplus)
                    put(surplus, true);
            }
            always |= piece.letter == u'0';
            put(place--, always);
        } else if (!IsDigit(piece) && !Is(piece, u',')) {
            text += piece.letter;
        }
    }
    return text;
}

// What is rounded to nothing has no sign.
bool IsZero(const Section &section, double value)
{
    const auto point = std::find_if(section.begin(), section.end(), [](const Piece &piece) { return Is(piece, u'.'); });
    return RoundTo(static_cast<int>(std::count_if(point, section.end(), IsDigit)), value) == 0;
}

} // namespace

QString FormatNumber(const QString &pattern, double value)
{
    const QList<Section> sections = Split(pattern);
    const Section &positive = sections.at(0);
    const Section negative = sections.value(1);
    if (value < 0 && !IsZero(negative.isEmpty() ? positive : negative, value))
        return negative.isEmpty() ? u'-' + Write(positive, value) : Write(negative, value);
    const Section zero = sections.value(2);
    return Write(!zero.isEmpty() && IsZero(positive, value) ? zero : positive, value);
}

QString GroupThousands(const QString &text)
{
    const qsizetype point = text.size() - 3, first = text.startsWith(u'-');
    if (point - first < 4 || text[point] != u'.')
        return text;
    for (qsizetype place = first; place < text.size(); ++place) {
        if (place != point && (text[place] < u'0' || text[place] > u'9'))
            return text;
    }
    QString grouped = text;
    for (qsizetype place = point - 3; place > first; place -= 3)
        grouped.insert(place, u',');
    return grouped;
}
