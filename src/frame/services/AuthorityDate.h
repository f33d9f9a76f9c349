#pragma once

#include "DKDJCompanyManager.h"

#include <QDate>

// Today by the authority's clock, which says what can be declared and by when it has to be paid.
inline QDate AuthorityDate()
{
    const QDate today = QDate::fromString(GetDKDJCompanyManager()->CurrentDateTime().left(10), Qt::ISODate);
    return today.isValid() ? today : QDate::currentDate();
}
