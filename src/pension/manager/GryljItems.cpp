#include "GryljItems.h"

#include "frame/SortImpl.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/TaxNsrManager.h"

// What a column of the list shows, in a form that sorts as the user expects.
static QString SortText(IInterface *row, const QString &property, int &type)
{
    const auto &item = *As<IKRV_GryljItem>(row);
    type = pdtText;
    const bool isOfPerson = property == u"GH" || property == u"XM" || property == u"ZZLX" || property == u"ZZHM";
    if (isOfPerson) {
        const INsrItem *const person = item.NsrItem() ? item.NsrItem() : GetTaxNsrManager()->FindNsrByID(item.NSRID());
        if (!person)
            return {};
        return property == u"ZZLX" ? GetZZLXCodeDict()->GetNameByCode(person->ZZLX())
                                   : person->GetPropValueByName(property);
    }
    if (property == u"GXSJ")
        return item.GXSJ().toString(QStringLiteral("yyyy-MM-dd HH:mm"));
    type = item.GetPropDataTypeByName(property);
    return item.GetPropValueByName(property);
}

TKRV_GryljItems::TKRV_GryljItems() : m_onCompare(SortText) { }

void TKRV_GryljItems::Open(const Ref<Source> &source)
{
    Clear();
    m_source = source;
    Tell(ItemChange::Added);
}

IInterface *TKRV_GryljItems::Get(int index) const
{
    if (!m_source)
        return TItems::Get(index);
    return index >= 0 && index < m_source->Count() ? m_source->At(index) : nullptr;
}

// Of all records at once, which nobody has to read for that.
void TKRV_GryljItems::Tell(ItemChange change) const
{
    if (const ChangeHandler changed = GetOnChange())
        changed(nullptr, change);
}

// From now on the list holds its items itself.
void TKRV_GryljItems::Changing()
{
    m_vouchers.clear();
    if (const Ref<Source> source = std::exchange(m_source, {})) {
        for (int index = 0; index < source->Count(); ++index)
            TItems::Add(source->At(index));
    }
}

void TKRV_GryljItems::Put(int index, IInterface *item)
{
    Changing();
    TItems::Put(index, item);
}

void TKRV_GryljItems::Clear()
{
    m_vouchers.clear();
    TItems::Clear();
    if (std::exchange(m_source, {}))
        Tell(ItemChange::Deleted);
}

void TKRV_GryljItems::Delete(int index)
{
    Changing();
    TItems::Delete(index);
}

void TKRV_GryljItems::Exchange(int index1, int index2)
{
    Changing();
    TItems::Exchange(index1, index2);
}

int TKRV_GryljItems::Add(IInterface *item)
{
    if (m_source)
        Changing();
    const int index = TItems::Add(item);
    if (!m_vouchers.isEmpty()) {
        const IKRV_GryljItem &added = *GetItem(index);
        m_vouchers.insert({added.NSRID(), added.PZBM()}, index);
    }
    return index;
}

ResultCode TKRV_GryljItems::AddItems(const IKRV_GryljItems *items)
{
    for (int index = 0; index < items->GetCount(); ++index)
        Add(items->Get(index));
    return 0;
}

void TKRV_GryljItems::Insert(int index, IKRV_GryljItem *item)
{
    for (int place = Add(item); place > index; --place)
        Exchange(place, place - 1);
}

template <class Test>
int TKRV_GryljItems::Find(Test &&test) const
{
    for (int index = 0; index < GetCount(); ++index) {
        if (test(*GetItem(index)))
            return index;
    }
    return -1;
}

int TKRV_GryljItems::IndexOf(const IKRV_GryljItem *item) const
{
    return Find([&](const IKRV_GryljItem &candidate) { return &candidate == item; });
}

int TKRV_GryljItems::Remove(const IKRV_GryljItem *item)
{
    const int index = IndexOf(item);
    if (index >= 0)
        Delete(index);
    return index;
}

int TKRV_GryljItems::IndexOfSdyfNsr(const QString &sdyf, const QString &nsrid) const
{
    return Find([&](const IKRV_GryljItem &item) { return item.SDYF() == sdyf && item.NSRID() == nsrid; });
}

int TKRV_GryljItems::IndexOfPZBM(const QString &nsrid, const QString &pzbm) const
{
    if (m_vouchers.isEmpty()) {
        for (int index = 0; index < GetCount(); ++index) {
            const IKRV_GryljItem &item = *GetItem(index);
            m_vouchers.insert({item.NSRID(), item.PZBM()}, index);
        }
    }
    return m_vouchers.value({nsrid, pzbm}, -1);
}

IKRV_GryljItem *TKRV_GryljItems::FindBySdyfNsr(const QString &sdyf, const QString &nsrid) const
{
    return GetItem(IndexOfSdyfNsr(sdyf, nsrid));
}

IKRV_GryljItem *TKRV_GryljItems::FindBySdyfZrrdah(const QString &sdyf, const QString &zrrdah) const
{
    const INsrItem *const person = GetTaxNsrManager()->GetAllNsrItems()->FindByArchiveNo(zrrdah);
    return person ? FindBySdyfNsr(sdyf, person->NSRID()) : nullptr;
}

IKRV_GryljItem *TKRV_GryljItems::FindByCJLSH(const QString &cjlsh) const
{
    return cjlsh.isEmpty() ? nullptr : GetItem(Find([&](const IKRV_GryljItem &item) { return item.CJLSH() == cjlsh; }));
}

void TKRV_GryljItems::Sort(const QString &property, bool ascending)
{
    const Ref<TSortImpl> sorter = MakeRef<TSortImpl>(this);
    sorter->SetOnCompare(m_onCompare);
    sorter->Sort(property, ascending);
}
