#pragma once

#include "controls/Export.h"

#include <QColor>
#include <QString>

// The colours of the states that lists and pages show, by their captions.
CONTROLS_API QColor GetDeclareKindColor(const QString &caption); // 正常申报, 更正申报
CONTROLS_API QColor GetDeclareStateColor(const QString &caption); // 待申报, 申报成功,待缴款 ...
CONTROLS_API QColor GetReadyColor(bool ready);
CONTROLS_API QColor GetFillStateColor(const QString &caption); // 待完善, 已填写 ...
