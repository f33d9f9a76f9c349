#pragma once

#include <QString>

#include <compare>

// Texts that end in a number, such as employee numbers: first by what stands in front of the digits,
// without regard to the case of Latin letters, then by the number. Made once, compared often.
struct TextThenNumber {
    explicit TextThenNumber(const QString &text);
    TextThenNumber(const QString &front, qint64 number) : front(front), number(number) { }

    bool operator==(const TextThenNumber &) const = default;
    std::weak_ordering operator<=>(const TextThenNumber &other) const
    {
        const int fronts = front.compare(other.front);
        return fronts != 0 ? fronts <=> 0 : number <=> other.number;
    }

    QString front;
    qint64 number = 0; // 0 also when there are too many digits
};

// In capitals, but only the letters A to Z.
QString FoldLatin(QString text);
