#pragma once

#include "IBaseCodeDict.h"

// Vocational qualifications of professional and technical staff (专业技术人员职业资格).
struct IZYJSRYZYZGCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{E3A8CD86-96A7-4D53-B8F0-B3BE40EE4D2F}";

    virtual QString GetValidNameList(const QString &year) const = 0; // names valid in that year, one a line
};
