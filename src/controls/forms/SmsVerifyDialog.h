#pragma once

#include "controls/Export.h"

#include <QString>

// Asks for the code that the tax authority has sent to the phone. The business text is that of
// IIdentityManager::SendVerificationCode.
CONTROLS_API bool ShowSmsVerifyDialog(const QString &phone, const QString &business, QString &code);
