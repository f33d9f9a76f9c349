#pragma once

#include "interfaces/income/IKRV_DeclareInfo.h"

// Whether its tax has yet to be paid, for certain: what is being paid may have arrived.
inline bool IsTaxOwed(const IKRV_DeclareInfo &record)
{
    const int payment = record.KKFKBZ();
    return record.IsAccepted() && record.YBTSE() > 0
        && (payment == psDue || payment == psFailed || payment == psFrozen);
}
