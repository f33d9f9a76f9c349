#include "InstallationSettings.h"

#include "Paths.h"
#include "frame/Error.h"

#include <QFile>
#include <QHash>
#include <QMutex>

namespace {

struct Settings {
    QString file;
    QHash<QString, QString> values;
};

// Values stand as written behind the first "=": keys hold characters that other ini readers change.
QHash<QString, QString> Read(const QString &path)
{
    QHash<QString, QString> values;
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        throw Error(QStringLiteral("无法读取安装配置文件：%1").arg(path));
    QString section;
    const QStringList lines = QString::fromUtf8(file.readAll()).split(QLatin1Char('\n'));
    for (const QString &line : lines) {
        const QString text = line.trimmed();
        const qsizetype equals = text.indexOf(QLatin1Char('='));
        if (text.startsWith(QLatin1Char('[')) && text.endsWith(QLatin1Char(']')))
            section = text.mid(1, text.size() - 2) + QLatin1Char('/');
        else if (!text.startsWith(QLatin1Char(';')) && equals > 0)
            values.insert(section + text.first(equals).trimmed(), text.mid(equals + 1).trimmed());
    }
    return values;
}

// Read once; another installation folder, as tests use it, is read anew.
Settings &Loaded()
{
    static Settings settings;
    const QString path = Paths::Data() + QStringLiteral("/installation.ini");
    if (settings.file != path)
        settings = {path, Read(path)};
    return settings;
}

QMutex mutex;

} // namespace

QString InstallationSetting(const QString &name)
{
    const QMutexLocker lock(&mutex);
    const Settings &settings = Loaded();
    const auto value = settings.values.constFind(name);
    if (value == settings.values.constEnd())
        throw Error(QStringLiteral("安装配置文件%1缺少配置项：%2").arg(settings.file, name));
    return *value;
}

QString InstallationSetting(const QString &name, const QString &fallback)
{
    const QMutexLocker lock(&mutex);
    return Loaded().values.value(name, fallback);
}
