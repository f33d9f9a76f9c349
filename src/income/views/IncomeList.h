#pragma once

#include "IncomeEdit.h"
#include "controls/fields/PopMenuControl.h"
#include "controls/forms/CustomedViewer.h"
#include "controls/grid/EditCol.h"
#include "controls/grid/GridLayout.h"

#include <QTimer>

#include <memory>

namespace Ui {
class IncomeList;
}

// The rows of one kind of income in the current month, page by page: adds, changes, shows and deletes them. Once
// the month is declared they can only be looked at. The sender is told when it closes.
//
// A kind that needs more than this derives its list and adds commands, rows without persons and questions.
class TIncomeList : public Tfrm_CustomedViewer {
    Q_OBJECT

public:
    using NewForm = std::function<std::unique_ptr<TIncomeEdit>()>;

    TIncomeList(const char *name, IIncomeItemManager *manager, NewForm newEditForm, ViewId sender);
    ~TIncomeList() override;

    bool CanClose() override;
    bool UpdateCurrentModule() override;

protected:
    void showEvent(QShowEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

    // Codes of the commands that every list knows.
    struct Commands {
        inline static const QString Add = QStringLiteral("M_Add");
        inline static const QString Import = QStringLiteral("N_ImportFile");
        inline static const QString Template = QStringLiteral("N_ModuleDownload");
        inline static const QString ExportPage = QStringLiteral("miExportCurPage");
        inline static const QString ExportAll = QStringLiteral("miExportAll");
        inline static const QString Delete = QStringLiteral("M_Del");
        inline static const QString ChooseColumns = QStringLiteral("M_DefCol");
        inline static const QString ChangeColumn = QStringLiteral("M_EditCol");
        inline static const QString DeleteMonth = QStringLiteral("M_MonthDelete");
    };

    // What the kinds differ in.
    virtual std::vector<TPopRec> WaysToAdd() const { return {}; } // a menu in place of the button 添加
    virtual std::vector<TPopRec> MoreCommands() const { return {}; } // the menu 更多操作 in place of single buttons
    virtual bool IsAllowed(const QString &command) const; // now
    virtual void Run(const QString &command);
    virtual void UpdateTools() { } // whenever the buttons were enabled or disabled
    virtual QString ModuleTitle() const { return windowTitle(); } // for the tools that follow the user
    virtual QStringList Totals() const; // at most four, with the figures in bold
    virtual void Shown() { } // the rows of an open month are there for the first time
    virtual void Checked() { } // and those that don't fit any more were dealt with
    virtual QString CellText(IIncomeRow *row, const QString &property) const;
    virtual bool IsCalculated(const QString &) const { return false; } // a column, for all rows of the month at once
    virtual bool CanEdit(const IIncomeRow &row, const QString &property) const; // that cell
    virtual TEditColOptions ColumnOptions() const { return {}; } // of a change of many rows

    // Income that is declared without naming the persons: in rows of another manager, which are mixed in.
    virtual IIncomeItemManager *Summaries() const { return nullptr; }
    virtual std::unique_ptr<TIncomeEdit> NewSummaryForm() const { return {}; }
    bool IsSummary(const IIncomeRow *row) const;
    inline static const QString SummaryName = QStringLiteral("汇总申报");

    static QString CountText(int persons);
    static QString AmountText(const char *caption, Money amount);
    IIncomeItemManager *Manager() const { return m_manager; }
    TVSTGridViewer *Grid() const { return m_grid; }
    ViewId Sender() const { return m_sender; }
    bool IsDeclared() const { return m_declared; }
    bool HasRows() const;
    void AddTool(QWidget *button); // behind 导入
    void LimitPages(bool takesLargest); // to 10,000 rows; who types more gets so many, or the usual 1,000
    std::vector<IIncomeRow *> SelectedRows() const; // with persons
    void Add(bool summary = false);
    void ImportFile();
    void CopyLastMonth();
    void ExplainLegalAid() const; // in lists that have it
    void Reload(); // the month's rows, as after a search, and the totals

private:
    void InitForm();
    void BuildMenus();
    void CreateGrid();

    void Load(); // whenever the view comes up: other views may have changed the month
    bool CheckBeforeLoad();
    bool DeleteInvalidRows();
    void LoadData(IIncomeRows *unlinked);
    bool MixInSummaries(IIncomeQueryCondition &condition);
    void BuildQueryCondition(IIncomeQueryCondition &condition) const;
    void Search();

    void SortRows();
    void ShowRows(bool firstPage);
    void ShowTotals();
    void ArrangeHeader();
    void UpdateButtons();
    void RefreshAfterSave(bool added);

    TIncomeEdit &EditForm(bool summary);
    IIncomeRow *GoToNeighbour(bool forward, bool &isLast);
    void EditFocusedRow();
    void DeleteRows();
    bool Delete(IIncomeItemManager &manager, const std::vector<IIncomeRow *> &rows, QStringList &reports);
    void DeleteMonth();
    void ChangeColumn();
    std::unique_ptr<TVSTEditLink> CreateCellEditor(const TVSTCell &cell);

    std::unique_ptr<Ui::IncomeList> m_ui;
    IIncomeItemManager *m_manager;
    NewForm m_newEditForm;
    ViewId m_sender;
    QTimer m_tmrLoad;
    bool m_isBuilt = false;
    bool m_declared = false;
    bool m_changed = false;
    TVSTGridViewer *m_grid = nullptr;
    std::unique_ptr<TVSTLayout> m_layout;
    std::unique_ptr<TIncomeEdit> m_editForms[2]; // kept, since they hold every person for their search boxes
};
