/*
 * Records the pension vouchers that clients report, plays their verification and gives them back.
 * Put keeps each record in step with the index of voucher codes and the note of when its person
 * last changed. SubmitPensions creates or corrects records, PensionStates moves waiting ones on
 * when asked about them, and CancelPensions removes those not verified. PensionChanges tells whose
 * vouchers have changed, and PensionsOfPersons returns them.
 */
#include "Clock.h"
#include "Services.h"

// Vouchers of personal pensions, each a document under the number that the authority gave it.

enum VoucherState { Awaiting = 0, Verified = 1, Wrong = 2 };

static const QString Pension = QStringLiteral("pension"); // owner: company/archive number
static const QString Voucher = QStringLiteral("voucher"); // id: voucher code
static const QString Change = QStringLiteral("pensionchange"); // of a person, owner: company

static QString PersonKey(const QString &company, const QString &archive)
{
    return company + QLatin1Char('/') + archive;
}

// Numbers, person and voucher code must be set before, as they make up the keys. The change is
// kept under the person, so five changed vouchers of one person share one entry.
static void Put(Store &store, const QString &company, QJsonObject pension)
{
    const QString archive = pension["zrrdah"].toString(), person = PersonKey(company, archive);
    const QString now = Clock::Now().toString(u"yyyy-MM-dd HH:mm:ss");
    pension["xgrq"] = now;
    store.Put(Pension, pension["cjlsh"].toString(), person, pension);
    store.Put(Voucher, pension["sypzbh"].toString(), {}, {{"cjlsh", pension["cjlsh"]}});
    store.Put(Change, person, company, {{"zrrdah", archive}, {"xgrq", now}});
}

// One draw of the counter serves both: 7 gives YLJ310000000007 and 310000000007.
static QJsonObject NewNumbers(Store &store)
{
    const QString number = QString::number(store.NextNumber(Pension)).rightJustified(10, u'0');
    return {{"cjlsh", QStringLiteral("YLJ31") + number}, {"cjxh", QStringLiteral("31") + number}};
}

// Covers January up to the present month, so three vouchers in March. Nothing is looked up first:
// each call draws new numbers.
void CollectPensions(Store &store, const QString &company, const QString &archive)
{
    const QDate today = Clock::Today();
    for (int month = 1; month <= today.month(); ++month) {
        QJsonObject pension = NewNumbers(store);
        pension["zrrdah"] = archive;
        pension["jcsj"] = QDate(today.year(), month, 1).toString(u"yyyyMM");
        pension["jcje"] = "1000.00";
        pension["pzlbDm"] = "01";
        pension["cjrlxDm"] = "01";
        pension["hyztDm"] = Verified;
        pension["sypzbh"] = QStringLiteral("GRYLJ%1%2").arg(archive.right(6), pension["jcsj"].toString());
        Put(store, company, pension);
    }
}

// Sent again, because an answer got lost or after a correction, it is the same record.
static QJsonObject Collect(const Call &call, const QJsonObject &sent)
{
    // A refusal is the answer for one voucher and isn't thrown, so the rest of the batch still
    // goes through.
    const auto refuse = [](const QString &reason) { return QJsonObject{{"code", "10001"}, {"message", reason}}; };
    if (call.store.Get(QStringLiteral("person"), PersonKey(call.company, sent["zrrdah"].toString())).isEmpty())
        return refuse(QStringLiteral("未查询到该纳税人，请先报送人员信息。"));
    QJsonObject pension = call.store.Get(Pension, sent["cjlsh"].toString());
    const QJsonObject holder =
        call.store.Get(Pension, call.store.Get(Voucher, sent["sypzbh"].toString())["cjlsh"].toString());
    // The code leads to another record than the number sent. For the same person and month this is
    // a repetition, say from a client that never got its number, and goes on with that record;
    // otherwise the code is taken.
    if (!holder.isEmpty() && holder["cjlsh"] != pension["cjlsh"]) {
        if (holder["zrrdah"] != sent["zrrdah"] || holder["jcsj"] != sent["jcsj"])
            return refuse(QStringLiteral("凭证编码已被采集。"));
        pension = holder;
    }
    // Copied before new numbers are drawn, so that a new record differs from it and is saved
    // below.
    const QJsonObject before = pension;
    // A number that belongs to another person isn't overwritten; the voucher gets a new record. A
    // replaced code is released, or it would still lead here.
    if (pension.isEmpty() || pension["zrrdah"] != sent["zrrdah"])
        pension = NewNumbers(call.store);
    else if (pension["sypzbh"] != sent["sypzbh"])
        call.store.Remove(Voucher, pension["sypzbh"].toString());
    for (const char *member : {"zrrdah", "jcsj", "jcje", "pzlbDm", "sypzbh"})
        pension[QLatin1StringView(member)] = sent[QLatin1StringView(member)];
    // An exact repetition keeps its state. A difference, such as 900.00 for 1000.00, sends even a
    // verified record back to Awaiting.
    if (pension != before) {
        pension["cjrlxDm"] = "02";
        pension["hyztDm"] = Awaiting;
        pension["asked"] = 0;
        Put(call.store, call.company, pension);
    }
    return {{"code", "SUCCESS"}, {"message", QString()}, {"cjlsh", pension["cjlsh"]}, {"cjxh", pension["cjxh"]}};
}

