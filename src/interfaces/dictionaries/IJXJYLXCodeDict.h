#pragma once

#include "IBaseCodeDict.h"

// Kinds of continuing education (继续教育类型).
struct IJXJYLXCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{9858E3FE-0828-40A5-A332-278B46AE9870}";

    virtual QString GetDegreeEduCode() const = 0;
    virtual QString GetSkillQualCode() const = 0;
    virtual QString GetProfQualCode() const = 0;
};
