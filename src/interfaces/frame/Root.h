#pragma once

#include "Export.h"
#include "IServiceFactory.h"

// The root service of the process. Who starts it also ends it; modules only ask for it.
TELQUIN_API void InitServiceFactory(const QString &applicationCode);
TELQUIN_API IServiceFactory *RootServiceFactory(); // null before the start and after the end

// Lets every shared instance go, those that others build on last, then the root itself.
TELQUIN_API void CloseServiceFactory();

// A module tells that one of its start procedures failed.
TELQUIN_API void ModuleStartFailed(const QString &message);
