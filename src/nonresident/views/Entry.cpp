#include "ItemLists.h"
#include "Treaties.h"
#include "frame/Guarded.h"
#include "frame/services/BaseFuncs.h"
#include "income/views/Pages.h"
#include "interfaces/frame/EntryPoints.h"

static constexpr struct {
    const char *code;
    int (*show)(ViewId sender);
} Views[] = {
    {"09-01-00-00", &ShowDeclarationPage},
    {"09-02-14-00", &ShowFJMJMXXList},
    {"09-02-15-00", &ShowGQZRFB},
};

extern "C" TELQUIN_API int InternalViewCenter(int, const QString &code, QString &parameters)
{
    return Guarded("InternalViewCenter", nullptr, -1, [&] {
        const ViewId sender = GetBaseFuncs()->GetValue(parameters, QStringLiteral("Handle")).toInt();
        for (const auto &view : Views) {
            if (code == QLatin1String(view.code))
                return view.show(sender);
        }
        return code == QLatin1String("09-02-16-00") ? ShowGQZRFBEditor(parameters) : ShowItemList(code, sender);
    });
}
