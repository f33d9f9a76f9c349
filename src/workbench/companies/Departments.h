#pragma once

#include "WindowInterface.h"
#include "controls/forms/CustomedDlg.h"
#include "frame/InterfacedObject.h"
#include "interfaces/workbench/ICompanyViews.h"

class QCheckBox;
class QLabel;
class QTreeWidget;
class TKRVEdit;

// A company can declare by department: it is registered once for each, under numbers of up to three digits.

// The field takes such a number; what is wrong with one that was entered, empty when nothing is.
void TakeDepartmentNumber(TKRVEdit *edit);
QString DepartmentNumberFault(const QString &number);

// Switches that on or off and names the department.
class TFrmAddCompanyBMXX final : public Tfrm_CustomedDlg, public WindowInterface<IBranchSetView> {
    Q_OBJECT

public:
    TFrmAddCompanyBMXX();

    bool BranchSet(IKjywrInfo *company, bool isNew) override;
    bool SetNumber() override;

private:
    TKRVEdit *AddEdit(class QFormLayout *form, const char *name, const QString &caption, const QString &hint,
                      int maxLength);
    bool IsUsed(const QString &number) const; // by another department of the company
    void Save();

    Ref<IKjywrInfo> m_company;
    QLabel *m_which; // department it is about
    QCheckBox *m_enabled;
    TKRVEdit *m_number;
    TKRVEdit *m_name;
};

// The department to enter.
class Tfrm_SelectBM final : public Tfrm_CustomedDlg, public WindowInterface<IDepartmentPicker> {
    Q_OBJECT

public:
    Tfrm_SelectBM();

    Ref<IKjywrInfo> Select(IKjywrInfos *departments) override;

private:
    QTreeWidget *m_list;
};
