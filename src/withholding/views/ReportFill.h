#pragma once

#include "income/views/IncomeList.h"

struct IKRV_YKYJ_TaxItemManager;

// The month's rows of an income item of comprehensive income.
class TFrm_YKYJView_ReportFill final : public TIncomeList {
public:
    TFrm_YKYJView_ReportFill(IKRV_YKYJ_TaxItemManager *manager, const QString &functionCode, ViewId declaration);

protected:
    void showEvent(QShowEvent *event) override;
    void hideEvent(QHideEvent *event) override;

    std::vector<TPopRec> WaysToAdd() const override;
    std::vector<TPopRec> MoreCommands() const override;
    bool IsAllowed(const QString &command) const override;
    void Run(const QString &command) override;
    void UpdateTools() override;
    QString ModuleTitle() const override { return QStringLiteral("正常工资薪金所得"); } // whatever the item
    QStringList Totals() const override;
    void Shown() override;
    void Checked() override;
    QString CellText(IIncomeRow *row, const QString &property) const override;
    bool IsCalculated(const QString &property) const override;
    bool CanEdit(const IIncomeRow &row, const QString &property) const override;
    TEditColOptions ColumnOptions() const override;
    IIncomeItemManager *Summaries() const override;
    std::unique_ptr<TIncomeEdit> NewSummaryForm() const override;

private:
    bool IsWages() const;
    bool IsCumulativeLabour() const;

    void DeleteListed();
    void OfferImport(); // of an empty month
    void Import();
    void AddZeroRows();
    void Prefill();
    bool PrepareDeductions(INsrItems *persons); // false when the prefill ends here

    IKRV_YKYJ_TaxItemManager *m_manager;
    QString m_functionCode;
    TKRVSpeedButton *m_prefill = nullptr;
};
