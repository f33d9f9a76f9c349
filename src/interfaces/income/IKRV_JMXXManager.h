#pragma once

#include "interfaces/frame/IBusinessObject.h"
#include "interfaces/frame/IItems.h"
#include "interfaces/frame/IQueryCondition.h"
#include "interfaces/frame/Money.h"

struct IErrorInfo;
struct IExportInfo;
struct INsrItem;
struct IProgressView;

// How far a schedule is filled in; TXZT.
enum TFillState { fsUnfilled = 1, fsFilled = 2, fsPartly = 3, fsNothingToFill = 4 };

inline QString GetTXZTCaption(int state)
{
    static const QString captions[] = {
        {}, QStringLiteral("未填写"), QStringLiteral("已填写"), QStringLiteral("填写不完整")};
    return state >= fsUnfilled && state <= fsPartly ? captions[state] : QString();
}

inline QString GetJMFSCaption(bool exempt)
{
    return exempt ? QStringLiteral("免税收入") : QStringLiteral("减免税额");
}

// One reduction of a person's income item. JMFS: 0 reduces the tax, 1 exempts income.
struct IKRV_JMItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{D3C72631-0389-4D77-B62C-4061E909FC69}";

    virtual int KJYWRID() const = 0;
    virtual INsrItem *GetNsr() const = 0;
    virtual QString NSRID() const = 0;
    virtual QString SDYF() const = 0;
    virtual QString SDXM() const = 0;
    virtual QString JMSX() const = 0;
    virtual QString JMXZ() const = 0;
    virtual Money JMJE() const = 0;
    virtual int SJLY() const = 0;
    virtual int JMFS() const = 0;
    virtual QString Tag() const = 0;

    virtual void SetKJYWRID(int value) = 0;
    virtual void SetNsr(INsrItem *person) = 0;
    virtual void SetNSRID(const QString &value) = 0;
    virtual void SetSDYF(const QString &value) = 0;
    virtual void SetSDXM(const QString &value) = 0;
    virtual void SetJMSX(const QString &value) = 0;
    virtual void SetJMXZ(const QString &value) = 0;
    virtual void SetJMJE(Money value) = 0;
    virtual void SetSJLY(int value) = 0;
    virtual void SetJMFS(int value) = 0;
    virtual void SetTag(const QString &value) = 0;
};

struct IKRV_JMItems : virtual IItems {
    static constexpr char Guid[] = "{F476330A-49C6-406A-AD63-66CB3C7FD707}";

    virtual IKRV_JMItem *GetItem(int index) const = 0;
};

// What the income rows of a person and item ask for (JMJE), and the reductions that make it up.
struct IKRV_JMSummary : virtual IBusinessObject {
    static constexpr char Guid[] = "{A7D47C74-4FD4-4DC8-A8CA-F3457DE15150}";

    virtual int KJYWRID() const = 0;
    virtual INsrItem *GetNsr() const = 0; // null when the person left the register
    virtual QString NSRID() const = 0;
    virtual QString SDYF() const = 0;
    virtual QString SDXM() const = 0;
    virtual IKRV_JMItems *GetJMItems() const = 0;
    virtual Money GetTotalJMSEByJMItems() const = 0;
    virtual int JMFS() const = 0;
    virtual int GetTXZT() const = 0;
    virtual Money JMJE() const = 0;

    virtual void SetJMFS(int value) = 0;
    virtual void SetKJYWRID(int value) = 0;
    virtual void SetNsr(INsrItem *person) = 0;
    virtual void SetNSRID(const QString &value) = 0;
    virtual void SetSDYF(const QString &value) = 0;
    virtual void SetSDXM(const QString &value) = 0;
    virtual void SetJMJE(Money value) = 0;
    virtual void SetJMItems(IKRV_JMItems *items) = 0;
};

struct IKRV_JMSummarys : virtual IItems {
    static constexpr char Guid[] = "{FF10F299-7C12-4CAA-8329-6F7E94F2257C}";

