#pragma once

#include "controls/Export.h"

#include <QString>

#include <functional>

class QWidget;
struct IIncomeItemManager;

// The buttons "导入" and "导出" of a list of income rows. entry is the code of the chosen one: N_ImportFile,
// N_ModuleDownload, miExportCurPage or miExportAll; reload shows the month's rows anew after an import.
CONTROLS_API void ExchangeIncomeRows(QWidget *view, IIncomeItemManager *manager, const QString &entry,
                                     const std::function<void()> &reload);
