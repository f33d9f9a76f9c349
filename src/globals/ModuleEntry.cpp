#include "frame/Log.h"
#include "frame/Module.h"
#include "platform/system/LoadedModule.h"

// Addresses in a crash report can be read with this line only.
static const bool registered = [] {
    RegisterInitProc([] {
        const LoadedModule module(&registered);
        LogMessage(
            QStringLiteral("加载模块：%1 基址：%2")
                .arg(module.file, QString::number(module.base, 16).toUpper().rightJustified(2, QLatin1Char('0'))));
    });
    return true;
}();
