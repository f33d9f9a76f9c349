#pragma once

#include "PlatformManager.h"
#include "interfaces/host/IBackups.h"

class TBackups final : public TInterfacedObject, public IBackups {
public:
    explicit TBackups(TPlatformManager &platform) : m_platform(platform) { }

    QString Settings() override;
    QString Folder() override;
    QList<BackupCopy> Copies() override;
    QString Make() override;
    QString Look(const QString &file, QStringList &content) override;
    QStringList DeclaredSince(const QString &file) override;
    QStringList RegisteredSince(const QString &file) override;
    QString Restore(const QString &file) override;

private:
    TPlatformManager &m_platform;
};
