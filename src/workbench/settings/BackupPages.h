#pragma once

#include "controls/forms/CustomedViewer.h"
#include "interfaces/host/IBackups.h"

class QLabel;
class QTreeWidget;
class TKRVSpeedButton;
class TframeDBBackup;

// Where copies of the database go, how many are kept: the same as in the wizard of the first start.
class Tfrm_AutoBackup final : public Tfrm_CustomedViewer {
    Q_OBJECT

public:
    Tfrm_AutoBackup();

private:
    TframeDBBackup *m_options;
};

// The copies: make one, look into one, go back to one.
class Tfrm_BackupRestore final : public Tfrm_CustomedViewer {
    Q_OBJECT

public:
    Tfrm_BackupRestore();

private:
    TKRVSpeedButton *AddButton(const char *name, const QString &caption, void (Tfrm_BackupRestore::*handler)());
    void Describe(const QString &content); // of a copy
    void ShowCopies();
    QString Chosen() const; // the file of the row, empty without one
    void Make();
    void Look();
    void RestoreChosen();
    void RestoreOther();
    void Restore(const QString &file);

    QList<BackupCopy> m_copies;
    QTreeWidget *m_list;
    QLabel *m_folder;
    QLabel *m_content;
    TKRVSpeedButton *m_make;
    TKRVSpeedButton *m_look;
    TKRVSpeedButton *m_restore;
};
