#pragma once

#include "interfaces/IColumnInfos.h"
#include "interfaces/IExportInfo.h"
#include "interfaces/IPageInfo.h"

// New objects of the classes that SharedServices offers to all modules; null while no loaded module does.
Ref<IColumnInfo> CreateColumnInfo();
Ref<IColumnInfos> CreateColumnInfos();
Ref<IPageInfo> CreatePageInfo();
Ref<IExportInfo> CreateExportInfo();
