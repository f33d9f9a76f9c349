#pragma once

#include "interfaces/income/IKRV_JMXXManager.h"

#include <functional>
#include <vector>

// Fills in the reductions that make up the amount of one record after the other, starting with the given one; in a
// declared month it only shows them. What was saved stands in the record itself, and onSaved is called. Gives the
// position where the user ended.
int ShowJMSXEdit(const std::vector<IKRV_JMSummary *> &summarys, int position, std::function<void()> onSaved);
