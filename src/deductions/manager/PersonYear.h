#pragma once

#include "DeductionHeader.h"
#include "Family.h"

#include <array>

// All that a person has in a year. A group without records has no header, somebody without a spouse no family.
struct PersonYear {
    int State() const; // TDeductionState
    void SetState(int state);
    const Ref<TDeductionHeader> &Header(DeductionGroup group) const { return headers[static_cast<size_t>(group)]; }
    bool IsEmpty() const;
    bool HasRows() const;
    bool IsLike(const PersonYear &other) const; // whenever it was stored
    void CopySpouse(); // into the headers, which have him as well
    bool HasOwnEntries() const; // of the taxpayer

    QString nsrid;
    std::array<Ref<TDeductionHeader>, DeductionGroups> headers;
    Ref<TFamily> family;
    bool isAlone = false; // there was a spouse, and the employer has taken him out
    bool isReported = false; // the tax authority says that the employer has told it of the year, whatever is left of it
};
