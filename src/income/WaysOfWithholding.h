#pragma once

#include "Export.h"

#include <QStringList>

// The way in which a non-resident's wages are withheld stays the same for the whole year, whenever he becomes a
// resident (国家税务总局公告2018年第61号第九条). Names whose wages of the current month's year stand in both
// declarations, this month in one of them at least.
INCOME_API QStringList WithheldBothWays();
