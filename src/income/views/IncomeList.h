#pragma once

#include "IncomeEdit.h"
#include "controls/forms/CustomedViewer.h"
#include "controls/grid/GridLayout.h"

#include <QTimer>

#include <memory>

namespace Ui {
class IncomeList;
}

// The rows of one kind of income in the current month, page by page: adds, changes, shows and deletes them. Once
// the month is declared they can only be looked at. The sender is told when it closes.
class TIncomeList final : public Tfrm_CustomedViewer {
    Q_OBJECT

public:
    using NewForm = std::unique_ptr<TIncomeEdit> (*)();

    TIncomeList(const char *name, IIncomeItemManager *manager, NewForm newEditForm, ViewId sender);
    ~TIncomeList() override;

    bool CanClose() override;

protected:
    void showEvent(QShowEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    void InitForm();
    void BuildMenus();
    void CreateGrid();

    void Load(); // whenever the view comes up: other views may have changed the month
    bool CheckBeforeLoad();
    bool DeleteInvalidRows();
    void LoadData(IIncomeRows *unlinked);
    void BuildQueryCondition(IIncomeQueryCondition &condition) const;
    void Search();

    void SortRows();
    void ShowRows(bool firstPage);
    void ShowTotals();
    void ArrangeHeader();
    void UpdateButtons();
    void RefreshAfterSave(bool added);

    TIncomeEdit &EditForm();
    void Add();
    void EditFocusedRow();
    void DeleteRows();
    std::unique_ptr<TVSTEditLink> CreateCellEditor(const TVSTCell &cell);

    std::unique_ptr<Ui::IncomeList> m_ui;
    IIncomeItemManager *m_manager;
    NewForm m_newEditForm;
    ViewId m_sender;
    QTimer m_tmrLoad;
    bool m_declared = false;
    bool m_changed = false;
    TVSTGridViewer *m_grid = nullptr;
    std::unique_ptr<TVSTLayout> m_layout;
    std::unique_ptr<TIncomeEdit> m_editForm; // kept, since it holds every person for its search boxes
};
