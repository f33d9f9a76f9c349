#pragma once

#include "HostFrame.h"

#include <QHash>
#include <QMainWindow>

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

    ViewId Id() const override { return m_id; }
    void ShowView(ViewId view, const QString &code, bool closeOld) override;
    QString CurrentFunction() const override;
    void CloseOtherViews() override;
    void ShowStatusText(const QString &text) override;
    void UpdateMenu() override;

protected:
    void closeEvent(QCloseEvent *event) override;

private:
    class Page;

    void Run(const QString &code);
    bool Close(Page *page); // false when its view refuses

    TPlatformManager &m_platform;
    TMenuManager &m_menuManager;
    const ViewId m_id;
    QTreeWidget *m_menu;
    QStackedWidget *m_pages;
    QLabel *m_status;
};
