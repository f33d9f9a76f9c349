#pragma once

#include "HostFrame.h"

#include <QHash>
#include <QMainWindow>

class Page;
class QLabel;
class QStackedWidget;
class QTreeWidget;
class TMenuManager;
class TPlatformManager;

// Menu on the left, the views of the modules beside it. Each function has one view at a time.
class MainWindow final : public QMainWindow, public HostFrame {
    Q_OBJECT

public:
    MainWindow(TPlatformManager &platform, TMenuManager &menu);
    ~MainWindow() override;

    // Asked when all views have closed; false keeps the window open.
    std::function<bool()> OnLeave;

    ViewId Id() const override { return m_id; }
    void ShowView(ViewId view, const QString &code, bool closeOld) override;
    QString CurrentFunction() const override;
    bool CloseOtherViews() override;
    void ShowStatusText(const QString &text) override;
    void UpdateMenu() override;

protected:
    bool event(QEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

private:
    void Run(const QString &code);
    Page *At(int index) const;
    Page *Current() const; // null while there is no view

    TPlatformManager &m_platform;
    TMenuManager &m_menuManager;
    const ViewId m_id;
    QTreeWidget *m_menu;
    QStackedWidget *m_pages;
    QLabel *m_status;
};
