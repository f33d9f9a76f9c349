#pragma once

#include "frame/ServerEntry.h"

struct IHttpClient;

// What the platform says about the server of the withholding application.
std::optional<ServerEntry> PlatformServerEntry();

// The address is the server and port, with the action behind it when the services lie below one.
void ApplyServer(IHttpClient &client, const ServerEntry &entry, const QString &action = {});
void ApplyProxy(IHttpClient &client);
int InitTransport(IHttpClient &client); // 0, or -1 when it can't work

// Exchange logs lie in a folder for each month, company and business code.
void ApplyLogFolder(IHttpClient &client, const QString &company, const QString &code);
void ClearOldExchangeLogs(); // those of 6 to 17 months ago
