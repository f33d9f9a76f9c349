/*
 * Writes a small JSON file about the present company and then sets an event of the same name.
 * Showing and hiding differ in that name alone, so each has its own file, such as
 * SY_SHOW_BIZ_HINT.dat.
 */
#include "BizHint.h"

#include "controls/forms/Handlers.h"
#include "frame/TextFiles.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/host/IPlatformManager.h"
#include "platform/system/Sharing.h"

#include <QDir>
#include <QJsonDocument>
#include <QJsonObject>

void SendBizHint(bool shown)
{
    Handle("SendBizHint", [&] {
        const QString event = shown ? QStringLiteral("SY_SHOW_BIZ_HINT") : QStringLiteral("SY_HIDE_BIZ_HINT");
        const QJsonObject hint{{QStringLiteral("softVer"), QStringLiteral("2019")},
                               {QStringLiteral("menuCode"), QStringLiteral("300-08-10-01-01")},
                               {QStringLiteral("entType"), GlobalKjywrInfo()->JJLX()}};
        const QString folder = GlobalPlatformManager()->BasePath() + QStringLiteral("Common/Data/");
        QDir().mkpath(folder);
        // The file is written before the event is set, so that a program woken by it finds the new
        // content.
        WriteTextFile(folder + event + QStringLiteral(".dat"),
                      QString::fromUtf8(QJsonDocument(hint).toJson(QJsonDocument::Compact)));
        NamedEvent(event, NamedEvent::Automatic).Set(); // also without the file
    });
}
