/*
 * Looks up a code such as 15-03-00-00 in a fixed table, runs the view function found there and
 * returns its result; an unlisted code gives -1 and opens nothing.
 */
#include "Views.h"
#include "interfaces/frame/EntryPoints.h"

#include <algorithm>
#include <iterator>

extern "C" TELQUIN_API int ShowBusinessPayView(int, const QString &code, QString &)
{
    static constexpr std::pair<const char *, int (*)()> views[] = {{"15-01-00-00", &ShowSKJN},
                                                                   {"15-02-00-00", &ShowYHDJK},
                                                                   {"15-03-00-00", &ShowLSCX},
                                                                   {"15-04-00-00", &ShowYLJK},
                                                                   {"15-05-00-00", &ShowSMJK}};
    // Compares the whole text, so a prefix such as 15-03 finds nothing.
    const auto *const view =
        std::ranges::find_if(views, [&](const auto &entry) { return code == QLatin1StringView(entry.first); });
    return view == std::end(views) ? -1 : view->second();
}
