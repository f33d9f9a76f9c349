#pragma once

#include <QByteArray>

namespace Book {

// Workbooks whose sheets or windows are only protected against changes are enciphered too, with a password
// that every program knows. Gives them in the clear; raises EncryptedFile when there is a real password.
QByteArray Unprotected(QByteArray stream);

} // namespace Book
