/*
 * Keeps a list of records in one of two ways: as items added to it, or as a view of a Source
 * handed to Open, which is asked for a record by its index. Callers use the same look-ups, sorting
 * and editing methods in both cases. The choice hangs on m_source, which decides where the count
 * comes from.
 */
#pragma once

#include "frame/Items.h"
#include "interfaces/pension/IKRV_GryljItems.h"

#include <QHash>

// It may stand for records that are still in the table; these are read as far as somebody looks at them, until the list
// is changed.
class TKRV_GryljItems final : public TItems, public IKRV_GryljItems, public ISortIntf {
public:
    struct Source : virtual IInterface {
        virtual int Count() const = 0;
        // An implementation has to throw when a record can't be had, so a caller gets no null as a
        // sign of failure.
        virtual IKRV_GryljItem *At(int index) = 0; // raises on failure
    };

    TKRV_GryljItems();
    void Open(const Ref<Source> &source);

    IInterface *Get(int index) const override;
    // The source is asked at each call while one is set; the inherited count serves a list without
    // one.
    int GetCount() const override { return m_source ? m_source->Count() : TItems::GetCount(); }
    void Put(int index, IInterface *item) override;
    void Clear() override;
    void Delete(int index) override;
    void Exchange(int index1, int index2) override;
    int Add(IInterface *item) override;

    IKRV_GryljItem *GetItem(int index) const override { return At<IKRV_GryljItem>(index); }
    int AddItem(IKRV_GryljItem *item) override { return Add(item); }
    ResultCode AddItems(const IKRV_GryljItems *items) override;
    void Insert(int index, IKRV_GryljItem *item) override;
    int Remove(const IKRV_GryljItem *item) override;
    int IndexOf(const IKRV_GryljItem *item) const override;
    int IndexOfSdyfNsr(const QString &sdyf, const QString &nsrid) const override;
    int IndexOfPZBM(const QString &nsrid, const QString &pzbm) const override;
    IKRV_GryljItem *FindBySdyfNsr(const QString &sdyf, const QString &nsrid) const override;
    IKRV_GryljItem *FindBySdyfZrrdah(const QString &sdyf, const QString &zrrdah) const override;
    IKRV_GryljItem *FindByCJLSH(const QString &cjlsh) const override;

    CompareHandler GetOnCompare() const override { return m_onCompare; }
    void SetOnCompare(CompareHandler handler) override { m_onCompare = std::move(handler); }
    void Sort(const QString &property, bool ascending) override;

private:
    template <class Test>
    int Find(Test &&test) const;
    void Changing();
    void Tell(ItemChange change) const;

    Ref<Source> m_source;
    // Mutable because the look-ups are const methods and yet have to fill it.
    mutable QHash<std::pair<QString, QString>, int> m_vouchers; // person and code; made at the first look-up
    CompareHandler m_onCompare;
};