Answer SubmitPensions(const Call &call)
{
    QJsonArray answers;
    for (const QJsonValue &sent : call.body.toArray()) {
        QJsonObject answer = Collect(call, sent.toObject());
        answer["sypzbh"] = sent["sypzbh"];
        answer["zrrdah"] = sent["zrrdah"];
        answers << answer;
    }
    return answers;
}

// How a code ends decides how its verification goes, so that every outcome can be tried.
Answer PensionStates(const Call &call)
{
    QJsonArray states;
    for (const QJsonValue &asked : call.body.toArray()) {
        QJsonObject pension = call.store.Get(Pension, asked["cjlsh"].toString());
        const bool isKnown = !pension.isEmpty() && pension["zrrdah"] == asked["zrrdah"];
        if (isKnown && pension["hyztDm"] == Awaiting) {
            const QString code = pension["sypzbh"].toString();
            const int questions = pension["asked"].toInt() + 1;
            pension["asked"] = questions;
            // A code ending in 8 still waits at the first question and is verified at the second;
            // one ending in 9 is wrong at once, the others are verified at once.
            if (!code.endsWith(u'8') || questions > 1)
                pension["hyztDm"] = code.endsWith(u'9') ? Wrong : Verified;
            Put(call.store, call.company, pension);
        }
        states << QJsonObject{
            {"cjlsh", asked["cjlsh"]}, {"sfyx", isKnown ? "Y" : "N"}, {"hyztDm", pension["hyztDm"].toInt()}};
    }
    return states;
}

Answer CancelPensions(const Call &call)
{
    QJsonArray answers;
    for (const QJsonValue &asked : call.body.toArray()) {
        const QString number = asked["cjlsh"].toString();
        const QJsonObject pension = call.store.Get(Pension, number);
        // A number without a record is answered with SUCCESS too, so a cancellation can be
        // repeated.
        const bool isOwn = !pension.isEmpty() && pension["zrrdah"] == asked["zrrdah"];
        const bool isVerified = isOwn && pension["hyztDm"] == Verified;
        if (isOwn && !isVerified) {
            // Has to come before the removals, because Put also writes the record and its code
            // again.
            Put(call.store, call.company, pension); // a change like the others
            call.store.Remove(Voucher, pension["sypzbh"].toString());
            call.store.Remove(Pension, number);
        }
        answers << QJsonObject{{"cjlsh", number},
                               {"code", isVerified ? "10001" : "SUCCESS"},
                               {"message", isVerified ? QStringLiteral("验证成功的记录不可撤销。") : QString()}};
    }
    return answers;
}

Answer PensionChanges(const Call &call)
{
    const QString since = call.Text("zxbgsj");
    QString last;
    QJsonArray persons;
    for (const QJsonObject &change : call.store.List(Change, call.company)) {
        const QString time = change["xgrq"].toString();
        last = std::max(last, time);
        // Compares days, as "2026-03-05", so changes of the same day come again whatever the hour.
        // An empty time lets everything through.
        if (time.left(10) >= since.left(10))
            persons << change["zrrdah"];
    }
    return QJsonObject{{"zxbgsj", last}, {"zrrdahs", persons}};
}

Answer PensionsOfPersons(const Call &call)
{
    QJsonArray persons;
    for (const QJsonValue &asked : call.body.toArray()) {
        const QString archive = asked["zrrdah"].toString();
        QJsonArray vouchers;
        for (const QJsonObject &pension : call.store.List(Pension, PersonKey(call.company, archive))) {
            if (pension["jcsj"].toString().left(4) == asked["dknd"].toString())
                vouchers << pension;
        }
        persons << QJsonObject{{"zrrdah", archive}, {"mxList", vouchers}};
    }
    return persons;
}
