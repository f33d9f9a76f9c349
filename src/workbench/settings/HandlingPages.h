#pragma once

#include "SettingsPage.h"

class QTreeWidget;
class TKRVEdit;

// Brings what the tax authority issues for the company up to date: from the network or from a file.
class Tfrm_TaxInfoMgr final : public TSettingsPage {
    Q_OBJECT

public:
    Tfrm_TaxInfoMgr();

private:
    void SelectRevenueFile();
    void Import();
    void DoSave(const QString &parameters);
    void ShowTimes(const QDateTime &before, const QDateTime &now);

    QTreeWidget *m_items;
    TKRVEdit *m_file;
};

// The operator, as this computer knows them.
class Tfrm_TaxDeclarerInfoMgr final : public TSettingsPage {
    Q_OBJECT

public:
    Tfrm_TaxDeclarerInfoMgr();

private:
    TKRVEdit *AddEdit(QFormLayout *form, const char *name, const QString &caption, int maxLength);
    void Save();

    TKRVEdit *m_name;
    TKRVEdit *m_mobile;
    TKRVEdit *m_telephone;
    TKRVEdit *m_address;
};
