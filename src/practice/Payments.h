#pragma once

#include "Store.h"
#include "interfaces/frame/Money.h"

#include <QDate>
#include <QJsonArray>
#include <QStringList>

struct Call;

// What other services need to know of payments.

QDate PaymentDeadline(const QString &month); // of an income month, "2026-01-01"; a weekend goes on to Monday
QStringList MonthsToPay(Store &store, const QString &company); // first days, of what the company has withheld
Money LateFee(Money tax, const QDate &deadline, const QDate &day);
// The number of the order that has not come to its end, empty when there is none.
QString UnfinishedPayment(Store &store, const QString &sbxh);
// Banks go on with what they deduct, whether somebody asks or not.
void FinishDeductions(Store &store, const QString &company);
// What the counter of a bank or a payment page does: the amount has to be the order's. Both raise a Refusal for an
// order that can't be paid.
QString AmountToPay(Store &store, const QString &number);
QString PayAtCounter(Store &store, const QString &number, const QString &amount);

QJsonArray BankAccounts(const Call &call); // of the company, with what is in them
QString NewReceipt(Store &store); // number of a payment
// Paid tax, or with the kind "20" a late fee, for a declaration's month and business. The road is an order's jkfs.
void AddTicket(Store &store, const QJsonObject &payment, const QString &kind, const QString &amount,
               const QString &number, const QDate &day, int road = 1);
