#pragma once

#include "ICodeDict.h"

// Tax-treaty rates (协定税率) that may be chosen for an income item, such as "7.50".
struct IXDSLCodeDict : virtual ICodeDict {
    static constexpr char Guid[] = "{C26D9606-A2B3-4778-A577-0305DC1EB1BA}";

    virtual QString GetRatesCommaText(const QString &itemCode,
                                      const QString &period) const = 0; // null when the item has none
    virtual QString GetRatesText(const QString &itemCode,
                                 const QString &period) const = 0; // one rate a line, each ended by CR LF
    virtual int IndexOfRate(const QString &rate, const QString &itemCode,
                            const QString &period) const = 0; // -1 when not allowed
};
