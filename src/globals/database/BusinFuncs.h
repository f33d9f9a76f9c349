#pragma once

#include "interfaces/globals/IBusinFuncs.h"

Ref<IBusinFuncs> NewBusinFuncs();
