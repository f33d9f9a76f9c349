#include "Services.h"

// Messages to the company that were sent after the given time, the oldest first.
static QList<QJsonObject> NoticesSince(const Call &call, const QString &time)
{
    QList<QJsonObject> notices = call.store.List(QStringLiteral("notice"), call.company);
    notices.removeIf([&](const QJsonObject &notice) { return notice["xxfssj"].toString() <= time; });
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

Answer UsageEvent(const Call &)
{
    return {};
}
