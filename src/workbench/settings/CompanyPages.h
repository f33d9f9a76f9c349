#pragma once

#include "SettingsPage.h"

class QCheckBox;
class TKRVEdit;

// What the tax authority knows of the company, and the number of its department.
class Tfrm_CompanyInfo final : public TSettingsPage {
    Q_OBJECT

public:
    Tfrm_CompanyInfo();

private:
    void Save();

    TKRVEdit *m_department = nullptr; // null for a company that doesn't declare by department
};

// Everybody's special additional deductions, from the tax authority.
class TFrm_ZXFJKCDownload final : public TSettingsPage {
    Q_OBJECT

public:
    TFrm_ZXFJKCDownload();
};

// Where the sums of earlier months come from when the tax of wages is computed.
class Tfrm_TaxBaseSource final : public TSettingsPage {
    Q_OBJECT

public:
    Tfrm_TaxBaseSource();

private:
    void Save();

    TChoicePanel *m_online;
    TChoicePanel *m_local;
};

// Keeps a declaration as a workbook before it is amended.
class Tfrm_AmendBackup final : public TSettingsPage {
    Q_OBJECT

public:
    Tfrm_AmendBackup();

protected:
    bool CanClose() override;

private:
    bool Save(); // false when the folder can't be used

    QCheckBox *m_enabled;
    TKRVEdit *m_folder;
};
