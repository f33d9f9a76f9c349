#pragma once

#include "interfaces/frame/IBusinessObject.h"
#include "interfaces/frame/IItems.h"
#include "interfaces/frame/Money.h"

#include <QDate>
#include <QList>

struct IErrorInfo;
struct INsrItem;
struct IProgressView;

// Whose donations they are.
enum TDonationKind {
    dkComprehensive = 1,
    dkClassified = 2,
    dkNonResident = 3,
    dkBusinessAdvance = 4,
    dkBusinessAnnual = 6,
};

// One donation. SZDW names the body that got it, KCBL is a code of IKCBLCodeDict (1: 30 %, 2: all of it),
// KCJE what is deducted for it.
struct IDonationItem : virtual IBusinessObject {
    virtual QString SZDWSZSF() const = 0;
    virtual QString JZPZH() const = 0;
    virtual QString SZDWMC() const = 0;
    virtual QString SZDWNSRSBH() const = 0;
    virtual QDate JZRQ() const = 0;
    virtual Money JZJE() const = 0;
    virtual int KCBL() const = 0;
    virtual QString BZ() const = 0;
    virtual QString SDXM() const = 0;
    virtual Money KCJE() const = 0;
    virtual QDate SKSSQQ() const = 0;
    virtual QDate SKSSQZ() const = 0;

    virtual void SetSZDWSZSF(const QString &value) = 0;
    virtual void SetJZPZH(const QString &value) = 0;
    virtual void SetSZDWMC(const QString &value) = 0;
    virtual void SetSZDWNSRSBH(const QString &value) = 0;
    virtual void SetJZRQ(const QDate &value) = 0;
    virtual void SetJZJE(Money value) = 0;
    virtual void SetKCBL(int value) = 0;
    virtual void SetBZ(const QString &value) = 0;
    virtual void SetSDXM(const QString &value) = 0;
    virtual void SetKCJE(Money value) = 0;
    virtual void SetSKSSQQ(const QDate &value) = 0;
    virtual void SetSKSSQZ(const QDate &value) = 0;
};

struct IDonationItems : virtual IItems {
    virtual IDonationItem *GetItem(int index) const = 0;
    virtual Ref<IDonationItem> NewItem() = 0; // not in the list yet
};

// The donations of one person in one period.
struct IDonationSchedule : virtual IBusinessObject {
    virtual INsrItem *GetNsr() const = 0; // null when the person left the register
    virtual QString NSRID() const = 0;
    virtual QString SDYF() const = 0;
    virtual IDonationItems *GetItems() = 0;
    // What the income rows deduct, in all and by income item, and how far the donations make it up.
    virtual Money GetRequired() const = 0;
    virtual QList<std::pair<QString, Money>> GetRequiredItems() const = 0;
    virtual int GetTXZT() const = 0; // TFillState
    // As they are declared: a donation that several income items deduct in as many parts. Of a loaded month.
    virtual IDonationItems *GetDeclaredItems() = 0;
    virtual void SetNSRID(const QString &value) = 0;
    virtual void SetSDYF(const QString &value) = 0;
    virtual void SetBase(Money value) = 0; // the income that the limits are taken from
    virtual Money GetLimit() const = 0;
    virtual Money GetItemLimit(int index) const = 0;
    virtual void SetPeriod(const QDate &from, const QDate &to) = 0; // of business income, which has no SDYF
};

struct IDonationSchedules : virtual IItems {
    virtual IDonationSchedule *GetSchedule(int index) const = 0;
    virtual int GetTXZT() const = 0; // 1 unfilled, 2 filled, 3 partly, 4 nothing to fill
    virtual int GetPersonCount() const = 0;
    virtual Money GetTotal() const = 0; // of what counts towards what is required
};

// The donation schedules of all declarations, kept in one store. Results are 0, or -1 with the reason in
// the error info.
struct IKRV_ScheduleManager : virtual IBusinessObject {
    static constexpr char Guid[] = "{5E910801-BD8B-4DA2-B5CE-63B6417A4D4D}";

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual Ref<IDonationSchedule> NewSchedule() = 0;
    // The persons whose income rows deduct donations. invalid gets the stored donations that no row deducts.
    virtual ResultCode LoadMonth(Ref<IDonationSchedules> &schedules, Ref<IDonationSchedules> &invalid,
                                 IProgressView *progress, const QString &month, TDonationKind kind,
                                 bool reload = false) = 0;
    virtual ResultCode Load(Ref<IDonationSchedule> &schedule, TDonationKind kind, const QString &nsrid,
                            const QDate &from, const QDate &to) = 0;
    virtual ResultCode Verify(IDonationSchedule *schedule) = 0; // of a loaded month
    virtual ResultCode Save(IDonationSchedule *schedule, TDonationKind kind) = 0; // replaces what is stored
    virtual ResultCode DeleteInvalid(IDonationSchedules *invalid) = 0;
    // False with the reasons in the error info, maybe in a file that its message names.
    virtual bool CanDeclare(IDonationSchedules *schedules) = 0;
};
