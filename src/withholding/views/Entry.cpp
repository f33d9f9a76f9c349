/*
 * Opens the page that belongs to a function code. Codes in Views must match exactly and their
 * functions get the window handle from the parameters.
 */
#include "Pages.h"
#include "frame/Guarded.h"
#include "frame/services/BaseFuncs.h"
#include "interfaces/frame/EntryPoints.h"
#include "schedules/Insurances.h"

static constexpr struct {
    const char *code;
    int (*show)(ViewId sender);
} Views[] = {
    {"06-01-00-00", &ShowDeclarationPage},
    {"06-03-01-00", &ShowJMXXList},
    {"06-03-02-00", &ShowHealthInsurances},
    {"06-03-03-00", &ShowPensionInsurances},
};

extern "C" TELQUIN_API int InternalViewCenter(int, const QString &code, QString &parameters)
{
    return Guarded("InternalViewCenter", nullptr, -1, [&] {
        for (const auto &view : Views) {
            if (code == QLatin1String(view.code))
                return view.show(GetBaseFuncs()->GetValue(parameters, QStringLiteral("Handle")).toInt());
        }
        // The income items share one page, which gets the full parameters. An unknown code gives
        // -1.
        return code.startsWith(QLatin1String("06-02-")) ? ShowIncomeItem(parameters) : -1;
    });
}
