#pragma once

#include <QString>

namespace Base {

// Scrambles short texts into printable characters, differently at each call. Stored passwords and bank
// accounts have this form: its alphabet and numbers can never change.
QString EncryptString(const QString &text);
QString DecryptString(const QString &text); // empty when the text can't be read

// DES behind a digest, as Base64.
QString EncryptStrDES(const QString &text, const QString &key);
QString DecryptStrDES(const QString &text, const QString &key); // empty when the text can't be read

} // namespace Base
