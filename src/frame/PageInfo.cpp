/*
 * Shows a long list page by page, by putting the items of the current page into a second list. A
 * change of the list, the page or the page size just marks the page as stale, and PageItems fills
 * it again when it is next asked for. To hear of changes, Init sets a StaleMarker as the list's
 * handler, which the next Init or the destructor takes off again.
 */
#include "PageInfo.h"

#include "Guarded.h"
#include "Items.h"

// A type of its own, so that a page info knows its handler from another's.
struct TPageInfo::StaleMarker {
    // A plain pointer that keeps nothing alive, so the marker has to be off the list before the
    // page info goes.
    TPageInfo *page;
    void operator()(IInterface *, ItemChange) const { page->m_stale = true; }
};

TPageInfo::~TPageInfo()
{
    StopListening();
}

void TPageInfo::StopListening()
{
    if (!m_allItems)
        return;
    const IItems::ChangeHandler handler = m_allItems->GetOnChange();
    // A list has one handler, and another page info may have put its own there since; that one
    // must stay.
    if (const auto *marker = handler.target<StaleMarker>(); marker && marker->page == this)
        m_allItems->SetOnChange(nullptr);
}

int TPageInfo::TotalCount() const
{
    // A count that was set wins, also zero; a negative one gives way to the list's own.
    if (m_totalCount >= 0)
        return m_totalCount;
    return m_allItems ? m_allItems->GetCount() : 0;
}

int TPageInfo::PageCount() const
{
    const int count = m_allItems ? m_allItems->GetCount() : 0;
    // 2001 items at 1000 a page: 2 full pages and 1 for the rest make 3.
    return count / m_pageSize + (count % m_pageSize != 0); // a sum could overflow
}

int TPageInfo::PageIndex()
{
    const int count = PageCount();
    if (count == 0)
        return 0;
    // The list may have shrunk since the page was chosen; the last page is then taken and
    // remembered.
    m_pageIndex = std::min(m_pageIndex, count);
    return m_pageIndex;
}

IItems *TPageInfo::PageItems()
{
    FillPage();
    return m_pageItems.Get();
}

void TPageInfo::SetPageIndex(int index)
{
    if (index == m_pageIndex)
        return;
    const int count = PageCount();
    m_pageIndex = std::max(index, 1);
    // While the list has no items the wish is kept as it is, and PageIndex limits it later.
    if (count > 0)
        m_pageIndex = std::min(m_pageIndex, count);
    m_stale = true;
}

void TPageInfo::SetPageSize(int size)
{
    size = std::max(size, 1);
    if (size == m_pageSize)
        return;
    m_pageSize = size;
    m_stale = true;
}

ResultCode TPageInfo::Init(IItems *allItems, IItems *pageItems, int pageSize)
{
    return Guarded("TPageInfo.Init", m_error.Get(), -1, [&] {
        m_error->Clear();
        if (!allItems)
            throw Error(QStringLiteral("List is null"));
        // Has to come before m_allItems changes, since it takes the marker off the old list.
        StopListening();
        m_allItems = allItems;
        m_allItems->SetOnChange(StaleMarker{this});
        m_pageItems = pageItems;
        m_pageSize = std::max(pageSize, 1);
        m_stale = true;
        return 0;
    });
}

bool TPageInfo::NextPage()
{
    GotoPage(PageIndex() + 1);
    // Tells whether more pages follow after the move, not whether it moved: from page 2 of 3 it
    // goes to 3 and gives false.
    return !IsLastPage();
}

bool TPageInfo::PriorPage()
{
    GotoPage(PageIndex() - 1);
    return !IsFirstPage();
}

void TPageInfo::FillPage()
{
    if (!m_stale || !m_pageItems)
        return;
    m_pageItems->Clear();
    const int first = std::max(PageIndex() - 1, 0) * m_pageSize;
    // Page 3 of 2500 items at 1000 a page: first is 2000, min(500, 1000) + 2000 ends at 2500.
    // Subtracting before the comparison avoids a sum beyond the range of int.
    const int end = std::min(m_allItems->GetCount() - first, m_pageSize) + first;
    for (int index = first; index < end; ++index)
        m_pageItems->Add(m_allItems->Get(index));
    m_stale = false;
}

ResultCode TPageInfo::InitOwnPage(IItems *allItems, int pageSize)
{
    const int result = Init(allItems, nullptr, pageSize);
    // Init has left the page stale, so the new list is filled on first use.
    if (result == 0)
        m_pageItems = new TItems;
    return result;
}
