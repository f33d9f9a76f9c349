#pragma once

#include <QString>

#include <vector>

struct INsrItem;

// What a person's record has to be like before the tax authority takes it.
namespace NsrRules {

inline const QString ResidentCard = QStringLiteral("201");
inline const QString GroupDocument = QStringLiteral("50"); // of what stands for a group of persons
inline const QString Domestic = QStringLiteral("156");
inline const QString SpecialChars = QStringLiteral("~!@#$%^&*+=|\\{}[]:;\"'<>,?`");
enum EmploymentType { Employee = 10, InsuranceAgent = 21, SecuritiesBroker = 22, OtherEmployment = 29 };

struct Fault {
    const char *column;
    QString message;
};

// The form of a document is checked while it is new: a number of old times doesn't keep anybody from a new telephone.
enum class Document { New, Stored };

// In the order of the columns; of one column when it is named.
std::vector<Fault> Faults(const INsrItem &person, Document document, const QString &column = {});
// What the user has to confirm before the record is saved; mostly empty.
QString SaveQuestion(const INsrItem &person, Document document);

// Empties what doesn't belong to such a person, such as the entry date of a resident.
void Tidy(INsrItem &person);

QString OnlyNationality(const INsrItem &person); // that somebody with such a document can have; mostly empty
bool NationalityFits(const QString &zzlx, const QString &gj);
bool HasSpecialChar(const QString &text);
bool IsOrdinaryName(const QString &name); // letters, characters and the points and blanks between them

} // namespace NsrRules
