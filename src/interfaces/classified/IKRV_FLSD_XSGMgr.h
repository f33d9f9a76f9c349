#pragma once

#include "IKRV_FLSD_XSGItem.h"

#include <QStringList>

struct IDeclareConfirmationItems;
struct IErrorInfo;
struct IKRV_ExportMgr;
struct IPageInfo;
struct IProgressView;

// The transfers of restricted shares of the current income month. Results are 0, or -1 with the reason in the error
// info; a progress view may be null. What comes from outside is input: keys, sums and tax are always worked out here.
struct IKRV_FLSD_XSGMgr : virtual IInterface {
    static constexpr char Guid[] = "{62BD2C8F-565D-4FBC-9F02-334B44E8A0BC}";

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual IPageInfo *GetPageInfo() = 0; // its range says which page LoadObjects gives: number and size
    // Of the whole month.
    virtual int SBRS() = 0;
    virtual Money SRE() = 0;
    virtual Money YKJSE() = 0;
    virtual Money YNSE() = 0;
    virtual QString SDYF() = 0;
    virtual QString TemplateName() const = 0;
    virtual QString KJYF() = 0;
    virtual QString SDXM() const = 0;
    // The rows of a page, in the order of entry, and on every page all those whose person is gone or abnormal.
    virtual ResultCode LoadObjects(IKRV_FLSD_XSGQueryCondition *condition, IKRV_FLSD_XSGItems *items,
                                   IKRV_FLSD_XSGItems *errorItems, IProgressView *progress) = 0;
    // Computes and checks; caption is that of the column with the first fault.
    virtual ResultCode VerifyObject(IKRV_FLSD_XSGItem *item, QString &caption, int reserved,
                                    IProgressView *progress) = 0;
    // All rows or none. params: SAVETYPE=INSERT, UPDATE or nothing, which changes what is stored and adds the rest.
    virtual ResultCode SaveObjects(IKRV_FLSD_XSGItems *items, const QString &params, IProgressView *progress) = 0;
    virtual ResultCode DeleteObjects(const QStringList &ids, IProgressView *progress) = 0; // all or none
    // Saves the good lines of a sheet that was made from the template; the others go to failures.
    virtual ResultCode ImportObjects(const QString &fileName, int &successCount, int &failCount,
                                     IKRV_FLSD_XSGFailures *failures, int reserved, IProgressView *progress) = 0;
    // The rows with these ids for the option LISTS, else the whole month. The outcome is in the error info.
    virtual ResultCode ExportObjects(const QString &fileName, const QString &option, const QStringList &ids,
                                     int reserved, IProgressView *progress) = 0;
    virtual Ref<IKRV_FLSD_XSGItems> NewItems() = 0;
    virtual Ref<IKRV_FLSD_XSGItem> NewItem() = 0;
    virtual Ref<IKRV_FLSD_XSGQueryCondition> NewQueryCondition() = 0;
    virtual Ref<IKRV_FLSD_XSGFailures> NewFailures() = 0;
    virtual IKRV_ExportMgr *ExportMgr() = 0;
    // Asks who must still agree before the month can be declared.
    virtual ResultCode LoadConfirmations(const QString &month, IProgressView *progress) = 0;
    virtual IDeclareConfirmationItems *Confirmations() = 0; // null as long as nobody was asked
};
