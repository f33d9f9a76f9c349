#pragma once

#include "interfaces/frame/Interface.h"

struct IErrorInfo;
struct IKRV_DeclareInfo;
struct IProgressView;

// Writes the month's declaration as workbooks. Results are 0, or -1 with the reason in the error info.
struct IKRV_ExportMgr : virtual IInterface {
    static constexpr char Guid[] = "{1BE090DE-664F-492D-91AD-A4EA2AFEA28F}";

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual ResultCode ExportStandardExcel(const QString &fileName, IProgressView *progress) = 0;
    // The same of any month.
    virtual ResultCode ExportDeclaration(IKRV_DeclareInfo *record, const QString &fileName) = 0;
    // What a tax hall takes in: a zip of workbooks. The target is a file, or a folder that gets one with a name of
    // its own.
    virtual ResultCode ExportHallExcel(const QString &target, const QString &params, IProgressView *progress) = 0;
};
