#include "AutoBackup.h"

#include "HostSettings.h"
#include "frame/Module.h"

#include <QDateTime>
#include <QDir>
#include <QFileInfo>
#include <QMessageBox>
#include <QPushButton>

namespace AutoBackup {

namespace {

const QString Key = QStringLiteral("Backup/Settings");

const QString StampFormat = QStringLiteral("yyyyMMddHHmmsszzz");

QString Setting(const char *name)
{
    return GetParamValue(HostSettings().value(Key).toString(), QString::fromLatin1(name));
}

bool Confirm()
{
    QMessageBox box(QMessageBox::Question, QStringLiteral("自动备份"), QStringLiteral("即将自动备份数据，是否继续？"));
    const QPushButton *backUp = box.addButton(QStringLiteral("备份"), QMessageBox::AcceptRole);
    box.addButton(QStringLiteral("跳过"), QMessageBox::RejectRole);
    box.exec();
    return box.clickedButton() == backUp;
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
QStringList Copies(const QString &database)
{
    const QDir folder(Setting("BackupPath"));
    const QString stem = QFileInfo(database).completeBaseName() + QLatin1Char('_');
    const QByteArray identity = Identity(database);
    const QDateTime now = QDateTime::currentDateTime();
    QStringList ahead;
    QStringList past;
    const QStringList names = folder.entryList({stem + QStringLiteral("*.db")}, QDir::Files, QDir::Name);
    for (const QString &name : names) {
        const QString stamp = name.mid(stem.size()).chopped(3);
        const QDateTime made = QDateTime::fromString(stamp, StampFormat);
        if (made.isValid() && made.toString(StampFormat) == stamp && Identity(folder.filePath(name)) == identity)
            (made > now ? ahead : past).append(folder.filePath(name));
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

QString Folder()
{
    return Setting("BackupPath");
}

bool IsDue(const QString &database)
{
    if (Setting("Enable") != QLatin1String("1") || QFileInfo(database).size() == 0)
        return false;
    const QStringList copies = Copies(database);
    return copies.isEmpty() || !IsSame(copies.last(), database);
}

QString Run(const QString &database)
{
    if (!IsDue(database) || (Setting("HintWhenBak") == QLatin1String("1") && !Confirm()))
        return {};
    const QDir folder(Folder());
    folder.mkpath(QStringLiteral("."));
    const QString copy = folder.filePath(
        QStringLiteral("%1_%2.db")
            .arg(QFileInfo(database).completeBaseName(), QDateTime::currentDateTime().toString(StampFormat)));
    const QString unfinished = copy + QStringLiteral(".tmp");
    QFile source(database);
    const bool copied = source.copy(unfinished) && IsSame(database, unfinished) && QFile::rename(unfinished, copy);
    if (!copied) {
        QFile::remove(unfinished);
        return QStringLiteral("自动备份数据到%1失败：%2").arg(folder.path(), source.errorString());
    }
    QFile::setPermissions(copy, QFile::ReadOwner | QFile::WriteOwner);

    const int keep = Setting("SaveLastCnt").toInt();
    if (Setting("AutoDelete") == QLatin1String("1") && keep > 0) {
        QStringList copies = Copies(database);
        copies.removeOne(copy);
        for (const QString &old : copies.first(std::max<qsizetype>(0, copies.size() + 1 - keep)))
            QFile::remove(old);
    }
    return {};
}

} // namespace AutoBackup
