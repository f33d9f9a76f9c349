#pragma once

#include <QString>

class QWidget;

// The host's own box, for the time when no module can show one.
void ShowBox(const QString &text, QWidget *owner = nullptr);

// With two buttons; true for the first, also on Enter.
bool AskBox(const QString &text, const QString &yes, const QString &no, QWidget *owner = nullptr);
