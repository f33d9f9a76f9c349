#pragma once

#include "interfaces/globals/IKjywrInfo.h"

#include <QWidget>

class QFormLayout;
class QLabel;
class QSpinBox;
class TKRVCheckBox;
class TKRVEdit;
class TTaxNumber;

// A step of the registration wizard.
class TFrameRegBase : public QWidget {
    Q_OBJECT

public:
    virtual void InitFrame() { } // whenever the step comes up
    virtual bool SaveInfo() = 0; // false, after a message, stays on the step

protected:
    explicit TFrameRegBase(const QString &note);

    QFormLayout *Form() const { return m_form; }

private:
    QFormLayout *m_form;
};

// The company by its tax number.
class TFrameBaseInfo_STD final : public TFrameRegBase {
    Q_OBJECT

public:
    TFrameBaseInfo_STD();

    void InitFrame() override;
    bool SaveInfo() override;

signals:
    void Registered(IKjywrInfo *company);

private:
    TTaxNumber *m_number;
};

// What the tax authority says about it.
class TframeTaxInfo final : public TFrameRegBase {
    Q_OBJECT

public:
    TframeTaxInfo();

    void InitFrame() override;
    bool SaveInfo() override { return true; }

private:
    QLabel *AddLabel(const char *name, const QString &caption);

    QLabel *m_name;
    QLabel *m_place;
    QLabel *m_validity;
    QLabel *m_wage;
    QLabel *m_fund;
};

// The person who declares.
class TframeTaxorCollect final : public TFrameRegBase {
    Q_OBJECT

public:
    TframeTaxorCollect();

    void InitFrame() override;
    bool SaveInfo() override;

private:
    TKRVEdit *AddEdit(const char *name, const QString &caption, int maxLength);
    bool CheckInput();
    bool HandOver();

    TKRVEdit *m_name;
    TKRVEdit *m_mobile;
    TKRVEdit *m_telephone;
    TKRVEdit *m_address;
};

// Copies of the database.
class TframeDBBackup final : public TFrameRegBase {
    Q_OBJECT

public:
    TframeDBBackup();

    bool SaveInfo() override;

private:
    void ShowSettings(const QString &settings);
    QString Settings() const;
    QString CountFault() const; // empty for a number of copies that can be kept

    TKRVCheckBox *m_enabled;
    TKRVCheckBox *m_remind;
    TKRVCheckBox *m_keepLast;
    QSpinBox *m_count;
    TKRVEdit *m_folder;
};
