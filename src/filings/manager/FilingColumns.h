#pragma once

#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/frame/Money.h"

#include <QDate>

class TBusinessObject;

// A file in data/columns, named without its ending: what a grid shows of a filing or its rows, what a sheet has, what
// can't be missing, and how messages call a field. Read once; who changes columns takes a copy.
IColumnInfos *FilingColumns(const char *name);
Ref<IColumnInfos> CopyFilingColumns(const char *name);
bool IsNumberColumn(int columnType);
QDate FilingDay(); // today by the authority's clock; cheap enough to be asked for each row

// Looks for the first fault in the fields of a filing or row; once there is one, the others don't matter.
//
//   FieldChecks checks(row, "KRV_YHBA_FQBA2_MX");
//   checks.NeedAll();
//   checks.NotAfter("GQJLSJ", FilingDay());
//   return checks.message;
class FieldChecks {
public:
    FieldChecks(const TBusinessObject &object, const char *columns);

    void NeedAll(); // that have IsMust; no text may be longer than its FieldWidth, and no number below 0
    void Need(const char *property);
    void NeedOneOf(const char *first, const char *second);
    void NotBefore(const char *property, const QDate &day);
    void NotAfter(const char *property, const QDate &day);
    void NotBeforeField(const char *property, const char *other); // two days
    void UntilToday(const char *property);
    void AtMostAll(const char *property); // a rate in percent
    void NotAbove(const char *property, const char *other);
    void Refuse(const char *property, const QString &text); // %1 is its caption
    bool IsEmpty(const char *property) const;
    QDate Date(const char *property) const; // invalid for none, and for a text that is none
    QString Caption(const char *property) const;
    explicit operator bool() const { return message.isEmpty(); } // whether all is well so far

    QString message, property;

private:
    double Number(const char *property) const;

    const TBusinessObject &m_object;
    IColumnInfos &m_columns;
};
