#pragma once

#include "interfaces/frame/Money.h"

#include <QJsonArray>
#include <QJsonObject>
#include <QMap>

struct IProgressView;

// Under which numbers the company has declared wages: its department's, and none before it had one. Each is asked for
// on its own, and all of them count.
QStringList WageDepartments();
// Asks the tax authority about comprehensive income. Sums that it is still making are asked for again, five times at
// most. Raises a Refusal with a text for the user.
QJsonObject AskAboutWages(const char *code, const QString &department, QJsonObject request);
// A list in such an answer. Without it nothing is known, and a Refusal says so.
QJsonArray WageList(const QJsonObject &answer, const char *member);

// A sum in a row of such a list. One that is missing, below 0 or can't be read isn't 0: a Refusal says so.
Money WageSum(const QJsonValue &row, const char *member);

// The incomes from January to a month that the authority has.
struct WageIncomes {
    QMap<QString, QJsonArray> rows; // by department
    QString serials; // of their declarations, joined by commas
};
WageIncomes AskForIncomes(const QString &lastMonth, IProgressView *progress);
// The serial numbers alone.
QString AskForSerials(const QString &lastMonth);
