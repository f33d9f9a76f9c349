#pragma once

#include "interfaces/frame/ResultCode.h"

#include <QString>

// Resident identity numbers: region (6), date of birth (8), sequence (3), check character.
// The old form has 15 characters: a year of two digits and no check character.
namespace Base {

QString IDCard15To18(const QString &number);
QString IDCard18To15(const QString &number);
QString IDCardBirthDate(const QString &number);
int IDCardSex(const QString &number);
ResultCode CheckIDCard(const QString &number, QString &message);

bool IsMobileNo(const QString &text);
bool IsEmail(const QString &text);

} // namespace Base
