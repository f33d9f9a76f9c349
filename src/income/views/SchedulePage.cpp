/*
 * Shows one schedule of the month in a grid with up to three tabs, and leads from there to filling
 * in, import and export. Everything particular to a schedule comes from TSchedule; the page only
 * arranges it. Showing the page starts a short timer, Load reads the month and picks a kind, and
 * ShowKind filters its records into the grid. The current kind is -1 until a load has succeeded,
 * and the handlers that need records check for that. Saves and the closing of the page are
 * reported to the sender.
 */
#include "SchedulePage.h"

#include "Declaration.h"
#include "ScheduleParts.h"
#include "controls/forms/ExportOption.h"
#include "controls/forms/Exported.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "frame/CommonObjects.h"
#include "frame/TextFiles.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/taxpayer/INsrItem.h"
#include "ui_SchedulePage.h"

#include <QPainter>
#include <QSet>
#include <QTreeView>

namespace {

const QString Workbook = QStringLiteral("导出Excel文件（*.xls）|*.xls");

// Answers the grid's questions for a property. Nothing is kept here: each question describes the
// record anew, so a refresh of the grid is enough to show a change. The schedule is held by
// reference and has to be alive whenever a value is asked for.
class TScheduleValues final : public TInterfacedObject, public IPropValueObject {
public:
    explicit TScheduleValues(const TSchedule &schedule) : m_schedule(schedule) { }

    PropertyValue GetValue(IBusinessObject *record, const QString &property) override
    {
        const TScheduleRow row = m_schedule.Describe(*record);
        if (property == QLatin1String("SDXM"))
            return row.IncomeItem;
        if (property == QLatin1String("JE"))
            return row.Amount;
        // The number and not the caption, which CellText puts in its place for display.
        if (property == QLatin1String("TXZT"))
            return QString::number(row.State);
        // The schedule's own text goes first and can so replace a property of the person; an empty
        // one falls through to the person.
        const QString text = m_schedule.MoreText(*record, property);
        return text.isEmpty() ? GetPersonText(row.Person, property) : text;
    }
    // Empty on purpose: records are changed through the form that Edit opens, not in this grid.
    void SetValue(IBusinessObject *, const QString &, const PropertyValue &) override { }

private:
    const TSchedule &m_schedule;
};

// Numbers are aligned to the right and need stNumber for their order too: compared as texts, 1000
// would come before 200.
TVSTColumn SortedColumn(const char *caption, const char *property, int width, TVSTSortType sort = stText)
{
    TVSTColumn column = PlainColumn(caption, width, sort == stNumber ? Qt::AlignRight : Qt::AlignLeft);
    column.PropName = QString::fromUtf8(property);
    column.SortType = sort;
    return column;
}

} // namespace

// The texts are initialized from the schedule in the class itself, so the schedule has to stay
// declared before them. InitForm and BuildGrid need the widgets of setupUi. No record is read
// here; that waits for the timer.
TSchedulePage::TSchedulePage(std::unique_ptr<TSchedule> schedule, ViewId sender)
    : Tfrm_CustomedViewer(QStringLiteral("frmJMSXMgr")), m_schedule(std::move(schedule)),
      m_ui(std::make_unique<Ui::SchedulePage>()), m_sender(sender)
{
    setObjectName(QStringLiteral("frmJMSXMgr"));
    m_ui->setupUi(this);
    InitForm();
    BuildGrid();
    m_tmrInit.setSingleShot(true);
    m_tmrInit.setInterval(1);
    connect(&m_tmrInit, &QTimer::timeout, this, [this] { Handle("TSchedulePage.tmrInitTimer", [this] { Load(); }); });
}

TSchedulePage::~TSchedulePage()
{
    // Sent on every closing, saved or not; the messages after a save carry a 1 besides.
    PostViewMessage(m_sender, dmDataChanged);
}

