#pragma once

#include "controls/forms/CustomedDlg.h"
#include "interfaces/globals/IKjywrInfo.h"

class QLineEdit;

// Changes the declaration password of a company, the current one or not.
class Tfrm_ModifySBMM final : public Tfrm_CustomedDlg {
    Q_OBJECT

public:
    Tfrm_ModifySBMM(IKjywrInfo *company, QWidget *owner);

private:
    QLineEdit *AddPassword(const char *name, const QString &placeholder);
    QString Fault(QLineEdit *&field) const; // what keeps the entries from being sent, and where
    void Save();

    const Ref<IKjywrInfo> m_company;
    QLineEdit *m_old;
    QLineEdit *m_new;
    QLineEdit *m_again;
};

// Lets the user change the declaration password of any company. True when it was changed.
bool ModifyDeclareCode(IKjywrInfo *company, QWidget *owner);

// Says how a lost declaration password is reset, and opens the tax authority's page for it.
void ShowSBMMModSelector();
