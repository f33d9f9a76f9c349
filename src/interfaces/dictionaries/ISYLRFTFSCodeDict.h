#pragma once

#include "IBaseCodeDict.h"

// How the support of elders is shared (赡养老人分摊方式).
struct ISYLRFTFSCodeDict : virtual IBaseCodeDict {
    virtual QString GetEvenShareCode() const = 0;
    virtual QString GetEvenShareName() const = 0;
    virtual QString GetAgreedShareCode() const = 0;
    virtual QString GetAgreedShareName() const = 0;
    virtual QString GetAssignedShareCode() const = 0;
    virtual QString GetAssignedShareName() const = 0;
};
