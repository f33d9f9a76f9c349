#pragma once

#include <QDateTime>

// Reads what people and spreadsheets write as a date, with or without a time: 2024-01-31, 2024/1/31,
// 2024.1.31, 20240131, 2024年1月31日, each also followed by a time. Raises ConvertError.
QDateTime StrToDateTimeEx(const QString &text);
QDateTime StrToDateEx(const QString &text);
QDateTime StrToTimeEx(const QString &text);

// The same with a default in place of a failure.
QDateTime StrToDateTimeDefEx(const QString &text, const QDateTime &fallback);

// Records without a date hold the day that stands for none, or the one from which spreadsheets count.
inline bool HasDate(const QDate &date)
{
    return date > QDate(1899, 12, 30);
}
