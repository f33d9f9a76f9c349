#pragma once

#include "controls/forms/CustomedViewer.h"
#include "controls/grid/GridViewer.h"
#include "interfaces/pension/IKRV_GryljManager.h"

#include <memory>

namespace Ui {
class GryljMgrView;
}

// What the company's persons pay into their personal pensions in the current year: entered, imported or downloaded,
// and sent to the tax authority, which verifies each voucher.
class TfrmGRYLJMgrView final : public Tfrm_CustomedViewer {
    Q_OBJECT

public:
    TfrmGRYLJMgrView();
    ~TfrmGRYLJMgrView() override;

protected:
    void showEvent(QShowEvent *event) override;

private:
    using Handler = void (TfrmGRYLJMgrView::*)();
    void On(class QAbstractButton *button, const char *operation, Handler handler);
    void InitForm();
    void CreateVSTGrid();
    QString CellText(const TVSTCell &cell) const;

    void Search();
    void LoadLater(); // once the handler that asks for it has ended
    void Load();
    void LoadData();
    void ResetFilter();
    void GetQueryFilter();
    void ShowGridData(bool firstPage);
    Ref<IKRV_GryljItems> SelectedItems() const;
    Ref<IKRV_GryljItems> SourceItems() const; // the selected ones, or all

    void Add();
    void Edit();
    void Declare();
    void Update();
    void Delete();
    void Export();
    void ImportFile();
    void DownloadForm();
    void DownloadAll();
    void DownloadSelected();

    std::unique_ptr<Ui::GryljMgrView> m_ui;
    IKRV_GryljManager *m_manager;
    Ref<IKRV_GryljQueryCondition> m_condition;
    TVSTGridViewer *m_grid = nullptr;
    bool m_loaded = false;
};
