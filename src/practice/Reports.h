#pragma once

#include "Store.h"
#include "frame/ReportRow.h"

#include <QStringList>

#include <functional>

// The reports of declarations, which are all that is kept of what was declared.

struct ReportKind {
    QLatin1StringView kind; // SB0701
    QLatin1StringView form; // BDA0611062
    QLatin1StringView report; // A061005019
    QString name;
    const ReportLayout *layout;
};
const ReportKind *FindReportKind(const QString &report); // null when there is none

// A declaration counts while it is valid and whoever sent it has heard so.
bool Holds(const QJsonObject &declaration);

// All rows of a declaration's main report, in its order, and its head.
void ReadReportRows(Store &store, const QJsonObject &declaration, const std::function<void(const ReportRow &row)> &take,
                    ReportRow *head = nullptr);
// Only the rows of a person, whose archive numbers these are. Doesn't read the others.
QList<ReportRow> RowsOfPerson(Store &store, const QJsonObject &declaration, const QStringList &archives);

QJsonObject AnswerOf(const ReportRow &row); // with the names that answers have
