#include "AutoBackup.h"

#include "Box.h"
#include "HostSettings.h"
#include "SubApps.h"
#include "frame/Module.h"
#include "frame/SaveFile.h"
#include "platform/system/Paths.h"

#include <QDir>
#include <QFileInfo>
#include <QStorageInfo>

namespace AutoBackup {

namespace {

const QString Key = QStringLiteral("Backup/Settings");

const QString Owed = QStringLiteral("Backup/Owed");

const QString Unfinished = QStringLiteral(".tmp");

const QString Marks[] = {{}, QStringLiteral("_manual"), QStringLiteral("_replaced")}; // in the name, by BackupKind

const QString StampFormat = QStringLiteral("yyyyMMddHHmmsszzz");

QString Setting(const char *name)
{
    return GetParamValue(Settings(), QString::fromLatin1(name));
}

// When the program made the file; invalid for a file of somebody else.
QDateTime Made(const QString &file)
{
    const QString stamp = QFileInfo(file).completeBaseName().section(QLatin1Char('_'), -1);
    const QDateTime made = QDateTime::fromString(stamp, StampFormat);
    return made.toString(StampFormat) == stamp ? made : QDateTime();
}

BackupKind KindOf(const QString &file)
{
    size_t kind = std::size(Marks) - 1;
    while (!QFileInfo(file).fileName().contains(Marks[kind]))
        --kind;
    return static_cast<BackupKind>(kind);
}

// An enciphered database begins with bytes of its own that never change.
QByteArray Identity(const QString &file)
{
    QFile database(file);
    return database.open(QIODevice::ReadOnly) ? database.read(16) : QByteArray();
}

bool IsSame(const QString &first, const QString &second)
{
    QFile one(first);
    QFile other(second);
    if (!one.open(QIODevice::ReadOnly) || !other.open(QIODevice::ReadOnly) || one.size() != other.size())
        return false;
    constexpr qint64 portion = 1 << 20;
    while (!one.atEnd()) {
        if (const QByteArray bytes = one.read(portion); bytes.isEmpty() || bytes != other.read(portion))
            return false;
    }
    return true;
}

// The copies of this database that the program made, oldest first. A date in the future comes from a clock that
// was ahead, and counts as the oldest.
QStringList CopiesOf(const QString &database)
{
    const QByteArray identity = Identity(database);
    const QDateTime now = QDateTime::currentDateTime();
    QStringList ahead;
    QStringList past;
    for (const BackupCopy &copy : Copies()) {
        if (Identity(copy.file) == identity)
            (copy.made > now ? ahead : past).prepend(copy.file);
    }
    return ahead + past;
}

} // namespace

bool Set(const QString &settings)
{
    const QString folder = GetParamValue(settings, QStringLiteral("BackupPath"));
    const bool enabled = GetParamValue(settings, QStringLiteral("Enable")) == QLatin1String("1");
    if (enabled && (folder.isEmpty() || !QDir().mkpath(folder) || !QFileInfo(folder).isWritable()))
        return false;
    HostSettings().setValue(Key, settings);
    return true;
}

QString Settings()
{
    return HostSettings().value(Key).toString();
}

QString Folder()
{
    const QString folder = Setting("BackupPath");
    return folder.isEmpty() ? Paths::Backups() : folder;
}

QString SpareFolder()
{
    return SubApp::Folder(QStringLiteral("M9")) + QStringLiteral("Data");
}

QList<BackupCopy> Copies()
{
    QList<BackupCopy> copies;
    for (const QString &folder : {Folder(), SpareFolder()}) {
        for (const QFileInfo &file : QDir(folder).entryInfoList({QStringLiteral("LOMVEXData_*.db")}, QDir::Files)) {
            if (const QDateTime made = Made(file.fileName()); made.isValid())
                copies.append({file.filePath(), KindOf(file.fileName()), made, file.size()});
        }
    }
    std::ranges::sort(copies, std::ranges::greater(), &BackupCopy::made);
    return copies;
}

QString NewName(const QString &database, BackupKind kind)
{
    return QStringLiteral("%1%2_%3.db")
        .arg(QFileInfo(database).completeBaseName(), Marks[static_cast<size_t>(kind)],
             QDateTime::currentDateTime().toString(StampFormat));
}

// Under its name stands only what is whole.
bool CopyWhole(const QString &file, const QString &copy, QString *reason)
{
    const QString unfinished = copy + Unfinished;
    QFile source(file);
    QFile::remove(unfinished);
    if (source.copy(unfinished) && IsSame(file, unfinished) && QFile::rename(unfinished, copy))
        return true;
    QFile::remove(unfinished);
    if (reason) {
        const bool isFull = QStorageInfo(QFileInfo(copy).path()).bytesAvailable() < source.size();
        *reason = isFull ? QStringLiteral("磁盘空间不足，请清理磁盘后重试。") : WriteFault(copy);
    }
    return false;
}

void RemoveUnfinished()
{
    const QFileInfoList files =
        QDir(Folder()).entryInfoList({QStringLiteral("LOMVEXData_*.db") + Unfinished}, QDir::Files);
    for (const QFileInfo &file : files) {
        if (Made(file.completeBaseName()).isValid())
            QFile::remove(file.filePath());
    }
}

QString Copy(const QString &database, BackupKind kind)
{
    const QDir folder(Folder());
    folder.mkpath(QStringLiteral("."));
    const QString copy = folder.filePath(NewName(database, kind));
    QString reason;
    if (!CopyWhole(database, copy, &reason)) {
        return folder.exists()
            ? QStringLiteral("备份数据到%1失败：%2").arg(folder.path(), reason)
            : QStringLiteral("备份目录%1不存在，数据未备份。请在【系统设置】的【自动备份】中重新选择。")
                  .arg(folder.path());
    }
    QFile::setPermissions(copy, QFile::ReadOwner | QFile::WriteOwner);
    return {};
}

bool IsDue(const QString &database)
{
    if (Setting("Enable") != QLatin1String("1") || QFileInfo(database).size() == 0)
        return false;
    const QStringList copies = CopiesOf(database);
    return copies.isEmpty() || !IsSame(copies.last(), database);
}

void SetOwed(bool owed)
{
    HostSettings().setValue(Owed, owed);
    HostSettings().sync();
}

bool IsOwed()
{
    return HostSettings().value(Owed).toBool();
}

QString Run(const QString &database)
{
    if (!IsDue(database)
        || (Setting("HintWhenBak") == QLatin1String("1")
            && !AskBox(QStringLiteral("即将自动备份数据，是否继续？"), QStringLiteral("备份"), QStringLiteral("跳过"))))
        return {};
    if (const QString fault = Copy(database, BackupKind::OnLeaving); !fault.isEmpty())
        return fault;
    const int keep = Setting("SaveLastCnt").toInt();
    if (Setting("AutoDelete") == QLatin1String("1") && keep > 0) {
        QStringList copies = CopiesOf(database);
        copies.removeIf([](const QString &copy) { return KindOf(copy) != BackupKind::OnLeaving; });
        for (const QString &old : copies.first(std::max<qsizetype>(0, copies.size() - keep)))
            QFile::remove(old);
    }
    return {};
}

} // namespace AutoBackup
