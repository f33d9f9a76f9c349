#pragma once

#include "controls/Export.h"

#include <QString>

#include <functional>

// Asks for the code that the tax authority has sent to the phone. The business text is that of
// IIdentityManager::SendVerificationCode.
CONTROLS_API bool ShowSmsVerifyDialog(const QString &phone, const QString &business, QString &code);

// For a company without persons: offers to fetch those that it reported earlier, and does it. The list of persons
// loads them in showPersons, before the user is told how it went.
CONTROLS_API void OfferDownloadFromBureau(const std::function<void()> &showPersons);
