#pragma once

#include "Schedules.h"
#include "StepList.h"

#include <map>

// The attached schedules that the installation offers, with how far they are filled in.
class TScheduleStep final : public TStepList {
public:
    TScheduleStep(ViewId declaration, QWidget *parent);

    void Enter(bool byUser) override;
    void Refresh() override;

protected:
    QString Text(const TVSTCell &cell) const override;
    void Fill(IBusinessObject *row) override;

private:
    enum TColumn { Name, State, Persons, Amount, Link };

    std::vector<TColumn> m_shown;
    std::map<const IBusinessObject *, TScheduleState> m_states;
};

QString ScheduleAttention(); // "(有附表待完善)", or nothing
