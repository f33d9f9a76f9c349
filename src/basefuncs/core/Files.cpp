#include "Files.h"

#include "FileIO.h"

#include "platform/system/Paths.h"

#include <QCoreApplication>
#include <QDir>
#include <QLibrary>
#include <QNetworkInterface>
#include <QProcess>
#include <QStandardPaths>
#include <QUuid>

#include <filesystem>

namespace Base {

namespace {

QString WithDelimiter(const QString &folder)
{
    return folder.endsWith(QDir::separator()) ? folder : folder + QDir::separator();
}

constexpr QDir::Filters OwnFiles = QDir::Files | QDir::Hidden | QDir::System;
constexpr QDir::Filters OwnFolders = QDir::Dirs | QDir::Hidden | QDir::NoDotAndDotDot | QDir::NoSymLinks;

} // namespace

QString NewTempFileName(const QString &extension)
{
    const QString program = QFileInfo(QCoreApplication::applicationFilePath()).completeBaseName();
    const QDir folder(Paths::Temporary() + QDir::separator() + program);
    folder.mkpath(QStringLiteral("."));
    return folder.filePath(QUuid::createUuid().toString().toUpper() + extension);
}

QString GetTempDir()
{
    return WithDelimiter(QDir::toNativeSeparators(QDir::tempPath()));
}

QString NormalizeDir(const QString &folder)
{
    const qsizetype size = folder.trimmed().size();
    if (size <= 1)
        return {};
    const QString complete = size == 2 && folder.endsWith(u':') ? folder + QDir::separator() : folder;
    return QFileInfo(complete).isDir() ? complete : QString();
}

bool IsValidFileName(const QString &name)
{
    return std::none_of(name.begin(), name.end(), [](QChar c) { return QStringView(u"\\:/*?\"<>|").contains(c); });
}

bool MakeUniqueFileName(QString &file)
{
    const QFileInfo info(file);
    const qsizetype point = info.fileName().lastIndexOf(u'.');
    const qsizetype extension = point < 0 ? 0 : info.fileName().size() - point;
    const QString name = file.chopped(extension);
    for (int i = 1; QFileInfo::exists(file); ++i)
        file = QStringLiteral("%1(%2)%3").arg(name, QString::number(i), info.fileName().right(extension));
    return true;
}

bool IsReadOnly(const QString &file)
{
    // The administrator can write to everything, so the permissions are asked as well.
    const QFileInfo info(file);
    return !info.isWritable() || !(info.permissions() & (QFile::WriteOwner | QFile::WriteGroup | QFile::WriteOther));
}

// The whole copy may lie anywhere inside the source, and is not copied itself.
static bool CopyDir(const QDir &from, const QDir &to, const QDir &whole)
{
    const QFileInfoList files = from.entryInfoList(QDir::Files);
    const QStringList folders = from.entryList(OwnFolders);
    bool copied = from.mkpath(QStringLiteral(".")) && to.mkpath(QStringLiteral("."));
    for (const QFileInfo &file : files) {
        const QString path = to.filePath(file.fileName());
        if (IsReadOnly(file.filePath()) || file == QFileInfo(path))
            continue;
        const std::optional<QByteArray> bytes = ReadFile(file.filePath());
        copied = bytes && WriteFile(path, *bytes) && copied;
    }
    for (const QString &folder : folders) {
        if (const QDir inner(from.filePath(folder)); inner != whole)
            copied = CopyDir(inner, to.filePath(folder), whole) && copied;
    }
    return copied;
}

bool CopyDir(const QString &source, const QString &target)
{
    // A folder without a name would be the one that the program runs in.
    return !source.trimmed().isEmpty() && !target.trimmed().isEmpty()
        && CopyDir(QDir(source), QDir(target), QDir(target));
}

void DeleteDirTree(const QString &folder, bool recursive)
{
    if (folder.isEmpty())
        return;
    QDir dir(folder);
    for (const QString &file : dir.entryList(OwnFiles))
        dir.remove(file);
    if (!recursive)
        return;
    for (const QString &inner : dir.entryList(OwnFolders))
        QDir(dir.filePath(inner)).removeRecursively();
}

int DeleteDir(const QString &folder, QString &reason)
{
    std::error_code code;
    std::filesystem::remove_all(QFileInfo(folder).filesystemAbsoluteFilePath(), code);
    reason = QString::fromStdString(code.message());
    return code.value();
}

void GetDirFiles(const QString &folder, QStringList &files, const QString &mask)
{
    if (folder.isEmpty())
        return;
    const QDir dir(folder);
    // "*.*" is the mask for all files, with a point in the name or without.
    const QStringList masks{mask == QLatin1String("*.*") ? QStringLiteral("*") : mask};
    for (const QString &file : dir.entryList(masks, OwnFiles, QDir::Name))
        files += QDir::toNativeSeparators(dir.absoluteFilePath(file));
    for (const QString &inner : dir.entryList(OwnFolders, QDir::Name))
        GetDirFiles(dir.filePath(inner), files, mask);
}

namespace {

// A drive letter, or the slash of a system that has none. All of it is -1 for a drive that isn't there.
std::filesystem::space_info Space(QChar drive)
{
    std::error_code error;
    const QString root = drive == u'/' ? QString(drive) : drive + QStringLiteral(":/");
    return std::filesystem::space(root.toStdU16String(), error);
}

} // namespace

qint64 GetDiskFree(QChar drive)
{
    return static_cast<qint64>(Space(drive).available);
}

qint64 GetDiskSize(QChar drive)
{
    return static_cast<qint64>(Space(drive).capacity);
}

QStringList GetDriveList()
{
    QStringList roots;
    for (const QFileInfo &drive : QDir::drives())
        roots += QDir::toNativeSeparators(drive.absoluteFilePath());
    return roots;
}

QString GetShellFolder(const QString &name)
{
    static const QHash<QString, QStandardPaths::StandardLocation> locations{
        {QStringLiteral("desktop"), QStandardPaths::DesktopLocation},
        {QStringLiteral("personal"), QStandardPaths::DocumentsLocation},
        {QStringLiteral("my music"), QStandardPaths::MusicLocation},
        {QStringLiteral("my pictures"), QStandardPaths::PicturesLocation},
        {QStringLiteral("my video"), QStandardPaths::MoviesLocation},
        {QStringLiteral("fonts"), QStandardPaths::FontsLocation},
        {QStringLiteral("appdata"), QStandardPaths::GenericConfigLocation},
        {QStringLiteral("local appdata"), QStandardPaths::GenericDataLocation},
        {QStringLiteral("cache"), QStandardPaths::GenericCacheLocation},
    };
    const auto location = locations.constFind(name.toLower());
    return WithDelimiter(location == locations.constEnd()
                             ? QString()
                             : QDir::toNativeSeparators(QStandardPaths::writableLocation(*location)));
}

QString GetLocalIP()
{
    // The adapters know; many systems give their own name an address of the loopback.
    for (const QNetworkInterface &adapter : QNetworkInterface::allInterfaces()) {
        if (!adapter.flags().testFlag(QNetworkInterface::IsRunning) || adapter.flags() & QNetworkInterface::IsLoopBack)
            continue;
        for (const QNetworkAddressEntry &entry : adapter.addressEntries()) {
            if (entry.ip().protocol() == QAbstractSocket::IPv4Protocol)
                return entry.ip().toString();
        }
    }
    return {};
}

QString GetMACAddress()
{
    QString text;
    for (const QNetworkInterface &adapter : QNetworkInterface::allInterfaces()) {
        const QString address = adapter.hardwareAddress();
        if (!address.isEmpty() && !(adapter.flags() & QNetworkInterface::IsLoopBack))
            text += address.toUpper().replace(u':', u'-') + QStringLiteral("\r\n");
    }
    return text;
}

int RunAndWait(const QString &commandLine)
{
    QStringList arguments = QProcess::splitCommand(commandLine);
    if (arguments.isEmpty())
        return -1;
    QProcess process;
    process.setStandardOutputFile(QProcess::nullDevice());
    process.setStandardErrorFile(QProcess::nullDevice());
    process.start(arguments.takeFirst(), arguments);
    if (!process.waitForStarted(-1))
        return -1;
    process.waitForFinished(-1);
    return process.exitCode();
}

bool RegisterComServer(const QString &file)
{
    QLibrary library(file);
    if (!QFileInfo::exists(file) || !library.load())
        return false;
    const QFunctionPointer registerServer = library.resolve("DllRegisterServer");
    if (registerServer)
        registerServer();
    library.unload();
    return registerServer != nullptr;
}

} // namespace Base
