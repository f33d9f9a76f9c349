#pragma once

#include "Store.h"
#include "interfaces/frame/Money.h"

#include <QDate>

// What other services need to know of payments.

QDate PaymentDeadline(const QString &month); // of an income month, "2026-01-01"; a weekend goes on to Monday
Money LateFee(Money tax, const QDate &deadline, const QDate &day);
// The number of the order that has not come to its end, empty when there is none.
QString UnfinishedPayment(Store &store, const QString &sbxh);
// What the counter of a bank or a payment page does: the amount has to be the order's.
QString PayAtCounter(Store &store, const QString &number, const QString &amount);
