#pragma once

#include "IBaseCodeDict.h"

// Accumulated days of residence (累计居住天数).
struct ILJJZTSCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{26897074-2AD0-4DDE-AC98-016E9B509A27}";

    virtual QString GetNotOver90Code() const = 0;
    virtual QString GetNotOver90Name() const = 0;
    virtual QString GetOver90Under183Code() const = 0;
    virtual QString GetOver90Under183Name() const = 0;
    virtual QString GetNotOver183Code() const = 0;
    virtual QString GetNotOver183Name() const = 0;
    virtual QString GetUnderSixYearsCode() const = 0;
    virtual QString GetUnderSixYearsName() const = 0;
    virtual QString GetSixYearsCode() const = 0;
    virtual QString GetSixYearsName() const = 0;
    virtual QString GetTreatyResidentCode() const = 0;
    virtual QString GetTreatyResidentName() const = 0;
};
