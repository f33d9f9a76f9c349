#pragma once

#include <QString>

struct IBusinessObject;
struct IKRV_DeclareManager;

// The declaration manager of classified income; null while the category manager can't be had.
IKRV_DeclareManager *DeclareManager();

// The managers behind the entries of the list of reports, by the GUID of their interface; null for any other.
IBusinessObject *FLSD_TaxItemManagerByGUID(const QString &guid);
IBusinessObject *FLSD_FBManagerByGUID(const QString &guid);
