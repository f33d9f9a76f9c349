/*
 * Declares the view of one page of a list. m_stale connects its parts: choosing another page or
 * size sets it, and FillPage copies the items and clears it. Init or InitOwnPage comes first, as
 * without a list there are no pages.
 */
#pragma once

#include "ErrorInfo.h"
#include "interfaces/frame/IPageInfo.h"

class TPageInfo final : public TBusinessObject, public IPageInfo {
public:
    ~TPageInfo() override;

    IErrorInfo *ErrorInfo() override { return m_error.Get(); }
    int TotalCount() const override;
    int PageCount() const override;
    int PageSize() const override { return m_pageSize; }
    /* Not const, as it may correct the remembered page. */
    int PageIndex() override;
    IItems *AllItems() const override { return m_allItems.Get(); }
    IItems *PageItems() override;
    void SetPageIndex(int index) override;
    void SetPageSize(int size) override;
    ResultCode Init(IItems *allItems, IItems *pageItems, int pageSize) override;
    bool NextPage() override;
    bool PriorPage() override;
    void GotoPage(int index) override { SetPageIndex(index); }
    /* Without pages both numbers are 0, so an empty list is on its first and its last page at
       once. */
    bool IsLastPage() override { return PageIndex() >= PageCount(); }
    bool IsFirstPage() override { return PageIndex() < 2; }
    void FillPage() override;
    ResultCode InitOwnPage(IItems *allItems, int pageSize) override;
    /* Changes what TotalCount says; the pages still follow the items in the list. */
    void SetTotalCount(int count) override { m_totalCount = count; }
    void SetRange(int first, int last) override { m_range = {first, last}; }
    void GetRange(int &first, int &last) const override { std::tie(first, last) = m_range; }

private:
    struct StaleMarker;

    void StopListening();

    const Ref<IErrorInfo> m_error = CreateErrorInfo();
    bool m_stale = true;
    /* Counts from 1; 0 until a page is chosen, which FillPage treats like the first. */
    int m_pageIndex = 0;
    int m_pageSize = 1000;
    int m_totalCount = -1;
    std::pair<int, int> m_range;
    Ref<IItems> m_allItems;
    Ref<IItems> m_pageItems;
};
