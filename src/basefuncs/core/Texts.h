#pragma once

#include <QString>

namespace Base {

constexpr bool IsAsciiDigit(QChar c)
{
    return c >= u'0' && c <= u'9';
}
constexpr bool IsAsciiLetter(QChar c)
{
    return (c >= u'A' && c <= u'Z') || (c >= u'a' && c <= u'z');
}
constexpr bool IsAsciiAlnum(QChar c)
{
    return IsAsciiDigit(c) || IsAsciiLetter(c);
}

// What a text is made of. An empty text passes the first two.
bool IsDigitsOnly(const QString &text);
bool IsAlphaNum(const QString &text);
bool IsLettersAndDigits(const QString &text);
bool IsIDCharset(const QString &text);
bool IsCodeCharset(const QString &text);
bool IsAlnumOrChinese(const QString &text);
int CountChinese(const QString &text);

QString NewGUIDStr();
void SplitAtByte(const QString &text, int index, QString &head, QString &tail);
QString ReplaceText(const QString &text, const QString &old, const QString &replacement);
QString JoinNonEmpty(const QString &head, const QString &separator, const QString &tail);
QString TrimAll(const QString &text);
QString PadZero(QString &text, int length, bool right);
QString GetDelimitedItem(const QString &text, int index, QChar delimiter);
bool MatchLike(const QString &text, const QString &pattern);
bool MatchesMask(const QString &text, const QString &mask);
QString AddPleaseSelect(const QString &listText);

QString XmlEscape(const QString &text);
QString XmlUnescape(const QString &text);
QString EscapeLikeW2(const QString &text);

// Letters of either case are equal; Chinese characters follow GBK, whose common ones stand by pinyin.
int CompareNumSuffix(const QString &a, const QString &b);
int CompareNumThenText(const QString &a, const QString &b);
int ComparePadded(const QString &a, const QString &b, bool right);

} // namespace Base
