#pragma once

#include "PersonYear.h"

#include <QJsonObject>

// Deductions as the tax authority is told them, and tells them.
namespace DeductionRecords {

QJsonObject Told(const PersonYear &person); // what the employer has collected
QJsonObject Told(const TDeductionRow &row);
QJsonObject ForReport(const PersonYear &person); // without what the tax authority would refuse beside his own entries
// By which a lost answer is found: the authority knows the person's deductions in this shape only if the report
// arrived.
QString Mark(const QJsonObject &record);

// All that the authority has, the taxpayer's own entries too, as it is stored from now on.
PersonYear Read(int kjywrid, const QString &year, const QString &nsrid, const QJsonObject &record, const QString &now);
// What he has entered himself stays his under a new archive number; the employer tells his rows anew.
void AddOwnEntries(QJsonObject &record, const QJsonObject &former);
void TakeOutcome(const QJsonObject &answer, TDeductionRow &row);

// Whether two rows of Told tell the same, whenever they were changed.
bool TellTheSame(const QJsonObject &row, const QJsonObject &other);

// What both sides know of somebody whose deductions come from last year: those rows, until the year has been reported.
QJsonObject TakenOver(const PersonYear &person);
bool IsTakenOver(const QJsonObject &agreed);

} // namespace DeductionRecords
