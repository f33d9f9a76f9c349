#pragma once

#include "interfaces/frame/IBusinessObject.h"
#include "interfaces/frame/IItems.h"
#include "interfaces/frame/IQueryCondition.h"
#include "interfaces/frame/Money.h"

struct IErrorInfo;
struct IExportInfo;
struct IImportInfo;
struct INsrItem;
struct IProgressView;

// One donation that backs a deduction. Setting the person's key also looks the person up.
struct IKRV_JZXXItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{D1B4425D-E8F6-4F1C-8B07-BC82EC6DA47F}";

    virtual int KJYWRID() const = 0;
    virtual INsrItem *GetNsr() const = 0;
    virtual QString NSRID() const = 0;
    virtual QString SDYF() const = 0;
    virtual int JZLX() const = 0;
    virtual QString XMMC() const = 0;
    virtual QString SJZDWMC() const = 0;
    virtual QString SJZDWKJYWRBM() const = 0;
    virtual Money JZJE() const = 0;
    virtual QString JZPZH() const = 0;
    virtual int SJLY() const = 0;

    virtual void SetKJYWRID(int value) = 0;
    virtual void SetNsr(INsrItem *person) = 0;
    virtual void SetNSRID(const QString &value) = 0;
    virtual void SetSDYF(const QString &value) = 0;
    virtual void SetJZLX(int value) = 0;
    virtual void SetXMMC(const QString &value) = 0;
    virtual void SetSJZDWMC(const QString &value) = 0;
    virtual void SetSJZDWKJYWRBM(const QString &value) = 0;
    virtual void SetJZJE(Money value) = 0;
    virtual void SetJZPZH(const QString &value) = 0;
    virtual void SetSJLY(int value) = 0;
};

struct IKRV_JZXXItems : virtual IItems {
    static constexpr char Guid[] = "{E4C376F4-974C-4439-BBC6-3233FFF15DE1}";

    virtual IKRV_JZXXItem *GetItem(int index) const = 0;
    virtual void Assign(const IKRV_JZXXItems *source) = 0; // deep copies
};

// One person of the month: what the income rows deduct, and the donations behind it.
struct IKRV_JZXXSummery : virtual IBusinessObject {
    static constexpr char Guid[] = "{F6FD47D2-736C-43D4-95A3-47E4DD4CD14B}";

    virtual int KJYWRID() const = 0;
    virtual INsrItem *GetNsr() const = 0;
    virtual QString SDYF() const = 0;
    virtual Money ZYKCJZEHZ() const = 0; // allowed deduction
    virtual Money GetTotalJZJEByJZXXItems() const = 0;
    virtual IKRV_JZXXItems *GetJZXXItems() = 0;
    virtual int GetTXZT() const = 0; // TFillState
    virtual int JZLXHZ() const = 0; // -999 while no income row has been seen
    virtual Money SJJZJEHZ() const = 0; // actual donation
    virtual void SetSJJZJEHZ(Money value) = 0;
    virtual void SetKJYWRID(int value) = 0;
    virtual void SetNsr(INsrItem *person) = 0;
    virtual void SetSDYF(const QString &value) = 0;
    virtual void SetZYKCJZEHZ(Money value) = 0;
    virtual void SetJZXXItems(IKRV_JZXXItems *items) = 0;
    virtual void SetJZLXHZ(int value) = 0;
};

struct IKRV_JZXXSummerys : virtual IItems {
    static constexpr char Guid[] = "{D1276605-AFA1-4606-938A-2495B75F1227}";

    virtual IKRV_JZXXSummery *GetItem(int index) const = 0;
    virtual int GetTXZT() const = 0;
    virtual int GetFilledCount() const = 0;
    virtual void Assign(const IKRV_JZXXSummerys *source) = 0; // deep copies
    virtual IKRV_JZXXSummery *FindByNSRID(const QString &nsrid) const = 0;
};

struct IKRV_JZXXQueryCondition : virtual IQueryCondition {
    static constexpr char Guid[] = "{1CF796FE-BF07-412D-9595-2C3E82B166BE}";

    virtual QString SDYF() const = 0;
    virtual int KJYWRID() const = 0;
    virtual int TXZT() const = 0;

    virtual void SetSDYF(const QString &value) = 0;
    virtual void SetKJYWRID(int value) = 0;
    virtual void SetTXZT(int value) = 0;
};

// The donation schedule of a month.
struct IKRV_JZXXManager : virtual IBusinessObject {
    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual IKRV_JZXXSummerys *GetJZXXSummerys() = 0;
    virtual IKRV_JZXXSummerys *GetUseLessSummerys() = 0; // donations that no income row deducts
    virtual bool GetCanDeclare() = 0;
    virtual ResultCode Init(const QString &month, const QString &params) = 0; // FORCEUPDATE reads again
    virtual Ref<IKRV_JZXXItem> NewJZXXItem() = 0;
    virtual Ref<IKRV_JZXXItems> NewJZXXItems() = 0;
    virtual Ref<IKRV_JZXXSummery> NewJZXXSummery() = 0;
    virtual Ref<IKRV_JZXXSummerys> NewJZXXSummerys() = 0;
    virtual Ref<IKRV_JZXXQueryCondition> NewJZXXQueryCondition() = 0;
    virtual ResultCode LoadObjects(IKRV_JZXXQueryCondition *condition, IKRV_JZXXSummerys *list,
                                   IProgressView *progress) = 0;
    virtual ResultCode DeleteUseLessData(const QString &month) = 0;
    virtual ResultCode SaveObject(IKRV_JZXXSummery *summary, const QString &params) = 0;
    virtual ResultCode SaveObjects(IKRV_JZXXSummerys *list, const QString &params, IProgressView *progress) = 0;
    virtual ResultCode Verify() = 0;
    virtual ResultCode VerifyJZXXSummary(IKRV_JZXXSummery *summary) = 0;
    virtual ResultCode ImportJZFromFile(IImportInfo *info) = 0;
    virtual ResultCode ExportTemplate(IExportInfo *info) = 0;
    virtual ResultCode ExportObjects(IExportInfo *info) = 0;
};
