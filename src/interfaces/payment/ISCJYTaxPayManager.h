#pragma once

#include "ISCJYTaxPay.h"

struct IErrorInfo;
struct IExportInfo;
struct IProgressView;

// Pays the tax on business income, each debt by an order of its own. Results are 0 or -1 with the message in the error
// info; several lines are joined by line feeds. A progress view may be null.
struct ISCJYTaxPayManager : virtual IInterface {
    static constexpr char Guid[] = "{CBEED2B9-B0FB-4C57-9B38-74DB4493E08E}";
    enum { MustConfirm = 5 };

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual Ref<ISCJYTaxPayCondition> NewCondition() = 0;
    virtual Ref<ISCJYTaxPayItem> NewTaxPayItem() = 0;
    virtual Ref<ISCJYTaxPayItems> NewTaxPayItems() = 0;
    virtual Ref<ISCJYJKJLCXItems> NewPayRecords() = 0;
    virtual Ref<ISCJYTaxPayJSPZItems> NewPayOrders() = 0;
    virtual QString GetPayStateName(int state) = 0;

    // Of each declaration in the period an item, with its agreements. Without states all but the paid ones.
    virtual ResultCode QueryTaxPayItems(Ref<ISCJYTaxPayItems> &items, ISCJYTaxPayCondition *condition,
                                        IProgressView *progress) = 0;
    virtual ResultCode LoadArrears(Ref<ISCJYTaxPayItems> &items, IProgressView *progress) = 0; // fills the debts
    virtual ResultCode DownloadAgreements(Ref<ISCJYTaxPayItems> &items, IProgressView *progress) = 0;

    // Before a payment. -1: it can't be paid by its JKFS.
    virtual ResultCode CheckTaxPayItem(ISCJYTaxPayItem *item) = 0;
    virtual ResultCode CheckBeforePay(ISCJYTaxPayItems *items, IProgressView *progress) = 0; // or MustConfirm the text
    virtual ResultCode CheckDeferral(ISCJYTaxPayItems *items, IProgressView *progress) = 0; // sets SFYQJN
    virtual ResultCode ApplyDeferral(ISCJYTaxPayItems *items, IProgressView *progress) = 0; // a message also after 0
    virtual ResultCode PayDeferredNow(ISCJYTaxPayItems *items, IProgressView *progress) = 0; // declines; pays nothing

    virtual ResultCode PayByAgreement(ISCJYTaxPayItems *items, IProgressView *progress) = 0; // 0: all are paid
    // Gives the workbook that the user prints; it is there until the module starts again.
    virtual ResultCode PrintBankVoucher(ISCJYTaxPayItems *items, QString &fileName, IProgressView *progress) = 0;
    virtual ResultCode GetUnionPayContent(ISCJYTaxPayItem *item, QString &content, IProgressView *progress) = 0;
    virtual ResultCode CreateQRCodes(ISCJYTaxPayItems *items, IProgressView *progress) = 0; // a message also after 0
    virtual ResultCode RefreshPayState(ISCJYTaxPayItem *item, IProgressView *progress) = 0;
    virtual ResultCode UpdatePayState(ISCJYTaxPayItem *item, IProgressView *progress) = 0; // the user calls it paid

    virtual ResultCode QueryPayOrders(Ref<ISCJYTaxPayJSPZItems> &orders, ISCJYTaxPayCondition *condition,
                                      IProgressView *progress) = 0;
    virtual ResultCode VoidPayOrders(ISCJYTaxPayJSPZItems *orders, IProgressView *progress) = 0; // always a message

    virtual ResultCode QueryPayRecords(Ref<ISCJYJKJLCXItems> &records, ISCJYTaxPayCondition *condition,
                                       IProgressView *progress) = 0;
    virtual ResultCode ExportPayRecords(IExportInfo *info, IProgressView *progress) = 0; // always a message
    virtual ResultCode IssueTaxCertificates(ISCJYJKJLCXItems *records, IProgressView *progress) = 0; // likewise
    virtual ResultCode SaveTaxCertificates(IExportInfo *info, IProgressView *progress) = 0; // into the folder
};
