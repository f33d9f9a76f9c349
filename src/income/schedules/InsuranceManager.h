#pragma once

#include "Insurances.h"
#include "ScheduleManager.h"

#include <functional>

// Whose insurance schedule it is.
struct InsuranceSource {
    QByteArray manager; // class name, for the log
    const InsuranceKind &kind;
    QString incomeRows; // table, or a query in brackets, with KJYWRID, SDYF, NSRID, SRE and the deduction
    QStringList incomeTables; // that these rows are in
    QString deduction; // its column there
    QString table; // of the policies or accounts
    QString layout; // file of their columns
    QString name; // 商业健康保险
    QString form; // its official name, which the workbooks have too
    std::vector<const char *> formColumns; // properties from column 6 on; an empty one is merged with that before it
};

// The schedule of one kind of insurance in a month: which policies or accounts make up what the income rows deduct.
class INCOME_API TInsuranceManager : public TMonthScheduleManager, public virtual IInsuranceManager {
public:
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }
    IInsuranceSummarys *GetSummarys() override { return OfCompany(m_required); }
    IInsuranceSummarys *GetInvalidSummarys() override { return OfCompany(m_invalid); }
    ResultCode LoadObjects(const QString &month, bool force) override;
    bool GetCanDeclare() override;
    ResultCode DeleteInvalidData() override;

    Ref<IInsuranceItem> NewItem() override { return MakeRef<TInsuranceItem>(); }
    Ref<IInsuranceSummary> NewSummary() override { return MakeRef<TInsuranceSummary>(); }
    Ref<IInsuranceSummarys> NewSummarys() override { return MakeRef<TInsuranceSummarys>(); }

    ResultCode CheckSummary(IInsuranceSummary *summary, QString &field) override;
    ResultCode SaveObject(IInsuranceSummary *summary, IProgressView *progress) override;
    ResultCode SaveObjects(IInsuranceSummarys *summarys, const QString &params, IProgressView *progress) override;
    ResultCode ImportFromFile(const QString &fileName, IInsuranceSummarys *summarys, IProgressView *progress) override;
    ResultCode ExportTemplate(const QString &fileName, IProgressView *progress) override;
    ResultCode ExportObjects(IInsuranceSummarys *summarys, IExportInfo *info, IProgressView *progress) override;

protected:
    explicit TInsuranceManager(InsuranceSource source);

    void DoLoad(IProgressView *progress) override;
    void DoClear() override;

private:
    // Who else uses a policy; empty when nobody does.
    using OtherUser = std::function<QString(const QString &key, const QString &nsrid)>;
    struct Finding {
        InsuranceFault fault;
        bool isWarning = false;
    };

    IInsuranceSummarys *OfCompany(const Ref<TInsuranceSummarys> &list)
    {
        ForgetOtherCompany();
        return list.Get();
    }
    bool IsLeftOver(const QString &nsrid, const QString &month) const;
    OtherUser AskForEach() const; // for a few policies
    OtherUser ReadAll() const; // for a whole month
    // The lines are those that the policies have in a workbook; without them they count from 1.
    std::optional<Finding> Check(const TInsuranceSummary &summary, const OtherUser &otherUser,
                                 const QList<int> &lines = {}) const;
    std::optional<InsuranceFault> CheckRows(const TInsuranceSummary &summary, const OtherUser &otherUser,
                                            const QList<int> &lines) const;
    std::pair<IncomeMonth, QString> PoliciesNow() const;
    void LoadPolicies();
    void Save(IInsuranceSummarys &summarys, bool onlyRemove, IProgressView *progress);
    void WriteList(const IInsuranceSummarys *summarys, const QString &fileName) const; // none: the empty template
    void WriteForm(const IInsuranceSummarys &summarys, const QString &fileName) const;

    const InsuranceSource m_source;
    Ref<TInsuranceSummarys> m_required = MakeRef<TInsuranceSummarys>();
    Ref<TInsuranceSummarys> m_invalid = MakeRef<TInsuranceSummarys>();
    // What is stored, by person. Incomes change far more often, so that this outlasts many a load.
    QHash<QString, Ref<TInsuranceItems>> m_policies;
    std::pair<IncomeMonth, QString> m_policiesOf; // with the version of their table
};
