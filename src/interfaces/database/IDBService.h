#pragma once

#include "IDBMechanism.h"

// The database library: it reads a connection configuration and keeps the connections that this names.
struct IDBService : virtual IInterface {
    static constexpr char Guid[] = "{3447FD57-8ED5-4A50-9801-8E67A0CF7277}";

    virtual IDBMechanism *Connection(const QString &name) = 0; // null when the configuration has none of that name
    // A relative LOCALDB starts at the base folder. False when it can't be read or names no
    // connection; the connections loaded before then stay.
    virtual bool LoadConfigFile(const QString &baseFolder, const QString &file) = 0;
    virtual bool LoadConfigText(const QString &baseFolder, const QString &text) = 0;
};
