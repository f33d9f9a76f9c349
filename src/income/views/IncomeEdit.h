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
    enum Kind { Amount, Computed, Choice, Text };

    const char *property;
    const char *control;
    const char *caption;
    Kind kind = Amount;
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

    void Prepare(IIncomeItemManager *manager, IIncomeRow *listRow);
    bool Execute(TMode mode); // true when something was saved
    void reject() override; // asks for unsaved changes

protected:
    explicit TIncomeEdit(const char *name);

    // The form, from top to bottom; three fields stand on a line.
    using RadioPair = std::pair<TKRVRadioButton *, TKRVRadioButton *>;
    RadioPair AddRadioPair(const char *name, const QString &caption, const QStringList &names,
                           const QStringList &captions, int span = 3);
    // Income of many small payments may be declared in one row without a person, once that is activated.
    void AddFilingKind(const char *activation, const char *name, const QStringList &names);
    void AddPerson();
    void AddIncome(const char *itemChoice, std::initializer_list<TRowField> more = {});
    void AddDeductions(std::initializer_list<TRowField> fields);
    void AddTax();

    // What the kinds differ in.
    virtual QStringList Items() const = 0; // that a new row can have
    virtual void StartItem(IIncomeRow &) { } // defaults of a row whose item was chosen
    virtual QString Choices(const QString &property); // one a line
    virtual bool IsEditable(const QString &property, const QString &sdxm) const;
    virtual void AfterShowData(const QString &, bool) { } // the row's item, and whether it can be changed
    virtual bool IsClosed(const QString &) const { return false; } // no row of the item can be saved any more

    IIncomeRow *Row() const { return m_row.Get(); }
    bool IsFilling() const { return m_filling; } // the form shows the row: what changes now is not the user's
    void ComputeAndShow(const QWidget *changed = nullptr);

private:
    struct Binding {
        TRowField field;
        QWidget *control;
        QString Property() const { return QString::fromLatin1(field.property); }
    };

    void AddGroup(const char *caption, std::initializer_list<TRowField> fields = {});
    void AddFields(std::initializer_list<TRowField> fields);
    QWidget *AddCell(const QString &caption, QWidget *control, int span = 1);
    QWidget *NewControl(const TRowField &field);

    void LoadPersonLookup();
    void FocusPerson();
    void ChoosePerson(INsrItem *person);
    void SwitchFilingKind(bool summary);
    void ShowPerson();
    bool IsSummary() const;

    Ref<IIncomeRow> NewRow(const QString &sdxm);
    QString ChosenItem() const;
    void ExplainIncome();
    void FillItemChoice();
    void ChooseItem();
    void StartRow(); // empty, for the next person
    bool ReadControl(const Binding &binding);
    void Change(const Binding &binding);
    void ShowRow(const QWidget *except = nullptr);
    void ShowValue(const Binding &binding);
    void UpdateStates();

    bool CheckBeforeSave();
    bool ShowFindings();
    void ClearFindings();
    void ShowTips(const QString &text, QRgb colour);
    bool DoSave();
    void Stored(bool added);
    QWidget *GetDataControl(const QString &property) const;

    IIncomeItemManager *m_manager = nullptr;
    TMode m_mode = fmNew;
    Ref<IIncomeRow> m_row;
    Ref<IIncomeRow> m_listRow;
    Ref<INsrItem> m_person;
    Ref<INsrItems> m_persons; // behind the entries of the search boxes
    size_t m_personsHash = 0;
    bool m_hasNumbers = false; // anybody has a work number
    bool m_exists = false; // the person has a stored row of this item, which is edited instead
    bool m_saved = false;
    bool m_filling = false;
    QString m_snapshot;
    QString m_activation; // of rows without a person

    TFollowHintMgr m_help;
    QGridLayout *m_grid;
    QLabel *m_tips;
    QLabel *m_replaced = nullptr; // what saving would overwrite
    std::vector<Binding> m_bindings;
    std::map<QString, TIntelligentSearch *> m_search; // by property
    TKRVEdit *m_document = nullptr;
    TKRVDateEdit *m_from = nullptr;
    TKRVDateEdit *m_to = nullptr;
    TKRVComboBox *m_items = nullptr;
    RadioPair m_filingKind;
    QLabel *m_summaryHint = nullptr;
    TKRVSpeedButton *m_save;
};
