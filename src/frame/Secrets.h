#pragma once

#include <QByteArray>

// A text of an exchange as it may be written down: its members, what they say about the exchange itself, and
// short numbers. All other texts are left out, since they let somebody in or tell about somebody. The text may be
// cut anywhere.
QByteArray WithoutSecrets(const QByteArray &text);
