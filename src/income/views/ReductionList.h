#pragma once

#include "controls/forms/CustomedViewer.h"
#include "controls/grid/GridViewer.h"
#include "interfaces/income/IKRV_JMXXManager.h"

#include <QTimer>

#include <memory>

namespace Ui {
class ReductionList;
}

// The month's reduction schedule: what each person claims of an income item, by reductions of tax and by exempt
// income, and how far it is filled in. The sender is told when it closes.
class TfrmJMSXMgr final : public Tfrm_CustomedViewer {
    Q_OBJECT

public:
    explicit TfrmJMSXMgr(ViewId sender);
    ~TfrmJMSXMgr() override;

protected:
    void showEvent(QShowEvent *event) override;

private:
    enum TKind { None = -1, Reduced = 0, Exempt = 1 }; // JMFS

    void InitForm();
    void BuildGrid();
    void Load(); // whenever the view comes up: other views may have changed the month
    void ShowKind(TKind kind);
    bool Query(TKind kind);
    void ShowTotals();
    QString CellText(const TVSTCell &cell) const;
    void Edit(const IBusinessObject *row);
    void GoOn(); // to the sending of the declaration

    std::unique_ptr<Ui::ReductionList> m_ui;
    IKRV_JMXXManager *m_manager;
    Ref<IKRV_JMSummarys> m_summarys;
    ViewId m_sender;
    TVSTGridViewer *m_grid = nullptr;
    QTimer m_tmrInit;
    TKind m_kind = None;
    bool m_declared = false;
};
