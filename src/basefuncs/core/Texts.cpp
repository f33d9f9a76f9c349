#include "Texts.h"

#include "frame/Gbk.h"

#include <QUuid>

#include <array>
#include <limits>

#include <openssl/rand.h>

namespace Base {

namespace {

template <class Test>
bool All(QStringView text, Test test)
{
    return std::all_of(text.begin(), text.end(), test);
}

bool IsBlank(QStringView text)
{
    return text.trimmed().isEmpty();
}

// The form "&name;" of the characters that XML reserves.
constexpr std::pair<char16_t, QStringView> Entities[] = {
    {u'&', u"&amp;"}, {u'<', u"&lt;"}, {u'>', u"&gt;"}, {u'"', u"&quot;"}, {u'\'', u"&apos;"}};

// Length of the GBK character that starts here; the four-byte form has a digit in second place.
qsizetype CharacterSize(const QByteArray &bytes, qsizetype at)
{
    if (static_cast<uchar>(bytes[at]) < 0x80 || at + 1 == bytes.size())
        return 1;
    return IsAsciiDigit(QLatin1Char(bytes[at + 1])) ? 4 : 2;
}

} // namespace

bool IsDigitsOnly(const QString &text)
{
    return All(text, IsAsciiDigit);
}

bool IsAlphaNum(const QString &text)
{
    return All(text, IsAsciiAlnum);
}

bool IsLettersAndDigits(const QString &text)
{
    return IsAlphaNum(text) && !IsDigitsOnly(text) && !All(text, IsAsciiLetter);
}

bool IsIDCharset(const QString &text)
{
    return !IsBlank(text)
        && All(text, [](QChar c) { return IsAsciiDigit(c) || c == u'-' || c == u'.' || c == u'X' || c == u'x'; });
}

bool IsCodeCharset(const QString &text)
{
    return !IsBlank(text) && All(text, [](QChar c) { return IsAsciiAlnum(c) || c == u'-' || c == u'_'; });
}

bool IsAlnumOrChinese(const QString &text)
{
    if (IsBlank(text))
        return false;
    const QByteArray bytes = ToGbk(text);
    for (qsizetype i = 0; i < bytes.size();) {
        const auto first = static_cast<uchar>(bytes[i]);
        const auto second = i + 1 < bytes.size() ? static_cast<uchar>(bytes[i + 1]) : uchar('a');
        if ((IsAsciiAlnum(QChar(first)) && IsAsciiAlnum(QChar(second))) || (first > 0xAF && second > 0xA0))
            i += 2;
        else if (first <= 0xAF && second > 0xA0)
            ++i;
        else
            return false;
    }
    return true;
}

int CountChinese(const QString &text)
{
    return static_cast<int>(
        std::count_if(text.begin(), text.end(), [](QChar c) { return c >= QChar(0x4E00) && c <= QChar(0x9FA5); }));
}

QString NewGUIDStr()
{
    // Asking the system for each would take most of the time in which a large month is read.
    static constexpr size_t size = 16;
    thread_local std::array<uchar, 256 * size> random;
    thread_local size_t used = random.size();
    if (used == random.size()) {
        if (RAND_bytes(random.data(), static_cast<int>(random.size())) != 1)
            return QUuid::createUuid().toString(QUuid::Id128).toUpper();
        used = 0;
    }
    uchar *const id = random.data() + std::exchange(used, used + size);
    id[6] = static_cast<uchar>((id[6] & 0x0F) | 0x40); // the marks of a random one
    id[8] = static_cast<uchar>((id[8] & 0x3F) | 0x80);
    return QString::fromLatin1(QByteArray(reinterpret_cast<const char *>(id), size).toHex().toUpper());
}

void SplitAtByte(const QString &text, int index, QString &head, QString &tail)
{
    const QByteArray bytes = ToGbk(text);
    qsizetype end = 0;
    while (end < index && end < bytes.size())
        end += CharacterSize(bytes, end);
    const QString whole = text; // the result may be written over the argument
    head = FromGbk(bytes.left(end));
    tail = whole.mid(head.size());
}

QString ReplaceText(const QString &text, const QString &old, const QString &replacement)
{
    return old.isEmpty() ? text : QString(text).replace(old, replacement, Qt::CaseInsensitive);
}

QString JoinNonEmpty(const QString &head, const QString &separator, const QString &tail)
{
    return head.isEmpty() ? tail : head + separator + tail;
}

QString TrimAll(const QString &text)
{
    QString result = text;
    result.remove(u'\t').remove(QChar(0x3000));
    const auto written = [](QChar c) { return c > u' '; };
    const auto begin = std::find_if(result.cbegin(), result.cend(), written);
    const auto end = std::find_if(result.crbegin(), std::make_reverse_iterator(begin), written).base();
    return QString(begin, end - begin);
}

QString PadZero(QString &text, int length, bool right)
{
    text = text.trimmed();
    return text = right ? text.leftJustified(length, u'0') : text.rightJustified(length, u'0');
}

QString GetDelimitedItem(const QString &text, int index, QChar delimiter)
{
    return index < 0 ? QString() : text.section(delimiter, index, index);
}

bool MatchLike(const QString &text, const QString &pattern)
{
    return text.contains(pattern.mid(1, std::max<qsizetype>(pattern.size() - 2, 0)), Qt::CaseInsensitive);
}

// One step of a mask: how long it is and whether the character fits it.
struct MaskStep {
    qsizetype size = 0; // 0 for a broken set
    bool fits = false;
};

static MaskStep MatchOne(QStringView mask, QChar character)
{
    if (mask[0] != u'[')
        return {1, mask[0] == u'?' || mask[0] == character};
    qsizetype i = 1;
    const bool negated = i < mask.size() && mask[i] == u'^';
    i += negated;
    if (i == mask.size() || mask[i] == u']' || mask[i] == u'[')
        return {};
    bool found = false;
    for (; i < mask.size() && mask[i] != u']'; ++i) {
        const bool range = i + 2 < mask.size() && mask[i + 1] == u'-' && mask[i + 2] != u']';
        const QChar last = range ? mask[i + 2] : mask[i];
        found = found || (character >= mask[i] && character <= last);
        i += range ? 2 : 0;
    }
    return i == mask.size() ? MaskStep() : MaskStep{i + 1, found != negated};
}

bool MatchesMask(const QString &text, const QString &mask)
{
    const QStringView pattern(mask);
    qsizetype at = 0;
    qsizetype step = 0;
    qsizetype star = -1; // behind the last "*"
    qsizetype retry = 0; // where the text behind it starts
    while (at < text.size()) {
        if (step < mask.size() && mask[step] == u'*') {
            star = ++step;
            retry = at;
            continue;
        }
        const MaskStep one = step < mask.size() ? MatchOne(pattern.sliced(step), text[at]) : MaskStep{1, false};
        if (one.size == 0)
            return false;
        if (one.fits) {
            step += one.size;
            ++at;
        } else if (star >= 0) {
            step = star;
            at = ++retry;
        } else {
            return false;
        }
    }
    return All(pattern.sliced(step), [](QChar c) { return c == u'*'; });
}

QString AddPleaseSelect(const QString &listText)
{
    const QString prompt = QStringLiteral("－请选择－");
    return IsBlank(listText) ? prompt : prompt + QStringLiteral("\r\n") + listText;
}

QString XmlEscape(const QString &text)
{
    QString result;
    result.reserve(text.size());
    for (const QChar c : text) {
        const auto *entity =
            std::find_if(std::begin(Entities), std::end(Entities), [c](const auto &entry) { return entry.first == c; });
        if (entity == std::end(Entities))
            result += c;
        else
            result += entity->second;
    }
    return result;
}

QString XmlUnescape(const QString &text)
{
    QString result;
    result.reserve(text.size());
    for (QStringView rest = text; !rest.isEmpty();) {
        const auto *entity = std::find_if(std::begin(Entities), std::end(Entities),
                                          [rest](const auto &entry) { return rest.startsWith(entry.second); });
        const bool found = rest[0] == u'&' && entity != std::end(Entities);
        result += found ? QChar(entity->first) : rest[0];
        rest = rest.sliced(found ? entity->second.size() : 1);
    }
    return result;
}

QString EscapeLikeW2(const QString &text)
{
    QString result;
    for (const QChar c : text) {
        if (c == u'%' || c == u'_' || c == u'\\')
            result += u'\\';
        else if (c == u'\'')
            result += u'\'';
        result += c;
    }
    return result;
}

namespace {

int Clamp(qint64 difference)
{
    using Limits = std::numeric_limits<int>;
    return static_cast<int>(std::clamp<qint64>(difference, Limits::min(), Limits::max()));
}

// Nothing and numbers that are too large count as zero.
int CompareNumbers(QStringView a, QStringView b)
{
    return Clamp(a.toLongLong() - b.toLongLong());
}

int Weight(QChar c)
{
    if (c.unicode() < 0x80)
        return c >= u'a' && c <= u'z' ? c.unicode() - 0x20 : c.unicode();
    // What GBK lacks stands behind all others.
    const QByteArray bytes = ToGbk(c);
    return bytes.size() == 2 ? static_cast<uchar>(bytes[0]) << 8 | static_cast<uchar>(bytes[1]) : 0x10000 + c.unicode();
}

int CompareText(QStringView a, QStringView b)
{
    const qsizetype common = std::min(a.size(), b.size());
    for (qsizetype i = 0; i < common; ++i) {
        if (a[i] != b[i]) {
            if (const int difference = Weight(a[i]) - Weight(b[i]))
                return difference;
        }
    }
    return static_cast<int>(a.size() - b.size());
}

QString Digits(const QString &text)
{
    QString digits;
    std::copy_if(text.begin(), text.end(), std::back_inserter(digits), IsAsciiDigit);
    return digits;
}

} // namespace

int CompareNumSuffix(const QString &a, const QString &b)
{
    return CompareNumbers(Digits(a), Digits(b));
}

int CompareNumThenText(const QString &a, const QString &b)
{
    const auto number = [](const QString &whole) {
        return std::find_if_not(whole.cbegin(), whole.cend(), IsAsciiDigit) - whole.cbegin();
    };
    const qsizetype numberA = number(a);
    const qsizetype numberB = number(b);
    const int order = CompareNumbers(QStringView(a).first(numberA), QStringView(b).first(numberB));
    return order != 0 ? order : CompareText(QStringView(a).sliced(numberA), QStringView(b).sliced(numberB));
}

int ComparePadded(const QString &a, const QString &b, bool right)
{
    const qsizetype length = std::max(a.size(), b.size());
    const auto padded = [&](const QString &text) {
        const QString zeros(std::max<qsizetype>(length - ToGbk(text).size(), 0), u'0');
        return right ? text + zeros : zeros + text;
    };
    return CompareText(padded(a), padded(b));
}

} // namespace Base
