#include "Payments.h"

#include "Clock.h"
#include "Services.h"

#include <QFile>
#include <QJsonDocument>

// What companies owe and how they pay it. A debt stands in the document "payment" of its declaration, each attempt to
// pay in a "payorder"; at most one attempt for a debt is unfinished.

enum Road { Agreement = 1, UnionPay, BankVoucher, QRCode, Platform };
enum OrderState { Issued = 1, Deducting, Paid, Failed, Void, Ended };

static const QString Payment = QStringLiteral("payment");
static const QString Order = QStringLiteral("payorder");

static Money Amount(const QJsonValue &value)
{
    return Money::FromDouble(value.toString().toDouble()).Rounded();
}

QDate PaymentDeadline(const QString &month)
{
    const QDate first = QDate::fromString(month.left(7) + QStringLiteral("-01"), Qt::ISODate).addMonths(1);
    const QDate day = first.addDays(14);
    return day.dayOfWeek() > 5 ? day.addDays(8 - day.dayOfWeek()) : day;
}

// Half a thousandth for each day, rounded once; up to 1.00 isn't charged.
Money LateFee(Money tax, const QDate &deadline, const QDate &day)
{
    const qint64 days = std::max<qint64>(0, deadline.daysTo(day));
    const qint64 cents = (tax.Rounded().Count() / 100 * days * 5 + 5000) / 10000;
    return cents > 100 ? Money::FromCount(cents * 100) : Money();
}

static bool IsUnfinished(const QJsonObject &order)
{
    const int state = order["ddzt"].toInt();
    return state == Issued || state == Deducting || (state == Ended && order["jkfs"].toInt() == BankVoucher);
}

static void PutOrder(Store &store, const QJsonObject &order)
{
    store.Put(Order, order["ddlsh"].toString(), order["djxh"].toString(), order);
}

// An order that nobody has paid ends by itself.
static QJsonObject FindOrder(Store &store, const QString &number)
{
    const QJsonObject stored = store.Get(Order, number);
    if (stored["ddzt"].toInt() != Issued)
        return stored;
    QJsonObject order = stored;
    const bool isVoucher = order["jkfs"].toInt() == BankVoucher;
    const QDateTime made = QDateTime::fromString(order["made"].toString(), Qt::ISODate);
    const QDate last = std::max(QDate::fromString(order["jkqx"].toString(), Qt::ISODate), made.date());
    if (isVoucher ? Clock::Today() > last : made.secsTo(Clock::Now()) > 30 * 60) {
        order["ddzt"] = Ended;
        PutOrder(store, order);
    }
    return order;
}

QString UnfinishedPayment(Store &store, const QString &sbxh)
{
    const QJsonObject order = FindOrder(store, store.Get(Payment, sbxh)["ddlsh"].toString());
    return IsUnfinished(order) ? order["dzsphm"].toString() : QString();
}

static void SetEntries(Store &store, const QString &sbxh, const char *from, const char *to,
                       const QJsonObject &more = {})
{
    QJsonObject payment = store.Get(Payment, sbxh);
    QJsonArray entries;
    for (const QJsonValue &value : payment["spList"].toArray()) {
        QJsonObject entry = value.toObject();
        if (entry["jsztDm"] == QLatin1String(from)) {
            entry["jsztDm"] = QLatin1String(to);
            for (auto member = more.begin(); member != more.end(); ++member)
                entry[member.key()] = member.value();
        }
        entries << entry;
    }
    payment["spList"] = entries;
    store.Put(Payment, sbxh, payment["djxh"].toString(), payment);
}

QString NewReceipt(Store &store)
{
    return QStringLiteral("33101")
        + QString::number(store.NextNumber(QStringLiteral("receipt"))).rightJustified(13, u'0');
}

