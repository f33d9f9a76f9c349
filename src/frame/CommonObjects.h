#pragma once

#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/frame/IExportInfo.h"
#include "interfaces/frame/IPageInfo.h"

// New objects of the classes that SharedServices offers to all modules; null while no loaded module does.
Ref<IColumnInfo> CreateColumnInfo();
Ref<IColumnInfos> CreateColumnInfos();
Ref<IPageInfo> CreatePageInfo();
Ref<IExportInfo> CreateExportInfo();
