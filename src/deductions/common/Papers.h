#pragma once

#include "frame/services/CodeDictService.h"

// Which nationality goes with an identity document.
namespace Papers {

// The only one, or empty when the document leaves a choice.
inline QString CountryOf(const QString &paper)
{
    if (paper == QLatin1String("201") || paper == QLatin1String("227"))
        return GetGJDQCodeDict()->GetCode156();
    if (paper == QLatin1String("213") || paper == QLatin1String("238"))
        return GetGJDQCodeDict()->GetCode158();
    return {};
}

inline bool Allow(const QString &paper, const QString &country)
{
    const Ref<IGJDQCodeDict> countries = GetGJDQCodeDict();
    if (const QString only = CountryOf(paper); !only.isEmpty())
        return country == only;
    if (paper == QLatin1String("210") || paper == QLatin1String("237"))
        return country == countries->GetCode344() || country == countries->GetCode446();
    const bool isForeign = paper == QLatin1String("208") || paper == QLatin1String("233");
    return countries->IndexOfCode(country) >= 0 && !(isForeign && countries->IsChinaCode(country));
}

inline bool NeedsRemark(const QString &paper) // a document of another kind: the remark has to name it
{
    return paper == QLatin1String("299");
}

} // namespace Papers
