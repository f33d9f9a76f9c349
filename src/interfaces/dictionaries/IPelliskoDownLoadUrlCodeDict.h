#pragma once

#include "IBaseCodeDict.h"

// Addresses of the tax authority's mobile app; empty when the installation has none.
struct IPelliskoDownLoadUrlCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{C7841DB5-B440-47B3-B04D-81EE07964F3E}";

    virtual QString GetWebUrl() const = 0;
    virtual QString GetAppUrl() const = 0;
};
