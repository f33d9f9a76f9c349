#pragma once

#include "Reductions.h"
#include "ScheduleManager.h"
#include "income/exports/DeclarationExport.h"

// Whose reductions they are.
struct ReductionSource {
    QByteArray manager; // class name, for the log
    QString incomeRows; // a query in brackets, with KJYWRID, SDYF, NSRID, SDXM, SRE, FY, JMSE and MSSD
    QString table; // of the reductions
    QString reducedLayout; // files of the columns that a row has to fill
    QString exemptLayout;
    QString income; // begins the name of the import template: 分类所得
    QStringList itemGroups; // what its income items begin with
    IKRV_CategoryManager *(*categories)() = nullptr; // whose items a new row can have; without them all of the groups
};

// The reduction schedule of a month: which reductions make up what the income rows claim.
class INCOME_API TReductionManager : public TMonthScheduleManager, public virtual IKRV_JMXXManager {
public:
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }
    IKRV_JMSummarys *GetJMSESummarys() override { return OfCompany(m_reduced); }
    IKRV_JMSummarys *GetMSSDSummarys() override { return OfCompany(m_exempt); }
    IKRV_JMSummarys *GetUseLessSummarys() override { return OfCompany(m_useless); }
    bool GetCanDeclare() override;
    ResultCode Init(const QString &month, const QString &params) override;

    Ref<IKRV_JMItem> NewJMItem() override { return MakeRef<TKRV_JMItem>(); }
    Ref<IKRV_JMItems> NewJMItems() override { return MakeRef<TKRV_JMItems>(); }
    Ref<IKRV_JMSummary> NewJMSummary() override { return MakeRef<TKRV_JMSummary>(); }
    Ref<IKRV_JMSummarys> NewJMSummarys() override { return MakeRef<TKRV_JMSummarys>(); }
    Ref<IKRV_JMQueryCondition> NewJMQueryCondition() override { return MakeRef<TKRV_JMQueryCondition>(); }

    ResultCode LoadObjects(IKRV_JMQueryCondition *condition, Ref<IKRV_JMSummarys> &summarys,
                           IProgressView *progress) override;
    ResultCode SaveObject(IKRV_JMSummary *summary, const QString &params) override;
    ResultCode SaveObjects(IKRV_JMSummarys *summarys, const QString &params, IProgressView *progress) override;
    ResultCode VerifyJMSummarys(IKRV_JMSummarys *summarys, QString &messages) override;
    ResultCode VerifyJMSummary(IKRV_JMSummary *summary) override;
    void GetUnfilledInfo(QString &text) override;
    bool ExistInvalidData() override;
    ResultCode DeleteInvalidData() override;

    ResultCode ImportJMFromFile(const QString &fileName, Ref<IKRV_JMSummarys> &summarys,
                                IProgressView *progress) override;
    ResultCode ExportTemplate(const QString &source, const QString &target, IProgressView *progress) override;
    ResultCode ExportReportForm(IKRV_JMSummarys *reduced, IKRV_JMSummarys *exempt, const QString &fileName) override;
    ResultCode ExportObjects(IKRV_JMSummarys *reduced, IKRV_JMSummarys *exempt, IExportInfo *info,
                             IProgressView *progress) override;

protected:
    explicit TReductionManager(ReductionSource source);

    void DoLoad(IProgressView *progress) override;
    void DoClear() override;

    // What the declaration waits for: how far each list is filled in, and what is missing.
    virtual QList<int> FillStates() const;
    virtual QStringList FindGaps() const;
    static QString DescribeGap(const INsrItem &person, const QString &sdxm, const QString &gap);

    virtual QString CodeOfItem(const QString &name) const; // of an income item, as rows have it
    virtual void CheckRows(const IKRV_JMSummary &summary, IColumnInfos &columns) const;
    static void CheckHardship(const IKRV_JMItem &item, const INsrItem *person);
    virtual ExportLines TreatyLines() const { return {}; } // of the report form

    const ReductionSource m_source;

private:
    class Writer;
    class SheetImport;

    void LoadRequired();
    void LoadStored();
    void AddRequired(const QString &nsrid, const QString &sdxm, int jmfs, Money amount);

    IKRV_JMSummarys *OfCompany(const Ref<TKRV_JMSummarys> &list)
    {
        ForgetOtherCompany();
        return list.Get();
    }
    void ShowStored(IKRV_JMSummary &summary, bool isRemoved);
    TKRV_JMSummarys &Required(int jmfs) const;
    const QString &LayoutOf(int jmfs) const;
    void Check(const IKRV_JMSummary &summary, IColumnInfos &columns) const;
    void WriteTemplate(const IKRV_JMSummarys &reduced, const IKRV_JMSummarys &exempt, const QString &fileName) const;

    Ref<TKRV_JMSummarys> m_reduced = MakeRef<TKRV_JMSummarys>();
    Ref<TKRV_JMSummarys> m_exempt = MakeRef<TKRV_JMSummarys>();
    Ref<TKRV_JMSummarys> m_useless = MakeRef<TKRV_JMSummarys>();
};

// Of a declaration with author's pay.
class INCOME_API TAuthorsReductionManager : public TReductionManager, public virtual IAuthorsJMXXManager {
public:
    int GetNeedAutoCreateJMItemsForGCSD(const QString &month, Ref<IKRV_JMSummarys> &summarys) override;
    ResultCode SaveAutoCreateJMItemsForGCSD(IKRV_JMSummarys *summarys, IProgressView *progress) override
    {
        return SaveObjects(summarys, {}, progress);
    }
    ResultCode DeleteInvalidData() override; // and what no income row asks for

protected:
    using TReductionManager::TReductionManager;
};
