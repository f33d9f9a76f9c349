#pragma once

#include "IBaseCodeDict.h"

// Income items that the current company may declare in consolidated form (汇总申报).
struct IHZSBKTXXCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{506B0176-66E2-4013-96E6-2B379CDDD241}";

    virtual bool IsItemOpened(const QString &code) const = 0;
};