void AddTicket(Store &store, const QJsonObject &payment, const QString &kind, const QString &amount,
               const QString &number, const QDate &day)
{
    const QHash<QString, QString> items = {{"A061005019", QStringLiteral("综合所得")},
                                           {"A061005018", QStringLiteral("分类所得")},
                                           {"A061005020", QStringLiteral("非居民所得")}};
    const QString djxh = payment["djxh"].toString();
    store.Put(QStringLiteral("ticket"), djxh + u'/' + number + u'/' + kind, djxh,
              {{"dzsphm", number},
               {"sbxh", payment["sbxh"]},
               {"skzlDm", kind},
               {"sjje", amount},
               {"jkrq", day.toString(Qt::ISODate)},
               {"skssqq", payment["skssqq"]},
               {"yzpzzlDm", kind == u"20" ? QStringLiteral("BDA0010003") : payment["ywlxDm"].toString()},
               {"pzzlDm", "000006010"},
               {"zsxmmc", "个人所得税"},
               {"zspmmc", items.value(payment["ywlxDm"].toString(), QStringLiteral("限售股转让所得"))}});
}

static void Finish(Store &store, QJsonObject &order)
{
    order["ddzt"] = Paid;
    order["jkrq"] = Clock::Today().toString(Qt::ISODate);
    PutOrder(store, order);
    for (const QJsonValue &line : order["mxList"].toArray()) {
        const QString sbxh = line["sbxh"].toString(), number = NewReceipt(store);
        for (const char *open : {"A1", "A3"})
            SetEntries(store, sbxh, open, "A2", {{"dzsphm", number}, {"jkrq", order["jkrq"]}});
        QJsonObject payment = store.Get(Payment, sbxh);
        AddTicket(store, payment, QStringLiteral("10"), line["ybtye"].toString(), number, Clock::Today());
        if (Amount(line["znj"]) > Money())
            AddTicket(store, payment, QStringLiteral("20"), line["znj"].toString(), number, Clock::Today());
        payment["ybtye"] = "0.00";
        store.Put(Payment, sbxh, payment["djxh"].toString(), payment);
    }
}

QJsonArray BankAccounts(const Call &call)
{
    QFile file(call.dataFolder + QStringLiteral("/practice/authority.json"));
    if (!file.open(QIODevice::ReadOnly))
        throw Refusal(file.errorString());
    return QJsonDocument::fromJson(file.readAll())["bankAccounts"][call.company].toArray();
}

static QJsonObject FindAccount(const Call &call, const QString &agreement)
{
    for (const QJsonValue &account : BankAccounts(call)) {
        if (!agreement.isEmpty() && account["sfxyh"].toString() == agreement)
            return account.toObject();
    }
    return {};
}

// Small amounts are taken at once, others by the next question or the one after.
static void Deduct(const Call &call, QJsonObject &order)
{
    const QJsonObject account = FindAccount(call, order["sfxydjuuid"].toString());
    const QString key = account["zh"].toString();
    const Money spent = Amount(call.store.Get(QStringLiteral("spent"), key)["amount"]);
    const Money total = Amount(order["hjje"]);
    const int waits = total <= Money(1000) ? 0 : total <= Money(50000) ? 1 : 2;
    const int asked = order["asked"].toInt();
    order["asked"] = asked + 1;
    if (total > Amount(account["money"]) - spent) {
        order["ddzt"] = Failed;
        order["sbyy"] = QStringLiteral("账户余额不足。");
        PutOrder(call.store, order);
        for (const QJsonValue &line : order["mxList"].toArray())
            SetEntries(call.store, line["sbxh"].toString(), "A3", "A1");
    } else if (asked >= waits) {
        call.store.Put(QStringLiteral("spent"), key, {}, {{"amount", (spent + total).ToText()}});
        Finish(call.store, order);
    } else {
        order["ddzt"] = Deducting;
        PutOrder(call.store, order);
        for (const QJsonValue &line : order["mxList"].toArray())
            SetEntries(call.store, line["sbxh"].toString(), "A1", "A3");
    }
}

