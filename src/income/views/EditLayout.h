#pragma once

#include "IncomeEdit.h"
#include "frame/Error.h"

#include <algorithm>

// What the form of an income item shows below the person.
struct TEditGroup {
    const char *caption;
    std::vector<TRowField> fields;
};

struct TEditLayout {
    const char *code; // of the manager's first income item
    int columns;
    std::vector<TEditGroup> groups;
};

template <class Layout>
const Layout &FindLayout(const std::vector<Layout> &layouts, const QString &code)
{
    const auto layout =
        std::ranges::find_if(layouts, [&](const Layout &each) { return code == QLatin1String(each.code); });
    if (layout == layouts.end())
        throw Error(QStringLiteral("所得项目[%1]没有编辑界面。").arg(code));
    return *layout;
}
