#pragma once

#include "interfaces/deductions/IKRV_ZXFJKC_ZrrXXManager.h"

#include <QWidget>

enum class EditMode { Add, Edit, Browse };

// One tab of the editor. It works on a header of its own and hands that over when the editor saves.
class TKindForm : public QWidget {
public:
    // Called each time the tab is chosen; what was entered for the same person stays.
    void Open(IKRV_ZXFJKC_ZRRXXItem &item, EditMode mode);

    virtual bool IsChanged() const { return m_isChanged; }
    // Ends what is being typed; false when it can't be taken over.
    virtual bool Leave() { return true; }
    virtual void WriteBack(IKRV_ZXFJKC_ZRRXXItem &item) = 0;
    virtual void TakeFocus() = 0;
    virtual bool OpenMissing() { return false; } // the cell that has to be filled before anything can be saved
    // After a save: what is shown is what is stored.
    void Saved();

protected:
    virtual void Load(IKRV_ZXFJKC_ZRRXXItem &item) = 0;
    virtual void Refresh() = 0;

    void SetChanged() { m_isChanged = true; }
    EditMode Mode() const { return m_mode; }
    INsrItem *Person() const { return m_person.Get(); }
    QString Year() const { return m_year; }

private:
    Ref<INsrItem> m_person;
    QString m_year;
    EditMode m_mode = EditMode::Browse;
    bool m_isChanged = false;
};

// Of the tabs from the left on.
TKindForm *NewSpouseForm();
TKindForm *NewChildrenForm();
TKindForm *NewEducationForm();
TKindForm *NewLoanForm();
TKindForm *NewRentForm();
TKindForm *NewElderForm();
TKindForm *NewInfantForm();
TKindForm *NewIllnessForm();
