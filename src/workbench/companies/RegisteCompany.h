#pragma once

#include "controls/forms/CustomedDlg.h"
#include "interfaces/workbench/ICompanyViews.h"

#include <vector>

class QPushButton;
class QStackedWidget;
class TFrameRegBase;
class TProcedureFlow;

// The wizard in which a new user registers a company. It lives as long as its module and keeps what was typed.
class TFrmRegisteCompany final : public Tfrm_CustomedDlg, public IRegisterCompanyView {
    Q_OBJECT

public:
    TFrmRegisteCompany();

    int ShowRegiste(Ref<IKjywrInfo> &company) override;
    void reject() override; // asks first

    void AddRef() const noexcept override { }
    void Release() const noexcept override { }

private:
    void NextStep();
    void PriorStep();
    void ShowStep(int index);

    TProcedureFlow *m_flow;
    QStackedWidget *m_pages;
    QPushButton *m_network;
    TKRVSpeedButton *m_prior;
    TKRVSpeedButton *m_next;
    std::vector<TFrameRegBase *> m_frames;
    Ref<IKjywrInfo> m_company; // registered by the first step
};
