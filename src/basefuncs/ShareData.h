#pragma once

#include "interfaces/basefuncs/IShareDataInf.h"

// The block of the picture with that name; the client's own comes with its keys.
Ref<IShareDataInf> NewShareData(const QString &name);
