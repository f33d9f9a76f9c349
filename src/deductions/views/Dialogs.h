#pragma once

#include <QString>

// The smaller windows of the list.

// Last year's deductions can be taken over; true when the user has done so at once.
bool ShowNDQRTips(const QString &year);
// Downloads the deductions of one person whom the user picks; true when it was done.
bool ShowZdXiazNsrItemInfo();

enum TDeductionExport { deStandard = 0, deList = 1, deTaxHall = 2 };
bool ShowExportOptionFrm(TDeductionExport &style);
