#pragma once

#include "interfaces/frame/Interface.h"

// The text-file side of imports.
struct ITextService : virtual IInterface {
    static constexpr char Guid[] = "{95BC65E1-024A-480A-B40D-EAF20780236E}";

    virtual void Reset() = 0; // forgets the last import
};
