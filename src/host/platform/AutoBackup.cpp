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

bool Confirm()
{
    QMessageBox box(QMessageBox::Question, QStringLiteral("自动备份"), QStringLiteral("即将自动备份数据，是否继续？"));
    const QPushButton *backUp = box.addButton(QStringLiteral("备份"), QMessageBox::AcceptRole);
    box.addButton(QStringLiteral("跳过"), QMessageBox::RejectRole);
    box.exec();
    return box.clickedButton() == backUp;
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

QString Run(const QString &database)
{
    const QString settings = HostSettings().value(Key).toString();
    if (GetParamValue(settings, QStringLiteral("Enable")) != QLatin1String("1") || !QFile::exists(database))
        return {};
    if (GetParamValue(settings, QStringLiteral("HintWhenBak")) == QLatin1String("1") && !Confirm())
        return {};
    QDir folder(GetParamValue(settings, QStringLiteral("BackupPath")));
    folder.mkpath(QStringLiteral("."));
    const QString stem = QFileInfo(database).completeBaseName();
    const QString name = QStringLiteral("%1_%2.db")
                             .arg(stem, QDateTime::currentDateTime().toString(QStringLiteral("yyyyMMddHHmmsszzz")));
    QFile source(database);
    if (!source.copy(folder.filePath(name)))
        return QStringLiteral("自动备份数据到%1失败：%2").arg(folder.path(), source.errorString());

    const int keep = GetParamValue(settings, QStringLiteral("SaveLastCnt")).toInt();
    if (GetParamValue(settings, QStringLiteral("AutoDelete")) == QLatin1String("1") && keep > 0) {
        const QStringList copies = folder.entryList({stem + QStringLiteral("_*.db")}, QDir::Files, QDir::Name);
        for (const QString &old : copies.first(std::max<qsizetype>(0, copies.size() - keep)))
            folder.remove(old);
    }
    return {};
}

} // namespace AutoBackup
