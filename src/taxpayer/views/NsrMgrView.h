#pragma once

#include "controls/forms/CustomedViewer.h"
#include "controls/grid/GridLayout.h"
#include "interfaces/taxpayer/ITaxNsrManager.h"

#include <memory>

class QAbstractButton;
class TPopControl;

namespace Ui {
class NsrMgrView;
}

// The register of the persons whom the company pays: those with a resident identity card on one tab, the others on a
// second one. Here they are entered, imported, submitted to the tax authority and exported.
class TfrmNsrMgrView final : public Tfrm_CustomedViewer {
    Q_OBJECT

public:
    TfrmNsrMgrView();
    ~TfrmNsrMgrView() override;

    bool UpdateCurrentModule() override;

protected:
    void showEvent(QShowEvent *event) override;

private:
    using Handler = void (TfrmNsrMgrView::*)();
    void Run(const char *operation, Handler handler);
    void On(QAbstractButton *button, const char *operation, Handler handler);
    void OnChoice(TPopControl *menu, const char *operation, std::initializer_list<std::pair<const char *, Handler>>);

    // The frame: tabs, search, pages and counters.
    void InitForm();
    void BuildSearch();
    void InitControlsValue();
    void ShowTab();
    void FirstLoad();
    void Search();
    void LoadData();
    void DownloadPersons(); // of a company that has none here yet
    void FillQueryCondition();
    void ShowGridData(bool firstPage);
    void RefreshCounters();
    void ShowRYDJTips();
    void FillReport();

    // The grid and what can be done with its rows.
    void AutoCreateVST();
    void InitColumns();
    void ApplySavedSort(INsrItems *persons) const;
    void SortRows();
    void UpdateButtonStates();
    bool IsName(const TVSTCell &cell) const;
    QString ExplanationOf(const TVSTCell &cell) const;
    Ref<INsrItems> SelectedPersons() const;
    void Add();
    void GoToPerson(const QString &id);
    void ModifyNSR();
    void BatchModifyNSR();
    void DeleteNSR();
    void DoCustomShowCol();
    void HideUnNomalNSR();
    void ShowUnNomalNSR();
    void SwitchUnNomalNSR(bool hidden);
    void HandleSpecialCases();
    void InviteToConfirm();

    // Sheets and the tax authority.
    void DoImportExcel();
    void ModuleDownload();
    void DoExportSelected();
    void DoExportAll();
    void ExportByFormat(INsrItems *persons, bool all);
    void ApplyVisibleExportFlags();
    void Submit();
    void DoUpdateSFYZZT();
    int TakeVerifying(const INsrItems &persons, bool failedToo, INsrItems &candidates) const;

    std::unique_ptr<Ui::NsrMgrView> m_ui;
    ITaxNsrManager *m_persons;
    Ref<INsrItems> m_found; // in the order of the register
    TVSTGridViewer *m_grid = nullptr;
    QAbstractButton *m_download = nullptr; // in the middle of an empty register
    std::unique_ptr<TVSTLayout> m_layout;
    bool m_foreign = false;
    bool m_loaded = false;
};
