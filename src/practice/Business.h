#pragma once

#include "Store.h"
#include "interfaces/frame/Money.h"

#include <QDate>

struct Call;

// Business income, as the authority holds it. The document "business" of a company says how it is taxed and who its
// investors are; what each of them has declared stands in a "businesstax" with the members sbxh, djxh, ywlxDm, sblx,
// skssqq, skssqz, zrrdah, xm, ynssde and ybtse.
//
// What is owed for it stands in documents "payment" like all that companies owe, with the investor's zrrdah, the
// declaration's sbxh as "declaration" and the deadline as "jkqx". Withheld tax has none of these members.

inline constexpr char BusinessAdvance[] = "A061001031";
inline constexpr char BusinessAnnual[] = "A061001032";

// The company's document, made at the first question; refuses when it has no business income. What should have been
// declared by now is declared.
QJsonObject BusinessOf(const Call &call);
// The same for who only wants to know what there is: empty for a company without business income.
QJsonObject FindBusiness(const Call &call);
QList<QJsonObject> BusinessTaxes(Store &store, const QString &djxh); // in the order of their periods
// What belongs to a declaration and wasn't paid yet.
Money OpenBusinessTax(Store &store, const QJsonObject &tax);

// Whether a payment, an order's line or a ticket is about an investor's own tax and not about what was withheld.
bool IsBusiness(const QJsonObject &payment);
QDate BusinessDeadline(const QString &ywlxDm, const QDate &lastDay);
// Whether its investor can still decide to pay it months later.
bool MayBeDeferred(const QJsonObject &business, const QJsonObject &payment);
