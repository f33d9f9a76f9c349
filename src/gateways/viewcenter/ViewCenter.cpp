#include "frame/services/HostKit.h"
#include "interfaces/host/PortalExports.h"

// The host has one table of functions; this library only hands it on.
extern "C" TELQUIN_API int DKDJViewCenter(void *, int, const QString &code, QString &parameters)
{
    return HostKit()->OpenView(code, parameters);
}
