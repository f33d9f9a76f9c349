#include "Business.h"
#include "Clock.h"
#include "Services.h"

// Manufacturers that aren't large may pay the tax of some periods months later (税务总局 财政部公告2021年第30号,
// 2022年第2号, 2022年第17号).

static const QString Payment = QStringLiteral("payment");
static const QString Decision = QStringLiteral("yqjnLx"); // as it came

static bool IsMedium(const QJsonObject &business)
{
    return business["qyhxlxDm"] == QStringLiteral("000000000051");
}

// How many months later; 0 when the period can't be deferred.
static int MonthsOf(const QJsonObject &payment)
{
    const QString last = payment["skssqz"].toString().left(7);
    if (payment["ywlxDm"] != QLatin1StringView(BusinessAdvance) || last < u"2021-10" || last > u"2022-06")
        return 0;
    return last == u"2021-10" ? 9 : last < u"2022-01" ? 13 : last == u"2022-01" ? 6 : 10;
}

static Money Amount(const QJsonValue &value)
{
    return Money::FromDouble(value.toString().toDouble()).Rounded();
}

bool MayBeDeferred(const QJsonObject &business, const QJsonObject &payment)
{
    const bool isMeant = IsMedium(business) || business["qyhxlxDm"] == QStringLiteral("000000000052");
    return isMeant && MonthsOf(payment) > 0 && !payment.contains(Decision)
        && Clock::Today().toString(Qt::ISODate) <= payment["jkqx"].toString()
        && Amount(payment["ybtye"]) == Amount(payment["ybtse"]);
}

// All of a small company's tax waits, half of a medium one's. What is due now becomes a debt of its own.
static void Defer(Store &store, const QJsonObject &business, QJsonObject &payment)
{
    const QString djxh = payment["djxh"].toString();
    if (IsMedium(business)) {
        const Money all = Amount(payment["ybtye"]), later = Money::FromDouble(all.ToDouble() / 2).Rounded();
        QJsonObject rest = payment;
        rest["sbxh"] = payment["declaration"].toString() + QStringLiteral("02");
        rest["ybtye"] = (all - later).ToText();
        rest.remove(QStringLiteral("ddlsh"));
        store.Put(Payment, rest["sbxh"].toString(), djxh, rest);
        payment["ybtye"] = later.ToText();
    }
    // As if the period had ended so much later.
    const QDate next = QDate::fromString(payment["skssqz"].toString(), Qt::ISODate).addDays(1);
    payment["jkqx"] =
        BusinessDeadline(QLatin1StringView(BusinessAdvance), next.addMonths(MonthsOf(payment)).addDays(-1))
            .toString(Qt::ISODate);
    payment["yqjnqx"] = payment["jkqx"];
}

Answer DecideOnDeferral(const Call &call)
{
    const QJsonObject business = BusinessOf(call);
    const QString decision = call.Text("cz");
    QJsonArray deferred;
    for (const QJsonValue &asked : call.body["mxList"].toArray()) {
        QJsonObject payment = call.store.Get(Payment, asked["sbxh"].toString());
        const bool isDecided = payment.contains(Decision);
        if (payment["djxh"] != call.company || (!isDecided && !MayBeDeferred(business, payment)))
            throw Refusal(QStringLiteral("该笔税款不在延缓缴纳范围内。"));
        if (isDecided && payment[Decision] != decision)
            throw Refusal(QStringLiteral("该笔税款已确认是否享受延缓缴纳政策，不能更改。"));
        if (!isDecided) {
            payment[Decision] = decision;
            payment["jsyyDm"] = asked["jsyyDm"];
            payment["jsbz"] = asked["bz"];
            if (decision == u"1")
                Defer(call.store, business, payment);
            call.store.Put(Payment, payment["sbxh"].toString(), call.company, payment);
        }
        if (decision == u"1")
            deferred << QJsonObject{{"sbxh", payment["sbxh"]}, {"ybtye", payment["ybtye"]}, {"jkqx", payment["jkqx"]}};
    }
    return QJsonObject{{"list", deferred}};
}
