/*
 * Maps risk items to named properties and derives months and form names from their raw texts.
 * TRiskItems filters, searches and sorts these items, and gathers their months through GetSKSSYF.
 */
#include "RiskItems.h"

#include "frame/Dates.h"
#include "frame/SortImpl.h"

#include <QStringList>

// Needs a local alias T. The property is named exactly like the value, so renaming one also
// changes the name it is looked up by.
#define FIELD(Name) .Field<&T::m_##Name>(#Name)

const PropertyTable &TRiskItem::Properties() const
{
    using T = TRiskItem;
    static const auto table = PropertyTable(BaseProperties()) FIELD(KJYWRID) FIELD(ydlxDm) FIELD(nsrxm) FIELD(zjlxDm)
        FIELD(zjlxmc) FIELD(zjhm) FIELD(gjhdqmc) FIELD(gjhdqszDm) FIELD(skssqq) FIELD(skssqz) FIELD(sdxmmc) FIELD(bqsr)
            FIELD(sbrq) FIELD(ybtse) FIELD(sbpzzl) FIELD(zrrdah) FIELD(yzpzzlDm);
    return table;
}

QString TRiskItem::GetSKSSYF() const
{
    const QDateTime unknown(QDate(100, 1, 1), QTime(0, 0));
    // A start date that can't be read falls back to the year 100 and shows as 010001.
    return StrToDateTimeDefEx(m_skssqq, unknown).toString(u"yyyyMM");
}

QString TRiskItem::GetSBBMC() const
{
    static const QHash<QString, QString> names = {
        {QStringLiteral("BDA0611062"), QStringLiteral("综合所得预扣预缴申报")},
        {QStringLiteral("BDA0611065"), QStringLiteral("分类所得申报")},
        {QStringLiteral("BDA0611068"), QStringLiteral("非居民所得申报")},
        {QStringLiteral("BDA0610137"), QStringLiteral("限售股所得申报")},
    };
    // A code outside the table gives an empty name.
    return names.value(m_yzpzzlDm);
}

Ref<IRiskItems> TRiskItems::FilterByYdlxDm(const QString &ydlxDm) const
{
    Ref<IRiskItems> found = MakeRef<TRiskItems>();
    for (int index = 0; index < GetCount(); ++index) {
        // The new list holds the same item objects, so a change made through one list shows in the
        // other.
        if (GetItem(index)->ydlxDm() == ydlxDm)
            found->AddItem(GetItem(index));
    }
    return found;
}

int TRiskItems::IndexOfItem(IRiskItem *item) const
{
    for (int index = 0; index < GetCount(); ++index) {
        if (GetItem(index) == item)
            return index;
    }
    return -1;
}

QString TRiskItems::GetSKSSYFList() const
{
    QStringList months;
    for (int index = 0; index < GetCount(); ++index)
        months << GetItem(index)->GetSKSSYF();
    // Keeps the first of each month, in the order of the items.
    months.removeDuplicates();
    return months.join(u',');
}

void TRiskItems::Sort(const QString &property, bool ascending)
{
    const Ref<TSortImpl> sorter = MakeRef<TSortImpl>(this);
    const auto byValue = [](IInterface *item, const QString &name, int &type) {
        // Compared as text, 1000 would come before 200; as money it comes after.
        type = name == u"bqsr" || name == u"ybtse" ? pdtMoney : pdtText; // amounts come as texts
        return As<IRiskItem>(item)->GetPropValueByName(name);
    };
    sorter->SetOnCompare(m_onCompare ? m_onCompare : byValue);
    sorter->Sort(property, ascending);
}
