/*
 * Declares the manager that loads, verifies, saves and cleans up donation schedules for the kind
 * of donation it is given. It adds no data members of its own, so schedules travel through the
 * parameters: LoadMonth fills two lists, the second of which is meant for DeleteInvalid.
 */
#pragma once

#include "ScheduleManager.h"
#include "interfaces/income/IKRV_ScheduleManager.h"

// The donation schedules of all declarations. They are read anew each time.
class INCOME_API TKRV_ScheduleManager final : public TScheduleManager, public IKRV_ScheduleManager {
public:
    TKRV_ScheduleManager() : TScheduleManager("TKRV_ScheduleManager") { }

    // The pointer is borrowed, as m_error keeps the reference.
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }
    Ref<IDonationSchedule> NewSchedule() override;
    ResultCode LoadMonth(Ref<IDonationSchedules> &schedules, Ref<IDonationSchedules> &invalid, IProgressView *progress,
                         const QString &month, TDonationKind kind, bool reload) override;
    ResultCode Load(Ref<IDonationSchedule> &schedule, TDonationKind kind, const QString &nsrid, const QDate &from,
                    const QDate &to) override;
    ResultCode Verify(IDonationSchedule *schedule) override;
    ResultCode Save(IDonationSchedule *schedule, TDonationKind kind) override;
    ResultCode DeleteInvalid(IDonationSchedules *invalid) override;
    bool CanDeclare(IDonationSchedules *schedules) override;
};
