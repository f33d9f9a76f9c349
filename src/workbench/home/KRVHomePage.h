#pragma once

#include "controls/forms/CustomedViewer.h"
#include "interfaces/messages/INoticeInfo.h"
#include "interfaces/workbench/HomePageMessages.h"

#include <QTimer>

#include <memory>

class TFlowGridCell;
class TFrmRQ;

namespace Ui {
class KRVHomePage;
}

// The first page after the login: month, functions, messages of the tax authority.
class Tfrm_KRVHomePage final : public Tfrm_CustomedViewer {
    Q_OBJECT

public:
    Tfrm_KRVHomePage();
    ~Tfrm_KRVHomePage() override;

    // 0 started, 1 shown, 3 leaving; other programs read it.
    static void SetCurrentState(int state);

    // What is still asked in the background is given up; nothing writes to the database any more.
    void StopRequests();

    bool UpdateCurrentModule() override;

protected:
    bool event(QEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override; // of the list of messages
    void showEvent(QShowEvent *event) override;

private:
    void FirstShow();
    void InitMenu();
    void InitViewCells();
    void InitNews();
    void OnFinalEvent();
    void Refresh();
    void FetchFeedback();
    void SettlePayments();
    void FetchCompany();
    void AskForDepartment();
    void ShowIncomeMonth();
    void UpdateLoginStateIcon();

    void OnMonthPicked(const QDate &month);
    bool SwitchMonth(const QDate &month);

    void StartNewsFetch();
    void ShowNews();
    void GetMessages(bool load);
    void OpenMessage(int row);
    void ShowMoreMessages();
    void UpdateBadge();

    void ShowOpenTaxes();
    void AskForOpenTaxes();

    // Work may wait for the network; then follows on the main thread, unless the page is gone.
    void InBackground(std::function<void()> work, std::function<void()> then);

    std::unique_ptr<Ui::KRVHomePage> m_ui;
    std::vector<TFlowGridCell *> m_functions;
    std::vector<TFlowGridCell *> m_refreshed;
    TFrmRQ *m_picker;
    QTimer m_newsTimer;
    QTimer m_navigationTimer;
    Ref<INoticeInfos> m_notices;
    QString m_period; // company and month that the page shows
    int m_company = 0; // whose notices were shown
    bool m_shown = false;
};
