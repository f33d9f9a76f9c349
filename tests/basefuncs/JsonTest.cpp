/*
 * Holds the JSON, URL, entity, digest and Base64 helpers to literal expected texts. What the JSON
 * builders write is also read back through Qt's parser, so the escaping is judged independently of
 * the code that wrote it. The tests share no state and need no fixture.
 */
#include "basefuncs/core/Json.h"
#include "basefuncs/core/Digests.h"

#include "frame/Base64.h"
#include "frame/Error.h"

#include <QJsonDocument>

#include <gtest/gtest.h>

using namespace Base;

TEST(JsonTest, BuildsMembers)
{
    // The last argument picks what surrounds the member: 0 both braces, 1 the opening brace and a
    // comma, 2 just a comma, 3 the closing brace. A value outside these, such as 4, yields an
    // empty text.
    EXPECT_EQ(MakeJsonPair("name", "Tom", 0), "{\"name\":\"Tom\"}");
    EXPECT_EQ(MakeJsonPair("name", "Tom", 1), "{\"name\":\"Tom\",");
    EXPECT_EQ(MakeJsonPair("name", "Tom", 2), "\"name\":\"Tom\",");
    EXPECT_EQ(MakeJsonPair("name", "Tom", 3), "\"name\":\"Tom\"}");
    EXPECT_EQ(MakeJsonPair("name", "Tom", 4), "");
    EXPECT_EQ(MakeJsonItem("\"n\"", "[1]", 0), "{\"n\":[1]}");

    const QString awkward = "say \"C:\\张\"\n";
    const QByteArray json = MakeJsonPair(awkward, awkward, 0).toUtf8();
    EXPECT_EQ(QJsonDocument::fromJson(json).object().value(awkward).toString(), awkward);
}

TEST(JsonTest, ReadsMembersAsText)
{
    // 12345678901 does not fit 32 bits, so reading numbers through an int would fail here. A null,
    // the text "null" and an absent member read alike.
    const QJsonObject object =
        QJsonDocument::fromJson(R"({"a":"x","b":null,"c":12345678901,"d":0.5,"e":true,"f":{"g":[1]},"h":"null"})")
            .object();
    const struct {
        const char *name, *text;
    } cases[] = {{"a", "x"},           {"b", ""}, {"c", "12345678901"}, {"d", "0.5"}, {"e", "true"},
                 {"f", "{\"g\":[1]}"}, {"h", ""}, {"none", ""}};
    for (const auto &c : cases)
        EXPECT_EQ(GetJsonStr(object, c.name), c.text) << c.name;
    EXPECT_EQ(GetJsonStr({}, "a"), "");
}

TEST(JsonTest, EncodesAddresses)
{
    EXPECT_EQ(URLEncode("a b&c"), "a b&c");
    EXPECT_EQ(URLEncode("x中𠀀"), "x%e4%b8%ad%f0%a0%80%80");
    EXPECT_EQ(URLDecode("%E4%B8%AD中𠀀"), "中中𠀀");
    EXPECT_EQ(URLDecode("a+b"), "a b");
    EXPECT_TRUE(URLDecode(QString("𠀀").chopped(1) + "a").endsWith("a")) << "half a character costs no other";
    EXPECT_EQ(URLDecode("100%%"), "100%");
    // "%+1" and "%1 " would pass a lenient hex conversion that accepts signs and blanks.
    for (const char *bad : {"%4", "%", "%zz", "%+1", "%1 ", "%1"})
        EXPECT_THROW(URLDecode(bad), ConvertError) << bad;
    EXPECT_EQ(ToNumericEntities("A中"), "&#65;&#20013;");
}

TEST(JsonTest, DigestsAndCodes)
{
    EXPECT_EQ(MD5Str("abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(MD5Str("中"), "5301da37e5ffca1823a5cef67488d4bf");
    const QString code = MakeCheckCode("");
    EXPECT_EQ(code.size(), 34);
    // Equal input gives differing codes, so the test can fix the length but not the content.
    EXPECT_NE(MakeCheckCode(""), code);

    EXPECT_EQ(Base64EncodeString("abc"), "YWJj");
    EXPECT_EQ(Base64EncodeString("ab"), "YWI=");
    EXPECT_EQ(Base64DecodeString("YWI="), "ab");
    EXPECT_EQ(Base64DecodeString("YWJjY"), "");
    // Four bytes fill two groups of three, and a group takes four characters: 2 * 4 = 8.
    EXPECT_EQ(CalcEncodedSize(4), 8);
    EXPECT_EQ(DecodeBase64("YW\r\nI="), "ab");
    for (const char *bad : {"YWJ", "Y=JjYWJj", "YW=j", "===="})
        EXPECT_EQ(DecodeBase64(bad), std::nullopt) << bad;
}
