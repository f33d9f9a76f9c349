#pragma once

#include <QString>

#include <optional>

struct ServerEntry {
    QString server; // may begin with a scheme
    QString action;
    int port = 0;
    int timeout = 120; // seconds
};

// The server of the tax authority's services, from the installation's address file.
std::optional<ServerEntry> ReadServerEntry();
// The server of the tax-risk service, from its own file; raises when the file can't be used.
ServerEntry ReadRiskServerEntry();
