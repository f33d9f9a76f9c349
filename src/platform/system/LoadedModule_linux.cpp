#include "LoadedModule.h"

#include <QFile>

#include <dlfcn.h>

LoadedModule::LoadedModule(const void *address)
{
    Dl_info info = {};
    if (dladdr(address, &info) == 0)
        return;
    file = QFile::decodeName(info.dli_fname);
    base = reinterpret_cast<quintptr>(info.dli_fbase);
}
