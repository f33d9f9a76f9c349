#pragma once

#include "controls/forms/CustomedViewer.h"
#include "controls/grid/GridViewer.h"
#include "interfaces/income/IGQZRFB_Manager.h"

#include <memory>

class TKRVEdit;
class TVSTEditLink;

namespace Ui {
class ShareTransferEdit;
}

// One transfer of shares: the company whose shares changed hands, and a row for each contract. It is edited in a
// copy; leaving it for another one or for the list asks for unsaved changes. The sender is told when it closes.
class Tfrm_GQZRFBEditor final : public Tfrm_CustomedViewer {
    Q_OBJECT

public:
    Tfrm_GQZRFBEditor(ViewId sender, int index); // of the record in the manager's list
    ~Tfrm_GQZRFBEditor() override;

    bool CanClose() override;

protected:
    void showEvent(QShowEvent *event) override;

private:
    void CreateGrid();
    void LoadRecord();
    void FillForm();
    void ReadForm();
    void ShowRows(IBusinessObject *selected = nullptr);
    void UpdateNavigation();
    void Step(int step);
    bool Save(bool asked); // whether the form may go on to something else

    bool IsDeclaredByCompany() const; // the one that changed hands
    void ChooseDeclarant(bool company);
    void ResetCompany();
    Ref<IGQZR_MXItem> NewRow(bool ofCompany) const;
    void AddRow();
    void DeleteRow();

    QString GetCellText(const TVSTCell &cell) const;
    bool CanEdit(const TVSTCell &cell) const;
    std::unique_ptr<TVSTEditLink> NewEditor(const TVSTCell &cell) const;
    bool TakeText(const TVSTCell &cell, const QString &text);
    void ChangeTransferee(IGQZR_MXItem &row, int kind) const;

    const std::unique_ptr<Ui::ShareTransferEdit> m_ui;
    ViewId m_sender;
    int m_index;
    TVSTGridViewer *m_grid = nullptr;
    QList<TKRVEdit *> m_edits; // each shows the property that its name ends with
    Ref<IGQZR_Item> m_baseline; // as it was loaded or saved
    Ref<IGQZR_Item> m_record;
    QString m_registration; // of the company, which no field shows
    bool m_readOnly;
    bool m_filling = false;
};
