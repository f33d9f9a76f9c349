/*
 * Checks how Chinese text becomes its pinyin initials, with alternative readings separated by
 * commas.
 */
#include "controls/fields/Pinyin.h"

#include <gtest/gtest.h>

TEST(PinyinTest, InitialsOfTexts)
{
    const std::pair<const char *, const char *> cases[] = {
        {"张三", "zs"},       {"李四", "ls"},  {"北京", "bj"},    {"单位", "dw,cw,sw"},
        {"ABC公司", "ABCgs"}, {"A1张", "A1z"}, {"（", "?"},       {"", ""},
        {"李玥", "ly"},       {"龟", "g,j,q"}, {"长安", "ca,za"}, {"鬲", "l,g"},
        {"张 三", "\"z s\""}, {"𠮷", "?"},
    };
    for (const auto &[text, key] : cases)
        EXPECT_EQ(TextInitials(QString::fromUtf8(text)), QString::fromUtf8(key)) << text;
    // 单 has three readings, so nine of them make 19683 combinations; the result has to stay
    // bounded.
    EXPECT_EQ(TextInitials(QString(9, u'单')).count(u','), 256);
}
