#pragma once

#include "IPayable.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/frame/IItems.h"

struct IExportInfo;
struct IKRV_DeclareInfo;
struct IProgressView;

// A declaration whose tax is to be paid at a bank.
struct IPayVoucherRow : virtual IBusinessObject {
    static constexpr char Guid[] = "{E75E477A-3F8C-4803-BA5D-2807E19C58A3}";

    virtual IKRV_DeclareInfo *Declaration() const = 0; // null when this computer doesn't have it
    virtual IPayable *Payable() const = 0; // null when nothing is owed for it
};

// Pays withheld tax by agreement or by voucher, and follows every payment of the company.
//
// Results are 0 or -1 with the message in the error info; a success can have a message too. Lists are the caller's and
// are filled anew. Months are "yyyyMM", empty for all. A progress view may be null.
struct ITaxPayG3Manager : virtual IInterface {
    static constexpr char Guid[] = "{AC8AA490-78C3-457F-AE75-09C647DC0062}";

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual ResultCode LoadAgreements(IItems *agreements, IProgressView *progress) = 0; // ended ones too
    virtual ResultCode LoadPayables(IItems *payables, const QString &from, const QString &to,
                                    IProgressView *progress) = 0;
    virtual ResultCode ExportPayables(IExportInfo *info, IProgressView *progress) = 0;
    // Settles what was left open; -1 when the tax authority can't be reached.
    virtual ResultCode PreparePayables(IProgressView *progress) = 0;
    // 0 as well when no answer came: the next feedback tells what became of it.
    virtual ResultCode PayByAgreement(IPayAgreement *agreement, IPayable *payable, IProgressView *progress) = 0;
    virtual ResultCode FetchPayFeedback(IItems *payables, IProgressView *progress) = 0; // null: of all open payments
    virtual bool HasLateFeeApplication(const IItems *payables) = 0; // one not to add the fee, still open

    virtual ResultCode LoadBankVouchers(IItems *rows, const QString &month, IProgressView *progress) = 0;
    virtual ResultCode CheckVoucherExport(IPayVoucherRow *row) = 0;
    virtual ResultCode ExportBankVoucher(IPayVoucherRow *row, IPayAccount *account, const QString &fileName,
                                         IProgressView *progress) = 0;
    // What can still be paid or has to be voided: vouchers for a bank only, or all orders.
    virtual ResultCode LoadIssuedVouchers(IItems *vouchers, const QString &month, bool forBank,
                                          IProgressView *progress) = 0;
    virtual ResultCode ReExportIssuedVoucher(IPayOrder *voucher, IPayAccount *account, const QString &fileName,
                                             IProgressView *progress) = 0;
    virtual ResultCode VoidIssuedVoucher(IPayOrder *voucher, IProgressView *progress) = 0;
    virtual ResultCode LoadBankInfos(IItems *accounts, IProgressView *progress) = 0;
};
