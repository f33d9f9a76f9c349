#pragma once

#include "interfaces/frame/Interface.h"

#include <QDateTime>
#include <QList>

// What isn't made by the program on leaving stays until the user deletes it.
enum class BackupKind { OnLeaving, ByHand, BeforeRestore };

struct BackupCopy {
    QString file;
    BackupKind kind = BackupKind::OnLeaving;
    QDateTime made;
    qint64 size = 0;
};

// The copies of the local database, and the way back to one.
struct IBackups : virtual IInterface {
    static constexpr char Guid[] = "{6E0B5C1A-93D2-4F57-8C1E-2A7B40D9E6F3}";

    virtual QString Settings() = 0; // as IHostKit::SetAutoDBSaveRestoreEx takes them; empty before that
    virtual QString Folder() = 0; // where the copies are, set or proposed
    virtual QList<BackupCopy> Copies() = 0; // the newest first

    // Each gives what went wrong, or nothing.
    virtual QString Make() = 0;
    virtual QString Look(const QString &file, QStringList &content) = 0; // one line for each company
    virtual QStringList DeclaredSince(const QString &file) = 0; // months whose declarations the copy doesn't know
    virtual QStringList RegisteredSince(const QString &file) = 0; // persons whom it doesn't know, by company
    // The program starts anew with the copy. The present data stay beside it until it has opened, and then become
    // a copy of their own.
    virtual QString Restore(const QString &file) = 0;
};
