#pragma once

#include "interfaces/income/IGQZRFB_Manager.h"

// The share transfers of classified income.
struct IFLSD_GQZRFB_Manager : virtual IGQZRFB_Manager {
    static constexpr char Guid[] = "{7B9F2869-4F26-459A-AF3E-ABE162033EBE}";
};
