/*
 * Opens the view that belongs to a code such as 05-02-01-00. Views in the table get the number
 * stored under Handle as their sender, while the two codes compared one by one pass on the whole
 * parameters. A code without a view gives -1.
 */
#include "Forms.h"
#include "frame/Guarded.h"
#include "frame/services/BaseFuncs.h"
#include "interfaces/frame/EntryPoints.h"

static constexpr struct {
    const char *code;
    int (*show)(ViewId sender);
} Views[] = {
    {"05-01-00-00", &ShowDeclarationPage}, {"05-02-01-00", &ShowLGHList},  {"05-02-02-00", &ShowCCZLList},
    {"05-02-03-00", &ShowCCZRSDList},      {"05-02-06-00", &ShowORSDList}, {"05-03-01-00", &ShowJMXXList},
    {"05-03-02-00", &ShowGQZRFB},          {"05-03-03-00", &ShowJZQKList},
};

extern "C" TELQUIN_API int InternalViewCenter(int, const QString &code, QString &parameters)
{
    return Guarded("InternalViewCenter", nullptr, -1, [&] {
        for (const auto &view : Views) {
            // toInt gives 0 for text that is no number.
            if (code == QLatin1String(view.code))
                return view.show(GetBaseFuncs()->GetValue(parameters, QStringLiteral("Handle")).toInt());
        }
        if (code == QLatin1String("19-01-00-00"))
            return ShowDonationSchedule(parameters);
        return code == QLatin1String("05-03-04-00") ? ShowGQZRFBEditor(parameters) : -1;
    });
}
