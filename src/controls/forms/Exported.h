#pragma once

#include "controls/Export.h"

#include <QString>

struct IErrorInfo;

// Ends every export: the file or folder that was written can be opened at once.
CONTROLS_API void ShowExported(const QString &target, const QString &message = QStringLiteral("导出成功。"));
// The same for an operation that says itself how it ended, or why it has written nothing.
CONTROLS_API void ShowExportResult(int result, IErrorInfo *error, const QString &target);
