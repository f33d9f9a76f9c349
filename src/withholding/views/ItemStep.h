#pragma once

#include "income/views/StepList.h"

// The fourteen income items, with what is filled in.
class Tfrm_SelectSDXM final : public TStepList {
public:
    Tfrm_SelectSDXM(ViewId declaration, QWidget *parent);

    void Refresh() override;

protected:
    QString Text(const TVSTCell &cell) const override;
    QString Code(const IBusinessObject &row) const override;
    void Fill(IBusinessObject *row) override;
    void Clear(IBusinessObject *row) override;
};
