#pragma once

#include "interfaces/frame/Export.h"

#include <QString>

// What is kept for the user but nobody else may read. Texts are encrypted under a random key of the user's
// own, in the keyring of the desktop or else in a file that only they can read; a password that is only compared is
// kept as a salted hash.
namespace UserSecrets {

TELQUIN_API QString Encrypt(const QString &text); // raises when there can be no key
TELQUIN_API QString Decrypt(const QString &stored); // empty when it can't be read with the user's key
TELQUIN_API QString HashPassword(const QString &password);
TELQUIN_API bool IsPassword(const QString &password, const QString &hash); // takes its time on purpose

} // namespace UserSecrets
