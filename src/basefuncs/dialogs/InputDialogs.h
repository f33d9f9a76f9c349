#pragma once

#include <QString>

// One line of text; a password is shown as dots and kept out of the shared picture. False when cancelled,
// which leaves the value as it was.
bool ShowInputDialog(const QString &title, QString &value, const QString &initialText, bool password);

// One of the items, which are separated by commas; 0 when confirmed, else -1.
int ShowSelectDialog(const QString &title, const QString &info, const QString &items, QString &selected);
