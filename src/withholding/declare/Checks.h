#pragma once

#include "interfaces/income/IKRV_DeclareInfo.h"

#include <QJsonObject>

// What has to be right before a month of comprehensive income is declared. All of these raise when they can't find out.

// A text for each income item at fault, by the keys that the declaration page knows; empty when all can be declared.
QJsonObject FindItemFaults(const IKRV_DeclareInfo &record);

// Who or what an amendment may not have changed while a later month of the year is declared; one line for each person.
QStringList FindForbiddenChanges(const IKRV_DeclareInfo &record);

bool HasMarkedRows(const IKRV_DeclareInfo &record); // whose tax isn't computed

// Whether everybody who is paid is declared.
struct StaffFindings {
    QStringList errors; // rows of persons who can't be declared
    QStringList unfit; // who have an income that the register doesn't allow them any more
    QStringList missing; // employees without wages
    QStringList returned; // who had been here before their present employment, with the months that count
    QStringList left; // who are paid after they had left
    QStringList changed; // who are paid for what they don't do any more
    QStringList moved; // whom another department has paid this year, with the months
};
StaffFindings CheckStaff(const IKRV_DeclareInfo &record);
