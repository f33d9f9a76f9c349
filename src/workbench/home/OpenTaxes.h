#pragma once

#include <QJsonObject>
#include <QStringList>

#include <optional>

// What of a company's taxes still has to be done.
struct TOpenTaxes {
    bool Undeclared = false; // in the month that is shown
    bool Unpaid = false; // likewise
    QStringList Overdue; // other months (yyyyMM) whose tax should have been paid
    bool Paying = false; // something, as far as it is known here
    QString Sent; // the month's declarations: with others, an answer of the authority is out of date

    QString Text() const; // empty when all is done
    // What the authority has said, to be kept until the declarations change.
    QString ToKeep() const;
    void AddKept(const QString &kept);
};

// From the declarations kept here.
TOpenTaxes KnownOpenTaxes(const QString &month);
// Whether others have declared what waits in the month here; KnownOpenTaxes follows.
void AskWhoDeclared(const QString &month);
// The authority's lists for the days of a month; none when it says nothing.
std::optional<QJsonObject> AskObligations(const QDate &first, const QDate &last);
// From the authority's lists of what is to be declared, was declared and is to be paid in the month.
TOpenTaxes ReportedOpenTaxes(const QJsonObject &obligations);
// Whether the month's tax is due, or nearly so.
bool IsTaxDue(const QString &month);
