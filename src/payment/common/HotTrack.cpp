/*
 * Reports one click to the log service, telling who is paying and how the user is logged in. The
 * current company, the login kind and the identity's archive number are gathered into one JSON
 * object, which is sent in an array of one.
 */
#include "HotTrack.h"

#include "controls/forms/Handlers.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/IdentityManager.h"
#include "frame/services/LogManager.h"
#include "interfaces/globals/IKjywrInfo.h"

#include <QDateTime>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

void startHotTrack(const QString &kzzd, const QString &kzzd1, const QString &event)
{
    Handle("startHotTrack", [&] {
        const IKjywrInfo &company = *GlobalKjywrInfo();
        const bool isAccount = IsAccountLogin(GetDKDJCompanyManager()->LoginKind());
        // The list of companies is consulted only for an account login; index 0 counts as found.
        const bool isOwn = isAccount && GetIdentityManager()->Companies()->IndexOf(company.DJXH()) >= 0;
        const QString person = GetIdentityManager()->ArchiveNumber();
        // An empty department or archive number is replaced by a fixed value. The dlfs field is 3
        // without an account login, 1 when the account's list holds the company and 2 when it does
        // not.
        const QJsonObject click{{"eventid", event},
                                {"time", QString::number(QDateTime::currentMSecsSinceEpoch())},
                                {"stampid", GetBaseFuncs()->NewGUIDStr()},
                                {"eventtype", "click"},
                                {"nsrdah", company.DJXH()},
                                {"fbmbh", company.BMBH().isEmpty() ? QStringLiteral("100000") : company.BMBH()},
                                {"zrrdah", person.isEmpty() ? QStringLiteral("000001") : person},
                                {"dlfs",
                                 !isAccount  ? "3"
                                     : isOwn ? "1"
                                             : "2"},
                                {"kzzd", kzzd},
                                {"kzzd1", kzzd1}};
        // Without a log manager the event is dropped silently.
        if (ILogManager *const log = GetLogManager())
            log->SendEvents(QString::fromUtf8(QJsonDocument(QJsonArray{click}).toJson(QJsonDocument::Compact)));
    });
}
