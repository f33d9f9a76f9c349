#pragma once

#include "DKDJCompanyManager.h"

#include <QDateTime>

// Now by the authority's clock: the same on all computers of a company.
inline QDateTime AuthorityTime()
{
    IDKDJCompanyManager *const companies = GetDKDJCompanyManager();
    const QDateTime time = companies
        ? QDateTime::fromString(companies->CurrentDateTime(), QStringLiteral("yyyy-MM-dd hh:mm:ss"))
        : QDateTime();
    return time.isValid() ? time : QDateTime::currentDateTime();
}

// Today by the authority's clock, which says what can be declared and by when it has to be paid.
inline QDate AuthorityDate()
{
    const QDate today = QDate::fromString(GetDKDJCompanyManager()->CurrentDateTime().left(10), Qt::ISODate);
    return today.isValid() ? today : QDate::currentDate();
}

// The day of a deadline counts as a whole, with a time behind it or without. Where there is none, there is always time.
inline bool IsPastDeadline(const QString &deadline)
{
    return !deadline.isEmpty() && deadline.left(10) < AuthorityDate().toString(Qt::ISODate);
}
