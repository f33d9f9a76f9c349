#pragma once

#include <QHash>
#include <QString>

#include <array>
#include <vector>

namespace Book {

using Color = quint32; // 0xFFrrggbb; 0 leaves it to the program that shows the workbook

struct Font {
    QString name = QStringLiteral("宋体");
    double points = 11;
    Color color = 0;
    bool bold = false;
    bool italic = false;
    bool strikeout = false;
    quint8 underline = 0; // 0 none, 1 single, 2 double, 33 and 34 the same over the whole cell

    bool operator==(const Font &) const = default;
};

// Line and fill patterns, and alignments, are numbered alike in both file formats.
struct Border {
    quint8 line = 0; // 1 thin, 2 medium, 5 thick, ...
    Color color = 0;

    bool operator==(const Border &) const = default;
};

struct Fill {
    quint8 pattern = 0; // 1 solid in the foreground colour
    Color foreground = 0;
    Color background = 0;

    bool operator==(const Fill &) const = default;
};

enum Side { Left, Right, Top, Bottom };

struct Style {
    QString format = QStringLiteral("General"); // of numbers and dates
    Font font;
    Fill fill;
    std::array<Border, 4> borders; // by Side
    quint8 horizontal = 0; // 0 general, 1 left, 2 centre, 3 right, 4 fill, 5 justify, 6 centre across, 7 distributed
    quint8 vertical = 2; // 0 top, 1 centre, 2 bottom, 3 justify, 4 distributed
    quint8 rotation = 0; // degrees, 91 to 180 downwards, 255 letters upright below each other
    quint8 indent = 0;
    bool wrap = false;
    bool shrink = false;
    bool locked = true;
    bool hidden = false; // the formula

    bool operator==(const Style &) const = default;
};

size_t qHash(const Style &style, size_t seed = 0);

// The formats of a workbook, each once; number 0 is that of untouched cells.
class StyleTable {
public:
    StyleTable() { Add({}); }

    quint16 Add(const Style &style); // past the limit of the formats it gives 0
    const Style &At(quint16 index) const { return m_styles[index]; }
    int Count() const { return static_cast<int>(m_styles.size()); }
    void SetDefault(const Style &style); // only before others are added
    quint16 WithFormat(quint16 index, const QString &format);
    quint16 Wrapped(quint16 index);

private:
    std::vector<Style> m_styles;
    QHash<Style, quint16> m_numbers;
};

} // namespace Book
