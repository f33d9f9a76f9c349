#pragma once

#include "controls/forms/CustomedDlg.h"

class QListWidget;
class QStackedWidget;

// The system settings: one page at a time, each from an entry of the workbench module.
class SettingsWindow final : public Tfrm_CustomedDlg {
public:
    // "FunTitle=系统设置;NoVisibleMenus=|M9302-01-01-00-00|M9302-01-02-00-00;" names title and hidden pages,
    // "OnlyMenu=M9302-05-04-00-00" one page.
    // Raises when the module offers no page at all.
    SettingsWindow(const QString &parameters, QWidget *parent);

    void done(int result) override; // the page shown may have a question, as when another one is chosen

private:
    void Show(int row);

    QListWidget *m_titles;
    QStackedWidget *m_pages;
    int m_shown = -1; // row of the page
};
