#include "frame/Module.h"
#include "interfaces/frame/EntryPoints.h"

// Qt finds the window that owns a dialog by itself.
void SetAppHandle_50F165E61988(int) { }

void SetServiceFactory_50F165E61988(int) { }

void ServicesInit_50F165E61988(const QString &parameters)
{
    RunInitProcs(parameters);
}

ServiceClass GetServiceClass_50F165E61988(const QString &name, QString &error)
{
    return FindServiceClass(name, error);
}

void ServicesFinal_50F165E61988()
{
    RunFinalProcs();
}