static QJsonObject PayableOf(Store &store, const QJsonObject &payment)
{
    const QDate deadline = PaymentDeadline(payment["skssqq"].toString());
    const Money tax = Amount(payment["ybtye"]), fee = LateFee(tax, deadline, Clock::Today());
    const QJsonObject order = FindOrder(store, payment["ddlsh"].toString());
    const QString first = payment["skssqq"].toString();
    const QDate month = QDate::fromString(first, Qt::ISODate);
    QJsonObject payable = {{"sbxh", payment["sbxh"]},
                           {"ywlxDm", payment["ywlxDm"]},
                           {"sblx", payment["sblx"]},
                           {"skssqq", first},
                           {"skssqz", month.addMonths(1).addDays(-1).toString(Qt::ISODate)},
                           {"ybtse", payment["ybtse"]},
                           {"ybtye", tax.ToText()},
                           {"znj", fee.ToText()},
                           {"jkqx", deadline.toString(Qt::ISODate)},
                           {"skgkDm", "3101150000"},
                           {"skgkMc", "国家金库上海市浦东新区支库"},
                           {"djzclxDm", "173"},
                           {"djzclxMc", "私营有限责任公司"},
                           {"bjznjsq", deadline.daysTo(Clock::Today()) > 60 ? "Y" : "N"},
                           {"ddlsh", order["ddlsh"]},
                           {"jkfs", order["jkfs"]},
                           {"ddzt", order["ddzt"]},
                           {"sbyy", order["sbyy"]}};
    const QJsonObject company = store.Get(QStringLiteral("company"), payment["djxh"].toString());
    payable["swjgDm"] = company["ZGSWJG"];
    payable["swjgMc"] = QStringLiteral("国家税务总局上海市浦东新区税务局");
    payable["zsList"] = QJsonArray{QJsonObject{{"zsuuid", payment["sbxh"]},
                                               {"fzsuuid", ""},
                                               {"skzlDm", "10"},
                                               {"ybtye", tax.ToText()},
                                               {"znj", fee.ToText()},
                                               {"jkqx", payable["jkqx"]},
                                               {"yqjnqx", ""}}};
    return payable;
}

static bool IsWithin(const Call &call, const QJsonValue &day)
{
    const QString from = call.Text("skssqq"), to = call.Text("skssqz"), text = day.toString();
    return (from.isEmpty() || text >= from) && (to.isEmpty() || text <= to);
}

Answer Payables(const Call &call)
{
    QJsonArray payables;
    for (const QJsonObject &payment : call.store.List(Payment, call.company)) {
        if (Amount(payment["ybtye"]) > Money() && IsWithin(call, payment["skssqq"]))
            payables << PayableOf(call.store, payment);
    }
    return QJsonObject{{"list", payables}};
}

Answer Agreements(const Call &call)
{
    QJsonArray agreements;
    const QJsonValue office = call.store.Get(QStringLiteral("company"), call.company)["ZGSWJG"];
    for (const QJsonValue &account : BankAccounts(call)) {
        if (!account["sfxyh"].toString().isEmpty())
            agreements << QJsonObject{{"sfxydjuuid", account["sfxyh"]}, {"sfxyh", account["sfxyh"]},
                                      {"khyh", account["yhmc"]},        {"zhmc", account["hm"]},
                                      {"jkzh", account["zh"]},          {"swjgDm", office},
                                      {"yxbz", account["yxbz"]}};
    }
    return QJsonObject{{"list", agreements}};
}

static QJsonObject OutcomeOf(const QJsonObject &order)
{
    return {{"ddlsh", order["ddlsh"]},   {"ddzt", QString::number(order["ddzt"].toInt())},
            {"dzsphm", order["dzsphm"]}, {"jkrq", order["jkrq"]},
            {"sbyy", order["sbyy"]},     {"jkqx", order["jkqx"]}};
}

