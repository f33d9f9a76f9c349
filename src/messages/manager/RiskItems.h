/*
 * Holds risk items as records of named values and as a list that can be filtered and sorted. The
 * list keeps an optional compare handler, which Sort uses in place of its own comparison.
 */
#pragma once

#include "frame/BusinessObject.h"
#include "frame/Items.h"
#include "frame/Value.h"
#include "interfaces/messages/IRiskItems.h"

class TRiskItem final : public TBusinessObject, public IRiskItem {
public:
    const PropertyTable &Properties() const override;

    QString GetSKSSYF() const override;
    QString GetSBBMC() const override;

    /* Apart from this number the values are texts, dates and amounts included. Whatever needs a
       real date or amount has to convert it, as GetSKSSYF and Sort do. */
    TELQUIN_VALUE(int, KJYWRID, 0)
    TELQUIN_VALUE(QString, ydlxDm)
    TELQUIN_VALUE(QString, nsrxm)
    TELQUIN_VALUE(QString, zjlxDm)
    TELQUIN_VALUE(QString, zjlxmc)
    TELQUIN_VALUE(QString, zjhm)
    TELQUIN_VALUE(QString, gjhdqmc)
    TELQUIN_VALUE(QString, gjhdqszDm)
    TELQUIN_VALUE(QString, skssqq)
    TELQUIN_VALUE(QString, skssqz)
    TELQUIN_VALUE(QString, sdxmmc)
    TELQUIN_VALUE(QString, bqsr)
    TELQUIN_VALUE(QString, sbrq)
    TELQUIN_VALUE(QString, ybtse)
    TELQUIN_VALUE(QString, sbpzzl)
    TELQUIN_VALUE(QString, zrrdah)
    TELQUIN_VALUE(QString, yzpzzlDm)
};

class TRiskItems final : public TItems, public IRiskItems, public ISortIntf {
public:
    IRiskItem *GetItem(int index) const override { return At<IRiskItem>(index); }
    void SetItem(int index, IRiskItem *item) override { Put(index, item); }
    int AddItem(IRiskItem *item) override { return Add(item); }
    Ref<IRiskItems> FilterByYdlxDm(const QString &ydlxDm) const override;
    int IndexOfItem(IRiskItem *item) const override;
    QString GetSKSSYFList() const override;

    CompareHandler GetOnCompare() const override { return m_onCompare; }
    void SetOnCompare(CompareHandler handler) override { m_onCompare = std::move(handler); }
    void Sort(const QString &property, bool ascending) override;

private:
    /* Empty until SetOnCompare is called; Sort then reads values by property name. Setting an
       empty handler brings that default back. */
    CompareHandler m_onCompare;
};
