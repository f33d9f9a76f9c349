#include "Confirmation.h"

#include "controls/fields/Pinyin.h"
#include "frame/Gbk.h"
#include "frame/Guarded.h"
#include "frame/TextOrder.h"

#include <numeric>

const PropertyTable &TDeclareConfirmationItem::Properties() const
{
    using T = TDeclareConfirmationItem;
    static const auto table = PropertyTable(BaseProperties())
                                  .Field<&T::m_ZRRDAH>("ZRRDAH")
                                  .Field<&T::m_GH>("GH")
                                  .Property<&T::XM, &T::SetXM>("XM")
                                  .Field<&T::m_ZZLX>("ZZLX")
                                  .Field<&T::m_ZZHM>("ZZHM")
                                  .Field<&T::m_GJDQ>("GJDQ")
                                  .Field<&T::m_SSSJ>("SSSJ")
                                  .Field<&T::m_SSHFSJ>("SSHFSJ")
                                  .Field<&T::m_QRSJ>("QRSJ")
                                  .Field<&T::m_QRZT>("QRZT")
                                  .Field<&T::m_NSRID>("NSRID")
                                  .ReadOnly<&T::XM_PY>("XM_PY");
    return table;
}

void TDeclareConfirmationItem::SetXM(const QString &value)
{
    m_XM = value;
    m_XM_PY = TextInitials(value);
}

void TDeclareConfirmationItems::Put(int index, IInterface *item)
{
    m_places.clear();
    TItems::Put(index, item);
}

void TDeclareConfirmationItems::Clear()
{
    m_places.clear();
    TItems::Clear();
}

void TDeclareConfirmationItems::Delete(int index)
{
    m_places.clear();
    TItems::Delete(index);
}

void TDeclareConfirmationItems::Exchange(int index1, int index2)
{
    m_places.clear();
    TItems::Exchange(index1, index2);
}

int TDeclareConfirmationItems::Add(IInterface *item)
{
    m_places.clear();
    return TItems::Add(item);
}

int TDeclareConfirmationItems::IndexOfZRRDAH(const QString &zrrdah) const
{
    if (m_places.isEmpty()) {
        for (int index = 0; index < GetCount(); ++index)
            m_places.insert(FoldLatin(GetItem(index)->ZRRDAH()), index);
    }
    return m_places.value(FoldLatin(zrrdah), -1);
}

IDeclareConfirmationItem *TDeclareConfirmationItems::GetItemByZRRDAH(const QString &zrrdah) const
{
    return GetItem(IndexOfZRRDAH(zrrdah));
}

ResultCode TDeclareConfirmationItems::SortBy(const QString &first, const QString &second, bool firstAscending,
                                             bool secondAscending)
{
    return Guarded("TDeclareConfirmationItems.SortBy", nullptr, -1, [&] {
        const QString names[] = {first.trimmed(), second.trimmed()};
        const bool ascending[] = {firstAscending, secondAscending};
        if (names[0].isEmpty() || GetCount() == 0)
            return -1;
        for (const QString &name : names) {
            if (!name.isEmpty() && !GetItem(0)->HasProperty(name))
                return -1;
        }
        struct Row {
            Ref<IDeclareConfirmationItem> item;
            QByteArray keys[2]; // Chinese names stand by pinyin in GBK
        };
        std::vector<Row> rows;
        for (int index = 0; index < GetCount(); ++index) {
            Row row{GetItem(index), {}};
            for (int key = 0; key < 2 && !names[key].isEmpty(); ++key)
                row.keys[key] = ToGbk(FoldLatin(row.item->GetPropValueByName(names[key])));
            rows.push_back(std::move(row));
        }
        std::stable_sort(rows.begin(), rows.end(), [&](const Row &left, const Row &right) {
            for (int key = 0; key < 2; ++key) {
                if (const int order = left.keys[key].compare(right.keys[key]); order != 0)
                    return ascending[key] ? order < 0 : order > 0;
            }
            return false;
        });
        for (int index = 0; index < GetCount(); ++index)
            Put(index, rows[index].item.Get());
        return 0;
    });
}
