#pragma once

#include "interfaces/taxpayer/INsrItems.h"

// Lets the user pick one of the identities that the tax authority has of a person; null for none.
Ref<INsrItem> SelectNsrInfo(const INsrItems *identities);
