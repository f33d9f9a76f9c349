/*
 * Implements the name tables of notices and queries and the list operations on notices, which
 * report a missing entry by null or -1 instead of raising.
 */
#include "NoticeInfo.h"

#define FIELD(Name) .Field<&T::m_##Name>(#Name)

const PropertyTable &TNoticeInfo::Properties() const
{
    using T = TNoticeInfo;
    static const auto table = PropertyTable(BaseProperties()) FIELD(KJYWRID) FIELD(ID) FIELD(BT) FIELD(LX) FIELD(NR)
        FIELD(YXQQ) FIELD(YXQZ) FIELD(FBGXSJ) FIELD(DJS) FIELD(SFTC) FIELD(CREATETIME) FIELD(ISREAD) FIELD(READTIME)
            FIELD(QUERYSERVERTIME) FIELD(YWKZZD) FIELD(XXLX) FIELD(FUBT);
    return table;
}

const PropertyTable &TNoticeQuery::Properties() const
{
    using T = TNoticeQuery;
    static const auto table = PropertyTable(BaseProperties()) FIELD(SFTC) FIELD(ISREAD) FIELD(CheckYXQ) FIELD(YXQQSort)
        FIELD(XXLX) FIELD(CheckFSSJ) FIELD(FSSJ) FIELD(XXBT) FIELD(XXLXList);
    return table;
}

#undef FIELD

INoticeInfo *TNoticeInfos::Get(int index) const
{
    // A wrong index, negative ones included, gives null.
    return index >= 0 && index < Count() ? m_infos[index].Get() : nullptr;
}

int TNoticeInfos::Add(INoticeInfo *info)
{
    m_infos.emplace_back(info);
    return Count() - 1;
}

int TNoticeInfos::Remove(INoticeInfo *info)
{
    // Looks for the same object, not for one with equal content.
    const auto found = std::find(m_infos.begin(), m_infos.end(), info);
    if (found == m_infos.end())
        return -1;
    // Worked out before erasing, which makes the iterator invalid.
    const auto index = static_cast<int>(found - m_infos.begin());
    m_infos.erase(found);
    return index;
}

// The later time counts only together with the greater number.
INoticeInfo *TNoticeInfos::GetLatest() const
{
    INoticeInfo *latest = nullptr;
    for (const Ref<INoticeInfo> &info : m_infos) {
        // Times are compared as text. A notice with a later time but number 30 doesn't replace
        // number 50. A candidate without a time gives way to whatever comes next. An empty list
        // gives null.
        if (!latest || latest->FBGXSJ().isEmpty() || (info->FBGXSJ() > latest->FBGXSJ() && info->ID() > latest->ID()))
            latest = info.Get();
    }
    return latest;
}

int TNoticeInfos::IndexOfID(qint64 id) const
{
    // The first match wins when a number occurs twice.
    const auto found =
        std::find_if(m_infos.begin(), m_infos.end(), [id](const Ref<INoticeInfo> &info) { return info->ID() == id; });
    return found == m_infos.end() ? -1 : static_cast<int>(found - m_infos.begin());
}
