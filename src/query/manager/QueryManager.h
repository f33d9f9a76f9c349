#pragma once

#include "frame/BusinessObject.h"
#include "frame/ErrorInfo.h"
#include "income/Refusal.h"
#include "income/ReportKinds.h"
#include "interfaces/query/IKRV_QueryManager.h"

struct IKRV_DeclareInfo;
struct INetInfo;

class TKRV_QueryManager final : public TBusinessObject, public IKRV_QueryManager {
public:
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }
    QString GetYZPZZLDMByBBLB(const QString &kind) override;
    QString GetReportCodeByBBLB(const QString &kind) override;
    void Reserved22() override { }
    QString GetBBLBByReportName(const QString &name) override;
    QString GetReportNameByBBLB(const QString &kind) override;
    ResultCode QuerySBInfos(const QString &condition, QByteArray &result, IProgressView *progress) override;
    ResultCode QuerySBMx(const QString &condition, QByteArray &result, IProgressView *progress) override;
    ResultCode QueryGRSBInfos(const QString &condition, QByteArray &result, IProgressView *progress) override;
    ResultCode LoadDZSPHM(const QString &sbxh, QString &numbers, IProgressView *progress) override;
    ResultCode WSZMOpening(const QString &numbers, QStringList &images, IProgressView *progress) override;
    ResultCode ExportWSZM(IExportInfo *info, const QStringList &images, IProgressView *progress) override;
    ResultCode CheckSBLSHExist(const QString &kind, const QString &sblsh) override;
    ResultCode downloadSbbmxxx(QJsonObject &declaration, const QString &code, const QString &reportCode,
                               IProgressView *progress) override;
    QString GetBBLBByReportCode(const QString &reportCode) override;
    ResultCode queryTaxPayRecord(const QString &firstMonth, const QString &lastMonth, QByteArray &result,
                                 IProgressView *progress) override;
    QString GetFormName(const QString &form) override;
    ResultCode QueryCZLSMx(const QString &condition, QByteArray &result, IProgressView *progress) override;

private:
    template <class Body>
    int Run(const char *operation, Body &&body)
    {
        return GuardedOrRefused(QByteArray("TKRV_QueryManager.") + operation, m_error.Get(), -1, [&] {
            body();
            return 0;
        });
    }
    // A reason that says nothing of its kind.
    Refusal Reason(const QString &message) const { return {m_error->GetCode(), message}; }

    Ref<INetInfo> Post(const char *code, const QString &request);
    QJsonObject Query(const char *code, const QString &request, QByteArray *reply = nullptr,
                      bool mayBeNull = false); // null stands for nothing then
    int QueryList(const char *operation, const char *code, const QString &prompt, const QString &condition,
                  QByteArray &result, IProgressView *progress);

    // What was declared here under that number; or, to find its amendment, what amends that number. Null for none.
    Ref<IKRV_DeclareInfo> QueryDeclareInfo(const ReportKind &kind, const QString &sblsh, bool isAmended = false);
    QString FindQueryFile(const QJsonObject &condition, IProgressView *progress);
    bool HasRowsOf(const ReportKind &kind, const IKRV_DeclareInfo &declaration);
    QString MakeQueryFile(const ReportKind &kind, IKRV_DeclareInfo &declaration, IProgressView *progress);
    void ReplaceQueryFile(const QJsonObject &condition);

    const Ref<IErrorInfo> m_error = CreateErrorInfo();
};
