#pragma once

#include "WindowInterface.h"
#include "controls/forms/CustomedDlg.h"
#include "interfaces/workbench/ICompanyViews.h"

class QTreeWidget;
class TKRVEdit;

// The choice among several registrations of one tax number.
class TfrmSelectQYXX final : public Tfrm_CustomedDlg, public WindowInterface<IBureauCompanyPicker> {
    Q_OBJECT

public:
    TfrmSelectQYXX();

    Ref<IKjywrInfo> Pick(IKjywrInfos *candidates) override;

private:
    void BuildList();
    void DoSearch();
    void Confirm();
    IKjywrInfo *Chosen() const;

    IKjywrInfos *m_candidates = nullptr; // while the form is open
    std::vector<IKjywrInfo *> m_shown;
    TKRVEdit *m_branch;
    TKRVEdit *m_report;
    QTreeWidget *m_list;
};

QString ShortOffice(const QString &name); // without what all offices are called

// The taxes determined for a company, and its matters in other regions.
void ShowCompanyTaxInfo(IKjywrInfo *company, QWidget *owner);
