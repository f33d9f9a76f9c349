#pragma once

#include "Interface.h"

// Reads and writes workbooks; one open at a time in each instance.
struct IExcelService : virtual IInterface {
    static constexpr char Guid[] = "{580C2705-B3F5-4ACA-9D8E-9A870658781E}";
};
