#pragma once

#include "controls/forms/CustomedDlg.h"
#include "controls/forms/FollowHelp.h"
#include "interfaces/income/IIncomeItemManager.h"
#include "interfaces/income/IIncomeRow.h"
#include "interfaces/taxpayer/INsrItems.h"

#include <map>

class QGridLayout;
class QLabel;
class TIntelligentSearch;
class TKRVComboBox;
class TKRVDateEdit;
class TKRVEdit;
class TKRVRadioButton;

// A property of the row and the control that shows it.
struct TRowField {
    enum Kind { Amount, Computed, Choice, Text, Count };

    const char *property;
    const char *control;
    const char *caption;
    Kind kind = Amount;
    int span = 1; // columns of the form; a text takes the rest of the line
};

// Enters, changes or shows one income row: first the person, then the income item, then the amounts. The row
// computes its tax after every change. After a new row was saved the form is ready for the next one.
//
// Each kind of income lays out its own form in the constructor and adds the rules of its items.
class TIncomeEdit : public Tfrm_CustomedDlg {
    Q_OBJECT

public:
    enum TMode { fmNew, fmEdit, fmView };

    std::function<void(bool added)> OnSaved;
    // Moves the list's selection to a neighbour and gives its row. isLast: none follows in that direction.
    std::function<IIncomeRow *(bool forward, bool &isLast)> OnNavigate;

    void Prepare(IIncomeItemManager *manager, IIncomeRow *listRow);
    bool Execute(TMode mode); // true when something was saved
    void reject() override; // asks for unsaved changes

protected:
    // A high form has its headings beside the fields.
    explicit TIncomeEdit(const char *name, int columns = 3, bool isHigh = false);

    // The form, from top to bottom; so many fields stand on a line.
    using RadioPair = std::pair<TKRVRadioButton *, TKRVRadioButton *>;
    RadioPair AddRadioPair(const char *name, const QString &caption, const QStringList &names,
                           const QStringList &captions, int span = 3);
    // Income of many small payments may be declared in one row without a person, once that is activated.
    void AddFilingKind(const char *activation, const char *name, const QStringList &names);
    void AddPerson();
    void AddPeriod();
    void AddIncome(const char *itemChoice, const std::vector<TRowField> &more = {});
    void AddDeductions(const std::vector<TRowField> &fields);
    void AddTax();
    // Its parts, for forms that look different.
    void AddGroup(const char *caption, const std::vector<TRowField> &fields = {});
    void AddFields(const std::vector<TRowField> &fields);
    void AddItemChoice(const char *name, int span = 2); // 0: out of sight, where there is no choice
    void AddReplaced(bool besideNote = false);
    QLabel *AddNote(const char *name, QRgb colour); // a line of its own
    QWidget *AddCell(const QString &caption, QWidget *control, int span = 1);

    // What the kinds differ in.
    virtual QStringList Items() const = 0; // that a new row can have
    virtual QString ItemOf(const INsrItem &) const { return {}; } // where the person leaves no choice
    virtual QString HelpModule() const;
    virtual QString Subject() const; // in the title
    virtual void StartItem(IIncomeRow &) { } // defaults of a row whose item was chosen
    virtual QString Choices(const QString &property); // one a line
    virtual QString ChoiceCodes(const QString &property); // of these, where the row holds codes
    virtual QString ShownValue(const QString &property) const;
    virtual bool IsEditable(const QString &property, const QString &sdxm) const;
    // Why the row can't be shown: as the neighbour in a direction (1 or -1) or as the first one.
    virtual QString WhyNot(IIncomeRow &, int) const { return {}; }
    virtual void RowLoaded() { } // a new row, a stored one or a neighbour
    virtual QString Objection(const QString &) const { return {}; } // to what the user has just entered
    virtual bool CheckEntered() { return true; } // before the manager checks the row
    virtual bool ConfirmNew(bool &) { return true; } // may turn the new row into a change of a stored one
    virtual void AfterShowData(const QString &, bool) { } // the row's item, and whether it can be changed
    virtual bool IsClosed(const QString &) const { return false; } // no row of the item can be saved any more

    IIncomeItemManager *Manager() const { return m_manager; }
    IIncomeRow *Row() const { return m_row.Get(); }
    const INsrItem *Person() const { return m_person.Get(); } // that was chosen for a new row
    TMode Mode() const { return m_mode; }
    QWidget *GetDataControl(const QString &property) const;
    TKRVComboBox *ItemChoice() const { return m_items; }
    QString ChosenItem() const;
    bool IsFilling() const { return m_filling; } // the form shows the row: what changes now is not the user's
    void ComputeAndShow(const QWidget *changed = nullptr);

private:
    struct Binding {
        TRowField field;
        QWidget *control;
        QString Property() const { return QString::fromLatin1(field.property); }
    };

    QWidget *NewControl(const TRowField &field);

    void LoadPersonLookup();
    void FocusStart();
    void FocusFirstField();
    void ChoosePerson(INsrItem *person);
    void SwitchFilingKind(bool summary);
    void ShowPerson();
    bool IsSummary() const;

    Ref<IIncomeRow> NewRow(const QString &sdxm);
    void ExplainIncome();
    void FillItemChoice();
    void ChooseItem();
    void ChooseFirstItem();
    void StartRow(); // empty, for the next person
    bool ReadControl(const Binding &binding);
    void Change(const Binding &binding);
    int Verify();
    void RecheckFindings();
    void ShowRow(const QWidget *except = nullptr);
    void ShowValue(const Binding &binding);
    void UpdateStates();

    void GoToNeighbour(bool forward);
    bool SaveChanges(); // asks; false when the user stays
    bool CheckBeforeSave();
    bool ShowFindings();
    void ClearFindings();
    void ShowTips(const QString &text, QRgb colour);
    bool DoSave();
    void Stored(bool added);

    IIncomeItemManager *m_manager = nullptr;
    TMode m_mode = fmNew;
    Ref<IIncomeRow> m_row;
    Ref<IIncomeRow> m_listRow;
    Ref<INsrItem> m_person;
    Ref<INsrItems> m_persons; // behind the entries of the search boxes
    size_t m_personsHash = 0;
    bool m_hasNumbers = false; // everybody has a work number
    bool m_exists = false; // the person has a stored row of this item, which is edited instead
    bool m_saved = false;
    bool m_filling = false;
    QString m_snapshot;
    QString m_activation; // of rows without a person

    const int m_columns;
    const int m_first; // of the grid's columns, behind the headings where these stand beside the fields
    TFollowHintMgr m_help;
    QGridLayout *m_grid;
    QLabel *m_tips;
    QStringList m_findings; // that it shows
    QLabel *m_replaced = nullptr; // what saving would overwrite
    std::vector<Binding> m_bindings;
    std::map<QString, TIntelligentSearch *> m_search; // by property
    TKRVEdit *m_document = nullptr;
    TKRVDateEdit *m_from = nullptr;
    TKRVDateEdit *m_to = nullptr;
    TKRVComboBox *m_items = nullptr;
    RadioPair m_filingKind;
    QLabel *m_summaryHint = nullptr;
    TKRVSpeedButton *m_previous;
    TKRVSpeedButton *m_next;
    TKRVSpeedButton *m_save;
};