// Runs once, before the month is loaded, and so sets what the schedule's texts decide. What can
// change with the month, such as the visible tabs and the entries of the import menu, is set by
// Load each time.
void TSchedulePage::InitForm()
{
    setWindowTitle(m_texts.Title);
    m_ui->lblBBInfo->setText(m_texts.Title);
    m_ui->lblBBInfo->setFont(Look::Font(16, true));
    m_ui->cbxEdtTXZT->SetRelateItems(QStringLiteral("0\n1\n2\n3"));
    // The state serves as the index here, so the entries of the box must stand in the order of the
    // states, with the one for all states at 0.
    m_ui->cbxEdtTXZT->setItemText(fsPartly, m_texts.Partly);
    m_ui->pnlBottom->setVisible(m_texts.HasNextStep);
    m_ui->btnEdit->setVisible(m_texts.HasEditButton);
    // The position in this array is the number of the kind, which the schedule uses as well.
    m_tabs = {m_ui->btnJSSX, m_ui->btnMSSX, m_ui->btnSSXD};
    for (size_t kind = 0; kind < m_tabs.size(); ++kind) {
        const int number = static_cast<int>(kind);
        // TabCaption may index the names of the kinds without a check, so it is asked only for
        // kinds that exist. The other buttons are connected all the same, but Load hides them.
        if (HasKind(number))
            m_tabs[kind]->setText(m_schedule->TabCaption(number));
        connect(m_tabs[kind], &QAbstractButton::clicked, this, [this, number] {
            Handle("TSchedulePage.btnJSSXClick", [&] {
                if (m_kind >= 0) // else nothing has been loaded, as when a double click opens the page
                    ShowKind(number);
            });
        });
    }

    m_ui->pc_Import->SetButtonKind(TKRVSpeedButton::mbkClose);
    m_ui->pc_Import->setVisible(!m_texts.TemplateName.isEmpty());
    // Either the plain button or the menu is shown, never both: a schedule with a report entry
    // gets the menu, one without gets the button, provided it has a name for the export.
    m_ui->btnExport->setVisible(!m_texts.ExportName.isEmpty() && m_texts.ReportEntry.isEmpty());
    m_ui->pc_Export->setVisible(!m_texts.ReportEntry.isEmpty());
    m_ui->pc_Export->SetButtonKind(TKRVSpeedButton::mbkClose);
    m_ui->pc_Export->AddItem({m_texts.ExportEntry, QStringLiteral("N_ExportJmsx")});
    m_ui->pc_Export->AddItem({m_texts.ReportEntry, QStringLiteral("N_ExportSsxd")});
    connect(m_ui->pc_Export, &TPopControl::PopSelect, this, [this](const TPopRec &entry) {
        Handle("TSchedulePage.pcExportPopSelect",
               [&] { entry.Code == QLatin1String("N_ExportJmsx") ? Export() : ExportReports(); });
    });
    connect(m_ui->pc_Import, &TPopControl::PopSelect, this, [this](const TPopRec &entry) {
        Handle("TSchedulePage.pcImportPopSelect",
               [&] { entry.Code == QLatin1String("pmImportFile") ? Import() : DownloadTemplate(); });
    });

    // The button's lambda copies the operation and the handler, because this helper's parameters
    // are gone by the time somebody clicks.
    const auto on = [this](QAbstractButton *button, const char *operation, auto handler) {
        connect(button, &QAbstractButton::clicked, this, [=, this] { Handle(operation, handler); });
    };
    on(m_ui->btnSearch, "TSchedulePage.btnSearchClick", [this] {
        if (m_kind >= 0) // else nothing could be loaded
            ShowKind(m_kind);
    });
    on(m_ui->btnExport, "TSchedulePage.btnExportClick", [this] { Export(); });
    // Without a focused row the user is told to select one, but only if there are rows; on an
    // empty grid nothing happens. Rows exist only after ShowKind, so the kind is a valid index
    // here.
    on(m_ui->btnEdit, "TSchedulePage.btnEditClick", [this] {
        if (m_grid->GetFocusedData())
            Edit(m_grid->GetFocusedData());
        else if (m_grid->RowCount() > 0)
            GlobalUIService()->ShowInfo(QStringLiteral("请选择需要修改的%1。")
                                            .arg(m_texts.Selection.isEmpty()
                                                     ? m_schedule->Kinds()[static_cast<size_t>(m_kind)]
                                                     : m_texts.Selection));
    });
    on(m_ui->KRVSpeedButton1, "TSchedulePage.KRVSpeedButton1Click", [this] {
        SendViewMessage(m_sender, dmGoToStep, 3);
        close();
    });
    connect(m_ui->btnBack, &QAbstractButton::clicked, this, &QWidget::close);
    ConnectSearch(m_ui->pnlSearch, m_ui->btn_Find, m_ui->btnSearch, m_ui->btnClear);
    m_ui->btn_Find->setVisible(m_texts.HasSearch);
    m_ui->lblRS->setToolTip(m_texts.PersonsHint);
}

