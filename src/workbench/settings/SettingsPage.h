#pragma once

#include "controls/forms/CustomedViewer.h"
#include "interfaces/workbench/SettingsPages.h"

class QAbstractButton;
class QFormLayout;
class QLabel;
class QVBoxLayout;

// Puts a page into the system settings, from the file that holds it:
//
//   static const SettingsEntry page({"M9302-02-01-00-00", "单位信息", 10, &ShowCompanyInfo});
class SettingsEntry {
public:
    explicit SettingsEntry(const SettingsPageInfo &page);
};

// One of several choices, with what it means. A click anywhere in it takes it.
class TChoicePanel final : public QWidget {
    Q_OBJECT

public:
    TChoicePanel(const char *name, const QString &title, const QString &explanation);

    QAbstractButton *Button() const { return m_button; }
    bool IsChosen() const;
    void Choose();

protected:
    void paintEvent(QPaintEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    QAbstractButton *m_button;
};

// A page of the system settings: texts and controls below each other, what is done about them at the end.
class TSettingsPage : public Tfrm_CustomedViewer {
    Q_OBJECT

protected:
    explicit TSettingsPage(const char *moduleCode);

    QVBoxLayout *Column() const { return m_column; }
    QLabel *AddText(const QString &text, bool heading = false);
    void AddChoices(std::initializer_list<TChoicePanel *> choices); // of which one holds
    QFormLayout *AddForm();
    // Below everything, to the left. It waits disabled until the action has ended; what an exception says goes to
    // the log.
    QAbstractButton *AddButton(const char *name, const QString &caption, const std::function<void()> &action);
    void End() const; // after the last control

private:
    QVBoxLayout *m_column;
};
