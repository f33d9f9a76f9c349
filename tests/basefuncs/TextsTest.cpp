/*
 * Checks the text helpers: comparisons for sorting, masks, character classes, cutting by bytes,
 * escaping, trimming and padding. Where several functions share a signature, a table pairs a
 * function pointer with its inputs, and one loop applies the same demands to them. Many cases mix
 * ASCII, Chinese and rare characters, since byte lengths and sort order differ between these.
 */
#include "basefuncs/core/Texts.h"

#include "frame/Gbk.h"

#include <gtest/gtest.h>

using namespace Base;

TEST(TextsTest, OrdersTextsAndNumbers)
{
    // Lambdas without captures convert to the plain function pointer and so fix the third argument
    // of ComparePadded, which reverses the order when true. The two 18-digit numbers differ in the
    // last digit, which a double could not tell apart.
    const struct {
        int (*compare)(const QString &, const QString &);
        const char *smaller, *larger;
    } cases[] = {
        {CompareNumSuffix, "a9b", "a1b0"},
        {CompareNumSuffix, "x", "1"},
        {CompareNumSuffix, "110105194912310020", "110105194912310021"},
        {CompareNumThenText, "2b", "10a"},
        {CompareNumThenText, "10a", "10B"},
        {CompareNumThenText, "a", "1"},
        {CompareNumThenText, "张", "㐀"}, // rare characters
        {CompareNumThenText, "㐀", "㐁"},
        {CompareNumThenText, "𠀀", "𠀁"},
        {[](const QString &a, const QString &b) { return ComparePadded(a, b, false); }, "9", "10"},
        {[](const QString &a, const QString &b) { return ComparePadded(a, b, true); }, "10", "9"},
        {[](const QString &a, const QString &b) { return ComparePadded(a, b, false); }, "陈一", "张三"}, // by pinyin
    };
    // Testing a pair in both directions and a text against itself catches a comparison that
    // sorting could not rely on.
    for (const auto &c : cases) {
        EXPECT_LT(c.compare(c.smaller, c.larger), 0) << c.smaller << ' ' << c.larger;
        EXPECT_GT(c.compare(c.larger, c.smaller), 0) << c.smaller << ' ' << c.larger;
        EXPECT_EQ(c.compare(c.smaller, c.smaller), 0);
    }
    EXPECT_EQ(CompareNumThenText("1A", "1a"), 0);
}

TEST(TextsTest, MatchesMasks)
{
    // A mask has to cover the whole text and minds case. A star may stand for nothing, as in
    // "abc*", and a bracket left open matches nothing.
    const struct {
        const char *text, *mask;
        bool matches;
    } cases[] = {
        {"abc", "a?c", true},      {"abc", "A?C", false},    {"abc", "[a-b]*", true}, {"cbc", "[a-b]*", false},
        {"abc", "[^a-b]*", false}, {"abc", "*", true},       {"", "*", true},         {"", "", true},
        {"", "?", false},          {"abcabd", "*ab?", true}, {"abc", "a*d", false},   {"张三", "张?", true},
        {"a]", "[]]*", false},     {"abc", "[abc", false},   {"a-", "a[-a]", true},   {"abc", "abc*", true},
    };
    for (const auto &c : cases)
        EXPECT_EQ(MatchesMask(c.text, c.mask), c.matches) << c.text << ' ' << c.mask;
    // MatchLike ignores case and uses % for any run of characters: "g s" is found in "Zhang San",
    // but "gs" is not, because the blank counts.
    EXPECT_TRUE(MatchLike("Zhang San", "%g s%"));
    EXPECT_FALSE(MatchLike("Zhang San", "%gs%"));
}