// Sets up everything about the grid but its columns. Those depend on the kind and are built when
// ShowKind first changes to one.
void TSchedulePage::BuildGrid()
{
    m_grid = new TVSTGridViewer(m_ui->pnlMain);
    m_grid->setObjectName(QStringLiteral("VSTJMSX"));
    TVstUtils::InitVst(m_grid, false, false);
    m_grid->SetAllowSort(true);
    m_grid->SetValueObject(MakeRef<TScheduleValues>(*m_schedule));
    m_grid->OnGetText = [this](const TVSTCell &cell) { return CellText(cell); };
    m_grid->OnPaintText = [this](const TVSTCell &cell, QPainter &painter) {
        if (cell.Column == StateColumn())
            painter.setPen(GetFillStateColor(CellText(cell)));
    };
    if (m_texts.MarksOpenRows) {
        // Only set for schedules that want it. Unfilled and partly filled rows are coloured; an
        // invalid QColor stands for no colour of their own.
        m_grid->OnGetColor = [this](const TVSTCell &cell) {
            const int state = m_schedule->Describe(*cell.Row).State;
            return state == fsUnfilled || state == fsPartly ? QColor(252, 236, 203) : QColor();
        };
    }
    m_grid->OnLinkClick = [this](const TVSTCell &cell, const QString &) {
        Handle("TSchedulePage.VSTMainMouseUp", [&] { Edit(cell.Row); });
    };
    m_grid->OnDblClick = [this](const TVSTCell &cell) { // and Enter
        Handle("TSchedulePage.VSTMainDblClick", [&] { Edit(cell.Row); });
    };
}

// The state and the operation must remain the last two columns, since StateColumn counts from the
// end. With neither income items nor further columns there are seven, so the state is at 5 and the
// operation at 6; each column added before them moves both along.
void TSchedulePage::BuildColumns()
{
    std::vector<TVSTColumn> columns{
        SortedColumn("工号", "GH", 80),
        SortedColumn("姓名", "XM", 90),
        SortedColumn("证件类型", "ZZLX", 100),
        SortedColumn("证件号码", "ZZHM", 170),
    };
    if (m_schedule->HasIncomeItems())
        columns.push_back(SortedColumn("所得项目", "SDXM", 200));
    // Taken before the further columns are added, so the column that stretches is the income item
    // at 4, or else the document number at 3.
    const int widest = static_cast<int>(columns.size()) - 1;
    const std::vector<TVSTColumn> more = m_schedule->MoreColumns(m_kind);
    columns.insert(columns.end(), more.begin(), more.end());
    columns.push_back(SortedColumn("", "JE", 110, stNumber));
    // Set afterwards because the caption is a QString from the schedule, while SortedColumn takes
    // a literal.
    columns.back().Caption = m_schedule->Kinds()[static_cast<size_t>(m_kind)];
    columns.push_back(SortedColumn("填写状态", "TXZT", 100));
    // Has no property; its text comes from CellText.
    columns.push_back(PlainColumn("操作", 70));
    columns.back().Links = true;
    // Needed since this runs again for every change of kind.
    m_grid->Columns.Clear();
    for (const TVSTColumn &column : columns)
        m_grid->Columns.Add(column);
    m_grid->BuildColumns();
    m_grid->SetAutoSizeColumn(widest, 150);
}

void TSchedulePage::showEvent(QShowEvent *event)
{
    Tfrm_CustomedViewer::showEvent(event);
    // Spontaneous events come from the window system, as when a minimized window is restored, and
    // don't read the month again. Starting a running timer restarts it, so shows in quick
    // succession end in one load.
    if (!event->spontaneous())
        m_tmrInit.start(); // once the view has been painted
}

