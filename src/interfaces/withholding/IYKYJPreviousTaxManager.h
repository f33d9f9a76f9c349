#pragma once

#include "interfaces/frame/IBusinessObject.h"

struct IErrorInfo;
struct IProgressView;

// What earlier months of the year add to the sums of this one: from the rows stored here, or from the tax authority.
struct IYKYJPreviousTaxManager : virtual IBusinessObject {
    static constexpr char Guid[] = "{3B83108F-6F1A-40AA-857B-951B44250C2D}";

    virtual IErrorInfo *GetErrorInfo() = 0;
    // 0, -1, or 1: done, and the message of the error info tells what is missing.
    virtual ResultCode Download(IProgressView *progress) = 0;
    // Without asking the authority, for who calculates with his own rows: 1 when the message names earlier months that
    // aren't declared.
    virtual ResultCode FindOpenMonths() = 0;
    virtual bool IsComplete() = 0; // no download is needed
    // Whether the year's earlier declarations are still those that are known here, by a short question; true without an
    // answer.
    virtual bool IsCurrent(IProgressView *progress) = 0;
    virtual bool IsOnline() = 0;
    virtual void SetOnline(bool value) = 0;
    // Whether an earlier declaration of the year changed after this month was calculated.
    virtual int GetPreviousChanged(const QString &params, bool &changed, IProgressView *progress) = 0;
};
