#pragma once

#include "ScheduleEdit.h"
#include "controls/forms/CustomedViewer.h"
#include "controls/grid/GridViewer.h"

#include <QTimer>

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

// A schedule of the month as its page shows it. A schedule can have two kinds of records, each with a tab.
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
        QString ImportEntry = QStringLiteral("导入数据");
        bool HasNextStep = false; // a button leads on to sending
        bool HasEditButton = true;
    };
    virtual TTexts Texts() const = 0;
    virtual QString Month() const = 0;
    virtual bool IsOpen() const = 0;

    virtual bool Load() = 0; // the month anew, without what is no longer asked for; the user is told of failures
    virtual std::vector<QString> Kinds() const = 0; // what their amounts are called
    virtual IItems *Records(int kind) const = 0;
    virtual TScheduleRow Describe(const IBusinessObject &record) const = 0;
    virtual bool HasIncomeItems() const { return false; }

    virtual QString HintBeforeEdit(const TScheduleRow &) const { return {}; }
    virtual std::unique_ptr<TScheduleForm> NewForm(int kind) = 0;

    // Sheets; 0 or -1, with what there is to say in the error info.
    virtual IErrorInfo *Error() const = 0;
    virtual int Import(const QString &fileName, Ref<IItems> &records, IProgressView *progress) = 0; // stores nothing
    virtual int Save(IItems *records, IProgressView *progress) = 0;
    virtual int WriteTemplate(const QString &fileName, IProgressView *progress) = 0;
    virtual int Export(IExportInfo *info, IProgressView *progress) = 0;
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
    void Load(); // whenever the view comes up: other views may have changed the month
    void ShowKind(int kind);
    void ShowTotals();
    bool IsWanted(const TScheduleRow &row) const;
    QString CellText(const TVSTCell &cell) const;
    QString StateCaption(int state) const;
    void Edit(const IBusinessObject *record);
    void Import();
    void DownloadTemplate();
    void Export();
    void ShowOutcome(int result);

    std::unique_ptr<TSchedule> m_schedule;
    const TSchedule::TTexts m_texts = m_schedule->Texts();
    std::unique_ptr<Ui::SchedulePage> m_ui;
    ViewId m_sender;
    TVSTGridViewer *m_grid = nullptr;
    QTimer m_tmrInit;
    int m_kind = -1; // none yet
    bool m_declared = false;
};
