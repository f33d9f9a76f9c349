/*
 * Runs tables of sample texts through the reader and the two writers of "name=value;" parameters.
 * Within a value "&eq%" stands for "=" and "&lim%" for ";", so "x=;" is stored as "x&eq%&lim%" and
 * can't be taken for a separator.
 */
#include "frame/ParamText.h"

#include <gtest/gtest.h>

// Each function on its own texts, as host and modules pass them.
TEST(ParamTextTest, ReadsNamesInAnyCaseAndSkipsEmptyValues)
{
    const struct {
        const char *text;
        const char *name;
        const char *value;
    } cases[] = {
        {"A=1;B=&eq%x&lim%y;", "B", "=x;y"}, {"B=;B=2", "B", "2"}, {"A=1", "b", ""},
        {"a=1;;Key=2", "kEY", "2"},          {"", "A", ""},        {"A=x=y;", "A", "x=y"},
    };
    for (const auto &c : cases)
        EXPECT_EQ(GetParamText(c.text, c.name), c.value) << c.text;
}

TEST(ParamTextTest, SetsAValueWhereItsPlaceIs)
{
    // Both writers get the same input but may differ: an empty value for B drops the entry in
    // result and leaves "B=" in inPlace. A new C behind a closing ";" gives ";;" in place, which
    // the reader passes over.
    const struct {
        const char *text;
        const char *name;
        const char *value;
        const char *result;
        const char *inPlace;
    } cases[] = {
        {"A=1;B=2;", "B", "3", "A=1;B=3;", "A=1;B=3"},
        {"A=1;B=2;", "C", "3", "A=1;B=2;C=3", "A=1;B=2;;C=3"},
        {"A=1", "C", "3", "A=1;C=3", "A=1;C=3"},
        {"A=1;B=2;", "B", "", "A=1;", "A=1;B="},
        {"a=1;b=2;c=3", "B", "9", "a=1;B=9;c=3;", "a=1;B=9;c=3"},
        {"", "A", "x=;", "A=x&eq%&lim%", "A=x&eq%&lim%"},
        {"AB=1", "A", "2", "AB=1;A=2", "AB=1;A=2"},
    };
    for (const auto &c : cases) {
        EXPECT_EQ(SetParamText(c.text, c.name, c.value), c.result) << c.text;
        EXPECT_EQ(SetParamTextInPlace(c.text, c.name, c.value), c.inPlace) << c.text;
    }
}
