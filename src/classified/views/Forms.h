#pragma once

#include "income/views/Pages.h"

// The views of classified income, each opened by the code of its function (see Entry.cpp).

int ShowLGHList(ViewId sender);
int ShowCCZLList(ViewId sender);
int ShowCCZRSDList(ViewId sender);
int ShowORSDList(ViewId sender);

// Of any declaration: SDYF, MKLX (TDonationKind), CanModify; Handle names the sender.
int ShowDonationSchedule(const QString &parameters);
