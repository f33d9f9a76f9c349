#pragma once

#include "interfaces/frame/IBusinessObject.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/frame/ResultCode.h"

#include <QByteArray>
#include <QJsonObject>
#include <QStringList>

struct IExportInfo;
struct IProgressView;

// What the company has declared and paid, as the tax authority or this computer knows it.
//
// Results are 0 or -1 with the reason in GetErrorInfo, which keeps it until another operation has something to say.
// Conditions are JSON texts that go out as they come, long results UTF-8. A progress view may be null everywhere.
struct IKRV_QueryManager : virtual IBusinessObject {
    static constexpr char Guid[] = "{9F44612C-C0F7-43D3-8D7A-B469FA2F7153}";

    virtual IErrorInfo *GetErrorInfo() = 0;

    // Codes of the four kinds of declaration; empty for any other.
    virtual QString GetYZPZZLDMByBBLB(const QString &kind) = 0; // SB0701 -> BDA0611062, the form
    virtual QString GetReportCodeByBBLB(const QString &kind) = 0; // SB0701 -> A061005019
    virtual void Reserved22() = 0;
    virtual QString GetBBLBByReportName(const QString &name) = 0;
    virtual QString GetReportNameByBBLB(const QString &kind) = 0; // 汇总 for any other

    virtual ResultCode QuerySBInfos(const QString &condition, QByteArray &result, IProgressView *progress) = 0;
    // The rows of one declaration, as this computer has them: {"data":[...]}, the last row first.
    virtual ResultCode QuerySBMx(const QString &condition, QByteArray &result, IProgressView *progress) = 0;
    virtual ResultCode QueryGRSBInfos(const QString &condition, QByteArray &result, IProgressView *progress) = 0;

    virtual ResultCode LoadDZSPHM(const QString &sbxh, QString &numbers, IProgressView *progress) = 0; // joined by commas
    // The certificates of tickets, one entry for each; those made before a failure stay in the list.
    virtual ResultCode WSZMOpening(const QString &numbers, QStringList &images, IProgressView *progress) = 0;
    // Writes them as PNG files into the folder FileName, named after ExportName=...; of the parameters.
    virtual ResultCode ExportWSZM(IExportInfo *info, const QStringList &images, IProgressView *progress) = 0;

    // 0 when this computer has sent the declaration.
    virtual ResultCode CheckSBLSHExist(const QString &kind, const QString &sblsh) = 0;
    // Makes a declaration that was sent elsewhere readable here. Needs BBLB, SBLSH, SDYF and SBLX; sets SBCS.
    virtual ResultCode downloadSbbmxxx(QJsonObject &declaration, const QString &code, const QString &reportCode,
                                       IProgressView *progress) = 0;

    virtual QString GetBBLBByReportCode(const QString &reportCode) = 0;
    virtual ResultCode queryTaxPayRecord(const QString &firstMonth, const QString &lastMonth, QByteArray &result,
                                         IProgressView *progress) = 0;
    virtual QString GetFormName(const QString &form) = 0;
    virtual ResultCode QueryCZLSMx(const QString &condition, QByteArray &result, IProgressView *progress) = 0;
};
