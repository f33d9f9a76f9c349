#pragma once

#include "ScheduleLists.h"
#include "frame/BusinessObject.h"
#include "frame/Quantities.h"
#include "frame/Value.h"
#include "interfaces/income/IGQZRFB_Manager.h"
#include "interfaces/taxpayer/INsrItem.h"

// The records of the schedule of share transfers.

// Whether the texts of all properties are equal.
INCOME_API bool HasSameTexts(const TBusinessObject &record, const IBusinessObject *other);

// A row of a transfer, which names both parties or one alone, with the keys of its transfer.
template <class IRow>
class TTransferRow : public TBusinessObject, public IRow {
public:
    bool IsSameAs(const IRow *other) const override { return HasSameTexts(*this, other); }

    TELQUIN_VALUE(int, KJYWRID, 0)
    TELQUIN_VALUE(QString, SDYF)
    TELQUIN_VALUE(QString, NSRID)
    TELQUIN_VALUE(QString, GQZRWYID)

protected:
    // What the tables of all rows begin with.
    static PropertyTable KeyProperties()
    {
        PropertyTable table(BaseProperties());
        table.Field<&TTransferRow::m_KJYWRID>("KJYWRID");
        table.Field<&TTransferRow::m_SDYF>("SDYF");
        table.Field<&TTransferRow::m_NSRID>("NSRID");
        table.Field<&TTransferRow::m_GQZRWYID>("GQZRWYID");
        return table;
    }
};

class INCOME_API TGQZR_MXItem final : public TTransferRow<IGQZR_MXItem> {
public:
    const PropertyTable &Properties() const override { return Table(); }
    static const PropertyTable &Table();

    bool Verify(const QString &params, QString &message) const override;
    int SRF_YGQCRFGX() const override; // an organisation is nobody's relative, whatever was stored
    void SetSRF_YGQCRFGX(int value) override { m_SRF_YGQCRFGX = value; }

    TELQUIN_VALUE(QString, CRF_ZRHTBH)
    TELQUIN_VALUE(Money, CRF_GQZRFE)
    TELQUIN_VALUE(Money, CRF_ZRGQZQYZGFBZ)
    TELQUIN_VALUE(Money, CRF_GQZRHTXYJG)
    TELQUIN_VALUE(Money, CRF_GQYZ)
    TELQUIN_VALUE(Money, CRF_XGHLSF)
    TELQUIN_VALUE(bool, CRF_SFFQDYNS, false)
    TELQUIN_VALUE(QString, CRF_BABH)
    TELQUIN_VALUE(QString, CRF_BZ)
    TELQUIN_VALUE(int, SRF_SRFLX, 2)
    TELQUIN_VALUE(QString, SRF_KJYWRBM)
    TELQUIN_VALUE(QString, SRF_KJYWRMC)
    TELQUIN_VALUE(QString, SRF_BZ)
    TELQUIN_VALUE(QString, SRF_SZSF)

private:
    Percentage Part() const { return {m_CRF_ZRGQZQYZGFBZ}; }
    void SetPart(Percentage value) { m_CRF_ZRGQZQYZGFBZ = value.value; }

    int m_SRF_YGQCRFGX = 1;
};

class INCOME_API TGQZR_TRANSFEROR_Item final : public TTransferRow<IGQZR_TRANSFEROR_Item> {
public:
    const PropertyTable &Properties() const override;

    bool Verify(const QString &params, QString &message) const override;

    TELQUIN_VALUE(QString, ZRHTBH)
    TELQUIN_VALUE(Money, GQZRFE)
    TELQUIN_VALUE(Money, ZRGQZQYZGFBZ)
    TELQUIN_VALUE(Money, GQZRHTXYJG)
    TELQUIN_VALUE(Money, GQYZ)
    TELQUIN_VALUE(Money, XGHLSF)
    TELQUIN_VALUE(bool, SFFQDYNS, false)
    TELQUIN_VALUE(QString, BABH)
    TELQUIN_VALUE(QString, BZ)

private:
    Percentage Part() const { return {m_ZRGQZQYZGFBZ}; }
    void SetPart(Percentage value) { m_ZRGQZQYZGFBZ = value.value; }
};

class INCOME_API TGQZR_TRANSFEREE_Item final : public TTransferRow<IGQZR_TRANSFEREE_Item> {
public:
    const PropertyTable &Properties() const override;

    bool Verify(const QString &params, QString &message) const override;

    TELQUIN_VALUE(QString, ZRHTBH)
    TELQUIN_VALUE(int, SRFLX, 2)
    TELQUIN_VALUE(QString, KJYWRBM)
    TELQUIN_VALUE(QString, KJYWRMC)
    TELQUIN_VALUE(int, YGQCRFGX, 1)
    TELQUIN_VALUE(QString, BZ)
};

