#pragma once

#include "Schedules.h"
#include "controls/forms/CustomedViewer.h"
#include "controls/grid/GridViewer.h"

#include <QPointer>

#include <map>
#include <memory>

class TGuideButton;
class TSendingPage;

namespace Ui {
class DeclarationPage;
}

// The month's declaration in three steps: the income items, the attached schedules, and sending.
class TDeclarationPage final : public Tfrm_CustomedViewer {
    Q_OBJECT

public:
    TDeclarationPage();
    ~TDeclarationPage() override;

protected:
    bool event(QEvent *event) override;
    void showEvent(QShowEvent *event) override;

private:
    enum TStep { Income = 1, Schedules = 2, Sending = 3 };

    TVSTGridViewer *BuildGrid(QWidget *panel, std::initializer_list<TVSTColumn> columns,
                              QString (TDeclarationPage::*text)(const TVSTCell &) const);
    void BuildIncomeGrid();
    void BuildScheduleGrid();
    void FirstShow();
    void GoToStep(TStep step);
    void ReloadData();

    void ShowReports();
    void ShowSchedules(); // their states, and the hint on the second step
    QString ReportText(const TVSTCell &cell) const;
    QString ScheduleText(const TVSTCell &cell) const;
    void DoFillAction(IBusinessObject *row);
    void DoDeleteAction(IBusinessObject *row);

    std::unique_ptr<Ui::DeclarationPage> m_ui;
    std::map<TStep, TGuideButton *> m_steps;
    TVSTGridViewer *m_reports;
    TVSTGridViewer *m_schedules;
    std::map<const IBusinessObject *, TScheduleState> m_states;
    QPointer<TSendingPage> m_sending;
    TStep m_step{}; // none before the page is shown
    bool m_shown = false;
};
