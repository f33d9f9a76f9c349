/*
 * Reads XML piece by piece from a source of bytes and gives it out as a sequence of tokens. Next
 * returns the start and end of elements and the characters between them, while Attribute, Number,
 * Real and Flag look into the element started last. Unread bytes lie between m_at and m_end in one
 * buffer, which More shifts and refills. Names, attributes and characters are mostly views into
 * that buffer, so they must be used or copied before the next token is read.
 */
#include "XmlReader.h"

#include "Damaged.h"

#include <QStringConverter>

#include <charconv>
#include <cmath>
#include <cstring>
#include <memory>

namespace Book {

static constexpr size_t Piece = 256 * 1024;
static constexpr size_t LongestToken = 4 * 1024 * 1024;

// std::from_chars accepts neither leading spaces nor a plus sign, so they are removed first. It
// stops at the first character that does not fit, so "12abc" gives 12. Text without a number, and
// infinite or NaN values, give otherwise.
double RealOf(std::string_view text, double otherwise)
{
    while (!text.empty() && (text.front() == ' ' || text.front() == '+'))
        text.remove_prefix(1);
    double number = otherwise;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return std::isfinite(number) ? number : otherwise;
}

static void AppendCharacter(std::string &text, quint32 code)
{
    // Surrogates and codes past the end of Unicode are no characters of their own and become
    // U+FFFD.
    const char32_t character = code > 0x10FFFF || (code >= 0xD800 && code < 0xE000) ? U'\uFFFD' : code;
    text += QString::fromUcs4(&character, 1).toStdString();
}

void AppendDecoded(std::string &text, std::string_view escaped)
{
    static constexpr struct {
        std::string_view name;
        char character;
    } Entities[] = {{"amp", '&'}, {"lt", '<'}, {"gt", '>'}, {"quot", '"'}, {"apos", '\''}};
    while (true) {
        const size_t start = escaped.find('&');
        text += escaped.substr(0, start);
        if (start == std::string_view::npos)
            return;
        // An "&" without a ";" counts as damage, while an entity with an unknown name adds
        // nothing.
        const size_t end = escaped.find(';', start);
        if (end == std::string_view::npos)
            throw DamagedFile();
        const std::string_view name = escaped.substr(start + 1, end - start - 1);
        escaped.remove_prefix(end + 1);
        if (name.starts_with('#')) {
            const bool hex = name.size() > 1 && name[1] == 'x';
            // Stays if no number can be read, so "&#;" gives U+FFFD; "&#x41;" gives "A".
            quint32 code = 0xFFFD;
            std::from_chars(name.data() + (hex ? 2 : 1), name.data() + name.size(), code, hex ? 16 : 10);
            AppendCharacter(text, code);
        } else {
            for (const auto &entity : Entities) {
                if (entity.name == name)
                    text += entity.character;
            }
        }
    }
}

// Drops what has been read, moves the rest to the front and adds up to one Piece. All views into
// the buffer become invalid, but places counted from m_at stay right. Returns false when the
// source has no more bytes.
bool XmlReader::More()
{
    m_buffer.erase(m_end);
    m_buffer.erase(0, m_at);
    m_end -= m_at;
    m_at = 0;
    // What is still unread belongs to one unfinished token, so this limits the memory a single
    // token can take.
    if (m_end > LongestToken)
        throw DamagedFile();
    m_buffer.resize(m_end + Piece);
    const qsizetype count = m_source(m_buffer.data() + m_end, Piece);
    m_end += static_cast<size_t>(count);
    return count > 0;
}

// The encoding of a part that is not in UTF-8, as few programs write them; "" for all others.
static std::string OtherEncoding(std::string_view start)
{
    using namespace std::string_view_literals;
    // Either a byte order mark or a "<" followed by a zero byte, as in UTF-16 without a mark. The
    // literals need sv, as a plain string would end at the zero.
    if (start.starts_with("\xFF\xFE"sv) || start.starts_with("\xFE\xFF"sv) || start.starts_with("<\0"sv))
        return "UTF-16";
    static constexpr std::string_view Key = "encoding=\"";
    const std::string_view declaration = start.starts_with("<?xml") ? start.substr(0, start.find("?>")) : ""sv;
    const size_t place = declaration.find(Key);
    if (place == std::string_view::npos)
        return {};
    const std::string_view value = declaration.substr(place + Key.size());
    const std::string name(value.substr(0, value.find('"')));
    // Some say UTF-16 in UTF-8.
    return QByteArray::fromStdString(name).toUpper().startsWith("UTF") ? std::string() : name;
}

// Gives the bytes of the source, the first of which are taken already, as UTF-8.
static XmlReader::Source Decoded(XmlReader::Source source, std::string start, const std::string &encoding)
{
    // One decoder serves the whole part, because it remembers a character cut in two at the end of
    // a piece. Shared pointers let the lambda capture it by copy, as the decoder itself can't be
    // copied.
    const auto decoder = std::make_shared<QStringDecoder>(encoding.c_str());
    const auto encoder = std::make_shared<QStringEncoder>(QStringConverter::Utf8);
    if (!decoder->isValid())
        throw Error(QStringLiteral("文件的编码不受支持，请用Excel另存后重试。"));
    return [=, source = std::move(source), raw = std::move(start), text = QByteArray()](char *bytes,
                                                                                        qsizetype count) mutable {
        // A piece may decode to nothing, for instance half a character. Returning 0 then would
        // look like the end to More, so reading goes on until there is text or the source is
        // empty.
        while (text.isEmpty() && !raw.empty()) {
            const QString part = decoder->decode(QByteArrayView(raw.data(), static_cast<qsizetype>(raw.size())));
            text = encoder->encode(part);
            raw.resize(Piece);
            raw.resize(static_cast<size_t>(source(raw.data(), Piece)));
        }
        // What does not fit into the caller's bytes stays in text for the next call.
        count = std::min(count, text.size());
        std::memcpy(bytes, text.constData(), static_cast<size_t>(count));
        text.remove(0, count);
        return count;
    };
}

void XmlReader::Begin()
{
    m_begun = true;
    m_buffer.clear();
    More();
    const std::string encoding = OtherEncoding({m_buffer.data(), m_end});
    if (!encoding.empty()) {
        m_source = Decoded(std::move(m_source), m_buffer.substr(0, m_end), encoding);
        // The raw bytes were handed to the decoding source, which gives them again as UTF-8, so
        // they must not stay in the buffer.
        m_end = 0;
        More();
    }
    if (std::string_view(m_buffer.data(), m_end).starts_with("\xEF\xBB\xBF"))
        m_at = 3;
}

// Finds the end of a piece of markup, reading on where needed; places count from the current one.
bool XmlReader::TakeUntil(std::string_view end, size_t from, size_t &place)
{
    while (true) {
        const std::string_view left(m_buffer.data() + m_at, m_end - m_at);
        place = left.find(end, from);
        if (place != std::string_view::npos)
            return true;
        // Goes back by the length of the end, since it may have been cut in two: "--" closes one
        // piece and ">" opens the next.
        from = std::max(from, left.size() > end.size() ? left.size() - end.size() : 0);
        if (!More())
            return false;
    }
}

static std::string_view WithoutPrefix(std::string_view name)
{
    // "x:row" and "row" are treated alike, so files may use whatever prefix they like.
    const size_t colon = name.find(':');
    return colon == std::string_view::npos ? name : name.substr(colon + 1);
}

bool XmlReader::TakeMarkup(Token &token)
{
    // Nine is the length of "<![CDATA[", the longest opening to be told apart; at the end of the
    // source fewer bytes will do.
    while (m_end - m_at < 9 && More()) { }
    const std::string_view start(m_buffer.data() + m_at, m_end - m_at);
    const std::string_view closing = start.starts_with("<!--") ? "-->"
        : start.starts_with("<![CDATA[")                       ? "]]>"
        : start.starts_with("<?")                              ? "?>"
                                                               : "";
    size_t end = 0;
    if (!closing.empty()) {
        // Starting at 2 keeps the "?" of "<?" from being taken as part of the closing "?>".
        if (!TakeUntil(closing, 2, end))
            throw DamagedFile();
        m_literal = closing == "]]>";
        m_characters = m_literal ? std::string_view(m_buffer.data() + m_at + 9, end - 9) : std::string_view();
        m_at += end + closing.size();
        token = Characters;
        // Comments and processing instructions return false, which makes Next go on to the
        // following token.
        return m_literal;
    }
    // Other declarations, such as a DOCTYPE, are refused, so entities defined by a file itself
    // never come up.
    if (start.starts_with("<!"))
        throw DamagedFile();
    // A ">" inside an attribute does not end the element.
    char quote = 0;
    // Each ">" found is checked for an open quote. In <a b="1>2">, the first ">" at 7 lies inside
    // the quotes, so the search goes on from 8 and ends at 10.
    size_t seen = 1;
    do {
        if (!TakeUntil(">", seen, end))
            throw DamagedFile();
        for (; seen <= end; ++seen) {
            const char c = m_buffer[m_at + seen];
            if (quote ? c == quote : c == '"' || c == '\'')
                quote = quote ? 0 : c;
        }
    } while (quote);
    std::string_view tag(m_buffer.data() + m_at + 1, end - 1);
    m_at += end + 1;
    if (tag.starts_with('/')) {
        token = End;
        --m_depth;
        return true;
    }
    // "<a/>" gives Start now and End at the next call of Next, so callers see the same tokens as
    // for "<a></a>".
    m_closes = tag.ends_with('/');
    if (m_closes)
        tag.remove_suffix(1);
    const size_t space = tag.find_first_of(" \t\r\n");
    m_name = WithoutPrefix(tag.substr(0, space));
    m_attributes = space == std::string_view::npos ? std::string_view() : tag.substr(space);
    ++m_depth;
    token = Start;
    return true;
}

XmlReader::Token XmlReader::Next()
{
    if (!m_begun)
        Begin();
    if (m_closes) {
        m_closes = false;
        --m_depth;
        return End;
    }
    while (true) {
        if (m_at == m_end && !More()) {
            // Running out of bytes inside an element means that the file was cut off.
            if (m_depth > 0)
                throw DamagedFile();
            return Finished;
        }
        if (m_buffer[m_at] != '<') {
            size_t end = 0;
            // Text may also run up to the end of the source, without a "<" after it.
            if (!TakeUntil("<", 0, end))
                end = m_end - m_at;
            m_characters = {m_buffer.data() + m_at, end};
            m_literal = false;
            m_at += end;
            return Characters;
        }
        Token token = Characters;
        if (TakeMarkup(token))
            return token;
    }
}

// Called with the depth outside an element, it reads past the end of that element and all it
// holds.
void XmlReader::SkipTo(int depth)
{
    while (m_depth > depth)
        Next();
}

std::string_view XmlReader::Attribute(std::string_view name)
{
    std::string_view rest = m_attributes;
    while (true) {
        const size_t start = rest.find_first_not_of(" \t\r\n");
        const size_t equals = rest.find('=');
        if (start == std::string_view::npos || equals == std::string_view::npos || equals < start)
            return {};
        const size_t open = rest.find_first_of("\"'", equals);
        const size_t close = open == std::string_view::npos ? open : rest.find(rest[open], open + 1);
        if (close == std::string_view::npos)
            return {};
        // Prefixes are ignored here too, so "r:id" is found as "id", and the first match wins.
        std::string_view key = rest.substr(start, equals - start);
        key = WithoutPrefix(key.substr(0, key.find_last_not_of(" \t\r\n") + 1));
        const std::string_view value = rest.substr(open + 1, close - open - 1);
        rest.remove_prefix(close + 1);
        if (key != name)
            continue;
        // Without an "&" the result is a view into the buffer. Otherwise it is decoded into
        // m_value, which the next such call overwrites.
        if (value.find('&') == std::string_view::npos)
            return value;
        m_value.clear();
        AppendDecoded(m_value, value);
        return m_value;
    }
}

int XmlReader::Number(std::string_view name, int otherwise)
{
    const std::string_view value = Attribute(name);
    // Stays if the attribute is absent or does not start with a number.
    int number = otherwise;
    std::from_chars(value.data(), value.data() + value.size(), number);
    return number;
}

double XmlReader::Real(std::string_view name, double otherwise)
{
    return RealOf(Attribute(name), otherwise);
}

bool XmlReader::Flag(std::string_view name, bool otherwise)
{
    const std::string_view value = Attribute(name);
    return value.empty() ? otherwise : value == "1" || value == "true" || value == "on";
}

// To be called right after Start. It collects the characters up to the end of that element,
// including those of nested ones: <t>a<b>c</b></t> gives "ac". The result lasts until the next
// call.
const std::string &XmlReader::Text()
{
    m_text.clear();
    const int depth = m_depth;
    while (m_depth >= depth) {
        if (Next() != Characters)
            continue;
        // CDATA is taken as it stands; an "&" in it starts no entity.
        if (m_literal)
            m_text += m_characters;
        else
            AppendDecoded(m_text, m_characters);
        if (m_text.size() > LongestToken)
            throw DamagedFile();
    }
    return m_text;
}

} // namespace Book