void TSchedulePage::Load()
{
    // Has to come first: the import menu below, and later the edit button and the texts of the
    // operation column, depend on it.
    m_declared = !m_schedule->IsOpen();
    m_ui->lblSDYF->setText(MonthCaption(m_schedule->Month()));
    // Load runs repeatedly, and without this the entries would pile up.
    m_ui->pc_Import->ClearItems();
    m_ui->pc_Import->AddItem({m_texts.ImportEntry, QStringLiteral("pmImportFile"), true, !m_declared});
    m_ui->pc_Import->AddItem({QStringLiteral("模板下载"), QStringLiteral("pmDownload")});
    // In a declared month the menu stays usable only where the template may still be fetched; the
    // import entry is given the declared state separately.
    m_ui->pc_Import->setEnabled(!m_declared || m_texts.TemplateAlways);
    for (size_t kind = 0; kind < m_tabs.size(); ++kind)
        m_tabs[kind]->setVisible(HasKind(static_cast<int>(kind)));
    m_ui->pnlHint->setVisible(m_schedule->Kinds().size() > 1);
    // The kind stays as it was, so after a failed first load it is still -1 and search and tabs do
    // nothing.
    if (!m_schedule->Load())
        return;
    // A reload keeps the user's tab as long as that kind still exists. On the first load -1 is no
    // kind, so FirstKind decides.
    ShowKind(HasKind(m_kind) ? m_kind : FirstKind());
    m_grid->Main()->setFocus();
}

// False for -1, for a number beyond the list and for a kind without a name, so callers can pass
// any number.
bool TSchedulePage::HasKind(int kind) const
{
    const std::vector<QString> kinds = m_schedule->Kinds();
    return kind >= 0 && kind < std::ssize(kinds) && !kinds[static_cast<size_t>(kind)].isEmpty();
}

// Where there is something to fill in.
int TSchedulePage::FirstKind() const
{
    // Kind 1 is preferred, then 0, then 2. The first of them with records wins: if 1 is empty and
    // 0 has five, it is 0. If all are empty, the first that exists is taken, so a schedule must
    // name at least one kind. Existence is checked before the records are asked for.
    constexpr int order[] = {1, 0, 2};
    const auto has = [this](int kind) { return HasKind(kind); };
    const auto *const filled =
        std::ranges::find_if(order, [&](int kind) { return has(kind) && m_schedule->Records(kind)->GetCount() > 0; });
    return filled != std::end(order) ? *filled : *std::ranges::find_if(order, has);
}

// State 0 lets every state through. The texts are matched anywhere and by case, so 12 finds 0123,
// and an empty field matches everybody. A record whose person has left the register can't be
// compared and passes the text filters; only the state can hide it.
bool TSchedulePage::IsWanted(const TScheduleRow &row) const
{
    const int state = m_ui->cbxEdtTXZT->currentData().toInt();
    const auto contains = [](const QString &text, const TKRVEdit *wanted) {
        return text.contains(wanted->text().trimmed());
    };
    return (state == 0 || state == row.State)
        && (!row.Person
            || (contains(row.Person->GH(), m_ui->edtEdtGH) && contains(row.Person->XM(), m_ui->edtEdtXM)
                && contains(row.Person->ZZHM(), m_ui->edtEdtZZHM)));
}

// Serves the tabs, the search and each load. It filters the records the schedule already holds and
// doesn't read the month again.
void TSchedulePage::ShowKind(int kind)
{
    const IItems *const records = m_schedule->Records(kind);
    std::vector<IBusinessObject *> wanted;
    for (int index = 0; index < records->GetCount(); ++index) {
        if (auto *const record = records->At<IBusinessObject>(index); IsWanted(m_schedule->Describe(*record)))
            wanted.push_back(record);
    }
    m_tabs[static_cast<size_t>(kind)]->SetActive(true);
    m_ui->pc_Import->setVisible(!m_texts.TemplateName.isEmpty() && m_schedule->CanImport(kind));
    // The new kind is stored before the columns are built, as BuildColumns reads it. When only the
    // filter has changed, the columns are left alone.
    if (std::exchange(m_kind, kind) != kind)
        BuildColumns();
    // Tells apart a filter that matches nobody from a kind that has no records at all.
    m_grid->SetEmptyText(records->GetCount() > 0 ? QStringLiteral("没有符合条件的人员。")
                                                 : QStringLiteral("收入中填写了【%1】的人员会列在这里。")
                                                       .arg(m_schedule->Kinds()[static_cast<size_t>(kind)]));
    m_grid->SetRows(wanted);
    // Only the button is blocked in a declared month; link and double click still open the record
    // for viewing.
    m_ui->btnEdit->setEnabled(!m_declared && !wanted.empty());
    ShowTotals();
}

