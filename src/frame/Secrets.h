#pragma once

#include <QByteArray>

// A text of an exchange as it may be written down: the values of members that let somebody in are left
// out. The text may be cut anywhere.
QByteArray WithoutSecrets(const QByteArray &text);
