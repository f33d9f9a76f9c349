#pragma once

#include "interfaces/frame/Export.h"
#include "interfaces/frame/IServiceFactory.h"

#include <QStringList>

// Brings plug-in libraries into the process and starts them through their entry points. The root
// finds the classes and exports of every module that has been loaded.
namespace ModuleLoader {

// Loads every library of a folder, in the order of their names; mainWindow is a view id. Gives what
// went wrong, one text a module; the others run.
TELQUIN_API QStringList LoadFolder(const QString &folder, int mainWindow = 0);
TELQUIN_API QString Load(const QString &file, int mainWindow = 0); // what went wrong, or nothing

// Ends the modules, the last one first. Their code stays in memory: Qt may still hold texts and types
// of theirs, and the root's instances go after this.
TELQUIN_API void Finish();

TELQUIN_API QStringList Loaded(); // names, in order of loading
TELQUIN_API void *FindExport(const QString &module, const QString &name);
void *FindExport(const QString &name);
Ref<IInterface> Create(const QString &guid);

} // namespace ModuleLoader
