#pragma once

struct IKRV_FJM_SSXDItem;

// What the tax authority has to know of a treaty benefit. True when it was saved; the record has it then.
bool ShowSSXDMXEdit(IKRV_FJM_SSXDItem &record);
