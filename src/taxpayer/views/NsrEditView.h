#pragma once

#include "PersonForm.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/FollowHelp.h"

class QLabel;
class QScrollArea;
struct ITaxNsrManager;

// Enters or changes one person of the register. Each field is checked when it is left. A corrected name or number of
// somebody whom the tax authority could not verify goes there before it is stored.
class TfrmNsrEditView final : public Tfrm_CustomedDlg {
    Q_OBJECT

public:
    explicit TfrmNsrEditView(bool foreign);

    bool Execute(INsrItem *person); // null enters a new one; true when one was saved
    QString SavedId() const { return m_person->NSRID(); }
    void reject() override; // asks for unsaved changes

private:
    bool IsChanged() const;
    void Read();
    QString SaveParameters() const;
    QString ChangedIdentity() const;

    void CheckField(QWidget *control);
    void RecheckFault(QWidget *control);
    QString FaultOf(const QString &column);
    QString OtherOwner() const; // of the same document
    void RecheckFaults();
    bool CheckAll();
    bool TakeReported();
    bool AskSinceWhen();
    bool AskReturn(const INsrItem &known);
    bool AskNewDay(const QString &question, const QString &otherwise, bool &isOther);
    bool CheckBeforeSave();
    void GoTo(QWidget *control);

    void Save();
    bool DoSave();
    bool NeedsDeclaring() const;
    bool DeclareNsr();
    QStringList IdentityChanges() const; // for the operation log

    ITaxNsrManager *m_persons;
    PersonForm *m_form;
    QLabel *m_closed; // why nothing, or the name, can be changed
    QScrollArea *m_scroller;
    TKRVSpeedButton *m_save;
    TFollowHintMgr m_help;

    Ref<INsrItem> m_person; // as entered
    Ref<INsrItem> m_stored; // of the register; null for a new one
    QString m_content; // of the fields, when all was saved
    int m_status = 0; // likewise
    bool m_corrected = false; // by the form itself, when it was filled
    QString m_asked; // the document that the tax authority was asked about
    Ref<INsrItem> m_reported; // as it has answered, when the user has taken that over
    // The last submission of a corrected identity that has not been saved yet.
    struct {
        QString name, number, content;
        int state = 0;
        bool done = false;
    } m_declared;
};

// Opens the form of the list's current tab; null enters a new person. Gives the id of who was saved, else nothing.
QString ShowNsrEditView(INsrItem *person);
