#pragma once

#include "HostFrame.h"
#include "QuietTimer.h"

#include <QHash>
#include <QMainWindow>

#include <functional>

class Navigation;
class Page;
class QLabel;
class QPushButton;
class QStackedWidget;
class TMenuManager;
class TPlatformManager;
class TopBar;

// Menu on the left, the views of the modules beside it. Each function has one view at a time.
class MainWindow final : public QMainWindow, public HostFrame {
    Q_OBJECT

public:
    MainWindow(TPlatformManager &platform, TMenuManager &menu);
    ~MainWindow() override;

    // Asked when all views have closed; false keeps the window open.
    std::function<bool()> OnLeave;

    // An entry of the bar above, shown as long as the condition holds.
    void AddCommand(const QString &title, const QString &icon, const std::function<void()> &action,
                    const std::function<bool()> &condition = {});
    std::function<void()> OnHelp; // F1
    std::function<void()> OnLoginState; // a click on the state of an offline login

    ViewId Id() const override { return m_id; }
    void ShowView(ViewId view, const QString &code, bool closeOld) override;
    bool LeavePage(const QString &code) override;
    QString CurrentFunction() const override;
    bool CloseOtherViews(ViewId except = 0) override;
    void ShowStatusText(const QString &text) override;
    void UpdateMenu() override;

protected:
    bool event(QEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

private:
    void FitScreen();
    void Run(const QString &code);
    bool Close(Page *page); // false when it wants to stay
    bool ReturnTo(const QString &code); // false when there is nothing to return to
    bool LeaveArea(const QString &code);
    void LeaveMonth(const QString &code);
    Page *At(int index) const;
    Page *Current() const; // null while there is no view
    Page *HomePage() const; // null until somebody has come in
    Page *PageOf(const QString &code) const; // null when there is none
    bool IsAtWork() const; // a page of it
    void ShowCompany();
    bool LeaveViews(ViewId except);

    TPlatformManager &m_platform;
    TMenuManager &m_menuManager;
    const ViewId m_id;
    Navigation *m_menu;
    TopBar *m_bar;
    QPushButton *m_messages;
    QStackedWidget *m_pages;
    QLabel *m_status;
    QString m_running; // the function that is being opened from the menu
    bool m_leaves = false; // as soon as no page is at work
    QuietTimer m_quiet;
};
