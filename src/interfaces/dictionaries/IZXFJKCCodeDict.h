#pragma once

#include "IBaseCodeDict.h"

// Codes of the special additional deductions (专项附加扣除); its lists are empty.
struct IZXFJKCCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{E95D5865-61B2-486D-9E5B-5E24FC61094B}";

    virtual QString GetCode0203() const = 0;
    virtual QString GetCode0204() const = 0;
    virtual QString GetCode0202() const = 0;
    virtual QString GetCode0206() const = 0;
    virtual QString GetCode0205() const = 0;
    virtual QString GetCode0201() const = 0;
    virtual QString GetCode0207() const = 0;
};
