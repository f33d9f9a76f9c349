/*
 * Makes the records' values reachable by name through property tables, and computes totals and
 * fill states from the items whenever they are asked for. A summary states in JMJE what has to be
 * made up, and its items are added and compared with that. A list of summaries takes its own state
 * and total from those of its records. Nothing computed is kept, so no call is needed after an
 * item changes.
 */
#include "Reductions.h"

const PropertyTable &TKRV_JMItem::Table()
{
    using T = TKRV_JMItem;
    // Built at the first call and then shared by all items. FindEmptyColumn passes over a column
    // whose property isn't in the table, so a new field that a layout can require needs a line
    // here.
    static const auto table = PropertyTable(BaseProperties())
                                  .Field<&T::m_KJYWRID>("KJYWRID")
                                  .Object<&T::m_person>("Nsr")
                                  .Field<&T::m_NSRID>("NSRID")
                                  .Field<&T::m_SDYF>("SDYF")
                                  .Field<&T::m_SDXM>("SDXM")
                                  .Field<&T::m_JMSX>("JMSX")
                                  .Field<&T::m_JMXZ>("JMXZ")
                                  .Field<&T::m_JMJE>("JMJE")
                                  .Field<&T::m_SJLY>("SJLY")
                                  .Field<&T::m_JMFS>("JMFS")
                                  .Field<&T::m_Tag>("Tag");
    return table;
}

void TKRV_JMItem::AssignFrom(IBusinessObject *source)
{
    TBusinessObject::AssignFrom(source);
    // The person is shared with the source, not copied.
    if (const auto *other = As<IKRV_JMItem>(source))
        m_person = other->GetNsr();
}

const PropertyTable &TKRV_JMSummary::Properties() const
{
    using T = TKRV_JMSummary;
    static const auto table = PropertyTable(BaseProperties())
                                  .Field<&T::m_KJYWRID>("KJYWRID")
                                  .Object<&T::m_person>("Nsr")
                                  .Field<&T::m_NSRID>("NSRID")
                                  .Field<&T::m_SDYF>("SDYF")
                                  .Field<&T::m_SDXM>("SDXM")
                                  .Object<&T::m_items>("JMItems")
                                  .Field<&T::m_JMJE>("JMJE")
                                  .ReadOnly<&T::GetTotalJMSEByJMItems>("TotalJMSEByJMItems")
                                  .Field<&T::m_JMFS>("JMFS")
                                  .ReadOnly<&T::GetTXZT>("TXZT");
    return table;
}

void TKRV_JMSummary::AssignFrom(IBusinessObject *source)
{
    const auto *other = As<IKRV_JMSummary>(source);
    TBusinessObject::AssignFrom(source);
    // A source of another kind has no person or items to take over from here.
    if (!other)
        return;
    m_person = other->GetNsr();
    // The items become new records in the source's order. When both summaries hold the same list
    // it is left alone, as clearing it would lose the items.
    CopyRecords<TKRV_JMItem>(*m_items, other->GetJMItems());
}

void TKRV_JMSummary::SetJMItems(IKRV_JMItems *items)
{
    // Nothing gives an empty list, so m_items is never null and the totals can use it unchecked.
    m_items = items ? Ref<IKRV_JMItems>(items) : MakeRef<TKRV_JMItems>();
}

Money TKRV_JMSummary::GetTotalJMSEByJMItems() const
{
    Money total;
    for (int index = 0; index < m_items->GetCount(); ++index)
        total += m_items->GetItem(index)->JMJE();
    return total;
}

int TKRV_JMSummary::GetTXZT() const
{
    // Comes first, as a summary with JMJE 0 and no items would otherwise count as filled.
    if (m_items->GetCount() == 0)
        return fsUnfilled;
    // The amounts have to be equal: for a JMJE of 100, items of 60 and 40 are fsFilled, while 60
    // alone or 120 is fsPartly.
    return GetTotalJMSEByJMItems() == m_JMJE ? fsFilled : fsPartly;
}

int TKRV_JMSummarys::GetTXZT() const
{
    // One filled and one unfilled summary make fsPartly; an empty list is fsNothingToFill.
    return CommonFillState(GetCount(), [this](int index) { return GetItem(index)->GetTXZT(); });
}

int TKRV_JMSummarys::GetCountWithItems() const
{
    int count = 0;
    for (int index = 0; index < GetCount(); ++index)
        count += GetItem(index)->GetJMItems()->GetCount() > 0;
    return count;
}

Money TKRV_JMSummarys::GetTotalJMSE() const
{
    Money total;
    // Adds what the items hold, not the JMJE of the summaries, so unfilled ones add nothing.
    for (int index = 0; index < GetCount(); ++index)
        total += GetItem(index)->GetTotalJMSEByJMItems();
    return total;
}

static QString SummaryKey(const QString &nsrid, const QString &sdxm, int jmfs)
{
    // The line break keeps the parts apart: without it SDXM 12 with NSRID 3 and SDXM 1 with NSRID
    // 23 would both end in 123.
    return QStringList{QString::number(jmfs), sdxm, nsrid}.join(QLatin1Char('\n'));
}

IKRV_JMSummary *TKRV_JMSummarys::FindSummary(const QString &nsrid, const QString &sdxm, int jmfs) const
{
    // The key is made again from the summary at the kept position, so one whose values have
    // changed isn't given for its old key. A key that isn't there costs a pass through the whole
    // list.
    return GetItem(m_index.Find(SummaryKey(nsrid, sdxm, jmfs), GetCount(), [this](int index) {
        const IKRV_JMSummary *const summary = GetItem(index);
        return SummaryKey(summary->NSRID(), summary->SDXM(), summary->JMFS());
    }));
}

const PropertyTable &TKRV_JMQueryCondition::Properties() const
{
    using T = TKRV_JMQueryCondition;
    static const auto table = PropertyTable(ConditionProperties())
                                  .Field<&T::m_KJYWRID>("KJYWRID")
                                  .Field<&T::m_SDYF>("SDYF")
                                  .Field<&T::m_JMDM>("JMDM")
                                  .Field<&T::m_JMFS>("JMFS")
                                  .Field<&T::m_TXZT>("TXZT");
    return table;
}
