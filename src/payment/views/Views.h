#pragma once

#include "interfaces/frame/IItems.h"
#include "interfaces/payment/IPayable.h"

#include <QString>

#include <optional>

class TVSTGridViewer;

// The pages of withheld tax; each gives its view's id.
int PayTaxG3SKJN(); // by agreement
int PayTaxYHDJKPZ(); // by a voucher for the bank
int ShowPayTaxThirdView(); // on the page of a payment platform
int ShowYLJKView(); // on that of UnionPay
int ShowHdTfSxf(); // the refund of the fee for withholding

// Asks for one of the agreements and pays by it; true when the request was taken.
bool ShowPayTaxChoose(const IItems &agreements, IPayable *payable);
void ShowAutoFeedback(); // gives the bank time to answer

// Vouchers that wait for their payment, or the orders of the platform; true when one was voided.
bool ShowIssuedVouchers();
bool ShowPayOrderManager();

// Asks which account gets the refund; null when the user gave up.
Ref<IPayAccount> ShowTFSXFConfirmInfo(const IItems &accounts);
// Which workbook of the refund; false when the user gave up.
bool ShowExportOptionFrm(bool hasApplied, int &kind);

// Tells how taxes are paid.
void startHotTrack(const QString &kzzd, const QString &kzzd1);
QString GetReportKindName(const QString &reportKind);
QString DeclareTypeName(int type);
// Warns when somebody has asked that his late fee isn't added; false when the user wants to wait.
bool ConfirmLateFee(const IItems &payables);

// What a list shows of a debt; none for a column that isn't common to all lists.
std::optional<QString> PayableText(const IPayable &payable, const QString &property);
// The selected rows of a grid as a list.
Ref<IItems> SelectedRows(const TVSTGridViewer &grid);
