#pragma once

#include "IPayable.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/frame/IItems.h"

#include <QStringList>

#include <optional>

struct IExportInfo;
struct IProgressView;

// Where the refund of last year's handling fee stands.
struct TRefund {
    QString state; // of the application, as the tax authority codes it; empty before the first question
    QStringList numbers; // of the statements
    QDate from, to;
    Money paid; // by the tickets of the check list
    Money tax; // of the statement
    int tickets = 0;
    std::optional<Money> fee; // known with the statement
    QString account; // that gets it
    QDate applied; // invalid before the application

    bool HasApplied() const { return !state.isEmpty() && state != u"06"; }
};

// The fee that a company gets for withholding: it checks what it paid in the year before, confirms the statement made
// of that and applies for the refund. Results as those of ITaxPayG3Manager.
struct IHdTfSxfManager : virtual IInterface {
    static constexpr char Guid[] = "{D5F51C3A-0AD7-4519-8203-0B7A5BF4B4A1}";

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual const TRefund &Refund() const = 0;
    // Business objects with the properties zsxmmc, zspmmc, dzsphm, sjtje, rtkrq, skssswjgmc, zgswskfjmc, zsNd and tf.
    virtual const IItems *CheckList() const = 0;
    // With pzzlmc, pzzgmc, pzhm, zsxmmc, zspmmc, se and the numbers of tickets: qcjcsl, bqlqsl, bqtysl, bqzfsl, bqsssl,
    // bqtysjsl and qmjcssl.
    virtual const IItems *Statement() const = 0;

    virtual ResultCode QueryRefundInfo(IProgressView *progress) = 0;
    virtual ResultCode ConfirmCheckList(IProgressView *progress) = 0; // makes the statement
    virtual ResultCode LoadAccounts(IItems *accounts, IProgressView *progress) = 0;
    virtual ResultCode ApplyRefund(IPayAccount *account, IProgressView *progress) = 0;
    virtual ResultCode CancelApplication(IProgressView *progress) = 0;
    // ExportKind 0: statement and check list, 1: the application form.
    virtual ResultCode ExportRefundFile(IExportInfo *info, IProgressView *progress) = 0;
};
