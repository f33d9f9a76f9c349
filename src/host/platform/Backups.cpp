#include "Backups.h"

#include "AutoBackup.h"
#include "Restoring.h"
#include "frame/Painting.h"
#include "frame/Transaction.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"

QString TBackups::Settings()
{
    return AutoBackup::Settings();
}

QString TBackups::Folder()
{
    return AutoBackup::Folder();
}

QList<BackupCopy> TBackups::Copies()
{
    return AutoBackup::Copies();
}

QString TBackups::Make()
{
    IDBMechanism *database = GlobalDKDJMechanism();
    if (!Restoring::IsSound(database))
        return QStringLiteral("数据库文件%1已损坏，未备份。已有的备份保留在%2。")
            .arg(Restoring::Database(), AutoBackup::Folder());
    QString fault;
    PaintDuring([&] {
        const Transaction quiet(database); // who wants to write meanwhile waits, also a timer of the window
        fault = AutoBackup::Copy(Restoring::Database(), BackupKind::ByHand);
    });
    return fault;
}

QString TBackups::Look(const QString &file, QStringList &content)
{
    return Restoring::Look(file, content);
}

QStringList TBackups::DeclaredSince(const QString &file)
{
    const IKjywrInfo *const company = GlobalKjywrInfo();
    return Restoring::DeclaredSince(file, GlobalDKDJMechanism(), company ? company->KJYWRID() : 0);
}

QStringList TBackups::RegisteredSince(const QString &file)
{
    return Restoring::RegisteredSince(file, GlobalDKDJMechanism());
}

QString TBackups::Restore(const QString &file)
{
    // What is entered after the copy was laid ready would be lost without a word.
    if (m_platform.Frame() && SendViewMessage(m_platform.Frame()->Id(), vmLeaveViews) == ViewRefuses)
        return {};
    const QString fault = Restoring::Prepare(file);
    if (fault.isEmpty())
        m_platform.Restart();
    return fault;
}
