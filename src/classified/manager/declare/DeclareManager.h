#pragma once

#include "interfaces/income/IKRV_DeclareManager.h"

// The declarations of classified income; the category manager keeps the one that it makes.
Ref<IKRV_DeclareManager> NewDeclareManager();
