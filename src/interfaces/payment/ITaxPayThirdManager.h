#pragma once

#include "IPayable.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/frame/IItems.h"

struct IProgressView;

// What a payment page has to be told.
struct TPayPage {
    QString appId;
    QString dataId;
    QString sign;
    QString action; // the page's address
};

// Pays withheld tax on the page of a payment platform. Results as those of ITaxPayG3Manager.
struct ITaxPayThirdManager : virtual IInterface {
    static constexpr char Guid[] = "{96BEF807-41DA-482A-A280-33F760D3BDF4}";

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual ResultCode LoadQsxx(IItems *payables, IProgressView *progress) = 0; // of all months
    virtual ResultCode CreatePayOrder(IItems *payables, TPayPage &page, IProgressView *progress) = 0; // one for all
    virtual ResultCode CompletePayOrder(IItems *payables, IProgressView *progress) = 0; // 0 once it has been paid
};
