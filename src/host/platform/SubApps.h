#pragma once

#include <QString>

// The parts of the program that have a folder and settings of their own. Code "57" stands for the
// withholding part too; other codes belong to programs that are not installed here.
struct SubApp {
    const char *code;
    const char *name;

    static const SubApp *Find(const QString &code); // null when not installed
    static QStringList Codes();

    // With a slash at the end, empty without a code. What the program writes there stands beside links to what it
    // ships.
    static QString Folder(const QString &code);
};
