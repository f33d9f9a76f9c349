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
    int QueryPersons(const TDeductionFilter &filter, IProgressView *view) override;
    int LoadPerson(const QString &year, INsrItem *person, IKRV_ZXFJKC_ZRRXXItem *item) override;
    int CheckBeforeSave(IKRV_ZXFJKC_ZRRXXItem *item) override;
    int SavePerson(IKRV_ZXFJKC_ZRRXXItem *item) override;
    int DeletePersons(const IItems *persons, IProgressView *view) override;
    int ExportPersons(IExportInfo *info, IProgressView *view) override;
    int CheckBeforeReport(const IItems *persons, IItems *reported, IProgressView *view,
                          const ConfirmReport &confirm) override;
    int ReportPersons(const IItems *persons, IProgressView *view) override;
    int GetReportFeedback(const IItems *persons, IProgressView *view) override;
    int DownloadDeductions(const INsrItems *persons, IProgressView *view) override;
    int MigrateLastYear(const QString &year, IProgressView *view) override;
    int ConfirmTipsDue() override;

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
