#pragma once

#include "frame/Items.h"
#include "income/Export.h"
#include "interfaces/income/IKRV_JMXXManager.h"

#include <QHash>

// A list of one kind of records.
template <class IList, class IRecord>
class TRecords : public TItems, public IList {
public:
    IRecord *GetItem(int index) const override { return IItems::At<IRecord>(index); }
};

// New records of the class Record with the values of the other list's, in its order.
template <class Record, class Target, class Source>
void CopyRecords(Target &target, const Source *source)
{
    if (source == &target)
        return;
    target.Clear();
    for (int index = 0; source && index < source->GetCount(); ++index) {
        const Ref<Record> copy = MakeRef<Record>();
        copy->AssignFrom(source->GetItem(index));
        target.Add(copy.Get());
    }
}

// How far a schedule is filled in when its records are that far.
template <class States>
TFillState CommonFillState(int count, States stateAt)
{
    int unfilled = 0;
    int filled = 0;
    for (int index = 0; index < count; ++index) {
        const int state = stateAt(index);
        unfilled += state == fsUnfilled;
        filled += state == fsFilled;
    }
    if (count == 0)
        return fsNothingToFill;
    return unfilled == count ? fsUnfilled : filled == count ? fsFilled : fsPartly;
}

// Nothing is left to fill in.
inline bool IsComplete(int state)
{
    return state == fsFilled || state == fsNothingToFill;
}

// Finds the first record with a key. Lists and keys may change at any time: a position that was kept is checked,
// and a key that isn't found where it was makes the index anew.
class KeyIndex {
public:
    template <class KeyAt>
    int Find(const QString &key, int count, KeyAt keyAt) const
    {
        const int known = m_positions.value(key, -1);
        if (known >= 0 && known < count && keyAt(known) == key)
            return known;
        m_positions.clear();
        for (int index = count - 1; index >= 0; --index)
            m_positions.insert(keyAt(index), index);
        return m_positions.value(key, -1);
    }

private:
    mutable QHash<QString, int> m_positions;
};