// Rows of a transfer, in any of the three forms.
template <class IList, class IRow, class Row>
class TTransferRows : public TRecords<IList, IRow> {
public:
    Ref<IList> FilterByGQZRWYID(const QString &id) const override
    {
        const auto found = MakeRef<TTransferRows>();
        for (int index = 0; index < this->GetCount(); ++index) {
            if (this->GetItem(index)->GQZRWYID() == id)
                found->Add(this->GetItem(index));
        }
        return found;
    }
    bool IsSameAs(const IList *other) const override
    {
        if (other == this)
            return true;
        if (!other || other->GetCount() != this->GetCount())
            return false;
        for (int index = 0; index < this->GetCount(); ++index) {
            if (!this->GetItem(index)->IsSameAs(other->GetItem(index)))
                return false;
        }
        return true;
    }
    void Assign(const IList *source) override { CopyRecords<Row>(*this, source); }

    int IndexOf(const IRow *row) const
    {
        for (int index = 0; index < this->GetCount(); ++index) {
            if (this->GetItem(index) == row)
                return index;
        }
        return -1;
    }
};

using TGQZR_MXItems = TTransferRows<IGQZR_MXItems, IGQZR_MXItem, TGQZR_MXItem>;
using TGQZR_TRANSFEROR_Items = TTransferRows<IGQZR_TRANSFEROR_Items, IGQZR_TRANSFEROR_Item, TGQZR_TRANSFEROR_Item>;
using TGQZR_TRANSFEREE_Items = TTransferRows<IGQZR_TRANSFEREE_Items, IGQZR_TRANSFEREE_Item, TGQZR_TRANSFEREE_Item>;

class INCOME_API TGQZR_Item final : public TBusinessObject, public IGQZR_Item {
public:
    TGQZR_Item();
    const PropertyTable &Properties() const override { return Table(); }
    static const PropertyTable &Table();

    void AssignFrom(IBusinessObject *source) override;
    Ref<IGQZR_Item> Clone() const override;
    bool Verify(const QString &params, QString &message) const override;
    bool IsSameAs(const IGQZR_Item *other) const override;

    // Everything about the person is the register's.
    INsrItem *GetNsrItem() const override { return m_person.Get(); }
    void SetNsrItem(INsrItem *person) override { m_person = person; }
    void SetNSRID(const QString &value) override;
    QString NSRID() const override { return m_person ? m_person->NSRID() : QString(); }
    QString GH() const override { return m_person ? m_person->GH() : QString(); }
    QString XM() const override { return m_person ? m_person->XM() : QString(); }
    QString ZZLX() const override { return m_person ? m_person->ZZLX() : QString(); }
    QString ZZHM() const override { return m_person ? m_person->ZZHM() : QString(); }
    QString NSRSBH() const override { return m_person ? m_person->NSRSBH() : QString(); }

    IGQZR_TRANSFEROR_Items *GetTransferorItems() const override { return m_transferors.Get(); }
    IGQZR_TRANSFEREE_Items *GetTransfereeItems() const override { return m_transferees.Get(); }
    IGQZR_MXItems *GetMXItems() const override { return m_rows.Get(); }
    void SetTransferorItems(IGQZR_TRANSFEROR_Items *items) override { m_transferors = items; }
    void SetTransfereeItems(IGQZR_TRANSFEREE_Items *items) override { m_transferees = items; }
    void SetMXItems(IGQZR_MXItems *items) override;

    TELQUIN_VALUE(int, KJYWRID, 0)
    TELQUIN_VALUE(QString, SDYF)
    TELQUIN_VALUE(QString, GQZRWYID)
    TELQUIN_VALUE(int, GQZRGRSDSSBLX, 0)
    TELQUIN_VALUE(QString, BTZQYKJYWRBM)
    TELQUIN_VALUE(QString, BTZQYMC)
    TELQUIN_VALUE(QString, BTZQYDJXH)
    TELQUIN_VALUE(Money, BTZQYZCZB)
    TELQUIN_VALUE(QDate, GQZRSJ)
    TELQUIN_VALUE(Money, ZRSQYZMJZCJE)
    TELQUIN_VALUE(Money, SSZB)
    TELQUIN_VALUE(Money, ZBGJ)
    TELQUIN_VALUE(Money, YYGJ)
    TELQUIN_VALUE(Money, WFPLR)
    TELQUIN_VALUE(Money, QTZCJE)
    TELQUIN_VALUE(Money, YYGDZCDQYZRSJZCGYJZ)
    TELQUIN_VALUE(int, Tag, 0)

private:
    Ref<INsrItem> m_person;
    Ref<IGQZR_MXItems> m_rows;
    Ref<IGQZR_TRANSFEROR_Items> m_transferors;
    Ref<IGQZR_TRANSFEREE_Items> m_transferees;
};

// Sorts by what its list shows: the person's columns and the company's name.
class INCOME_API TGQZR_Items final : public TRecords<IGQZR_Items, IGQZR_Item>, public ISortIntf {
public:
    int GetFillState() const override;
    IGQZR_Item *FindByGQZRWYID(const QString &id) const override { return GetItem(IndexOfGQZRWYID(id)); }
    int IndexOfGQZRWYID(const QString &id) const override;
    int GetPersonCount() override;

    CompareHandler GetOnCompare() const override { return m_onCompare; }
    void SetOnCompare(CompareHandler handler) override { m_onCompare = std::move(handler); }
    void Sort(const QString &property, bool ascending) override;

private:
    KeyIndex m_index;
    CompareHandler m_onCompare;
};