// Who has filled in something, and for how much.
void TSchedulePage::ShowTotals()
{
    // Counts persons, not records: someone with three records adds one to the number but all three
    // amounts to the total. The ids are put in upper case so that a difference in case doesn't
    // count twice. The whole kind is summed, whatever the filter hides.
    QSet<QString> persons;
    Money total;
    const IItems *const records = m_schedule->Records(m_kind);
    for (int index = 0; index < records->GetCount(); ++index) {
        const auto &record = *records->At<IBusinessObject>(index);
        const TScheduleRow row = m_schedule->Describe(record);
        if (row.State == fsUnfilled)
            continue;
        persons.insert(row.Nsrid.toUpper());
        // Asked separately from the row's amount, because a schedule can count another amount than
        // the one it shows.
        total += m_schedule->AmountInTotal(record);
    }
    const QString caption =
        m_texts.TotalCaption.isEmpty() ? m_schedule->Kinds()[static_cast<size_t>(m_kind)] : m_texts.TotalCaption;
    m_ui->lblRS->setText(QStringLiteral("填写人数：<b>%1</b> 人").arg(persons.size()));
    m_ui->lblJE->setText(QStringLiteral("%1：<b>%2</b> 元").arg(caption, FormatMoney(total)));
}

// Only the partly filled state has a wording of the schedule's own.
QString TSchedulePage::StateCaption(int state) const
{
    return state == fsPartly ? m_texts.Partly : GetTXZTCaption(state);
}

QString TSchedulePage::CellText(const TVSTCell &cell) const
{
    if (cell.Column == StateColumn())
        return StateCaption(m_schedule->Describe(*cell.Row).State);
    // Everything but the state and the operation right after it is a plain property.
    if (cell.Column != StateColumn() + 1)
        return m_grid->PropertyText(cell);
    // A record that is filled in reads as one to view, even while the month is open.
    const bool finished = m_declared || m_schedule->Describe(*cell.Row).State == fsFilled;
    return finished ? QStringLiteral("查看") : QStringLiteral("填写");
}

// The dialog steps through the records as they are sorted here.
void TSchedulePage::Edit(IBusinessObject *record)
{
    // Only a notice; the record opens afterwards all the same.
    if (const QString hint = m_schedule->HintBeforeEdit(m_schedule->Describe(*record)); !hint.isEmpty())
        GlobalUIService()->ShowInfo(hint);
    // Runs after each save, possibly several times while the dialog is open. The rows aren't
    // filtered again, so a record that no longer fits the filter stays until the next search, and
    // the dialog's position still counts the same rows.
    const auto saved = [this] {
        PostViewMessage(m_sender, dmDataChanged, 1);
        ShowTotals();
        m_grid->Refresh();
    };
    // Three answers: no value means that the common dialog below is used, false that the
    // schedule's own form ended without a save, true that it saved.
    if (const std::optional<bool> alone = m_schedule->EditAlone(m_kind, *record)) {
        if (*alone)
            saved();
        return;
    }
    std::vector<Ref<IBusinessObject>> held; // a save may read the month anew
    std::vector<IBusinessObject *> records;
    int position = 0;
    for (int index = 0; index < m_grid->RowCount(); ++index) {
        records.push_back(m_grid->Row(index));
        held.emplace_back(m_grid->Row(index));
        if (m_grid->Row(index) == record)
            position = index;
    }
    const std::unique_ptr<TScheduleForm> form = m_schedule->NewForm(m_kind);
    // Comes back as the row where the user stopped, which is then selected in place of the one
    // that was opened.
    position = ShowScheduleEdit(*form, records, position, saved);
    m_grid->Select(m_grid->Row(position));
}

