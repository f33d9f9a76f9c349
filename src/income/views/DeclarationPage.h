#pragma once

#include "StepPage.h"

#include <QPointer>

#include <vector>

class QLabel;
class QStackedWidget;
class TGuideButton;

// The month's declaration, step by step; ThisDeclaration has the steps.
class TDeclarationPage final : public Tfrm_CustomedViewer {
    Q_OBJECT

public:
    TDeclarationPage();

protected:
    bool event(QEvent *event) override;
    void showEvent(QShowEvent *event) override;

private:
    struct TStep {
        const TDeclarationStep *Info;
        QLabel *Arrow; // before the button; none before the first
        TGuideButton *Button;
        QPointer<TStepPage> Page;
    };

    void AddSteps(QWidget *guide);
    void FirstShow();
    void Shown();
    void GoToStep(size_t number, bool byUser); // from 1
    void DataChanged();
    void ShowAttention();

    std::vector<TStep> m_steps;
    QStackedWidget *m_pages;
    size_t m_step = 0; // none before the page is shown
    bool m_shown = false;
    bool m_stale = false; // something changed while another view covered this one
};
