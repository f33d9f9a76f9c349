#pragma once

#include <QStringList>

// The code lists behind the columns of deductions. Texts are the names that users see, in forms, lists and workbooks.
enum class CodeList {
    None,
    Child, // relations of children
    Elder, // of the elders whom somebody may support
    Relation, // all
    PersonPaper, // documents of relatives, the birth certificate among them
    PupilPaper, // the same without the birth certificate
    Paper, // all documents
    Country,
    Stage, // of school education
    Degree,
    Qualification, // kinds of continuing education that end with a certificate
    SkillCertificate,
    ProfessionalCertificate,
    Certificate, // either of the two; can be looked at, not listed
    City, // where rent may be deducted
    Lessor,
    HousePaper,
    Sharing, // of the support of elders
    OnlyChild,
};

namespace Codes {

struct Entry {
    QString code, name;
};

QList<Entry> Of(CodeList list);
QString NameOf(CodeList list, const QString &code); // empty for an unknown one
QString CodeOf(CodeList list, const QString &name); // likewise
inline bool Knows(CodeList list, const QString &code)
{
    return !NameOf(list, code).isEmpty();
}

// The certificates of a kind of continuing education.
CodeList CertificatesOf(const QString &kind);

// 会计从业资格 was given up in November 2017; the first year of deductions still took it.
inline const QString GivenUpCertificate = QStringLiteral("13500");
inline bool IsCertificateAccepted(const QString &year)
{
    return year == QLatin1String("2019");
}

} // namespace Codes
