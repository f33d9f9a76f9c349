#pragma once

#include "controls/forms/CustomedViewer.h"

class QLabel;
class TKRVEdit;
class TVSTGridViewer;
struct ITaxNsrManager;

// The persons of the register, to look up. While there is none, it offers to fetch those that were reported earlier.
class TfrmNsrMgrView final : public Tfrm_CustomedViewer {
    Q_OBJECT

public:
    TfrmNsrMgrView();

protected:
    void showEvent(QShowEvent *event) override;

private:
    void BuildSearch();
    void BuildGrid();
    void FirstLoad();
    void LoadData();

    ITaxNsrManager *m_persons;
    TKRVEdit *m_number;
    TKRVEdit *m_name;
    TKRVEdit *m_document;
    TVSTGridViewer *m_grid;
    QLabel *m_count;
    bool m_shown = false;
};
