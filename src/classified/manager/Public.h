#pragma once

struct IKRV_DeclareManager;

// The declaration manager of classified income; null while the category manager can't be had.
IKRV_DeclareManager *DeclareManager();
