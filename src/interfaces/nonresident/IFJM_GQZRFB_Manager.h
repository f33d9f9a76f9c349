#pragma once

#include "interfaces/income/IGQZRFB_Manager.h"

// Non-residents' share transfers.
struct IFJM_GQZRFB_Manager : virtual IGQZRFB_Manager {
    static constexpr char Guid[] = "{F8B20374-0CC2-450D-8B65-AC6D7A8DC306}";
};
