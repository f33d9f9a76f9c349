#pragma once

#include "interfaces/host/IPlatformManager.h"

// What the user has set about the proxy, as it stands at each question.
Ref<IProxySettings> NewProxySettings();

// The dialog for it.
void EditNetworkSettings();
