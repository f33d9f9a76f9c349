/*
 * Declares the list of persons and its five look-ups by key. A look-up yields a position or -1,
 * and At turns that into a person or null, so the two can be chained without a check between them.
 * An index compares the column counters of TNsrItem with those it saw last, and the list itself
 * drops the indexes when positions shift.
 */
#pragma once

#include "NsrItem.h"
#include "frame/PlainText.h"
#include "interfaces/taxpayer/INsrItems.h"

#include <QHash>

#include <vector>

class TNsrItems final : public TInterfacedObject, public INsrItems {
public:
    IInterface *Get(int index) const override { return At(index); }
    int GetCount() const override { return static_cast<int>(m_items.size()); }
    ChangeHandler GetOnChange() const override { return m_onChange; }
    void SetOnChange(ChangeHandler handler) override { m_onChange = std::move(handler); }
    void Put(int index, IInterface *item) override;
    // Goes through Replace, so the handler hears of each person removed.
    void Clear() override { Replace({}); }
    void Delete(int index) override;
    void Exchange(int index1, int index2) override;
    int Add(IInterface *item) override { return AddNsrItem(As<INsrItem>(item)); }

    INsrItem *GetNsrItem(int index) const override { return At(index); }
    int IndexOfNSRID(const QString &nsrid) const override { return m_ids.Find(*this, nsrid); }
    int IndexOfCertificate(const QString &zzlx, const QString &zzhm) const override;
    int AddNsrItem(INsrItem *item) override;
    void Assign(const INsrItems *source) override;
    INsrItem *FindByNSRID(const QString &nsrid) const override { return At(IndexOfNSRID(nsrid)); }
    INsrItem *FindByCertificate(const QString &zzlx, const QString &zzhm) const override;
    INsrItem *FindByArchiveNo(const QString &zrrdzdah) const override;
    INsrItem *FindByOtherCertificate(const QString &zzlx, const QString &zzhm) const; // the one beside the main one
    int RemoveNsrItem(INsrItem *item) override;
    void SortByProp(const QString &property, bool ascending) override;
    ResultCode MergeSaved(const INsrItems *rows) override;

    using Persons = std::vector<Ref<TNsrItem>>;
    // A reference to the live vector: whoever loops over it while persons may be added or removed
    // has to take a copy first.
    const Persons &All() const { return m_items; }
    TNsrItem *At(int index) const
    {
        // Gives a plain pointer; it is the list's reference that keeps the person alive.
        return index >= 0 && index < GetCount() ? m_items[static_cast<size_t>(index)].Get() : nullptr;
    }
    void Replace(Persons items);

private:
    // Where each person stands by his keys of one kind, hashed at the first look-up after a change.
    class Index {
    public:
        using KeysOf = QStringList (*)(const TNsrItem &);
        // A key made of one column passes that column twice. The sum is then doubled, which does
        // no harm as it is just compared for equality.
        Index(KeysOf keys, TNsrItem::Column first, TNsrItem::Column second) : m_keys(keys), m_columns{first, second} { }

        int Find(const TNsrItems &list, const QString &key) const;
        // A negative count forces a full rebuild at the next look-up; the hash itself is cleared
        // then.
        void Drop() { m_count = -1; }

    private:
        // Both counters only grow, so the sum differs as soon as one of them has moved.
        quint64 Changes() const { return TNsrItem::Changes(m_columns[0]) + TNsrItem::Changes(m_columns[1]); }

        KeysOf m_keys;
        TNsrItem::Column m_columns[2];
        mutable QHash<QString, int> m_positions;
        mutable int m_count = -1; // persons hashed; those behind them are new
        mutable quint64 m_changes = 0;
    };

    static QString CertificateKey(const QString &zzlx, const QString &zzhm)
    {
        // The colon keeps pairs apart: type 1 with number 23 gives 1:23, type 12 with number 3
        // gives 12:3. Without a number the key is empty and finds nobody.
        return zzhm.isEmpty() ? QString() : zzlx + u':' + PlainNumber(zzhm);
    }
    void Reordered();
    void Tell(IInterface *item, ItemChange change) const;

    Persons m_items;
    ChangeHandler m_onChange;
    Index m_ids{[](const TNsrItem &item) { return QStringList(item.NSRID()); }, TNsrItem::ColumnNSRID,
                TNsrItem::ColumnNSRID};
    Index m_certificates{[](const TNsrItem &item) { return QStringList(CertificateKey(item.ZZLX(), item.ZZHM())); },
                         TNsrItem::ColumnZZLX, TNsrItem::ColumnZZHM};
    Index m_otherCertificates{
        [](const TNsrItem &item) { return QStringList(CertificateKey(item.WJR_QTZZLX(), item.WJR_QTZZHM())); },
        TNsrItem::ColumnWJR_QTZZLX, TNsrItem::ColumnWJR_QTZZHM};
    Index m_archives{[](const TNsrItem &item) { return QStringList(item.ZRRDZDAH()); }, TNsrItem::ColumnZRRDZDAH,
                     TNsrItem::ColumnZRRDZDAH};
    // One person can have several former numbers: A1,,A2 gives the keys A1 and A2, both leading to
    // his position.
    Index m_formerArchives{[](const TNsrItem &item) { return item.BDDAH().split(u',', Qt::SkipEmptyParts); },
                           TNsrItem::ColumnBDDAH, TNsrItem::ColumnBDDAH};
};
