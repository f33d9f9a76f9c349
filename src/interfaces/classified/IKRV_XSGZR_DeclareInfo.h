/*
 * Declaration info that can also name its type, a normal or corrected declaration.
 */
#pragma once

#include "interfaces/income/IKRV_DeclareInfo.h"

struct IKRV_XSGZR_DeclareInfo : virtual IKRV_DeclareInfo {
    static constexpr char Guid[] = "{E7B37693-4806-48C7-8C69-25415F8A1B89}";

    virtual QString GetTypeCaption() const = 0; // 正常申报, 更正申报
};
