#pragma once

#include "interfaces/frame/IBusinessObject.h"
#include "interfaces/frame/Money.h"

#include <QDateTime>

struct IErrorInfo;
struct INsrItem;

// An open one was sent and may have arrived: until an answer settles it, it can only be sent again.
enum TGryljSubmitState { gssToSubmit = 0, gssSubmitted = 1, gssFailed = 2, gssOpen = 3 };
enum TGryljVerifyState { gvsAwaiting = 0, gvsVerified = 1, gvsFailed = 2 };

// What one person has paid into a personal pension in one month: a property, getter and setter for each column of
// GryljColumns.def.
struct IKRV_GryljItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{CB7E0F62-10FA-4704-B3A7-0898B7C76F6B}";

    template <class T>
    using Argument = std::conditional_t<std::is_scalar_v<T> || std::is_same_v<T, Money>, T, const T &>;
#define COLUMN(Type, Name, ...)                                                                                        \
    virtual Type Name() const = 0;                                                                                     \
    virtual void Set##Name(Argument<Type> value) = 0;
#include "GryljColumns.def"

    virtual QString SDNF() const = 0; // year of the deduction; empty when SDYF is no month
    virtual INsrItem *NsrItem() const = 0; // the person; null when the register has none
    virtual void SetNsrItem(INsrItem *value) = 0;
    virtual QString TAG() const = 0; // what the last operation says about the record; not stored
    virtual void SetTAG(const QString &value) = 0;
    virtual IErrorInfo *GetErrorInfo() = 0; // of the last verification

    virtual bool CanModify() const = 0; // false once it has been sent, unless it or its verification failed
    virtual void Assign(IKRV_GryljItem *source) = 0;
    // Checks the record, or with VERIFY_PROP=<column>; only that column; -1 when it isn't acceptable.
    virtual ResultCode Verify(const QString &params) = 0;
};
