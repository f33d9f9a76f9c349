#pragma once

#include "controls/Export.h"

#include <QUrl>

// Texts from outside may name anything, also a program or a file of this computer.
CONTROLS_API bool IsWebAddress(const QUrl &address);
inline bool IsWebAddress(const QString &address)
{
    return IsWebAddress(QUrl(address, QUrl::StrictMode));
}

// Opens a web page in the user's browser. Where none opens, the address is shown to copy.
CONTROLS_API void OpenWebPage(const QUrl &address);

// The same window for a page that was opened otherwise: what is it for, and where is it?
CONTROLS_API void ShowAddress(const QString &text, const QString &address);
