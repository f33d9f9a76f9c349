#pragma once

#include "frame/services/BaseFuncs.h"

// An income month as every text shows it: 2024年05月.
inline QString MonthText(const QString &month)
{
    return GetBaseFuncs()->FormatPeriod(month, QStringLiteral("yyyy年MM月"));
}
