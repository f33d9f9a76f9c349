#pragma once

#include "controls/fields/KRVSpeedButton.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/CustomedViewer.h"
#include "controls/grid/GridViewer.h"
#include "controls/grid/PropValueObject.h"
#include "interfaces/filings/IFiling.h"

#include <QBoxLayout>

#include <functional>

class FieldForm;
class QLabel;
class TKRVComboBox;
class TPopControl;
struct IErrorInfo;
struct IProgressView;

void ShowInfo(const QString &message);
IProgressView *ProgressWindow();
// A message or a report in a window of its own, with 关闭.
void ShowOutcome(const char *title, IErrorInfo *error);
// Persons whose identity couldn't be verified may be wrong; false when the user wants to mend them first.
bool ConfirmUnverifiedPersons();
inline const QString SaveQuestion = QStringLiteral("数据已修改，是否保存？"); // before a changed form is left
// Saves a workbook of the program's under a name of the user's.
void SaveTemplate(const QString &path, const QString &proposal, const QString &missing, const char *title,
                  const QString &done = QStringLiteral("模板下载成功！"));
QString HelpWorkbook(const char *name); // the path of one that users fill

// Whom rows are about, to be put below a question about them: a row that was merely clicked counts as chosen.
QString NamesIn(const IItems &rows);

// Until the authority has decided on what it has just received.
void WaitForAnswer();

// Where the authority has accepted a version that this computer doesn't know: offers to take that over. True when it
// was.
bool OfferAccepted(const IItems &filings, IInterface &manager, IErrorInfo *error);

// Shows what an import has read; true when there is something and the user wants it stored.
bool ConfirmImport(const IItems &rows, IErrorInfo *report);

// What all pages of filings have: month and title, buttons, and a list.
class TFilingPage : public Tfrm_CustomedViewer {
protected:
    // The class name stands in the log.
    TFilingPage(const char *className, const QString &moduleCode, const QString &title);

    TKRVSpeedButton *AddTool(QBoxLayout *tools, const char *name, const char *caption, std::function<void()> handler);
    void Run(const char *handler, const std::function<void()> &body);
    TVSTGridViewer *AddGrid(QBoxLayout *place, const char *panel); // with check boxes, in the usual look
    void ShowMonth(const QString &month); // yyyyMM

    QWidget *const m_content; // all of the page
    QVBoxLayout *const m_layout; // below the heading
    QHBoxLayout *const m_tools;
    QLabel *const m_month, *const m_title;

private:
    const char *const m_className;
};

// One filing with its rows, in place of the list until the user leaves: its kind, its form, and a list of persons.
class TFilingDetail : public TFilingPage {
public:
    std::function<void()> OnLeft;
    void TakeFocus(); // where the user goes on

protected:
    struct Parts {
        const char *className, *caption;
        const char *save, *kinds, *rows; // names of controls
        const char *kindCaption;
        const char *noneToDelete, *deleteQuestion; // %1 is a count
    };
    TFilingDetail(const Parts &parts, bool isNew, bool isReadOnly);

    void UpdateButtons(bool hasRows); // of any sort; the list may show some
    void Start(const IFiling *filing); // null makes a new one; when it is gone, only 退出 is left
    virtual bool Open(const IFiling *filing) = 0; // false when it is gone
    virtual void CheckPersons() = 0; // tells of those who have left
    virtual FieldForm *HeadForm() const = 0;
    void Leave(); // when CanClose agrees

    // What the controls do.
    virtual void Save() = 0;
    virtual void ChangeKind() = 0;
    // Rows and sheets take from the stored head, and a change of rows brings it back into the form: so what was typed
    // into it is stored before any of the operations below. False when it can't be, and the user knows why.
    virtual bool StoreHead(bool isForNewRows) = 0;
    virtual void Export() = 0;
    virtual void AddRow() = 0;
    virtual void EditRow(IBusinessObject *row) = 0;
    virtual void RemoveRows(const Ref<IItems> &rows) = 0;
    virtual void Import() = 0;
    virtual void DownloadTemplate() = 0;

    const bool m_isNew; // made on this page
    const bool m_isReadOnly;
    TKRVComboBox *const m_kinds;
    QHBoxLayout *const m_kindLine;
    QVBoxLayout *const m_formPlace;
    TPopControl *m_import;
    TVSTGridViewer *m_grid;

private:
    void AddRowTools();
    bool HasStoredHead(bool isForNewRows = false) { return m_isReadOnly || StoreHead(isForNewRows); }
    void WithHead(void (TFilingDetail::*work)(), bool isForNewRows = false);
    void Edit(IBusinessObject *row);
    void DeleteChosen();

    const Parts m_parts;
    TKRVSpeedButton *m_save, *m_export, *m_add, *m_modify, *m_delete;
};

// A window that edits a filing or somebody in it.
class TFilingEdit : public Tfrm_CustomedDlg {
protected:
    // The class name stands in the log.
    TFilingEdit(const char *className, const QString &moduleCode, const QString &title);

    // The first one is the one to press. Enter presses none of them, since it belongs to the fields.
    TKRVSpeedButton *AddTool(const char *name, const char *caption, std::function<void()> handler);
    void Run(const char *handler, const std::function<void()> &body) const;

private:
    const char *const m_className;
    bool m_hasTools = false;
};

// A column of a list of filings. Numbers are sorted as such.
struct ListColumn {
    const char *caption;
    int width;
    PropertyValue (*value)(const IFiling &filing);
    Qt::Alignment alignment = Qt::AlignLeft;
    bool isLink = false;
};

// A condition of a search, with the name that its field gets.
struct SearchField {
    const char *caption;
    QWidget *field;
    const char *name;
};

// Filings of a company, each with a page of its own; chosen ones are sent, and their outcome is fetched.
class TFilingList : public TFilingPage {
public:
    bool CanClose() override { return !m_detail || m_detail->CanClose(); }

protected:
    using TFilingPage::TFilingPage;

    virtual void Load() = 0; // fills the grid
    virtual void UpdateButtons() = 0;
    void ShowRows(const IItems *filings);
    Ref<IItems> Waiting() const; // those whose outcome is open, of all that are shown
    // Of filings that were just sent, those that the authority has confirmed: only for these an answer is due.
    static Ref<IItems> Received(const IItems &filings);
    void SetColumns(std::vector<ListColumn> columns); // with check boxes and numbers before them; they can be sorted
    // Conditions above the list, which unfold and are emptied by a button each.
    void AddSearch(const std::vector<SearchField> &fields, const std::function<void()> &search,
                   const std::function<void()> &reset);
    void Open(TFilingDetail *detail);
    Ref<IItems> Chosen() const;
    void Choose(const QString &key); // the filing that the user has just worked on
    // Deletes the chosen ones that can go, and says which stay.
    void Delete(const std::function<int(IItems *filings)> &remove, IErrorInfo *error);
    void showEvent(QShowEvent *event) override;

    TVSTGridViewer *m_grid = nullptr;

private:
    TFilingDetail *m_detail = nullptr;
    bool m_isOpened = false;
};

// Whether the authority has a filing or is about to decide on it: then it can only be read.
bool IsDeclared(const IFiling &filing);
// Whether nothing is left to do. Only such filings are hidden by the month or the days of a list.
bool IsSettled(const IFiling &filing);
QString TimeText(const QDateTime &time); // empty for none
