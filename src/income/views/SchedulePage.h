#pragma once

#include "ScheduleEdit.h"
#include "controls/forms/CustomedViewer.h"
#include "controls/grid/GridViewer.h"

#include <QTimer>

#include <array>
#include <optional>

class TKRVTabControl;
struct IErrorInfo;
struct IExportInfo;
struct IProgressView;

namespace Ui {
class SchedulePage;
}

// What a schedule's page shows of one of its records.
struct TScheduleRow {
    const INsrItem *Person; // null when he left the register
    QString Nsrid;
    QString IncomeItem; // name, where records belong to one
    Money Amount;
    int State; // TFillState
};

// A schedule of the month as its page shows it. A schedule can have three kinds of records, each with a tab.
class TSchedule {
public:
    virtual ~TSchedule() = default;

    struct TTexts {
        QString Title;
        QString Partly; // how the state of a record is called that isn't complete
        QString NothingToExport;
        QString ExportTitle;
        QString ExportName;
        QString TemplateName; // empty: nothing can be imported
        QString TemplateDone; // told of one that never replaces a file; empty: it is an export as any other
        bool TemplateAlways = false; // in a declared month too
        QString ImportEntry = QStringLiteral("导入数据");
        bool HasNextStep = false; // a button leads on to sending
        bool HasEditButton = true;
        bool HasSearch = true;
        bool MarksOpenRows = false; // who isn't filled in has a colour
        QString Selection = {}; // what has to be selected first; else what the amount is called
        QString TotalCaption = {}; // likewise
        QString PersonsHint = {}; // beside their number
        // Reports that are exported beside the schedule; then both are named in a menu.
        QString ExportEntry = {};
        QString ReportEntry = {};
        QString ReportTitle = {};
        QString ReportName = {};
    };
    virtual TTexts Texts() const = 0;
    virtual QString Month() const = 0;
    virtual bool IsOpen() const = 0;

    virtual bool Load() = 0; // the month anew, without what is no longer asked for; the user is told of failures
    virtual std::vector<QString> Kinds() const = 0; // what their amounts are called; a kind without a name is none
    virtual QString TabCaption(int kind) const { return Kinds()[static_cast<size_t>(kind)]; }
    virtual IItems *Records(int kind) const = 0;
    virtual TScheduleRow Describe(const IBusinessObject &record) const = 0;
    virtual bool HasIncomeItems() const { return false; }
    virtual Money AmountInTotal(const IBusinessObject &record) const { return Describe(record).Amount; }
    // What a kind shows besides, before the amount.
    virtual std::vector<TVSTColumn> MoreColumns(int) const { return {}; }
    virtual QString MoreText(const IBusinessObject &, const QString &) const { return {}; }

    virtual QString HintBeforeEdit(const TScheduleRow &) const { return {}; }
    virtual std::unique_ptr<TScheduleForm> NewForm(int kind) = 0;
    // For a kind with a form of its own; whether something was saved, or nothing where it has none.
    virtual std::optional<bool> EditAlone(int, IBusinessObject &) { return std::nullopt; }

    // Sheets; 0 or -1, with what there is to say in the error info.
    virtual IErrorInfo *Error() const = 0;
    virtual int Import(const QString &fileName, Ref<IItems> &records, IProgressView *progress) = 0; // stores nothing
    virtual ResultCode Save(IItems *records, IProgressView *progress) = 0;
    virtual int WriteTemplate(const QString &fileName, IProgressView *progress) = 0;
    virtual int Export(IExportInfo *info, IProgressView *progress) = 0;
    virtual bool CanImport(int) const { return true; }
    virtual int ExportReports(const QString &, IProgressView *) { return -1; }
};

// Of whom a schedule asks something, how much, and how far it is filled in. The sender is told of changes.
class TSchedulePage final : public Tfrm_CustomedViewer {
    Q_OBJECT

public:
    TSchedulePage(std::unique_ptr<TSchedule> schedule, ViewId sender);
    ~TSchedulePage() override;

protected:
    void showEvent(QShowEvent *event) override;

private:
    void InitForm();
    void BuildGrid();
    void BuildColumns();
    int StateColumn() const { return m_grid->Columns.Count() - 2; }
    void Load(); // whenever the view comes up: other views may have changed the month
    void ShowKind(int kind);
    void ShowTotals();
    bool HasKind(int kind) const;
    int FirstKind() const;
    bool IsWanted(const TScheduleRow &row) const;
    QString CellText(const TVSTCell &cell) const;
    QString StateCaption(int state) const;
    void Edit(IBusinessObject *record);
    void Import();
    void DownloadTemplate();
    bool AskTemplateFile(QString &file) const;
    void Export();
    void ExportReports();
    QString ExportName(const QString &name) const; // with company and month
    void ShowOutcome(int result, const QString &file);

    std::unique_ptr<TSchedule> m_schedule;
    const TSchedule::TTexts m_texts = m_schedule->Texts();
    std::unique_ptr<Ui::SchedulePage> m_ui;
    ViewId m_sender;
    std::array<TKRVTabControl *, 3> m_tabs{}; // by kind
    TVSTGridViewer *m_grid = nullptr;
    QTimer m_tmrInit;
    int m_kind = -1; // none yet
    bool m_declared = false;
};
