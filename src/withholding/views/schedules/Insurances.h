/*
 * Opens the schedule pages for health and for pension insurance deductions.
 */
#pragma once

#include "platform/system/ViewMessages.h"

int ShowHealthInsurances(ViewId sender);
int ShowPensionInsurances(ViewId sender);
