#pragma once

#include "interfaces/income/IKRV_DeclareManager.h"

// The declarations of comprehensive income.
struct IKRV_YKYJ_DeclareManager : virtual IKRV_DeclareManager {
    // Whether the month's rows can be declared. If not, the message of the error info is a JSON object with a text for
    // each income item at fault (wage, labor, laboraccu, Royalty, ...); it is empty when the check itself failed.
    virtual bool VerifyReport() = 0;
    virtual ResultCode ExportReport(IKRV_DeclareInfo *record,
                                    const QString &fileName) = 0; // the official form, as .xls
    // "Check=AfterAmend;": what an amendment may not change while a later month is declared; 0, or -1.
    // "Check=WholeClerk;": whether all of the staff are declared; 0, 1 with warnings or -1 with errors, both in a
    // result file.
    virtual ResultCode Check(IProgressView *progress, const QString &params) = 0;
};
