#pragma once

#include "Store.h"

// Takes a person into the company's register and gives back what became of it: SBZT, FKXX, the archive
// number and the verification states.
QJsonObject RegisterPerson(Store &store, const QString &djxh, const QJsonObject &person);

// The last character of a resident identity number, from the 17 digits before it.
QChar IdentityCheckCharacter(QStringView digits);
