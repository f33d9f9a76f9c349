#pragma once

#include "income/declare/DeclareManager.h"

// The month's rows. Raises Refusal when one of them can't be declared.
DeclareReport WriteFJMReport(const IKRV_DeclareInfo &record, const QString &folder);

// What treaties take off the tax; no name when no row claims one.
QString WriteTreaties(const QString &month, const QString &folder);
