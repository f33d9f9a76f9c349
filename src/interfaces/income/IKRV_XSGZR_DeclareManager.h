#pragma once

#include "IKRV_DeclareManager.h"

// The declarations of restricted shares, which have no category manager before them.
struct IKRV_XSGZR_DeclareManager : virtual IKRV_DeclareManager {
    static constexpr char Guid[] = "{41D260D2-8DB8-4EE0-A282-1BB7B621013A}";
};
