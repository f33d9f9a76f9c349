#include "globals/requests/AnswerPromise.h"

#include <QJsonDocument>
#include <QJsonObject>

#include <gtest/gtest.h>

TEST(AnswerPromiseTest, TellsWhatIsMissing)
{
    const struct {
        const char *promise;
        const char *data;
        bool isKept;
    } cases[] = {
        {"", "{}", true},
        {"a", R"({"a":0})", true},
        {"a", R"({"a":" "})", false},
        {"a", R"({"a":null})", false},
        {"a", R"({"a":{}})", false},
        {"a", R"({"a":[]})", false},
        {"!a", R"({"a":{}})", false},
        {"a b", R"({"a":"1"})", false},
        {"a#", R"({"a":"0.5"})", true},
        {"a#", R"({"a":-0.01})", false},
        {"a#", R"({"a":""})", false},
        {"a{b#} c", R"({"a":{"b":1},"c":1})", true},
        {"a{b#} c", R"({"a":{},"c":1})", false},
        {"a{b}", R"({"a":"1"})", false},
        {"?a b", "{}", true},
        {"?a b", R"({"a":"1"})", false},
        {"a|b=2", R"({"b":2})", true},
        {"a|b=2", R"({"b":"3"})", false},
        {"!a|b", "{}", true},
        {"!a|b", R"({"a":"1"})", false},
        {"a[]", R"({"a":[]})", true},
        {"a[]", "{}", false},
        {"a[+b]", R"({"a":[]})", false},
        {"a[b c[d|e]] f", R"({"a":[{"b":1,"c":[{"e":1}]},{"b":1,"c":[]}],"f":1})", true},
        {"a[b c[d|e]] f", R"({"a":[{"b":1,"c":[{"g":1}]}],"f":1})", false},
        {"a[b c[d|e]] f", R"({"a":[{"b":1,"c":[]}]})", false},
        {"[a]", R"([{"a":1},{"a":2}])", true},
        {"[a]", R"([{"a":1},{}])", false},
        {"[a]", R"({"a":1})", false},
    };
    for (const auto &[promise, data, isKept] : cases) {
        const QJsonValue answer =
            QJsonDocument::fromJson(QByteArray(R"({"data":)") + data + '}').object().value("data");
        EXPECT_EQ(AnswerPromise(QString::fromLatin1(promise)).Missing(answer).isEmpty(), isKept)
            << promise << " of " << data;
    }
}
