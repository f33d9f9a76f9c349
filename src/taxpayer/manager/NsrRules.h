#pragma once

#include <QString>

struct INsrItem;

// What a person's record has to be like before the tax authority takes it.
namespace NsrRules {

inline const QString ResidentCard = QStringLiteral("201");
inline const QString GroupDocument = QStringLiteral("50"); // of what stands for a group of persons
inline const QString Domestic = QStringLiteral("156");
inline const QString SpecialChars = QStringLiteral("~!@#$%^&*+=|\\{}[]:;\"'<>,?`");
enum EmploymentType { Employee = 10, OtherEmployment = 29 };

// The first fault, or that of one column when it is named; empty when there is none.
QString Verify(const INsrItem &person, const QString &column = {});
// What the user has to confirm before the record is saved; mostly empty.
QString SaveQuestion(const INsrItem &person);

bool NationalityFits(const QString &zzlx, const QString &gj);
bool HasSpecialChar(const QString &text);
bool IsOrdinaryName(const QString &name); // letters, characters and the points and blanks between them
bool HasDate(const QDate &date);

} // namespace NsrRules
