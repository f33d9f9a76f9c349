#pragma once

#include "interfaces/taxpayer/INsrItems.h"

#include <QHash>

// The persons of the register whom the lines of a sheet name by their documents. Many sheets don't say what kind of
// document it is: the register knows, or the number tells.
class SheetPersons {
public:
    // The code of what the cell says; for an empty cell that of the number. Empty when neither tells.
    QString TypeOf(const QString &text, const QString &number);
    INsrItem *Find(const QString &text, const QString &number); // null when absent

    static QString CodeOf(const QString &text); // 身份证 is the resident card
    // A valid number of 18 digits is a resident card, but for those of residence permits and of foreigners.
    static QString CodeOfNumber(const QString &text);
    // Whether a name means this person; an empty one does.
    static bool IsNamed(const INsrItem &person, const QString &name)
    {
        return name.trimmed().isEmpty() || IsSameName(person.XM(), name);
    }
    // Blanks, dots and wide letters are typed differently by everybody: 刘　洋 is 刘洋.
    static bool IsSameName(const QString &one, const QString &other);

private:
    QHash<QString, INsrItem *> m_persons; // by number; null for one that several have
};

// The number decides who is meant, and one that was mistyped may be somebody else's.
QString OtherNameText(const INsrItem &person, const QString &name);
// What is wrong with a number that a spreadsheet has cut.
QString LostDigitsText(const QString &caption);