TEST(TextsTest, KnowsWhatTextsAreMadeOf)
{
    // IsLettersAndDigits asks for both kinds, so "aa" and "11" fail. The full-width １ does not
    // count as a digit.
    const struct {
        bool (*test)(const QString &);
        const char *good, *bad;
    } cases[] = {
        {IsDigitsOnly, "0123", "１2"},    {IsAlphaNum, "aZ9", "a-9"},
        {IsLettersAndDigits, "a1", "aa"}, {IsLettersAndDigits, "1a", "11"},
        {IsIDCharset, "1-2.x", "12a"},    {IsIDCharset, "X", " "},
        {IsCodeCharset, "a_B-1", "a b"},  {IsAlnumOrChinese, "张三a1", "张三-"},
        {IsAlnumOrChinese, "abc", "a.b"}, {IsAlnumOrChinese, "a张三", "  "},
    };
    for (const auto &c : cases) {
        EXPECT_TRUE(c.test(c.good)) << c.good;
        EXPECT_FALSE(c.test(c.bad)) << c.bad;
    }
    EXPECT_EQ(CountChinese("张三ab"), 2);
}

TEST(TextsTest, CutsBetweenCharacters)
{
    const QString text = "a张𠀀b"; // one, two, four and one byte
    const struct {
        int index;
        const char *head;
    } cases[] = {{0, ""}, {1, "a"}, {2, "a张"}, {3, "a张"}, {4, "a张𠀀"}, {8, "a张𠀀b"}, {99, "a张𠀀b"}};
    // A cut that falls inside a character moves to its end: index 2 lies within 张, which takes
    // bytes 1 and 2, so the head becomes "a张". An index past the end puts everything into the
    // head.
    for (const auto &c : cases) {
        QString head, tail;
        SplitAtByte(text, c.index, head, tail);
        EXPECT_EQ(head, c.head) << c.index;
        EXPECT_EQ(head + tail, text) << c.index;
    }
    EXPECT_EQ(ToGbk("张三").toHex(), "d5c5c8fd");
    // These characters lie outside plain two-byte GBK or are often mapped differently, so the
    // round trip shows that none is lost.
    EXPECT_EQ(FromGbk(ToGbk("䶮𠀀€")), "䶮𠀀€");
}

TEST(TextsTest, EscapesAndTrims)
{
    const QString markup = "<a b=\"1\">&'</a>";
    EXPECT_EQ(XmlEscape(markup), "&lt;a b=&quot;1&quot;&gt;&amp;&apos;&lt;/a&gt;");
    EXPECT_EQ(XmlUnescape(XmlEscape(markup)), markup);
    // Unescaping makes a single pass, so "&amp;lt;" turns into "&lt;" and not into "<". Unknown
    // entities and a lone ampersand stay as they are.
    EXPECT_EQ(XmlUnescape("&amp;lt;&nbsp;&"), "&lt;&nbsp;&");
    // Tabs, line breaks, control characters and full-width spaces go even from the middle, while
    // an ordinary blank between words stays.
    EXPECT_EQ(TrimAll(" \r\n张\t三　 a \x01"), "张三 a");
    EXPECT_EQ(TrimAll(" 　"), "");
    QString number = " 7 ";
    // PadZero changes its argument as well as returning it, so the next call starts from "007".
    // With true the zeros go to the right.
    EXPECT_EQ(PadZero(number, 3, false), "007");
    EXPECT_EQ(number, "007");
    EXPECT_EQ(PadZero(number, 5, true), "00700");
    EXPECT_EQ(GetDelimitedItem("a,b,c", 1, ','), "b");
    EXPECT_EQ(GetDelimitedItem("a,b,c", 5, ','), "");
    EXPECT_EQ(GetDelimitedItem("a,b,c", -1, ','), "");
    EXPECT_EQ(ReplaceText("aXbx", "x", "-"), "a-b-");
    EXPECT_EQ(ReplaceText("ab", "", "-"), "ab");
    // A blank list counts as empty, so the prompt stands alone without a line break after it.
    EXPECT_EQ(AddPleaseSelect("a\r\nb"), "－请选择－\r\na\r\nb");
    EXPECT_EQ(AddPleaseSelect(" "), "－请选择－");
}
