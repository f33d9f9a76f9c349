#pragma once

#include "interfaces/database/IDBService.h"

// The one connection to the local database, and where it comes from: the enciphered file of this
// installation, a configuration file, or the host's own connection.
class LocalDatabase {
public:
    IDBMechanism *Connection(); // opens at first use; raises when there is none to be had
    IDBMechanism *Opened() const { return m_connection; } // null before
    void OpenByConfig(const QString &baseFolder, const QString &configFile); // raises

private:
    IDBService *Service();
    IDBMechanism *OpenEnciphered();
    IDBMechanism *OpenInstallationConfig();
    void LoadConfig(const QString &baseFolder, const QString &configFile);
    void Hold(IDBMechanism *connection);

    Ref<IDBService> m_service; // keeps the connections
    IDBMechanism *m_connection = nullptr;
    bool m_ours = false; // the host's own connection is asked for anew each time
};
