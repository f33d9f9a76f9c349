#pragma once

#include "interfaces/globals/INetManager.h"

// Each call makes a new manager; the hub keeps the one that all modules use.
Ref<INetManager> NewNetManager(); // header fields and files
Ref<INetManager> NewNetManagerJson(); // news and usage events
Ref<INetManager> NewNetManagerSxfw(); // the tax-risk service
Ref<INetManager> NewNetManagerCloud(); // the request service of the business modules
Ref<INetManager> NewNetManagerLog(); // the behaviour centre
