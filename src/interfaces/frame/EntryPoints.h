#pragma once

#include "Export.h"
#include "IServiceFactory.h"

// What opens a view of a module by the code of its function: a view module exports it as
// InternalViewCenter or under a name of its own. Gives the id of the new view, which the host embeds
// (vmAttachView), or -1 when there is none. What it writes into the parameters goes back to the caller.
using ViewEntry = int (*)(int frame, const QString &code, QString &parameters);

// What every module exports. The host calls SetAppHandle and ServicesInit once it has loaded the
// library, GetServiceClass whenever a class is wanted, and ServicesFinal before the end.
extern "C" {

// The view id of the host's main window, which owns the module's dialogs.
TELQUIN_API void SetAppHandle_50F165E61988(int handle);
TELQUIN_API void SetServiceFactory_50F165E61988(int reserved);
TELQUIN_API void ServicesInit_50F165E61988(const QString &parameters); // "SERVICEDLL=<path>;"
TELQUIN_API ServiceClass GetServiceClass_50F165E61988(const QString &name, QString &error);
TELQUIN_API void ServicesFinal_50F165E61988();
}
