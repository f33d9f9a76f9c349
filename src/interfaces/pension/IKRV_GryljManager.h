#pragma once

#include "IKRV_GryljItems.h"
#include "IKRV_GryljKcItems.h"
#include "IKRV_GryljQueryCondition.h"
#include "interfaces/frame/IErrorInfo.h"

struct IExportInfo;
struct IImportInfo;
struct INsrItems;
struct IPageInfo;
struct IProgressView;

// What the company's persons pay into their personal pensions: one record for a person and month, of the current
// income year.
//
// Results are 0 or -1 unless said otherwise, with the message in GetErrorInfo; code ecResultFile names a report, which
// successful operations give too. A progress view may be null everywhere.
struct IKRV_GryljManager : virtual IInterface {
    static constexpr char Guid[] = "{77AF4A89-ADF9-4E41-8398-D5D76FEF4D39}";

    // New objects, stored nowhere.
    virtual Ref<IKRV_GryljItem> NewItem() = 0;
    virtual Ref<IKRV_GryljItems> NewItems() = 0;
    virtual Ref<IKRV_GryljQueryCondition> NewQueryCondition() = 0;

    virtual ResultCode Init(const QString &params) = 0; // the paging and the persons who may have records
    virtual ResultCode LoadObjects(Ref<IKRV_GryljItems> &items, IKRV_GryljQueryCondition *condition,
                                   IProgressView *progress) = 0;
    // SAVETYPE=INSERT; UPDATE; or DELETE; the last removes whatever the person has in that month.
    virtual ResultCode SaveObject(IKRV_GryljItem *item, const QString &params) = 0;
    // In one transaction. 0 even when records failed: they are in the list of the caller, which may be null.
    virtual ResultCode SaveObjects(IKRV_GryljItems *items, const QString &params, IProgressView *progress,
                                   IKRV_GryljItems *failed) = 0;
    // A list without kinds of vouchers is refused with this code, unless the tag of the info names the kind of all.
    static constexpr int ecNoKinds = 2030001;
    virtual ResultCode ImportObjects(IImportInfo *info, IProgressView *progress) = 0;
    virtual ResultCode ExportObjects(IExportInfo *info, IProgressView *progress) = 0;
    virtual ResultCode VerifyObject(IKRV_GryljItem *item, const QString &params) = 0; // also against what is stored
    virtual ResultCode VerifyObjects(IKRV_GryljItems *items, const QString &params, IProgressView *progress) = 0;

    // The tax authority. What it answered before a failure has been stored.
    virtual ResultCode Declare(IKRV_GryljItems *items, IProgressView *progress) = 0;
    // Who has payments that can't be deducted: 0 nobody, 1 with the path of a report in the argument and the error
    // info.
    virtual ResultCode VerifyBeforeDeclare(QString &report, IProgressView *progress) = 0;
    virtual ResultCode Update(IKRV_GryljItems *items, IProgressView *progress) = 0; // states of verification
    virtual ResultCode Cancel(IKRV_GryljItems *items, IProgressView *progress) = 0; // deletes, here and there
    // Of the persons; with none, of all whose records have changed since the last download.
    virtual ResultCode Download(INsrItems *persons, const QString &params, IProgressView *progress) = 0;
    virtual ResultCode VerifyBeforeDownload(const QString &params, IProgressView *progress) = 0;
    // The same as an update of what was sent and a download for all, but whoever still has a record here that isn't
    // verified keeps his, and nothing happens offline.
    virtual ResultCode TakeNews(IProgressView *progress) = 0;

    virtual IKRV_GryljItems *GetPageItems() = 0;
    virtual INsrItems *GetChangedItems() = 0; // the persons who may have records
    virtual bool GetInitialized() = 0;
    // What each person may deduct in the current income month, added up since January and at most 12,000.00; in one
    // statement. On failure the output stays as it was.
    virtual ResultCode InitKcItems(const QString &params, Ref<IKRV_GryljKcItems> &items) = 0;
    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual IPageInfo *GetPager() = 0;
    virtual IKRV_GryljQueryCondition *GetQueryCondition() = 0;
    virtual IKRV_GryljItems *GetAllItems() = 0;
    // The same for one person, straight from the table; 0 on failure.
    virtual Money GetKCJEByNsrID(const QString &nsrid, IProgressView *progress) = 0;
    virtual Money GetKCJE(INsrItem *person, IProgressView *progress) = 0;
    virtual void Reset() = 0;
};
