#pragma once

#include "interfaces/IBusinFuncs.h"

Ref<IBusinFuncs> NewBusinFuncs();
