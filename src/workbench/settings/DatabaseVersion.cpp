/*
 * Lowers the database version stored in the table CSB, so that update scripts run again after a
 * restart. ShowDBErrorInterceptor replaces an error message with an offer, OfferDatabaseRepair
 * asks and shows progress, and RunCSBUpdate works out the new version and writes it. The source
 * text is handed down this path and ends up in the log and in the reported event. The restart
 * follows only a successful write.
 */
#include "DatabaseVersion.h"

#include "frame/Guarded.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/HostKit.h"
#include "frame/services/LogManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/host/IPlatformManager.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

namespace {

QString CurrentVersion()
{
    const Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
    if (!query->Open(QStringLiteral("SELECT CSZ FROM CSB WHERE CSLX=? AND CSM=?"),
                     {QStringLiteral("DATABASE"), QStringLiteral("KRVDB")}))
        LogMessage(QStringLiteral("查询数据库版本失败，原因：%1。").arg(query->LastError()));
    // Empty when the table has no such row; PreviousVersion turns that into empty again, and
    // RunCSBUpdate then goes by the configured version alone.
    return query->Eof() ? QString() : query->Record()->Value(0)->AsText();
}

QString ConfiguredVersion()
{
    const QString usual = QStringLiteral("V3.1.145");
    const QString version =
        GetBaseFuncs()->IniReadString(GlobalDKDJSubAppInfo()->Path() + QStringLiteral("SysConfig.ini"),
                                      QStringLiteral("DKDJCommon"), QStringLiteral("DBDecrease"), usual);
    // The default above covers a missing key; this covers a key that is there with nothing after
    // it.
    return version.isEmpty() ? usual : version;
}

void ReportUse(const QString &source, const QString &version)
{
    ILogManager *log = GetLogManager();
    if (!log)
        return;
    const IKjywrInfo *company = GlobalKjywrInfo();
    // Must stay equal to the text that ShowDBErrorInterceptor passes, or its events are counted
    // with the others.
    const bool intercepted = source == u"提示信息拦截器";
    log->SendEvents(QString::fromUtf8(
        QJsonDocument(
            QJsonArray{QJsonObject{{"eventid", "TELQUINP132010000001"},
                                   {"time", QString::number(QDateTime::currentMSecsSinceEpoch())},
                                   {"nsrdah", company && !company->DJXH().isEmpty() ? company->DJXH() : "10000001"},
                                   {"kzzd", intercepted ? "0" : "1"},
                                   {"kzzd1", version.isEmpty() ? "000" : version}}})
            .toJson(QJsonDocument::Compact)));
}

} // namespace

QString PreviousVersion(const QString &version)
{
    static const QString first = QStringLiteral("V3.1.083");
    // The prefix is added first because the comparison below is one of text, and both sides must
    // begin alike.
    QString text = version.startsWith(u'V') ? version : u'V' + version;
    if (!text.contains(u'.'))
        return {};
    // V3.1.050 is raised to V3.1.083 and so gives V3.1.082.
    if (text < first)
        text = first;
    const qsizetype start = text.lastIndexOf(u'.') + 1;
    // A last part that isn't a number becomes 0 and is refused like a real 0.
    const int number = text.mid(start).toInt();
    if (number <= 0)
        return {};
    // V3.1.145 gives V3.1.144 and V3.1.100 gives V3.1.099. Keeping the zeros matters, since
    // versions are compared as text. The number never falls below 1.
    const auto width = static_cast<int>(qMax<qsizetype>(3, text.size() - start));
    return text.left(start) + QString::number(qMax(1, number - 1)).rightJustified(width, u'0');
}

bool RunCSBUpdate(const QString &source)
{
    return Guarded("TCSBUpdater.update", nullptr, false, [&] {
        const QString current = CurrentVersion();
        // The comma gives the lambda a value to return, as ReportUse has none. The result is
        // ignored: the repair doesn't depend on the report.
        Guarded("TCSBUpdater.startHotTrack", nullptr, 0, [&] { return ReportUse(source, current), 0; });
        // A database that stands lower already must not skip the scripts in between.
        QString version = PreviousVersion(ConfiguredVersion());
        // With V3.1.145 configured the start is V3.1.144. A database at V3.1.120 lowers that to
        // V3.1.119, while one at V3.1.150 leaves it at V3.1.144.
        if (const QString lower = PreviousVersion(current); !lower.isEmpty() && lower < version)
            version = lower;
        if (version.isEmpty()) {
            LogMessage(QStringLiteral("更新脚本版本：参数【%1】校验失败。").arg(ConfiguredVersion()));
            return false;
        }
        const QString note =
            QStringLiteral("更新脚本版本：用户从【%1】触发降级处理，起始版本为【%2】。").arg(source, version);
        LogMessage(note);
        GetGlobalVars()->WriteDKDJLog(note);
        const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
        const bool done = command->Execute(QStringLiteral("UPDATE CSB SET CSZ=? WHERE CSLX=? AND CSM=?"),
                                           {version, QStringLiteral("DATABASE"), QStringLiteral("KRVDB")});
        if (!done)
            LogMessage(QStringLiteral("手动修改数据库版本失败，原因：%1。").arg(command->LastError()));
        return done;
    });
}

void OfferDatabaseRepair(const QString &source)
{
    if (!GlobalUIService()->Confirm(QStringLiteral("是否确认尝试修复？")))
        return;
    HostKit()->SplashStatus(QStringLiteral("正在处理中，请稍候..."));
    const bool repaired = RunCSBUpdate(source);
    // Taken down before either message below, so that it doesn't stay up beside them.
    HostKit()->StopSplashStatus();
    if (!repaired)
        return GlobalUIService()->ShowInfo(QStringLiteral("修复失败，请联系主管税务机关。"));
    GlobalUIService()->ShowInfo(
        QStringLiteral("修复完成，系统将自动为您重启。如果修复后问题仍存在，请联系主管税务机关。"));
    GlobalPlatformManager()->Restart();
}

void ShowDBErrorInterceptor(QString &text, int)
{
    constexpr int closed = 3; // without the button
    // Emptied whatever the user answers, as this dialog takes the place of the caller's message.
    text.clear();
    if (GlobalUIService()->ShowButton(QStringLiteral("提示信息"),
                                      QStringLiteral("执行数据库操作失败，您可以点击【确定】按钮尝试修复。"),
                                      QStringLiteral("确定"))
        != closed)
        OfferDatabaseRepair(QStringLiteral("提示信息拦截器"));
}
