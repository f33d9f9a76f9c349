#pragma once

#include <QByteArray>

// One secret of the program for the user in the keyring of the desktop, which opens when they log in.
namespace Keyring {

QByteArray Read(); // empty without a keyring, while it is locked, or when it holds nothing
bool Write(const QByteArray &secret);

} // namespace Keyring
