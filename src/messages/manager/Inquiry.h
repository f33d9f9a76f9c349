/*
 * Declares the data objects of an online inquiry: the inquiry itself and its details, which it
 * holds as a list. Both offer their plain values by name through a property table.
 */
#pragma once

#include "TypedItems.h"
#include "frame/BusinessObject.h"
#include "frame/Value.h"
#include "interfaces/messages/IXsxzItem.h"

class TXsxzMxItem final : public TBusinessObject, public IXsxzMxItem {
public:
    /* A value added below also needs a FIELD entry in Inquiry.cpp to be found by name. */
    const PropertyTable &Properties() const override;

    /* This key and rwxh repeat those of the inquiry, so that a detail can be answered without it. */
    TELQUIN_VALUE(QString, nsrdah)
    TELQUIN_VALUE(QString, rwxh)
    TELQUIN_VALUE(QString, fxmxxh)
    TELQUIN_VALUE(QString, zyssxh)
    TELQUIN_VALUE(QString, zrrdah)
    TELQUIN_VALUE(QString, ssrXm)
    TELQUIN_VALUE(QString, ssrSfzjlxMc)
    TELQUIN_VALUE(QString, ssrSfzjhm)
    TELQUIN_VALUE(QString, sssxDm)
    TELQUIN_VALUE(QString, sssxMc)
    TELQUIN_VALUE(QString, sslxDm)
    TELQUIN_VALUE(QString, sslxMc)
    TELQUIN_VALUE(QString, ssrq)
    TELQUIN_VALUE(QString, xsczmcl)
    TELQUIN_VALUE(QString, ysczmcl)
    TELQUIN_VALUE(QString, bz)
    TELQUIN_VALUE(QString, fxsfxc)
    TELQUIN_VALUE(QString, zmclList)
    TELQUIN_VALUE(QString, pcxh)
};

using TXsxzMxItems = TTypedItems<IXsxzMxItems, IXsxzMxItem>;

class TXsxzItem final : public TBusinessObject, public IXsxzItem {
public:
    const PropertyTable &Properties() const override;

    /* The caller gets a plain pointer; the item keeps its own reference to the list. */
    IXsxzMxItems *xsxzmxList() const override { return m_details.Get(); }
    void SetxsxzmxList(IXsxzMxItems *value) override { m_details = value; }

    TELQUIN_VALUE(QString, nsrdah)
    TELQUIN_VALUE(QString, rwxh)
    TELQUIN_VALUE(QString, rwdh)
    TELQUIN_VALUE(QString, fxzt)
    TELQUIN_VALUE(QString, rwbjqx)
    TELQUIN_VALUE(QString, zgswry)
    TELQUIN_VALUE(QString, rwzt)

private:
    /* Empty until SetxsxzmxList is called, so the getter can return null. */
    Ref<IXsxzMxItems> m_details;
};
