#pragma once

#include "platform/system/ViewMessages.h"

// Reductions, exempt income and treaty benefits.
int ShowFJMJMXXList(ViewId sender);
