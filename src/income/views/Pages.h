#pragma once

#include "platform/system/ViewMessages.h"

// The views that every declaration has. They give the new view's id, or -1 when it can't be made. The sender is told
// when rows change (dmDataChanged).

int ShowDeclarationPage(ViewId sender);
int ShowJMXXList(ViewId sender); // reductions
int ShowJZQKList(ViewId sender); // donations
int ShowGQZRFB(ViewId sender); // share transfers
int ShowGQZRFBEditor(const QString &parameters); // GQZRWYID names the transfer, PreHandle the sender
