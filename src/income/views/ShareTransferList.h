#pragma once

#include "controls/forms/CustomedViewer.h"
#include "controls/grid/GridViewer.h"
#include "interfaces/income/IGQZRFB_Manager.h"

#include <memory>

namespace Ui {
class ShareTransferList;
}

// The month's transfers of shares, one for each income row that asks for them. Each is filled in in a view of its
// own. The sender is told when the list closes.
class Tfrm_GQZRFBMain final : public Tfrm_CustomedViewer {
    Q_OBJECT

public:
    explicit Tfrm_GQZRFBMain(ViewId sender);
    ~Tfrm_GQZRFBMain() override;

protected:
    void showEvent(QShowEvent *event) override;

private:
    void CreateGrid();
    void ShowRecords();
    bool IsShown(const IGQZR_Item &record) const;
    void DeleteInvalidRecords();
    QString GetCellText(const TVSTCell &cell) const;
    void Edit(IBusinessObject *row);

    const std::unique_ptr<Ui::ShareTransferList> m_ui;
    ViewId m_sender;
    TVSTGridViewer *m_grid = nullptr;
    QString m_sortColumn;
    bool m_ascending = true;
};
