/*
 * Checks the helpers that read and change parameter texts of the form NAME=value; and the search
 * that counts in bytes. The cases run as tables, with the same row serving two functions, so that
 * reading agrees with the presence test and setting with deleting.
 */
#include "basefuncs/core/Params.h"

#include <gtest/gtest.h>

using namespace Base;

TEST(ParamsTest, ReadsTheValueOfANameOnly)
{
    // A name has to match whole and in its case: neither XNAME nor NAMES answers for NAME. The
    // value runs from the first equals sign to the semicolon, so "A=a=b;" gives "a=b". HasValue
    // tells an empty value from an absent name.
    const struct {
        const char *params, *name, *value;
        bool has;
    } cases[] = {
        {"SAVETYPE=INSERT;", "SAVETYPE", "INSERT", true},
        {"SAVETYPE=INSERT", "SAVETYPE", "INSERT", true},
        {"A=1;SAVETYPE=INSERT;B=2;", "SAVETYPE", "INSERT", true},
        {"SAVETYPE=INSERT;", "savetype", "", false},
        {"A=1;", "B", "", false},
        {"A=;B=2;", "A", "", true},
        {"A=1;", "", "", false},
        {"XNAME=1;NAME=2;", "NAME", "2", true},
        {"XNAME=1;", "NAME", "", false},
        {"姓名=张三; A=a=b;\r\nB=2", "A", "a=b", true},
        {"姓名=张三; A=a=b;\r\nB=2", "B", "2", true},
        {"NAMES=1;NAME=2;", "NAME", "2", true},
    };
    for (const auto &c : cases) {
        EXPECT_EQ(GetValue(c.params, c.name), c.value) << c.params << ' ' << c.name;
        EXPECT_EQ(HasValue(c.params, c.name), c.has) << c.params << ' ' << c.name;
    }
}

TEST(ParamsTest, ReplacesAppendsAndDeletes)
{
    // An existing entry is replaced in its place and keeps a missing final semicolon, while
    // appending supplies the separator first: "B=2" becomes "B=2;A=9;". An empty name changes
    // nothing.
    const struct {
        const char *params, *name, *set, *deleted;
    } cases[] = {
        {"A=1;B=2;", "A", "A=9;B=2;", "B=2;"},
        {"B=2;", "A", "B=2;A=9;", "B=2;"},
        {"B=2", "A", "B=2;A=9;", "B=2"},
        {"B=2;A=1", "A", "B=2;A=9", "B=2;"},
        {"", "A", "A=9;", ""},
        {"XA=1;A=2;", "A", "XA=1;A=9;", "XA=1;"},
        {"姓名=张三;A=1;", "A", "姓名=张三;A=9;", "姓名=张三;"},
        {"B=2;", "", "B=2;", "B=2;"},
    };
    for (const auto &c : cases) {
        QString set = c.params;
        SetValue(set, c.name, "9");
        EXPECT_EQ(set, c.set);
        QString deleted = c.params;
        DeleteValue(deleted, c.name);
        EXPECT_EQ(deleted, c.deleted);
    }
}

TEST(ParamsTest, CountsPositionsInBytes)
{
    // Positions start at 1 and a Chinese character takes two bytes, so 张 is at 1, 三 at 3, A at 5,
    // 三 at 6 and A at 8. A search for 三 from 4 starts inside the first one and finds the next at
    // 6.
    EXPECT_EQ(PosEx("A", "张三A三A", 1), 5);
    EXPECT_EQ(PosEx("A", "张三A三A", 6), 8);
    EXPECT_EQ(PosEx("A", "张三A三A", 9), 0);
    EXPECT_EQ(PosEx("三", "张三A三A", 4), 6);
    EXPECT_EQ(PosEx("A", "A", 0), 0);
}
