#pragma once

#include "IBaseCodeDict.h"

// Help texts that follow the user from field to field (跟随式帮助), by the property that the field edits.
struct IFollowHelpCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{62C15BE6-25E0-444D-B88F-29E1B2F5F4E1}";

    // The text of "property_suffix", else that of the property; null when there is none.
    virtual QString HintByPropName(const QString &propName, const QString &suffix) const = 0;
    virtual ResultCode ReLoadDict(const QString &path) = 0; // 0, or -1 with the reason in the error info
    virtual ResultCode SetCustomPropName(const QString &caption,
                                         const QString &propName) = 0; // -1 when no entry has the caption
    virtual ResultCode Save() = 0; // 0, or -1
};
