#pragma once

#include "IBaseCodeDict.h"

// Employment situation in the year of hire (入职年度就业情况).
struct IRZNDJYQKCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{6C3176B1-3BC0-42E8-A893-835E77DD4CA2}";

    virtual QString GetFirstJobStudentCode() const = 0;
    virtual QString GetFirstJobOtherCode() const = 0;
};
