#pragma once

#include "interfaces/frame/IItems.h"
#include "interfaces/payment/IPayable.h"
#include "payment/ReportNames.h"
#include "payment/common/HotTrack.h"
#include "payment/common/PayPage.h"

#include <QSet>

#include <optional>

// A page that the host opens by its function code; each stands in its own file, which offers it:
//     const PaymentView offered("07-05-00-00", &ShowYLJKView);
class PaymentView {
public:
    enum Reminder { AfterChange, Never }; // that debts may take their time after a change of the way to pay
    PaymentView(const char *code, int (*show)(), Reminder reminder = AfterChange); // show gives the view's id
    static int Show(const QString &code); // 0 when there is none
};

// Asks for one of the agreements and pays by it.
enum TPayAnswer { paGivenUp, paRefused, paTaken };
TPayAnswer ShowPayTaxChoose(const IItems &agreements, IPayable *payable);
void ShowAutoFeedback(); // gives the bank time to answer

// Vouchers that wait for their payment, or the orders of the platform.
void ShowIssuedVouchers();
void ShowPayOrderManager();

// Asks which account gets the refund; null when the user gave up.
Ref<IPayAccount> ShowTFSXFConfirmInfo(const IItems &accounts);
// Which workbook of the refund; false when the user gave up.
bool ShowExportOptionFrm(bool hasApplied, int &kind);

// Shows debts that were fetched anew. Those stay ticked that were, by the numbers of their declarations; else the first
// is that can be paid.
QSet<QString> TickedDebts(const TVSTGridViewer &grid);
void ShowDebts(TVSTGridViewer &grid, const IItems &debts, const QSet<QString> &ticked);

QString DeclareTypeName(int type);
bool CanBePaid(const IPayable &payable); // says so when it can't
// Warns when somebody has asked that his late fee isn't added; false when the user wants to wait.
bool ConfirmLateFee(const IItems &payables);

// What a list shows of a debt; none for a column that isn't common to all lists.
std::optional<QString> PayableText(const IPayable &payable, const QString &property);
