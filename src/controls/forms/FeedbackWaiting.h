#pragma once

#include "controls/Export.h"

#include <QString>

// What ends the waiting for a declaration's feedback, or 1 at once when the settings don't want it.
enum FeedbackChoice { fcTimeIsUp = 1, fcCancelled = 2, fcFetchNow = 6 };

// Counts down before the feedback of a declaration is fetched. The declaration's id goes into the operation
// log when the user cancels; the action name replaces "【获取反馈】" in the text.
CONTROLS_API int ShowFeedbackWaiting(const QString &declarationId, const QString &actionName = {});

// The same without a choice: a bar that fills in the time of the settings. The prompt stands before the percentage.
CONTROLS_API void WaitForFeedback(const QString &message, const QString &prompt);