Answer NewPayOrder(const Call &call)
{
    const QString number = call.Text("ddlsh");
    const QJsonObject known = call.store.Get(Order, number);
    if (known["ddzt"].toInt() == Void)
        throw Refusal(QStringLiteral("该请求已失效，请重新缴款。"));
    if (!known.isEmpty())
        return OutcomeOf(known);

    const int road = call.body["jkfs"].toVariant().toInt();
    QJsonArray lines;
    Money total;
    QDate deadline;
    for (const QJsonValue &asked : call.body["mxList"].toArray()) {
        const QJsonObject payment = call.store.Get(Payment, asked["sbxh"].toString());
        if (payment.isEmpty() || payment["djxh"] != call.company || Amount(payment["ybtye"]) <= Money())
            throw Refusal(QStringLiteral("未查询到该笔欠税，请重新获取。"));
        if (const QString open = UnfinishedPayment(call.store, asked["sbxh"].toString()); !open.isEmpty())
            throw Refusal(QStringLiteral("该笔税款已有未完成的缴款（电子税票号码%1），请先完成或作废。").arg(open));
        const QJsonObject payable = PayableOf(call.store, payment);
        if (Amount(payable["ybtye"]) != Amount(asked["ybtye"]) || Amount(payable["znj"]) != Amount(asked["znj"]))
            throw Refusal(QStringLiteral("欠税金额已发生变化，请重新获取后再缴款。"));
        total += Amount(payable["ybtye"]) + Amount(payable["znj"]);
        const QDate last = QDate::fromString(payable["jkqx"].toString(), Qt::ISODate);
        deadline = deadline.isValid() ? std::min(deadline, last) : last;
        QJsonObject line;
        for (const char *member : {"sbxh", "ywlxDm", "skssqq", "skssqz", "ybtye", "znj"})
            line[QLatin1String(member)] = payable[QLatin1String(member)];
        lines << line;
    }
    if (lines.isEmpty())
        throw Refusal(QStringLiteral("未查询到该笔欠税，请重新获取。"));
    if (road == Agreement && FindAccount(call, call.Text("sfxydjuuid"))["yxbz"] != QStringLiteral("Y"))
        throw Refusal(QStringLiteral("三方协议无效，请重新选择。"));

    if (road == BankVoucher) // a late one can still be paid today
        deadline = std::max(deadline, Clock::Today());
    QJsonObject order = {{"ddlsh", number},
                         {"djxh", call.company},
                         {"jkfs", road},
                         {"ddzt", Issued},
                         {"sfxydjuuid", call.Text("sfxydjuuid")},
                         {"mxList", lines},
                         {"hjje", total.ToText()},
                         {"jkqx", deadline.toString(Qt::ISODate)},
                         {"kprq", Clock::Today().toString(Qt::ISODate)},
                         {"made", Clock::Now().toString(Qt::ISODate)},
                         {"dzsphm", NewReceipt(call.store)}};
    PutOrder(call.store, order);
    call.store.Put(QStringLiteral("payorderof"), order["dzsphm"].toString(), {}, {{"ddlsh", number}});
    for (const QJsonValue &line : lines) {
        QJsonObject payment = call.store.Get(Payment, line["sbxh"].toString());
        payment["ddlsh"] = number;
        call.store.Put(Payment, line["sbxh"].toString(), call.company, payment);
    }
    if (road == Agreement)
        Deduct(call, order);
    QJsonObject answer = OutcomeOf(order);
    answer["content"] = number; // nobody else can guess it
    answer["appId"] = "telquin";
    answer["dataId"] = order["dzsphm"];
    answer["sign"] = number;
    answer["action"] = QStringLiteral("/zfpt.html");
    return answer;
}

Answer PayOrderStates(const Call &call)
{
    QJsonArray states;
    for (const QJsonValue &asked : call.body["ddlshList"].toArray()) {
        const QString number = asked.toString();
        QJsonObject order = FindOrder(call.store, number);
        if (order.isEmpty()) { // should it still come, it is too late
            PutOrder(call.store, {{"ddlsh", number}, {"djxh", call.company}, {"ddzt", Void}});
            states << QJsonObject{{"ddlsh", number}, {"ddzt", ""}};
            continue;
        }
        if (order["ddzt"].toInt() == Deducting)
            Deduct(call, order);
        states << OutcomeOf(order);
    }
    return QJsonObject{{"list", states}};
}

