#pragma once

#include "IErrorInfo.h"
#include "IItems.h"

// Cuts pages out of a long list. Pages count from 1; before the first move the index is 0, which shows
// page 1 too.
struct IPageInfo : virtual IInterface {
    static constexpr char Guid[] = "{C212DB2E-E0F7-48E7-8C73-B67C657D6778}";

    virtual IErrorInfo *ErrorInfo() = 0;
    virtual int TotalCount() const = 0;
    virtual int PageCount() const = 0;
    virtual int PageSize() const = 0;
    virtual int PageIndex() = 0;
    virtual IItems *AllItems() const = 0;
    virtual IItems *PageItems() = 0;
    virtual void SetPageIndex(int index) = 0;
    virtual void SetPageSize(int size) = 0;
    virtual ResultCode Init(IItems *allItems, IItems *pageItems, int pageSize) = 0; // 0, or -1 on failure
    virtual bool NextPage() = 0; // true when there are pages beyond the one reached
    virtual bool PriorPage() = 0;
    virtual void GotoPage(int index) = 0;
    virtual bool IsLastPage() = 0;
    virtual bool IsFirstPage() = 0;
    virtual void FillPage() = 0;
    virtual ResultCode InitOwnPage(IItems *allItems, int pageSize) = 0;
    virtual void SetTotalCount(int count) = 0; // -1 follows the list
    virtual void SetRange(int first, int last) = 0;
    virtual void GetRange(int &first, int &last) const = 0;
};
