/*
 * Makes a closed table in memory; fields are added before opening it.
 */
#pragma once

#include "interfaces/basefuncs/IMemDataSet.h"

Ref<IMemDataSet> NewMemTable();
