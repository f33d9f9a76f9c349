#pragma once

#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVDateEdit.h"
#include "interfaces/payment/ISCJYTaxPayManager.h"

#include <QBoxLayout>

// What the pages of business income's payment share.

void ShowReport(const QString &text); // in a list that can be saved; nothing for an empty text
void AddField(QBoxLayout *line, const char *caption, QWidget *field, const char *name);

// Periods go from month to month. The checks mark the field that is wrong and say why.
void AddMonths(QBoxLayout *line, const char *caption, TKRVDateEdit &from, TKRVDateEdit &to);
void ShowDefaultPeriod(TKRVDateEdit &from, TKRVDateEdit &to);
bool CheckSKSSQQZ(TKRVDateEdit &from, TKRVDateEdit &to);
QString FirstDayOf(const TKRVDateEdit &month);
QString LastDayOf(const TKRVDateEdit &month);

// Fills a panel of search conditions, all but the buttons, which belong into the line that it gives.
QHBoxLayout *AddConditions(QWidget *panel, QWidget *name, QWidget *number, TKRVDateEdit &from, TKRVDateEdit &to,
                           TKRVComboBox &kind);

// Makes an item of each debt: a declaration whose tax was deferred in part has two.
void DealQSXXInTaxPatItems(ISCJYTaxPayItems &items);
// Only what has one deadline, kind and period is paid together; says what differs.
bool CheckSelectionConsistent(const ISCJYTaxPayItems &items);
// All that is asked before a payment. The answer says what is paid now.
enum TDelayAnswer { daStop = -1, daSelection = 1, daPayList = 2, daDeferred = 3 };
TDelayAnswer DealwithDelayPayConfirm(ISCJYTaxPayItems &selected, ISCJYTaxPayItems &payList, QString &message);
// Whether something that was to be paid earlier is left for the same declaration.
bool hasProposePaymentInfo(const ISCJYTaxPayItems &payList, const ISCJYTaxPayItems &all);
// Once a month for each channel: what to do with an order that wasn't paid. False when the user gave up.
bool PayTaxDDGLTips(int channel);

// Answers of the two dialogs; false when the user gave up.
struct TDelayPayAnswer {
    bool isDeclined = false;
    QString reasonCode, remark;
};
bool ShowDelayPayConfirm(const QString &qyhxlxDm, const QString &period, TDelayPayAnswer &answer); // period: yyyyMM
// The reason is empty when deferred tax is to wait.
bool ShowAdvancePayConfirm(bool hasEarlierTax, QString &reason);

// The code to pay by phone, of a list with one item.
void ShowQRCodePreView(ISCJYTaxPayItems &items);
void ShowPayTaxOrderView();
