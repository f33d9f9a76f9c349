#pragma once

#include "IncomeForms.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/FollowHelp.h"
#include "interfaces/IKRV_FLSD_TaxItem.h"
#include "interfaces/INsrItems.h"

#include <map>

class QGridLayout;
class QLabel;
class TIntelligentSearch;
class TKRVComboBox;
class TKRVDateEdit;
class TKRVEdit;
class TKRVRadioButton;

// Enters, changes or shows one income row: first the person, then the income item, then the amounts. The row
// computes its tax after every change. After a new row was saved the form is ready for the next one.
class TfrmFLSDEdit final : public Tfrm_CustomedDlg {
    Q_OBJECT

public:
    enum TMode { fmNew, fmEdit, fmView };

    explicit TfrmFLSDEdit(const TIncomeForm &form);

    bool Execute(TMode mode, IIncomeRow *listRow = nullptr); // true when something was saved
    std::function<void(bool added)> OnSaved;

    void reject() override; // asks for unsaved changes

private:
    struct Binding {
        const TIncomeField *field;
        QWidget *control;
    };

    // The form.
    QWidget *AddCell(QGridLayout *layout, const QString &caption, QWidget *control, int span = 1);
    void AddGroup(QGridLayout *layout, const QString &caption);
    void AddFields(QGridLayout *layout, const std::vector<TIncomeField> &fields);
    void BuildPersonFields(QGridLayout *layout);
    void BuildVoucherChoice(QGridLayout *layout);

    // The person.
    void LoadPersonLookup();
    void ChoosePerson(INsrItem *person);
    void SwitchFilingKind(bool summary);
    void ShowPerson();
    bool IsSummary() const;

    // The row.
    Ref<IIncomeRow> NewRow(const QString &item);
    void FillItemChoice();
    void ChooseItem();
    void ChooseVoucher(bool provided);
    void StartRow(); // empty, for the next person
    bool ReadField(const Binding &binding);
    void Change(const Binding &binding);
    void ComputeAndShow(const QWidget *changed);
    void ShowRow(const QWidget *except = nullptr);
    void ShowChoice(const TIncomeField &field, TKRVComboBox &box);
    void UpdateStates();
    IKRV_FLSD_TaxItemCCZRSD *Transfer() const { return As<IKRV_FLSD_TaxItemCCZRSD>(m_row.Get()); }

    // Saving.
    bool CheckBeforeSave();
    bool ShowFindings();
    void ClearFindings();
    bool DoSave();
    void Stored(bool added);
    QWidget *ControlOf(const QString &property) const;

    const TIncomeForm &m_form;
    IIncomeItemManager *m_manager = nullptr;
    TMode m_mode = fmNew;
    Ref<IIncomeRow> m_row;
    Ref<IIncomeRow> m_listRow;
    Ref<INsrItem> m_person;
    Ref<INsrItems> m_persons; // behind the entries of the search boxes
    size_t m_personsHash = 0;
    bool m_exists = false; // the person has a stored row of this item, which is edited instead
    bool m_saved = false;
    bool m_filling = false;
    QString m_snapshot;

    TFollowHintMgr m_help;
    std::vector<Binding> m_bindings;
    std::map<QString, TIntelligentSearch *> m_search; // by property
    TKRVEdit *m_document;
    TKRVDateEdit *m_from;
    TKRVDateEdit *m_to;
    TKRVComboBox *m_items;
    TKRVRadioButton *m_detail = nullptr;
    TKRVRadioButton *m_summary = nullptr;
    QLabel *m_summaryHint = nullptr;
    TKRVRadioButton *m_voucher = nullptr;
    TKRVRadioButton *m_noVoucher = nullptr;
    QLabel *m_tips;
    TKRVSpeedButton *m_save;
};
