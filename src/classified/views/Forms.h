#pragma once

#include "platform/system/ViewMessages.h"

// The views of classified income, each opened by the code of its function (see Entry.cpp). They give the new
// view's id, or -1 when it can't be made. The sender is told when rows change (dmDataChanged).

int ShowFLSDMgr(ViewId sender);

int ShowLGHList(ViewId sender);
int ShowCCZLList(ViewId sender);
int ShowCCZRSDList(ViewId sender);
int ShowORSDList(ViewId sender);

int ShowJMXXList(ViewId sender);
int ShowJZQKList(ViewId sender);
int ShowGQZRFB(ViewId sender);
int ShowGQZRFBEditor(const QString &parameters); // GQZRWYID names the transfer, PreHandle the sender
