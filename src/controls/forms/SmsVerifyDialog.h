#pragma once

#include "controls/Export.h"

#include <QString>

#include <functional>

// Asks for the code that the tax authority has sent to the phone. The business text is that of
// IIdentityManager::SendVerificationCode. The dialog stays open until use takes the code, or the user gives up.
CONTROLS_API bool ShowSmsVerifyDialog(const QString &phone, const QString &business,
                                      const std::function<bool(const QString &code)> &use);
