#pragma once

#include <QDateTime>

// The authority's time, which whoever practises can move.
namespace Clock {

inline qint64 ahead = 0; // seconds

inline QDateTime Now()
{
    return QDateTime::currentDateTime().addSecs(ahead);
}
inline QDate Today()
{
    return Now().date();
}
inline void GoTo(const QDate &day)
{
    ahead += Today().daysTo(day) * 86400;
}

} // namespace Clock
