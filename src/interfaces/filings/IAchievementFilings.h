#pragma once

#include "IFiling.h"
#include "interfaces/frame/IErrorInfo.h"

struct IProgressView;

// What the managers of filings about technology achievements share. Results are 0 or -1 with the reason in the error
// info. Lists hold filings; a new one is empty.
struct IAchievementFilings : virtual IBusinessObject {
    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual Ref<IItems> NewSBInfos() = 0;
    virtual Ref<IFiling> NewSBInfo() = 0;
    virtual QString GetSBZTMC(int state) = 0;
    virtual ResultCode Declare(IItems *filings, IProgressView *progress) = 0;
    virtual ResultCode Feedback(IItems *filings, IProgressView *progress) = 0;
    virtual ResultCode VerifySBInfo(const IFiling *filing) = 0;
    virtual ResultCode LoadSBInfos(IItems *filings, IProgressView *progress) = 0; // all of the company
    virtual ResultCode SaveSBInfo(IFiling *filing, const QString &parameters) = 0; // with its rows
    virtual ResultCode ExportSBInfo(const IFiling *filing, const QString &fileName) = 0;
    // Every workbook of the folder that is such a filing is stored and added to the list. The error info has a report
    // in any case.
    virtual ResultCode ImportSBInfos(const QString &folder, IItems *filings, IProgressView *progress) = 0;
};
