#pragma once

#include "controls/forms/CustomedDlg.h"
#include "interfaces/workbench/ICompanyViews.h"

#include <QHash>

#include <memory>
#include <vector>

class TVSTGridViewer;
struct TVSTCell;
struct TVSTColumn;

// Set while a company is being chosen, until the home page shows it: no questions about leaving meanwhile.
extern bool CompanySwitchPending;

namespace Ui {
class CompanyMgrView;
}

// The companies of this installation: choose, add, delete, arrange, remark. It lives as long as its module.
class TFrmCompanyMgrView final : public Tfrm_CustomedDlg, public ICompanySelectView {
    Q_OBJECT

public:
    TFrmCompanyMgrView();
    ~TFrmCompanyMgrView() override;

    Ref<IKjywrInfo> Select() override;
    Ref<IKjywrInfo> Select(TLoginKind kind, IKjywrInfo *company, const QString &parameters) override;

    void AddRef() const noexcept override { }
    void Release() const noexcept override { }

private:
    // Of a company's declaration of comprehensive income.
    struct State {
        QString caption = QStringLiteral("待申报");
        bool declared = false;
    };

    Ref<IKjywrInfo> Choose();
    bool IsManaging() const;
    void InitGrid();
    void RefreshKjywrInfos(); // the list anew, by the filters
    void LoadDeclareStates();
    void ShowRows();
    int NamesWidth() const;
    void UpdateKjywrInfoTip();
    void UpdateButtons();

    bool CheckAuth(TLoginKind kind, IKjywrInfo *company);
    void EnterKjywrInfo(IKjywrInfo *company);
    void AddCompany();
    void DeleteCompanies();
    void MoveFocused(int by);
    void SortBy(const TVSTColumn &column, bool ascending);
    void SaveOrder();
    QString CellText(const TVSTCell &cell) const;
    QString DeclareState(const IKjywrInfo *company) const;
    QString BusinessState(const IKjywrInfo *company) const;

    std::unique_ptr<Ui::CompanyMgrView> m_ui;
    TVSTGridViewer *m_grid;
    std::vector<Ref<IKjywrInfo>> m_rows; // as shown
    QHash<int, State> m_states; // by company key
    QHash<int, State> m_businessStates; // of advance declarations of business income
    Ref<IKjywrInfo> m_chosen;
    QString m_parameters;
    bool m_filtered = false;
    bool m_orderChanged = false;
};