Answer PayOrders(const Call &call)
{
    QJsonArray orders;
    for (const QJsonObject &stored : call.store.List(Order, call.company)) {
        const QJsonObject order = FindOrder(call.store, stored["ddlsh"].toString());
        const QJsonArray lines = order["mxList"].toArray();
        const bool isAsked = call.Text("jkfs").isEmpty() || call.Text("jkfs").toInt() == order["jkfs"].toInt();
        if (!isAsked || std::none_of(lines.begin(), lines.end(), [&](const QJsonValue &line) {
                return IsWithin(call, line["skssqq"]);
            }))
            continue;
        QJsonObject entry = OutcomeOf(order);
        for (const char *member : {"jkfs", "hjje", "kprq", "mxList"})
            entry[QLatin1String(member)] = order[QLatin1String(member)];
        orders << entry;
    }
    return QJsonObject{{"list", orders}};
}

Answer VoidPayOrder(const Call &call)
{
    QJsonObject order = FindOrder(call.store, call.Text("ddlsh"));
    const int state = order["ddzt"].toInt();
    QString error;
    if (order.isEmpty() || order["djxh"] != call.company)
        error = QStringLiteral("未查询到该缴款订单。");
    else if (state == Paid || state == Deducting)
        error = QStringLiteral("该缴款订单已缴款或正在扣款，不能作废。");
    else if (state != Void) {
        order["ddzt"] = Void;
        PutOrder(call.store, order);
    }
    return QJsonObject{{"ddzt", QString::number(order["ddzt"].toInt())}, {"errorMessage", error}};
}

Answer CompanyAccounts(const Call &call)
{
    QJsonArray accounts;
    const bool isForRefund = call.Text("yt") == u"2";
    for (const QJsonValue &account : BankAccounts(call)) {
        if (isForRefund && account["yxbz"] == QStringLiteral("N"))
            continue;
        QJsonObject entry;
        for (const char *member : {"yhdm", "yhmc", "zh", "wddm", "wdmc", "hm"})
            entry[QLatin1String(member)] = account[QLatin1String(member)];
        accounts << entry;
    }
    return QJsonObject{{"list", accounts}};
}

static QJsonObject OrderToPay(Store &store, const QString &number)
{
    const QJsonObject order = FindOrder(store, store.Get(QStringLiteral("payorderof"), number)["ddlsh"].toString());
    if (order.isEmpty())
        throw Refusal(QStringLiteral("未查询到该凭证。"));
    if (order["ddzt"].toInt() != Issued)
        throw Refusal(QStringLiteral("该凭证已缴款、作废或过期，不能缴款。"));
    return order;
}

QString AmountToPay(Store &store, const QString &number)
{
    return OrderToPay(store, number)["hjje"].toString();
}

QString PayAtCounter(Store &store, const QString &number, const QString &amount)
{
    QJsonObject order = OrderToPay(store, number);
    if (Amount(amount) != Amount(order["hjje"]))
        throw Refusal(QStringLiteral("应缴金额为%1元，请核对后重新缴款。").arg(order["hjje"].toString()));
    Finish(store, order);
    return QStringLiteral("已缴款%1元，请返回客户端更新缴款状态。").arg(order["hjje"].toString());
}

void PayTax(Store &store, const QString &sbxh)
{
    QJsonObject payment = store.Get(Payment, sbxh);
    QJsonObject order = store.Get(Order, payment["ddlsh"].toString());
    if (!IsUnfinished(order)) {
        const QString number = QStringLiteral("counter/") + sbxh + u'/' + NewReceipt(store);
        QJsonObject line = PayableOf(store, payment);
        order = {{"ddlsh", number},
                 {"djxh", payment["djxh"]},
                 {"jkfs", BankVoucher},
                 {"mxList", QJsonArray{line}},
                 {"hjje", (Amount(line["ybtye"]) + Amount(line["znj"])).ToText()}};
    }
    Finish(store, order);
}
