#pragma once

#include "IPayable.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/frame/IItems.h"

struct IProgressView;

// Pays withheld tax on the page of UnionPay. Results as those of ITaxPayG3Manager.
struct ITaxPayYLManager : virtual IInterface {
    static constexpr char Guid[] = "{C757F73E-7AD1-409E-9EAF-12DABE11490D}";

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual ResultCode LoadArrears(IItems *payables, const QString &month, IProgressView *progress) = 0;
    // What was begun here and isn't settled, whatever the tax authority lists.
    virtual ResultCode LoadPayRecords(IItems *payables, const QString &month) = 0;
    virtual ResultCode RequestPayment(IPayable *payable, QString &page, IProgressView *progress) = 0; // its address
    virtual ResultCode QueryPayState(IPayable *payable, IProgressView *progress) = 0; // sets JKZT
};
