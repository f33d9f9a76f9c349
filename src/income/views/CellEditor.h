#pragma once

#include "controls/grid/EditLink.h"
#include "interfaces/income/IIncomeItemManager.h"

// Changes one value of an income row in the list: the row is computed, checked and saved at once. While that
// fails the cell stays open with what was typed.
class TPropertyEditLink_TaxBase final : public TVSTEditLink {
public:
    TPropertyEditLink_TaxBase(IIncomeItemManager *manager, std::function<void()> afterSave)
        : m_manager(manager), m_afterSave(std::move(afterSave))
    { }

    QWidget *PrepareEdit(QWidget *parent) override;
    bool EndEdit() override;
    void AfterEdit() override;

private:
    bool Save(IIncomeRow &row, const QString &text);

    IIncomeItemManager *m_manager;
    std::function<void()> m_afterSave;
    bool m_saved = false;
};