    virtual IKRV_JMSummary *GetItem(int index) const = 0;
    virtual int GetTXZT() const = 0;
    virtual int GetCountWithItems() const = 0;
    virtual Money GetTotalJMSE() const = 0;
    virtual IKRV_JMSummary *FindSummary(const QString &nsrid, const QString &sdxm, int jmfs) const = 0;
    virtual void Assign(const IKRV_JMSummarys *source) = 0; // deep copies
};

struct IKRV_JMQueryCondition : virtual IQueryCondition {
    static constexpr char Guid[] = "{558C69E1-BC58-4A28-B93A-8A7A13B95C96}";

    virtual QString JMDM() const = 0;
    virtual QString SDYF() const = 0;
    virtual int KJYWRID() const = 0;
    virtual int JMFS() const = 0;
    virtual int TXZT() const = 0;

    virtual void SetJMDM(const QString &value) = 0;
    virtual void SetSDYF(const QString &value) = 0;
    virtual void SetKJYWRID(int value) = 0;
    virtual void SetJMFS(int value) = 0;
    virtual void SetTXZT(int value) = 0;
};

// The month's reduction schedule. The lists are the manager's own, not copies.
struct IKRV_JMXXManager : virtual IBusinessObject {
    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual IKRV_JMSummarys *GetJMSESummarys() = 0; // reductions of tax
    virtual IKRV_JMSummarys *GetMSSDSummarys() = 0; // exempt income
    virtual IKRV_JMSummarys *GetUseLessSummarys() = 0; // stored rows that no income row asks for
    virtual bool GetCanDeclare() = 0;
    virtual ResultCode Init(const QString &month, const QString &params) = 0; // FORCEUPDATE reads again
    virtual Ref<IKRV_JMItem> NewJMItem() = 0;
    virtual Ref<IKRV_JMItems> NewJMItems() = 0;
    virtual Ref<IKRV_JMSummary> NewJMSummary() = 0;
    virtual Ref<IKRV_JMSummarys> NewJMSummarys() = 0;
    virtual Ref<IKRV_JMQueryCondition> NewJMQueryCondition() = 0;
    virtual ResultCode LoadObjects(IKRV_JMQueryCondition *condition, Ref<IKRV_JMSummarys> &summarys,
                                   IProgressView *progress) = 0;
    virtual ResultCode SaveObject(IKRV_JMSummary *summary, const QString &params) = 0; // SAVETYPE=DELETE; removes
    virtual ResultCode SaveObjects(IKRV_JMSummarys *summarys, const QString &params, IProgressView *progress) = 0;
    virtual ResultCode VerifyJMSummarys(IKRV_JMSummarys *summarys, QString &messages) = 0;
    virtual ResultCode VerifyJMSummary(IKRV_JMSummary *summary) = 0;
    virtual ResultCode ImportJMFromFile(const QString &fileName, Ref<IKRV_JMSummarys> &summarys,
                                        IProgressView *progress) = 0;
    virtual ResultCode ExportTemplate(const QString &source, const QString &target, IProgressView *progress) = 0;
    virtual ResultCode ExportReportForm(IKRV_JMSummarys *reduced, IKRV_JMSummarys *exempt, const QString &fileName) = 0;
    virtual void GetUnfilledInfo(QString &text) = 0;
    virtual ResultCode ExportObjects(IKRV_JMSummarys *reduced, IKRV_JMSummarys *exempt, IExportInfo *info,
                                     IProgressView *progress) = 0;
    virtual bool ExistInvalidData() = 0;
    virtual ResultCode DeleteInvalidData() = 0;
};

// A declaration with author's pay, severances and the like, which are exempt in part by law. These persons have no row
// for it yet; saving the list makes them.
struct IAuthorsJMXXManager : virtual IKRV_JMXXManager {
    virtual int GetNeedAutoCreateJMItemsForGCSD(const QString &month, Ref<IKRV_JMSummarys> &summarys) = 0;
    virtual ResultCode SaveAutoCreateJMItemsForGCSD(IKRV_JMSummarys *summarys, IProgressView *progress) = 0;
};
