#pragma once

#include "controls/forms/CustomedViewer.h"

class QCheckBox;
class QFormLayout;
class QLineEdit;
class QPushButton;

// The settings page for the local password of offline logins.
class Tfrm_LogPwdMgr final : public Tfrm_CustomedViewer {
    Q_OBJECT

public:
    Tfrm_LogPwdMgr();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    QLineEdit *AddPassword(QFormLayout *form, const char *name);
    void ShowState(bool editable); // empties the fields
    void Use(bool use);
    bool Abandon(); // asks for the password first
    QString Fault(QLineEdit *&field) const; // what keeps the entries from being saved, and where
    void Save();

    QCheckBox *m_use;
    QFormLayout *m_form;
    QLineEdit *m_old;
    QLineEdit *m_new;
    QLineEdit *m_again;
    QCheckBox *m_open;
    QPushButton *m_save;
};
