#pragma once

#include "SchedulePage.h"

// What the reduction schedule of a declaration is called, and what its editor asks for. In the texts %1 is what the
// kind of record is called: 减免税额 or 免税收入.
struct TReductionTexts {
    TSchedule::TTexts Page;
    QString Layouts; // what the layouts JMSXEdit and MSSREdit of the editor begin with
    QString EditTitle;
    QString ViewTitle;
    QString Question; // before changes are lost
    QString DeleteQuestion; // of the row %1; empty: it goes at once
    QString Leave = QStringLiteral("关闭"); // on the button
    QString CheckFailure = {}; // what heads a finding; empty: the editor's title
    QString SaveFailure = {};
    bool WantsWholeRows = false; // before the next one is begun
};

struct IKRV_JMXXManager;

// The page of the schedule: reductions of tax (0) and exempt income (1).
class TReductions : public TSchedule {
public:
    TReductions();

    TTexts Texts() const override;
    QString Month() const override;
    bool IsOpen() const override;
    bool Load() override;
    std::vector<QString> Kinds() const override;
    IItems *Records(int kind) const override;
    TScheduleRow Describe(const IBusinessObject &record) const override;
    bool HasIncomeItems() const override { return true; }
    std::unique_ptr<TScheduleForm> NewForm(int kind) override;

    IErrorInfo *Error() const override;
    int Import(const QString &fileName, Ref<IItems> &records, IProgressView *progress) override;
    ResultCode Save(IItems *records, IProgressView *progress) override;
    int WriteTemplate(const QString &fileName, IProgressView *progress) override;
    int Export(IExportInfo *info, IProgressView *progress) override;

private:
    IKRV_JMXXManager *const m_manager;
};
