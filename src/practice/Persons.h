#pragma once

#include "Store.h"

#include <QStringList>

// Takes a person into the company's register and gives back what became of it: SBZT, FKXX, the archive
// number and the verification states.
QJsonObject RegisterPerson(Store &store, const QString &djxh, const QJsonObject &person);

// The last character of a resident identity number, from the 17 digits before it.
QChar IdentityCheckCharacter(QStringView digits);
// Somebody whom the tax hall knows, in no company yet; gives the identity as the store keeps it. With "owner" it is
// another identity of the person of that name.
QJsonObject RegisterIdentity(Store &store, const QJsonObject &person);

// All archive numbers under which the human being behind this one was ever reported; none for an empty number.
QStringList ArchivesOf(Store &store, const QString &archive);

// Whether a person has already settled the whole year.
inline bool HasSettledYear(const QJsonObject &person)
{
    return person["ZZHM"].toString().endsWith(u'8');
}
