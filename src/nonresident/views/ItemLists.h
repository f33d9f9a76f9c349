#pragma once

#include "platform/system/ViewMessages.h"

// The month's rows of the income items that a function opens; -1 for any other function.
int ShowItemList(const QString &functionCode, ViewId sender);
