#pragma once

#include "interfaces/income/IKRV_DeclareInfo.h"

inline bool IsAccepted(const IKRV_DeclareInfo &record)
{
    return record.SBFKBZ() == fsAccepted && record.ZFBZ() != vsVoided;
}

// Whether its tax has yet to be paid, for certain: what is being paid may have arrived.
inline bool IsTaxOwed(const IKRV_DeclareInfo &record)
{
    const int payment = record.KKFKBZ();
    return IsAccepted(record) && record.YBTSE() > 0 && (payment == psDue || payment == psFailed || payment == psFrozen);
}
