#pragma once

#include "StepList.h"
#include "interfaces/income/IIncomeItemManager.h"

// The income items that the installation offers, with what is filled in.
class TIncomeStep final : public TStepList {
public:
    TIncomeStep(ViewId declaration, QWidget *parent);

    void Refresh() override;

protected:
    QString Text(const TVSTCell &cell) const override;
    bool CanFill(IBusinessObject *row) const override;
    void Fill(IBusinessObject *row) override;
    void Clear(IBusinessObject *row) override;
};

// Asks, and deletes the month's rows of an income item. A declared month keeps them.
bool ClearIncomeItem(IIncomeItemManager &manager);
