#pragma once

#include "Export.h"

#include <QString>

#include <span>

struct IKRV_DeclareManager;

// A kind of declaration with all the codes that it is known by.
struct INCOME_API ReportKind {
    QString kind; // SB0701, the report kind
    QString form; // BDA0611062, by which taxes and payments name it
    QString report; // A061005019, the business kind of its requests
    QString name;
    QString table; // of its declarations

    IKRV_DeclareManager *Declarations() const; // null when it can't be made; the log says why
};

INCOME_API std::span<const ReportKind> ReportKinds();
// By any of the three codes, exactly; null when there is none.
INCOME_API const ReportKind *FindReportKind(const QString &code);
