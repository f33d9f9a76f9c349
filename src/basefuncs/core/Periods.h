#pragma once

#include <QDateTime>
#include <QString>

// Dates as texts, and periods: months written "yyyyMM". What raises says so in IBaseFuncs.
namespace Base {

QString FormatPeriod(const QString &period, const QString &format);
QString ChinesePeriodToYYYYMM(const QString &text);
QString YYYYMMDDToDate(const QString &text);
QString DateToChinese(const QString &text);
QString DatePart(const QString &text, int kind);
void InsertDateDashes(QString &text);

QDate PeriodFirstDay(const QString &period);
QDate PeriodLastDay(const QString &period);
QString PrevPeriod(const QString &period);
QString NextPeriod(const QString &period);
QDateTime StartOfPeriod(const QString &period);
QDateTime EndOfPeriod(const QString &period);
QString PeriodOfDate(const QDate &date);

QString DecIntStr(const QString &text);
QString IncIntStr(const QString &text);

QString TodayYYYYMMDD();
QString NowStamp();

} // namespace Base
