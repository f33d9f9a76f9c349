#pragma once

#include "platform/system/ViewMessages.h"

// Who has the 60,000 of the year deducted at once. The declaration page is told when something was stored.
void ShowJcfy6wkcqr(ViewId declaration, bool skipSaved = false);

// In January the user is asked once for each company to confirm that list.
void ShowJcfyTips(ViewId declaration);
