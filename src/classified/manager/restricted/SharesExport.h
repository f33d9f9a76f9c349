/*
 * Declares the factory through which the restricted-share export is obtained.
 */
#pragma once

#include "interfaces/income/IKRV_ExportMgr.h"

Ref<IKRV_ExportMgr> NewSharesExport();