// Works in two steps: the file is first read into records without storing anything, and only after
// the user has seen the report and agreed are they saved. Every return before the save leaves the
// month as it was.
void TSchedulePage::Import()
{
    QString file;
    if (!GlobalUIService()->OpenFileDialog(file, QStringLiteral("打开"),
                                           QStringLiteral("导入文件（*.xls;*.xlsx）|*.xls;*.xlsx")))
        return;
    IProgressView *const progress = GlobalUIService()->GetProgressView();
    IErrorInfo *const error = m_schedule->Error();
    Ref<IItems> records;
    if (m_schedule->Import(file, records, progress) != 0)
        return GlobalUIService()->ShowInfo(error->GetMessage());
    // The file could be read but gave no record, so there is nothing to go on with and only the
    // report is shown.
    if (records->GetCount() == 0)
        return ShowErrorInfoResult(QStringLiteral("导入结果"), error, QStringLiteral("关闭"));
    if (GlobalUIService()->ShowResultList(TakeReport(error), QStringLiteral("继续导入;取消"), QStringLiteral("结果"))
        != 1)
        return;
    // The same error info serves reading and saving; cleared here, what it holds below comes from
    // the save alone.
    error->Clear();
    if (m_schedule->Save(records.Get(), progress) != 0)
        return GlobalUIService()->ShowInfo(QStringLiteral("导入失败"));
    // A successful save can still have something to say, and that is shown instead of the plain
    // success.
    if (const QString notice = error->GetMessage(); !notice.isEmpty())
        GlobalUIService()->ShowResultList(notice, QStringLiteral("保存;关闭"), QStringLiteral("结果"));
    else
        GlobalUIService()->ShowInfo(QStringLiteral("导入成功"));
    PostViewMessage(m_sender, dmDataChanged, 1);
    // Reads the month again, so that the grid shows the stored records and not those from before
    // the import.
    Load();
}

// The common end of exports and templates. A failure is explained from the error info if that has
// a message, else in general words.
void TSchedulePage::ShowOutcome(int result, const QString &file)
{
    if (result == 0)
        ShowExported(file);
    else if (!m_schedule->Error()->GetMessage().isEmpty())
        ShowErrorInfoResult(QStringLiteral("导出结果"), m_schedule->Error(), QStringLiteral("关闭"));
    else
        GlobalUIService()->ShowInfo(QStringLiteral("导出失败。"));
}

bool TSchedulePage::AskTemplateFile(QString &file) const
{
    const QString title = QStringLiteral("保存");
    // The same text that DownloadTemplate shows at the end decides here how the file is asked for.
    return m_texts.TemplateDone.isEmpty() ? AskExportFile(file, title, Workbook, QStringLiteral(".xls"))
                                          : AskNewWorkbook(title, file);
}

void TSchedulePage::DownloadTemplate()
{
    // First the proposed name, then what the user chose.
    QString file = FileNamePart(m_texts.TemplateName);
    if (!AskTemplateFile(file))
        return;
    const int result = m_schedule->WriteTemplate(file, GlobalUIService()->GetProgressView());
    // The schedule's own words are for success only; a failure goes the common way.
    if (result == 0 && !m_texts.TemplateDone.isEmpty())
        ShowExported(file, m_texts.TemplateDone);
    else
        ShowOutcome(result, file);
}

// Counts the records of all kinds, not just those of the open tab or the filter, so an empty tab
// doesn't prevent an export. Before a successful load the loop is skipped, and the user hears that
// there is nothing to export. Records must give a list for each entry of Kinds, named or not.
void TSchedulePage::Export()
{
    int count = 0;
    for (size_t kind = 0; m_kind >= 0 && kind < m_schedule->Kinds().size(); ++kind)
        count += m_schedule->Records(static_cast<int>(kind))->GetCount();
    if (count == 0)
        return GlobalUIService()->ShowInfo(m_texts.NothingToExport.arg(MonthCaption(m_schedule->Month())));
    Ref<IExportInfo> info = CreateExportInfo();
    info->SetFileName(ExportName(m_texts.ExportName));
    if (ShowExportFBOption(m_texts.ExportTitle, info, Workbook) == 0)
        ShowOutcome(m_schedule->Export(info.Get(), GlobalUIService()->GetProgressView()), info->FileName());
}

// Doesn't count records first. A schedule that doesn't override ExportReports gives -1 and so ends
// in the failure message.
void TSchedulePage::ExportReports()
{
    QString file = ExportName(m_texts.ReportName);
    if (AskExportFile(file, m_texts.ReportTitle, QStringLiteral("导出Excel文件（*.zip）|*.zip"),
                      QStringLiteral(".zip")))
        ShowOutcome(m_schedule->ExportReports(file, GlobalUIService()->GetProgressView()), file);
}

QString TSchedulePage::ExportName(const QString &name) const
{
    // Uses replace because a name may lack either placeholder, which arg would warn about. It
    // works on a copy, as the texts are constant. FileNamePart comes last and so covers the
    // inserted name and month too.
    return FileNamePart(QString(name)
                            .replace(QLatin1String("%1"), GetGlobalVars()->GetKjywrInfo()->KJYWRMC())
                            .replace(QLatin1String("%2"), MonthCaption(m_schedule->Month())));
}
