#include "SubApps.h"

#include "platform/system/Paths.h"

#include <QDir>

namespace {

constexpr SubApp Installed[] = {
    {"M9", "代扣代缴"},
    {"95", "生产经营所得"},
};

QString Own(const QString &code)
{
    return code == QLatin1String("57") ? QStringLiteral("M9") : code;
}

void LinkShippedFolders(const QDir &folder)
{
    const QFileInfoList shipped =
        QDir(Paths::Data()).entryInfoList({"Action*.ini"}, QDir::AllDirs | QDir::Files | QDir::NoDotAndDotDot);
    for (const QFileInfo &source : shipped) {
        const QString target = source.absoluteFilePath();
        const QFileInfo link(folder.filePath(source.fileName()));
        if (link.isSymLink() && link.symLinkTarget() != target)
            QFile::remove(link.filePath()); // of another installation
        else if (link.exists())
            continue;
        QFile::link(target, link.filePath());
    }
}

} // namespace

const SubApp *SubApp::Find(const QString &code)
{
    for (const SubApp &subApp : Installed) {
        if (Own(code) == QLatin1String(subApp.code))
            return &subApp;
    }
    return nullptr;
}

QStringList SubApp::Codes()
{
    QStringList codes;
    for (const SubApp &subApp : Installed)
        codes.append(QString::fromLatin1(subApp.code));
    return codes;
}

QString SubApp::Folder(const QString &code)
{
    if (code.isEmpty())
        return {};
    const QString path = Paths::User() + QLatin1Char('/') + Own(code) + QLatin1Char('/');
    QDir().mkpath(path);
    LinkShippedFolders(QDir(path));
    return path;
}
