#pragma once

#include <QString>

#include <optional>

struct IHttpClient;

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
// What the platform says about the server of the withholding application.
std::optional<ServerEntry> PlatformServerEntry();

// The address is the server and port, with the action behind it when the services lie below one.
void ApplyServer(IHttpClient &client, const ServerEntry &entry, const QString &action = {});
void ApplyProxy(IHttpClient &client);
int InitTransport(IHttpClient &client); // 0, or -1 when it can't work

// Exchange logs lie in a folder for each month, company and business code.
void ApplyLogFolder(IHttpClient &client, const QString &company, const QString &code);
void ClearOldExchangeLogs(); // those of 6 to 17 months ago
