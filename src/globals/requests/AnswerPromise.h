#pragma once

#include <QJsonValue>
#include <QString>

#include <vector>

// What the answer to a request has to hold, as Actions.ini says it: names, parted by blanks.
//
//   name          is given as text or a number, and not blank
//   name#         is a number, 0 at least
//   name{a b}     is an object that holds a and b
//   name[a b]     is a list, whose entries hold a and b; [+a b]: with one entry at least; [a b]: the answer is the list
//   a|b  !a  a=1  one of the two; no a; that value
//
// With a "?" in front, an answer without any member will do, too.
class AnswerPromise {
public:
    explicit AnswerPromise(QStringView text = {});

    QString Missing(const QJsonValue &answer) const; // the first that isn't there; empty when all is

private:
    struct Condition;
    using Need = std::vector<Condition>; // one of them has to hold
    struct Condition {
        enum Kind { Given, Absent, Equal, Amount, Object, List } kind = Given;
        QString name;
        QString value;
        bool hasEntries = false;
        std::vector<Need> entry;

        bool IsMet(const QJsonValue &owner) const;
    };

    static std::vector<Need> ReadNeeds(QStringView &text);
    static Condition ReadCondition(QStringView &text);
    static QString FirstUnmet(const std::vector<Need> &needs, const QJsonValue &owner);

    bool m_mayBeEmpty = false;
    std::vector<Need> m_needs;
};
