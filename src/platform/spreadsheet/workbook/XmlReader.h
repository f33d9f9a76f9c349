#pragma once

#include <QtGlobal>

#include <functional>
#include <string>
#include <string_view>

namespace Book {

// Walks the elements of an XML part while it is being unpacked, several times as fast as a general reader
// and with a bounded memory. Prefixes of names are left out; document type definitions are refused.
//
//   xml.Children([&] { if (xml.Name() == "row") ReadRow(xml); });
//
// calls for each child of the current element and passes over what the body leaves unread.
class XmlReader {
public:
    using Source = std::function<qsizetype(char *bytes, qsizetype count)>; // 0 at the end

    explicit XmlReader(Source source) : m_source(std::move(source)) { }

    std::string_view Name() const { return m_name; }
    std::string_view Attribute(std::string_view name); // "" when there is none; good until the next call
    int Number(std::string_view name, int otherwise = 0);
    double Real(std::string_view name, double otherwise);
    bool Flag(std::string_view name, bool otherwise = false);
    const std::string &Text(); // of the current element, up to its end

    template <class Body>
    void Children(Body &&body)
    {
        const int depth = m_depth;
        while (true) {
            const Token token = Next();
            if (token == Start) {
                body();
                SkipTo(depth);
            } else if (token == Finished || m_depth < depth) {
                return;
            }
        }
    }

private:
    enum Token { Start, End, Characters, Finished };

    Token Next();
    void SkipTo(int depth);
    bool More(); // false at the end of the source
    bool TakeMarkup(Token &token);
    bool TakeUntil(std::string_view end, size_t from, size_t &place);
    void Begin();

    Source m_source;
    std::string m_buffer;
    size_t m_at = 0;
    size_t m_end = 0;
    int m_depth = 0;
    bool m_begun = false;
    bool m_closes = false; // the last element has no content
    std::string_view m_name;
    std::string_view m_attributes;
    std::string_view m_characters;
    bool m_literal = false; // characters without escapes
    std::string m_value;
    std::string m_text;
};

void AppendDecoded(std::string &text, std::string_view escaped);

double RealOf(std::string_view text, double otherwise = 0);

} // namespace Book
