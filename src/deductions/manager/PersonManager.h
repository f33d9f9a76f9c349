#pragma once

#include "PersonItem.h"
#include "Reports.h"
#include "frame/PageInfo.h"

class TZrrXXManager final : public TBusinessObject, public IKRV_ZXFJKC_ZrrXXManager {
public:
    TZrrXXManager();

    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }
    Ref<IKRV_ZXFJKC_ZRRXXItem> NewItem() override { return MakeRef<TPersonItem>(); }
    IPageInfo *GetPageInfo() override { return m_pages.Get(); }
    IItems *GetAllItems() override { return m_items.Get(); }
    void Preload() override;
    ResultCode QueryPersons(const TDeductionFilter &filter, IProgressView *view) override;
    ResultCode LoadPerson(const QString &year, INsrItem *person, IKRV_ZXFJKC_ZRRXXItem *item) override;
    ResultCode CheckBeforeSave(IKRV_ZXFJKC_ZRRXXItem *item) override;
    ResultCode SavePerson(IKRV_ZXFJKC_ZRRXXItem *item) override;
    ResultCode DeletePersons(const IItems *persons, IProgressView *view) override;
    ResultCode ExportPersons(IExportInfo *info, IProgressView *view) override;
    ResultCode CheckBeforeReport(const IItems *persons, IItems *reported, IProgressView *view,
                                 const ConfirmReport &confirm) override;
    ResultCode ReportPersons(const IItems *persons, IProgressView *view) override;
    ResultCode GetReportFeedback(const IItems *persons, IProgressView *view) override;
    ResultCode DownloadDeductions(const INsrItems *persons, IProgressView *view) override;
    ResultCode MigrateLastYear(const QString &year, IProgressView *view) override;
    int ConfirmTipsDue(IProgressView *view) override;

private:
    template <class Body>
    int Run(const char *operation, Body &&body)
    {
        m_error->Clear();
        return GuardedOrRefused(QByteArray("TZrrXXManager.") + operation, m_error.Get(), -1, body);
    }
    void ShowInList(TPersonItem &saved);

    const Ref<IErrorInfo> m_error = CreateErrorInfo();
    const Ref<TItems> m_items = MakeRef<TItems>();
    const Ref<TPageInfo> m_pages = MakeRef<TPageInfo>();
    QDateTime m_preloaded;
    DeductionOutcome m_leftOut; // by the check before the report that follows
};
