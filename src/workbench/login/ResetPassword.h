#pragma once

#include "controls/forms/CustomedDlg.h"

class QComboBox;
class QLineEdit;
class QStackedWidget;

// A new local password for somebody who has forgotten the old one, but knows persons of the register.
class TfrmResetPassword final : public Tfrm_CustomedDlg {
    Q_OBJECT

public:
    TfrmResetPassword(int persons, QWidget *owner);

private:
    struct PersonRow {
        QLineEdit *name;
        QComboBox *documentType;
        QLineEdit *number;
    };

    QWidget *NewIdentityPage(int persons);
    QWidget *NewPasswordPage();
    void NextStep();
    bool CheckIdentity() const;
    bool SavePassword();

    std::vector<PersonRow> m_rows;
    QStackedWidget *m_pages;
    QLineEdit *m_password = nullptr;
    QLineEdit *m_again = nullptr;
    TKRVSpeedButton *m_next;
    TKRVSpeedButton *m_cancel;
};

void ShowResetPassword(QWidget *owner);
