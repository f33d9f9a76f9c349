/*
 * Offers the share transfers of a month to callers: lists, new objects, saving, export and the
 * checks before declaring. A derived class passes the ShareTransferSource that says which tables
 * are meant; the base class keeps the month and calls DoLoad and DoClear. The lists belong to the
 * manager and are emptied in place, so a pointer to one shows other records after a new load.
 */
#pragma once

#include "ScheduleManager.h"
#include "ShareTransfers.h"

// Whose share transfers they are.
struct ShareTransferSource {
    QByteArray manager; // class name, for the log
    QString incomeTable; // its rows of item 0905 ask for a transfer each
    QString table; // of the transfers
    QString rowTable; // of their contracts
};

// The share transfers of a month.
class INCOME_API TShareTransferManager : public TMonthScheduleManager, public virtual IGQZRFB_Manager {
public:
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }
    IGQZR_Items *GetGQZRItems() override
    {
        // Has to come before the list is handed out, or the caller could get records of the
        // company chosen before.
        ForgetOtherCompany();
        return m_records.Get();
    }
    IGQZR_Items *GetInvalidItems() override
    {
        ForgetOtherCompany();
        return m_invalid.Get();
    }
    bool GetCanDeclare() override;
    bool Init(int month, IProgressView *progress) override;

    Ref<IGQZR_Item> NewGQZRItem() override { return MakeRef<TGQZR_Item>(); }
    Ref<IGQZR_Items> NewGQZRItems() override { return MakeRef<TGQZR_Items>(); }
    Ref<IGQZR_TRANSFEROR_Item> NewTransferorItem() override { return MakeRef<TGQZR_TRANSFEROR_Item>(); }
    Ref<IGQZR_TRANSFEREE_Item> NewTransfereeItem() override { return MakeRef<TGQZR_TRANSFEREE_Item>(); }
    Ref<IGQZR_MXItem> NewMXItem() override { return MakeRef<TGQZR_MXItem>(); }

    ResultCode SaveObject(IGQZR_Item *record, bool remove) override;
    ResultCode SaveObjects(IGQZR_Items *records, bool remove, IProgressView *progress) override;
    // A workbook for each record into the folder.
    ResultCode ExportObjects(IGQZR_Items *records, const QString &folder, int reserved,
                             IProgressView *progress) override;
    void Clear() override
    {
        Forget();
        m_error->Clear();
    }
    bool CheckZfbjeYzx() override;

protected:
    explicit TShareTransferManager(ShareTransferSource source);

    void DoLoad(IProgressView *progress) override;
    void DoClear() override
    {
        m_records->Clear();
        m_invalid->Clear();
    }

private:
    // Defined in the source file, where both save methods use it.
    class Writer;

    const ShareTransferSource m_source;
    Ref<TGQZR_Items> m_records = MakeRef<TGQZR_Items>();
    // Stored records that no income row asks for.
    Ref<TGQZR_Items> m_invalid = MakeRef<TGQZR_Items>();
};
