#pragma once

#include "SettingsPage.h"
#include "interfaces/globals/IKjywrInfo.h"

#include <QTimer>

class QComboBox;

// How declarations are secured, and the way to another declaration password.
class Tfrm_DeclareSecuritySet final : public TSettingsPage {
    Q_OBJECT

public:
    Tfrm_DeclareSecuritySet();
    ~Tfrm_DeclareSecuritySet() override;

protected:
    void showEvent(QShowEvent *event) override;

private:
    bool LoadTypes(QString &reason);
    void Save();
    void Lock(); // after too many wrong passwords
    void Tick();

    QComboBox *m_types;
    QAbstractButton *m_modify = nullptr;
    QAbstractButton *m_save = nullptr;
    QLabel *m_time;
    QTimer m_timer;
    int m_seconds = 0;
    bool m_loaded = false;
};

// Declarations go over the network or as files.
class Tfrm_DeclareModeSet final : public TSettingsPage {
    Q_OBJECT

public:
    Tfrm_DeclareModeSet();

private:
    void DoSave();

    TChoicePanel *m_media;
    TChoicePanel *m_network;
};

class Tfrm_PayTaxModelSet final : public TSettingsPage {
    Q_OBJECT

public:
    Tfrm_PayTaxModelSet();

private:
    void Save();

    TChoicePanel *m_agreement;
    TChoicePanel *m_voucher;
};
