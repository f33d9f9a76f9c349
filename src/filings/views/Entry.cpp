#include "Views.h"
#include "interfaces/frame/EntryPoints.h"

#include <map>

namespace {

std::map<QString, int (*)(const QString &)> &Views()
{
    static std::map<QString, int (*)(const QString &)> views;
    return views;
}

} // namespace

FilingView::FilingView(const char *code, int (*show)(const QString &))
{
    Views().insert_or_assign(QLatin1String(code), show);
}

int FilingView::Show(const QString &code, const QString &parameters)
{
    const auto view = Views().find(code);
    return view == Views().end() ? -1 : view->second(parameters);
}

extern "C" TELQUIN_API int InternalViewCenter(int, const QString &code, QString &parameters)
{
    return FilingView::Show(code, parameters);
}
