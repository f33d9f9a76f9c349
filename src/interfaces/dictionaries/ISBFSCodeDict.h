#pragma once

#include "IBaseCodeDict.h"

// Ways to declare (申报方式类型).
struct ISBFSCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{FC46FABC-8784-4D48-9056-B68C542ECD61}";

    virtual QString GetDetailDeclareCode() const = 0;
    virtual QString GetSummaryDeclareCode() const = 0;
};
