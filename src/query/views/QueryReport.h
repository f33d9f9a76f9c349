#pragma once

#include "QueryPage.h"
#include "ReportRecords.h"

// What the company has declared, by month, and what can be done with it: details, log, amendment and voiding.
class TFrm_QueryReport final : public TQueryPage {
public:
    TFrm_QueryReport();

private:
    void CreateVSTGrid();
    bool IsWithin(const QDate &date) const;
    void Search();
    void DoQuery();
    void FillGrid();
    void SortBy(bool ascending);
    void Export();
    void ExportObjects(const QString &fileName) const;

    TDeclareReportInfo *Selected() const; // null for none and for a month
    void Amend();
    void Void();
    static bool IsGone(const TDeclareReportInfo &record); // voided or amended since the list was read
    void ShowDetail(const TDeclareReportInfo &record);
    void ShowOperationLog(const TDeclareReportInfo &record);

    TReportDataProvider m_provider;
    TKRVDateEdit *m_first = nullptr, *m_last = nullptr;
    TVSTGridViewer *m_grid = nullptr;
    bool m_ascending = false;
};

// The rows of a declaration, and what has happened to those of its month.
void OpenShowQueryView(const TDeclareReportInfo &record);
void OpenShowQueryReportCZLSView(const TDeclareReportInfo &record);

int ShowQueryReport();
int ShowQueryGRSBReport();
int ShowJsjlcxView();
