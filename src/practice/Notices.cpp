/*
 * Keeps the messages to a company and the consents of its persons, and answers questions about
 * both. Notify writes a message, and Notices and News read them back through NoticesSince in two
 * different shapes. AskForConsent writes a waiting consent, which changes only when Consents is
 * asked and lets LetThemAnswer run first. Records are listed by company, so a company sees its
 * own.
 */
#include "Appeals.h"
#include "Clock.h"
#include "Services.h"
#include "frame/Base64.h"

// Padding to ten digits makes keys sort as text in the order of their numbers: 9 and 10 become
// 0000000009 and 0000000010, where plain text would put 10 first.
QString NoticeKey(qint64 number)
{
    return QString::number(number).rightJustified(10, u'0');
}

void Notify(Store &store, const QString &company, const char *type, const QString &title, const QString &text,
            const QJsonObject &details)
{
    const qint64 number = store.NextNumber(QStringLiteral("notice"));
    // The QByteArray makes this compare the characters and not the two pointers. Content of other
    // types than FXTS is stored as Base64 of its UTF-8 bytes, and readers here pass it on in that
    // form.
    const QString content = type == QByteArray("FXTS") ? text : Base64EncodeString(text.toUtf8());
    store.Put(QStringLiteral("notice"), NoticeKey(number), company,
              {{"xxid", number},
               {"xxlx", type},
               {"xxbt", title},
               {"xxnr", content},
               {"xxfssj", Clock::Now().toString(u"yyyy-MM-dd hh:mm:ss")},
               {"ywkzzd", details}});
}

// Messages to the company that were sent at the given time or later, the oldest first: the time has whole seconds, and
// who has asked knows what it has. A time that hasn't come here yet is one of a computer whose day is another, which
// gets all.
static QList<QJsonObject> NoticesSince(const Call &call, const QString &time)
{
    // Times are compared as text, which works because the format has a fixed width with the year
    // first.
    const bool isOfAnotherDay = time > Clock::Now().toString(u"yyyy-MM-dd hh:mm:ss");
    QList<QJsonObject> notices;
    for (QJsonObject notice : call.store.List(QStringLiteral("notice"), call.company)) {
        // Update runs only for messages that pass the time test, and one for which it returns
        // false is left out.
        if ((isOfAnotherDay || notice["xxfssj"].toString() >= time) && Update(call.store, call.company, notice))
            notices << notice;
    }
    return notices;
}

Answer Notices(const Call &call)
{
    QJsonArray notices;
    for (const QJsonObject &notice : NoticesSince(call, call.Text("schqsj")))
        notices << notice;
    return notices;
}

Answer News(const Call &call)
{
    QJsonArray news;
    // An empty time is not later than now and no text is less than it, so the time test lets all
    // messages through.
    for (const QJsonObject &notice : NoticesSince(call, {})) {
        if (notice["xxlx"] != QStringLiteral("TZGG"))
            continue;
        news << QJsonObject{{"id", notice["xxid"]},
                            {"bt", notice["xxbt"]},
                            {"nr", notice["xxnr"]},
                            {"fbgxsj", notice["xxfssj"]},
                            {"yxqs", notice["xxfssj"]},
                            {"yxqz", QString()},
                            {"djs", 0},
                            {"sftc", notice["ywkzzd"]["isTop"]}};
    }
    return news;
}

static QJsonArray All(const Call &call, const char *kind)
{
    QJsonArray documents;
    for (const QJsonObject &document : call.store.List(QString::fromLatin1(kind), call.company))
        documents << document;
    return documents;
}

Answer Objections(const Call &call)
{
    return All(call, "objection");
}

// Who was asked answers after a minute. Some don't agree.
static void LetThemAnswer(const Call &call)
{
    constexpr int patience = 60;
    const QDateTime now = Clock::Now();
    for (QJsonObject consent : call.store.List(QStringLiteral("consent"), call.company)) {
        const QDateTime asked = QDateTime::fromString(consent["asked"].toString(), Qt::ISODate);
        // A consent without a readable time of asking stays as it is. After 60 whole seconds the
        // answer is due.
        if (consent["qrzt"] != QStringLiteral("1") || !asked.isValid() || asked.secsTo(now) < patience)
            continue;
        const QString archive = consent["zrrdah"].toString();
        // The last digit of the archive number decides, so the same person always answers alike:
        // one ending in 7 gets state 3, the others 2.
        consent["qrzt"] = archive.endsWith(u'7') ? QStringLiteral("3") : QStringLiteral("2");
        consent["qrsj"] = now.toString(u"yyyy-MM-dd hh:mm:ss");
        // The key must be built as in AskForConsent, or the answer would become a second record
        // beside the waiting one.
        call.store.Put(QStringLiteral("consent"), call.company + u'/' + archive, call.company, consent);
    }
}

Answer Consents(const Call &call)
{
    // Must come before the list is read, since due answers are only written here.
    LetThemAnswer(call);
    QJsonArray trusted;
    for (const QJsonValue &person : All(call, "trusted"))
        trusted << person["zrrdah"];
    return QJsonObject{{"qrjgList", All(call, "consent")},
                       {"zrrbmdList", trusted},
                       {"sysDate", Clock::Now().toString(u"yyyy-MM-dd hh:mm:ss")}};
}

// Every person of the company can be asked; the answer takes its time.
Answer AskForConsent(const Call &call)
{
    // The numbers come either as a bare array or in a member of an object.
    const QJsonArray persons = call.body.isArray() ? call.body.toArray() : call.body["zrrdahList"].toArray();
    QJsonArray refused;
    for (const QJsonValue &person : persons) {
        const QString id = call.company + QLatin1Char('/') + person.toString();
        if (call.store.Get(QStringLiteral("person"), id).isEmpty())
            refused << QJsonObject{{"zrrdah", person}, {"sbyy", QStringLiteral("未查询到该人员的信息。")}};
        else
            call.store.Put(QStringLiteral("consent"), id, call.company,
                           {{"zrrdah", person},
                            {"qrsj", QString()},
                            {"qrzt", "1"},
                            {"asked", Clock::Now().toString(Qt::ISODate)}});
    }
    // Of five persons with two unknown, three count as asked and two as refused.
    return QJsonObject{{"cgrs", persons.size() - refused.size()}, {"sbrs", refused.size()}, {"sbqdlb", refused}};
}

Answer UsageEvent(const Call &)
{
    return {};
}
