#include "NumberFormat.h"

#include <QDateTime>

#include <algorithm>
#include <cmath>

namespace Book {

static constexpr int ReliableDigits = 15;

QString FixedText(double number, int decimals)
{
    if (!std::isfinite(number))
        return QStringLiteral("0");
    // The digits that people typed are the first 15; what follows is noise of the binary form.
    const QByteArray scientific = QByteArray::number(std::fabs(number), 'e', ReliableDigits - 1);
    const qsizetype e = scientific.indexOf('e');
    const int exponent = scientific.mid(e + 1).toInt();
    if (exponent > 300)
        return QString::number(number, 'g', ReliableDigits);
    std::string digits = scientific.left(1).toStdString() + scientific.mid(2, e - 2).toStdString();
    int whole = exponent + 1; // digits before the point
    if (whole < 1) {
        digits.insert(0, static_cast<size_t>(std::min(1 - whole, decimals + 2)), '0');
        whole = 1;
    }
    const auto wanted = static_cast<size_t>(whole + decimals);
    if (digits.size() > wanted) {
        const bool up = digits[wanted] >= '5';
        digits.resize(wanted);
        if (up) {
            auto place = digits.rbegin();
            for (; place != digits.rend() && *place == '9'; ++place)
                *place = '0';
            if (place == digits.rend()) {
                digits.insert(0, 1, '1');
                ++whole;
            } else {
                ++*place;
            }
        }
    }
    digits.resize(static_cast<size_t>(whole + decimals), '0');
    QString text = QString::fromStdString(digits);
    if (decimals)
        text.insert(whole, '.');
    if (number < 0 && digits.find_first_not_of('0') != std::string::npos)
        text.prepend('-');
    return text;
}

QString PlainText(double number)
{
    if (number == std::floor(number) && std::fabs(number) < 1e15)
        return QString::number(static_cast<qint64>(number));
    const double size = std::fabs(number);
    if (size < 1e-9 || size > 1e30)
        return QString::number(number, 'g', ReliableDigits);
    const int decimals = std::max(0, ReliableDigits - 1 - static_cast<int>(std::floor(std::log10(size))));
    QString text = FixedText(number, decimals);
    if (decimals) {
        while (text.endsWith('0'))
            text.chop(1);
        if (text.endsWith('.'))
            text.chop(1);
    }
    return text;
}

static constexpr int DaysFrom1900To1904 = 1462;
static constexpr int PhantomDay = 60; // 29 February 1900, which never was

QDate DateOf(double days, bool from1904)
{
    const int day = static_cast<int>(std::floor(std::clamp(days, -1e6, 3e6))) + (from1904 ? DaysFrom1900To1904 : 0);
    return QDate(1899, 12, day < PhantomDay ? 31 : 30).addDays(day);
}

double DaysOf(const QDate &date, bool from1904)
{
    const qint64 days = QDate(1899, 12, 30).daysTo(date);
    return static_cast<double>((days <= PhantomDay ? days - 1 : days) - (from1904 ? DaysFrom1900To1904 : 0));
}

QString NumberFormat::Builtin(int number)
{
    static const QHash<int, QString> formats{
        {1, QStringLiteral("0")},
        {2, QStringLiteral("0.00")},
        {3, QStringLiteral("#,##0")},
        {4, QStringLiteral("#,##0.00")},
        {5, QStringLiteral("\"¥\"#,##0;\"¥\"-#,##0")},
        {6, QStringLiteral("\"¥\"#,##0;[Red]\"¥\"-#,##0")},
        {7, QStringLiteral("\"¥\"#,##0.00;\"¥\"-#,##0.00")},
        {8, QStringLiteral("\"¥\"#,##0.00;[Red]\"¥\"-#,##0.00")},
        {9, QStringLiteral("0%")},
        {10, QStringLiteral("0.00%")},
        {11, QStringLiteral("0.00E+00")},
        {12, QStringLiteral("# ?/?")},
        {13, QStringLiteral("# ?\?/??")},
        {14, QStringLiteral("yyyy/m/d")},
        {15, QStringLiteral("d-mmm-yy")},
        {16, QStringLiteral("d-mmm")},
        {17, QStringLiteral("mmm-yy")},
        {18, QStringLiteral("h:mm AM/PM")},
        {19, QStringLiteral("h:mm:ss AM/PM")},
        {20, QStringLiteral("h:mm")},
        {21, QStringLiteral("h:mm:ss")},
        {22, QStringLiteral("yyyy/m/d h:mm")},
        {27, QStringLiteral("yyyy\"年\"m\"月\"")},
        {28, QStringLiteral("m\"月\"d\"日\"")},
        {29, QStringLiteral("m\"月\"d\"日\"")},
        {30, QStringLiteral("m/d/yy")},
        {31, QStringLiteral("yyyy\"年\"m\"月\"d\"日\"")},
        {32, QStringLiteral("h\"时\"mm\"分\"")},
        {33, QStringLiteral("h\"时\"mm\"分\"ss\"秒\"")},
        {34, QStringLiteral("上午/下午h\"时\"mm\"分\"")},
        {35, QStringLiteral("上午/下午h\"时\"mm\"分\"ss\"秒\"")},
        {36, QStringLiteral("yyyy\"年\"m\"月\"")},
        {37, QStringLiteral("#,##0;-#,##0")},
        {38, QStringLiteral("#,##0;[Red]-#,##0")},
        {39, QStringLiteral("#,##0.00;-#,##0.00")},
        {40, QStringLiteral("#,##0.00;[Red]-#,##0.00")},
        {41, QStringLiteral("_ * #,##0_ ;_ * -#,##0_ ;_ * \"-\"_ ;_ @_ ")},
        {42, QStringLiteral("_ \"¥\"* #,##0_ ;_ \"¥\"* -#,##0_ ;_ \"¥\"* \"-\"_ ;_ @_ ")},
        {43, QStringLiteral("_ * #,##0.00_ ;_ * -#,##0.00_ ;_ * \"-\"?\?_ ;_ @_ ")},
        {44, QStringLiteral("_ \"¥\"* #,##0.00_ ;_ \"¥\"* -#,##0.00_ ;_ \"¥\"* \"-\"?\?_ ;_ @_ ")},
        {45, QStringLiteral("mm:ss")},
        {46, QStringLiteral("[h]:mm:ss")},
        {47, QStringLiteral("mm:ss.0")},
        {48, QStringLiteral("##0.0E+0")},
        {49, QStringLiteral("@")},
        {50, QStringLiteral("yyyy\"年\"m\"月\"")},
        {51, QStringLiteral("m\"月\"d\"日\"")},
        {52, QStringLiteral("yyyy\"年\"m\"月\"")},
        {53, QStringLiteral("m\"月\"d\"日\"")},
        {54, QStringLiteral("m\"月\"d\"日\"")},
        {55, QStringLiteral("上午/下午h\"时\"mm\"分\"")},
        {56, QStringLiteral("上午/下午h\"时\"mm\"分\"ss\"秒\"")},
        {57, QStringLiteral("yyyy\"年\"m\"月\"")},
        {58, QStringLiteral("m\"月\"d\"日\"")},
    };
    return formats.value(number, QStringLiteral("General"));
}

QString NumberFormat::WithDecimals(int decimals)
{
    return decimals > 0 ? QStringLiteral("0.") + QString(std::min(decimals, 30), '0') : QStringLiteral("0");
}

// Cuts at the semicolons that stand outside quotes and brackets.
static std::vector<QStringView> SplitSections(QStringView format)
{
    std::vector<QStringView> sections;
    qsizetype start = 0;
    for (qsizetype i = 0; i < format.size(); ++i) {
        if (format[i] == '\\') {
            ++i;
        } else if (format[i] == '"') {
            const qsizetype end = format.indexOf('"', i + 1);
            i = end < 0 ? format.size() : end;
        } else if (format[i] == ';') {
            sections.push_back(format.mid(start, i - start));
            start = i + 1;
        }
    }
    sections.push_back(format.mid(std::min(start, format.size())));
    return sections;
}

NumberFormat::NumberFormat(const QString &format)
{
    QString whole = format.isEmpty() ? Builtin(0) : format;
    // The long date and the time of the desktop, whatever is written behind these marks.
    if (whole.startsWith(QLatin1String("[$-F800]")))
        whole = QStringLiteral("yyyy\"年\"m\"月\"d\"日\"");
    else if (whole.startsWith(QLatin1String("[$-F400]")))
        whole = QStringLiteral("h:mm:ss");
    for (const QStringView section : SplitSections(whole))
        m_sections.push_back(Read(section));
}

NumberFormat::Section NumberFormat::Read(QStringView text)
{
    Section section;
    section.kind = Kind::Number;
    bool point = false;
    const auto literal = [&](const QString &piece) {
        if (point && section.kind == Kind::Number)
            section.suffix += piece;
        else if (!section.parts.empty() && !section.parts.back().symbol)
            section.parts.back().text += piece;
        else
            section.parts.push_back({0, 0, piece});
    };
    for (qsizetype i = 0; i < text.size(); ++i) {
        const QChar c = text[i];
        const char16_t low = c.toLower().unicode();
        const QStringView rest = text.mid(i);
        if (rest.startsWith(QLatin1String("General"), Qt::CaseInsensitive) || rest.startsWith(u"G/通用格式")
            || (c == '/' && section.kind == Kind::Number)) {
            section.kind = Kind::General; // fractions too are easier to read as decimals
            return section;
        }
        if (c == '"') {
            const qsizetype end = text.indexOf('"', i + 1);
            literal(text.mid(i + 1, (end < 0 ? text.size() : end) - i - 1).toString());
            i = end < 0 ? text.size() : end;
        } else if (c == '\\') {
            if (++i < text.size())
                literal(text[i]);
        } else if (c == '_' || c == '*') {
            ++i; // room for a character, or one that fills the cell
        } else if (c == '[') {
            const qsizetype end = text.indexOf(']', i);
            const QString inside = text.mid(i + 1, (end < 0 ? text.size() : end) - i - 1).toString().toLower();
            if (!inside.isEmpty() && QStringView(u"hms").contains(inside[0])
                && inside.count(inside[0]) == inside.size()) {
                section.kind = Kind::Date;
                section.parts.push_back({inside[0].toUpper().unicode(), static_cast<int>(inside.size()), {}});
            } else if (!inside.isEmpty() && QStringView(u"<=>").contains(inside[0])) {
                const qsizetype length = inside.size() > 1 && QStringView(u"=>").contains(inside[1]) ? 2 : 1;
                section.condition = inside.left(length);
                section.limit = inside.mid(length).toDouble();
            }
            i = end < 0 ? text.size() : end;
        } else if (rest.startsWith(QLatin1String("AM/PM"), Qt::CaseInsensitive) || rest.startsWith(u"上午/下午")) {
            section.kind = Kind::Date;
            section.parts.push_back({'a', low == 'a' ? 1 : 2, {}});
            i += 4;
        } else if (QStringView(u"ymdhsg").contains(QChar(low))
                   || rest.startsWith(QLatin1String("aaa"), Qt::CaseInsensitive)
                   || (low == 'e' && section.digits == 0)) {
            qsizetype end = i;
            while (end < text.size() && text[end].toLower().unicode() == low)
                ++end;
            if (low != 'g') {
                section.kind = Kind::Date;
                section.parts.push_back({low == 'a' ? u'w' : low, static_cast<int>(end - i), {}});
            }
            i = end - 1;
        } else if (section.kind == Kind::Date) {
            if (c == '.' && i + 1 < text.size() && text[i + 1] == '0') {
                qsizetype end = i + 1;
                while (end < text.size() && text[end] == '0')
                    ++end;
                section.parts.push_back({'f', static_cast<int>(std::min<qsizetype>(end - i - 1, 3)), {}});
                i = end - 1;
            } else if (c != '@') {
                literal(c);
            }
        } else if (c == '0' || c == '#' || c == '?') {
            if (section.exponent) {
                ++section.exponent;
            } else if (point) {
                ++(c == '0' ? section.decimals : section.optionalDecimals);
            } else {
                section.parts.push_back({c.unicode(), 1, {}});
                ++section.digits;
            }
            section.thousands = 0;
        } else if (c == '.') {
            point = section.isAmount = true;
        } else if (c == ',') {
            section.isAmount = true;
            ++section.thousands;
        } else if (c == '%') {
            ++section.percent;
        } else if (low == 'e' && i + 1 < text.size() && (text[i + 1] == '+' || text[i + 1] == '-')) {
            section.exponent = 1;
            ++i;
        } else if (c == '@') {
            section.kind = Kind::Text;
        } else {
            literal(c);
        }
    }
    if (section.thousands)
        section.kind = Kind::General; // in thousands, but who reads it takes it for the amount
    // "m" next to hours or seconds means minutes.
    char16_t before = 0;
    for (size_t i = 0; section.kind == Kind::Date && i < section.parts.size(); ++i) {
        Part &part = section.parts[i];
        if (part.symbol == 'm' && part.length <= 2) {
            const auto next = std::find_if(section.parts.begin() + static_cast<ptrdiff_t>(i) + 1, section.parts.end(),
                                           [](const Part &other) { return other.symbol != 0; });
            if (before == 'h' || before == 'H'
                || (next != section.parts.end() && (next->symbol == 's' || next->symbol == 'S')))
                part.symbol = 'n';
        }
        if (part.symbol && part.symbol != 'a')
            before = part.symbol;
    }
    return section;
}

static bool IsCurrency(QChar c)
{
    return c.category() == QChar::Symbol_Currency;
}

QString NumberFormat::NumberText(const Section &section, double number)
{
    const bool negative = number < 0;
    number = std::fabs(number) * std::pow(100.0, section.percent);
    if (section.exponent)
        return PlainText(negative ? -number : number);
    QString digits = FixedText(number, section.decimals + section.optionalDecimals);
    for (int i = 0; i < section.optionalDecimals && digits.endsWith('0'); ++i)
        digits.chop(1);
    if (digits.endsWith('.'))
        digits.chop(1);
    const qsizetype point = digits.indexOf('.');
    QString text = point < 0 ? QString() : digits.mid(point);
    QString whole = point < 0 ? digits : digits.left(point);
    if (!section.isAmount)
        text += section.suffix;
    // From the right, so that what stands between the places for digits stays there, as in 000-0000.
    int places = section.digits;
    for (auto part = section.parts.rbegin(); part != section.parts.rend(); ++part) {
        if (!part->symbol) {
            if (!section.isAmount)
                text.prepend(part->text);
            continue;
        }
        if (--places == 0 && !whole.isEmpty()) {
            text.prepend(whole);
            whole.clear();
        } else if (!whole.isEmpty()) {
            text.prepend(whole.back());
            whole.chop(1);
        } else if (part->symbol == '0') {
            text.prepend('0');
        }
    }
    text.prepend(whole);
    text.removeIf(IsCurrency);
    text = text.trimmed();
    if (text.startsWith('-'))
        text.remove(0, 1);
    if (negative && std::ranges::any_of(text, [](QChar c) { return c >= '1' && c <= '9'; }))
        text.prepend('-');
    return text + QString(section.percent, '%');
}

QString NumberFormat::DateText(const Section &section, double days, bool from1904)
{
    const double day = std::floor(days);
    auto milliseconds = static_cast<qint64>(std::llround((days - day) * 86400000));
    const bool fractions = std::ranges::any_of(section.parts, [](const Part &part) { return part.symbol == 'f'; });
    if (!fractions)
        milliseconds = (milliseconds + 500) / 1000 * 1000;
    const qint64 seconds = static_cast<qint64>(day) * 86400 + milliseconds / 1000;
    const bool half = std::ranges::any_of(section.parts, [](const Part &part) { return part.symbol == 'a'; });
    const QDate date = DateOf(day, from1904).addDays(milliseconds / 86400000);
    const QTime time = QTime::fromMSecsSinceStartOfDay(static_cast<int>(milliseconds % 86400000));
    const auto padded = [](qint64 number, int length) {
        return QStringLiteral("%1").arg(number, std::min(length, 2), 10, QChar('0'));
    };
    static const QString weekdays = QStringLiteral("一二三四五六日");
    QString text;
    for (const Part &part : section.parts) {
        switch (part.symbol) {
        case 0:
            text += part.text;
            break;
        case 'y':
            text += part.length > 2 ? QString::number(date.year()) : padded(date.year() % 100, 2);
            break;
        case 'e':
            text += QString::number(date.year());
            break;
        case 'm':
            text += part.length > 2
                ? QLocale::c().monthName(date.month(), part.length == 3 ? QLocale::ShortFormat : QLocale::LongFormat)
                : padded(date.month(), part.length);
            break;
        case 'd':
            text += part.length > 2
                ? QLocale::c().dayName(date.dayOfWeek(), part.length == 3 ? QLocale::ShortFormat : QLocale::LongFormat)
                : padded(date.day(), part.length);
            break;
        case 'w':
            text += (part.length > 3 ? QStringLiteral("星期") : QString()) + weekdays[date.dayOfWeek() - 1];
            break;
        case 'h':
            text += padded(half ? (time.hour() + 11) % 12 + 1 : time.hour(), part.length);
            break;
        case 'n':
            text += padded(time.minute(), part.length);
            break;
        case 's':
            text += padded(time.second(), part.length);
            break;
        case 'f':
            text += '.' + QStringLiteral("%1").arg(time.msec(), 3, 10, QChar('0')).left(part.length);
            break;
        case 'a':
            text += part.length == 1 ? (time.hour() < 12 ? QStringLiteral("AM") : QStringLiteral("PM"))
                                     : (time.hour() < 12 ? QStringLiteral("上午") : QStringLiteral("下午"));
            break;
        case 'H':
            text += padded(seconds / 3600, part.length);
            break;
        case 'M':
            text += padded(seconds / 60, part.length);
            break;
        case 'S':
            text += padded(seconds, part.length);
            break;
        }
    }
    return text.trimmed();
}

static bool Meets(double number, const QString &condition, double limit)
{
    return (condition.contains('=') && number == limit) || (condition.contains('<') && number < limit)
        || (condition.contains('>') && number > limit);
}

const NumberFormat::Section &NumberFormat::SectionFor(double number) const
{
    const size_t count = std::min<size_t>(m_sections.size(), 3);
    if (m_sections[0].condition.isEmpty())
        return number < 0 && count > 1 ? m_sections[1] : number == 0 && count > 2 ? m_sections[2] : m_sections[0];
    for (size_t i = 0; i < count; ++i) {
        if (m_sections[i].condition.isEmpty() || Meets(number, m_sections[i].condition, m_sections[i].limit))
            return m_sections[i];
    }
    return m_sections[count - 1];
}

QString NumberFormat::Text(double number, bool from1904) const
{
    const Section &section = SectionFor(number);
    if (section.kind == Kind::Date && number >= 0 && number < 2958466)
        return DateText(section, number, from1904);
    if (section.kind != Kind::Number)
        return PlainText(number);
    if (section.digits || section.decimals)
        return NumberText(section, number);
    // A section without places for digits shows words for the number, a dash for nothing, or hides it.
    QString text;
    for (const Part &part : section.parts)
        text += part.text;
    text = text.trimmed();
    return text == QLatin1String("-") ? QStringLiteral("0") : text;
}

} // namespace Book
