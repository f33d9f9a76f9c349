#pragma once

#include "interfaces/frame/IBusinessObject.h"
#include "interfaces/frame/IItems.h"
#include "interfaces/frame/Money.h"

#include <QDate>

struct IErrorInfo;
struct IExportInfo;
struct INsrItem;
struct IProgressView;

// A policy or an account whose premiums a person deducts in a month.
struct IInsuranceItem : virtual IBusinessObject {
    virtual int KJYWRID() const = 0;
    virtual QString NSRID() const = 0;
    virtual QString SDYF() const = 0;
    virtual QString SYSBM() const = 0; // health: code of the policy
    virtual QDate BDSXRQ() const = 0; // health: from when on it holds
    virtual QString SYYLZHBH() const = 0; // pension: number of the account
    virtual QString SBKCYF_Q() const = 0; // pension: first and last month that is deducted, yyyy-MM
    virtual QString SBKCYF_Z() const = 0;
    virtual QString BSJYM() const = 0; // pension: check code
    virtual Money NDBF() const = 0; // premium of the year
    virtual Money YDBF() const = 0; // of the month
    virtual Money BQKCJE() const = 0; // deducted now

    virtual void SetKJYWRID(int value) = 0;
    virtual void SetNSRID(const QString &value) = 0;
    virtual void SetSDYF(const QString &value) = 0;
    virtual void SetSYSBM(const QString &value) = 0;
    virtual void SetBDSXRQ(const QDate &value) = 0;
    virtual void SetSYYLZHBH(const QString &value) = 0;
    virtual void SetSBKCYF_Q(const QString &value) = 0;
    virtual void SetSBKCYF_Z(const QString &value) = 0;
    virtual void SetBSJYM(const QString &value) = 0;
    virtual void SetNDBF(Money value) = 0;
    virtual void SetYDBF(Money value) = 0;
    virtual void SetBQKCJE(Money value) = 0;
};

struct IInsuranceItems : virtual IItems {
    virtual IInsuranceItem *GetItem(int index) const = 0;
};

// What a person's income rows deduct (Amount), and the policies or accounts that make it up.
struct IInsuranceSummary : virtual IBusinessObject {
    virtual int KJYWRID() const = 0;
    virtual QString NSRID() const = 0;
    virtual INsrItem *GetNsr() const = 0; // null when the person left the register
    virtual QString SDYF() const = 0;
    virtual Money Amount() const = 0;
    virtual IInsuranceItems *GetItems() const = 0;
    virtual Money GetTotal() const = 0; // what the items deduct
    virtual int GetTXZT() const = 0; // TFillState
};

struct IInsuranceSummarys : virtual IItems {
    virtual IInsuranceSummary *GetItem(int index) const = 0;
    virtual int GetTXZT() const = 0;
    virtual int GetPersonCount() const = 0; // who have filled in something
    virtual Money GetTotal() const = 0;
};

// The schedule of one kind of insurance in a month. The lists are the manager's own, not copies. Integer results are 0,
// or -1 with the reason in the error info, unless said otherwise.
struct IInsuranceManager : virtual IBusinessObject {
    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual IInsuranceSummarys *GetSummarys() = 0;
    virtual IInsuranceSummarys *GetInvalidSummarys() = 0; // stored rows that no income row asks for
    virtual ResultCode LoadObjects(const QString &month, bool force = false) = 0;
    virtual bool GetCanDeclare() = 0; // false with the reasons in a result file
    virtual ResultCode DeleteInvalidData() = 0;

    virtual Ref<IInsuranceItem> NewItem() = 0;
    virtual Ref<IInsuranceSummary> NewSummary() = 0;
    virtual Ref<IInsuranceSummarys> NewSummarys() = 0;

    // 1: nothing but warnings, the summary can be saved. field: the property at fault; the message then begins with
    // "第%d行", the row.
    virtual ResultCode CheckSummary(IInsuranceSummary *summary, QString &field) = 0;
    virtual ResultCode SaveObject(IInsuranceSummary *summary, IProgressView *progress) = 0; // replaces what is stored
    virtual ResultCode SaveObjects(IInsuranceSummarys *summarys, const QString &params, IProgressView *progress) = 0;
    // Persons whose rows can be saved, and the report of all others in the error info.
    virtual ResultCode ImportFromFile(const QString &fileName, IInsuranceSummarys *summarys,
                                      IProgressView *progress) = 0;
    virtual ResultCode ExportTemplate(const QString &fileName, IProgressView *progress) = 0;
    virtual ResultCode ExportObjects(IInsuranceSummarys *summarys, IExportInfo *info, IProgressView *progress) = 0;
};
