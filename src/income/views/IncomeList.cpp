/*
 * Shows the income rows of one month in a paged grid and lets the user search, sort, edit, import,
 * export and delete them. The rows live in the manager's query items: LoadData fills that list,
 * adds summary rows of a second manager and sorts it, and the manager's page info picks the part
 * that the grid shows. Showing the view starts a timer whose handler, Load, prepares the manager,
 * clears out invalid rows and then loads. m_declared, read again at each Load, blocks changes to a
 * month already filed. Work that alters rows ends either in Reload, which queries again, or in
 * ShowRows and ShowTotals, which redisplay the list in memory.
 */
#include "IncomeList.h"

#include "CellEditor.h"
#include "Declaration.h"
#include "ErrorTaxItemList.h"
#include "ModulePicture.h"
#include "RowChange.h"
#include "controls/forms/Amendment.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/import/IncomeExchange.h"
#include "controls/style/Look.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "income/ClassifiedRates.h"
#include "income/rows/IncomeRows.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IPageInfo.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/IUserConfig.h"
#include "interfaces/income/IIncomeQueryCondition.h"
#include "interfaces/income/IIncomeRows.h"
#include "law/TaxLaw.h"
#include "ui_IncomeList.h"

#include <QPainter>
#include <QSet>

namespace {

// The texts that the lists show for the rows. Cells are changed by their editor only.
class TIncomeRowTexts final : public TInterfacedObject, public IPropValueObject {
public:
    using Text = std::function<QString(IIncomeRow *row, const QString &property)>;
    explicit TIncomeRowTexts(Text text) : m_text(std::move(text)) { }

    PropertyValue GetValue(IBusinessObject *row, const QString &property) override
    {
        return m_text(As<IIncomeRow>(row), property);
    }
    // Left empty on purpose: the grid reads through this object, while a cell editor made by
    // CreateCellEditor writes through the manager.
    void SetValue(IBusinessObject *, const QString &, const PropertyValue &) override { }

private:
    Text m_text;
};

const QString Close = QStringLiteral("关闭");

} // namespace

// setupUi must come first, as InitForm and CreateGrid reach into m_ui. InitForm runs before the
// grid and its layout exist, so its handlers take m_grid and m_layout through this and look them
// up when they are called, not when they are connected.
TIncomeList::TIncomeList(const char *name, IIncomeItemManager *manager, NewForm newEditForm, ViewId sender)
    : Tfrm_CustomedViewer(QString::fromLatin1(name)), m_ui(std::make_unique<Ui::IncomeList>()), m_manager(manager),
      m_newEditForm(std::move(newEditForm)), m_sender(sender)
{
    setObjectName(QString::fromLatin1(name));
    m_ui->setupUi(this);
    for (QWidget *menu : {m_ui->pc_Add, m_ui->pc_Advance})
        menu->hide(); // or the window would make room for all
    InitForm();
    CreateGrid();
    m_ui->pnlMainBottom->Show(m_manager->GetPageInfo());

    // Single shot, so one showing leads to one Load. The short delay brings the event loop back
    // first; showEvent therefore returns before the slow work begins.
    m_tmrLoad.setSingleShot(true);
    m_tmrLoad.setInterval(1);
    connect(&m_tmrLoad, &QTimer::timeout, this, [this] { Handle("TIncomeList.tmrLoadTimer", [this] { Load(); }); });
}

TIncomeList::~TIncomeList()
{
    // ShowTotals and DeleteInvalidRows set this flag, so the sender hears of it once, when the
    // view goes, and not after every step.
    if (m_changed)
        PostViewMessage(m_sender, dmDataChanged, 1);
}

void TIncomeList::InitForm()
{
    setWindowTitle(m_manager->GetItemName());
    m_ui->lblBBInfo->setText(m_manager->GetItemName());
    m_ui->lblBBInfo->setFont(Look::Font(16, true));
    const Ref<ISIFUCodeDict> answers = GetSIFUCodeDict();
    m_ui->cbxSFJCLSGL_search->SetItems(answers->GetTextList());
    m_ui->cbxSFJCLSGL_search->SetRelateItems(answers->GetValueList());
    m_ui->cbxSFJCLSGL_search->setCurrentIndex(0);
    // The pager gets the result of EndEdit, so a cell editor that cannot be ended can hold back
    // the change of page.
    m_ui->pnlMainBottom->OnLeave = [this] { return m_grid->EndEdit(); };
    // The pager has already chosen its page in the shared page info; passing true here would throw
    // the user back to page 1.
    m_ui->pnlMainBottom->OnShowPage = [this] { ShowRows(false); };

    for (TKRVSpeedButton *button : {m_ui->btnBack, m_ui->btn_Modify, m_ui->btn_Del, m_ui->btnColumns, m_ui->btn_Find,
                                    m_ui->btnSearch, m_ui->btnClear})
        button->SetButtonKind(TKRVSpeedButton::mbkClose);

    // Ties a button to a handler that runs inside Handle under the given operation name. The inner
    // lambda copies operation and handler, because the parameters of this helper are gone by the
    // time of a click.
    const auto on = [this](QAbstractButton *button, const char *operation, auto handler) {
        connect(button, &QAbstractButton::clicked, this, [=, this] { Handle(operation, handler); });
    };
    on(m_ui->btn_Add, "TIncomeList.btn_AddClick", [this] { Add(); });
    on(m_ui->btn_Modify, "TIncomeList.btn_ModifyClick", [this] { EditFocusedRow(); });
    on(m_ui->btn_Del, "TIncomeList.btn_DelClick", [this] { DeleteRows(); });
    on(m_ui->btnSearch, "TIncomeList.btnSearchClick", [this] { Search(); });
    connect(m_ui->btnBack, &QAbstractButton::clicked, this, [this] {
        if (CanClose())
            close();
    });
    connect(m_ui->btnColumns, &QAbstractButton::clicked, this, [this] { m_layout->Choose(); });
    ConnectSearch(m_ui->pnlSearch, m_ui->btn_Find, m_ui->btnSearch, m_ui->btnClear);
}

// Decides between plain buttons and menus. If WaysToAdd gives entries, the menu pc_Add replaces
// btn_Add; if MoreCommands gives entries, pc_Advance replaces the buttons for modifying, deleting
// and columns. Load later reads from the hidden state of btn_Add which of the two may take the
// focus.
void TIncomeList::BuildMenus()
{
    for (TPopControl *menu : {m_ui->pc_Add, m_ui->pc_Import, m_ui->pc_Export, m_ui->pc_Advance}) {
        menu->SetButtonKind(menu == m_ui->pc_Add ? TKRVSpeedButton::mbkNormal : TKRVSpeedButton::mbkClose);
        connect(menu, &TPopControl::PopSelect, this, [this](const TPopRec &entry) {
            // A command may replace or delete the row under an open cell editor, so the edit must
            // end first; if it cannot, the command is dropped.
            if (m_grid->EndEdit())
                Handle("TIncomeList.PopSelect", [&] { Run(entry.Code); });
        });
    }
    const bool hasWays = !WaysToAdd().empty();
    const bool hasMore = !MoreCommands().empty();
    m_ui->btn_Add->setHidden(hasWays);
    m_ui->pc_Add->setVisible(hasWays);
    for (QWidget *button : {m_ui->btn_Modify, m_ui->btn_Del, m_ui->btnColumns})
        button->setHidden(hasMore);
    m_ui->pc_Advance->setVisible(hasMore);
}

// Maps the code of a menu entry to its action. Codes without a branch here, such as those of the
// template and the two exports, go to ExchangeIncomeRows with an empty callback, since they leave
// the list as it is.
void TIncomeList::Run(const QString &command)
{
    if (command == Commands::Add)
        Add();
    else if (command == Commands::Import)
        ImportFile();
    else if (command == Commands::Delete)
        DeleteRows();
    else if (command == Commands::ChooseColumns)
        m_layout->Choose();
    else if (command == Commands::ChangeColumn)
        ChangeColumn();
    else if (command == Commands::DeleteMonth)
        DeleteMonth();
    else
        ExchangeIncomeRows(this, m_manager, command, {});
}

void TIncomeList::ImportFile()
{
    // The callback queries again, because imported rows are not yet in the list on screen.
    ExchangeIncomeRows(this, m_manager, Commands::Import, [this] { Reload(); });
}

void TIncomeList::CopyLastMonth()
{
    // Both months are needed: rows are looked up in the previous one and copied into the declared
    // one.
    const QString month = Declarations()->GetSDYF(), before = GetBaseFuncs()->PrevPeriod(month);
    if (!OfferDeclaredRows(*Declarations(), before, ThisDeclaration().BusinessCode))
        return;
    int persons = 0;
    // The message needs a successful count of zero persons. If the count itself fails, the copy is
    // still tried and its own report tells the user what happened.
    if (m_manager->GetTotalRS(before, persons) == 0 && persons == 0)
        return GlobalUIService()->ShowInfo(
            QStringLiteral("%1没有%2，无法复制。").arg(MonthCaption(before), m_manager->GetItemName()));
    QString text;
    const int result = m_manager->ImportFromPreMonth(month, text, nullptr, GlobalUIService()->GetProgressView());
    // A result of -1 gets the title for an import result, other results the one for a copy. The
    // list is reloaded in either case, so it shows whatever was stored.
    ShowErrorInfoResult(result == -1 ? QStringLiteral("导入结果") : QStringLiteral("复制结果"),
                        m_manager->GetErrorInfo(), QStringLiteral("保存;关闭"));
    Reload();
}

// Who may declare it is seldom known; told once for each company.
void TIncomeList::ExplainLegalAid() const
{
    const QString section = GlobalKjywrInfo()->KJYWRBM();
    const QString key = QStringLiteral("ShowLegalAidRemunerationHint");
    // Four things keep the hint away: the manager does not handle this item, the rule does not
    // hold in the month, the month is declared, or the stored mark is already 1. The mark is kept
    // in a section named by KJYWRBM, so switching to another one shows the hint again.
    if (!m_manager->IsOwnSDXM(GetSDXMCodeDict()->GetCode0404()) || !TaxLaw::LegalAid.HoldsIn(Declarations()->GetSDYF())
        || m_declared || GlobalUserConfig()->ReadValue(section, key, QStringLiteral("0")) == QLatin1String("1"))
        return;
    GlobalUIService()->ShowInfo(
        QStringLiteral("根据法律援助补贴有关税收政策的公告（2022年第25号），由法律援助机构为取得"
                       "法律援助补贴的人员申报“法律援助补贴劳务报酬”所得项目，不符合申报条件的"
                       "扣缴单位填写“法律援助补贴劳务报酬”会导致申报失败。"
                       "如有疑问，请联系主管税务机关。"));
    GlobalUserConfig()->WriteValue(section, key, QStringLiteral("1"));
}

void TIncomeList::CreateGrid()
{
    m_grid = new TVSTGridViewer(m_ui->pnlMainGrd);
    TVstUtils::InitVst(m_grid, true, true);
    // Cell texts go from the grid through this object to CellText and on to the manager, so the
    // text is asked for anew instead of being stored in the grid.
    m_grid->SetValueObject(
        MakeRef<TIncomeRowTexts>([this](IIncomeRow *row, const QString &property) { return CellText(row, property); }));
    m_grid->SetEditable(true);
    // Asked before a cell is opened. A column index without a column counts as not editable. This
    // works beside SetEditable, which CheckBeforeLoad uses to lock the whole grid of a declared
    // month.
    m_grid->OnEditing = [this](const TVSTCell &cell) {
        const TVSTColumn *const column = m_grid->Columns.GetItem(cell.Column);
        return column && CanEdit(*As<IIncomeRow>(cell.Row), column->PropName);
    };
    // Gives the error message of a row marked with ISERROR and an empty text for other rows. Hint
    // and text colour share it, so a cell drawn in the error colour also has a hint that says why.
    const auto fault = [](const TVSTCell &cell) { // what its person has to do with it
        auto *const row = As<IIncomeRow>(cell.Row);
        return row && row->HasRowParam(QStringLiteral("ISERROR")) ? row->GetErrorInfo()->GetMessage() : QString();
    };
    m_grid->OnGetHint = fault;
    m_grid->OnPaintText = [fault](const TVSTCell &cell, QPainter &painter) {
        if (!fault(cell).isEmpty())
            painter.setPen(QColor(Look::Error));
    };
    m_grid->OnCreateEditor = [this](const TVSTCell &cell) { return CreateCellEditor(cell); };
    // Fills a footer cell and returns true, or returns false and leaves value alone when the
    // column is not summed or its sum is unknown. The sum runs over the whole query list, not just
    // over the page in view.
    m_grid->OnSummary = [this](const TVSTColumn &column, PropertyValue &value) {
        auto *const rows = column.Footer.SummaryType == smSum ? As<TIncomeRows>(m_manager->GetQueryItems()) : nullptr;
        const std::optional<Money> sum = rows ? rows->Sum(column.PropName) : std::nullopt;
        if (!sum.has_value())
            return false;
        // GXBZ marks rows still to be calculated. A sum above zero means at least one is open:
        // with flags 0, 1 and 0 the sum is 1, so a calculated column shows the ToCalculate text
        // instead of a total that would be incomplete.
        const bool isOpen = IsCalculated(column.PropName) && rows->Sum(QStringLiteral("GXBZ")) > Money();
        value = isOpen ? PropertyValue(ToCalculate) : PropertyValue(sum.value_or(Money()).ToDouble());
        return true;
    };
    m_grid->OnDblClick = [this](const TVSTCell &cell) {
        m_grid->Select(cell.Row);
        Handle("TIncomeList.EditFocusedRow", [this] { EditFocusedRow(); });
    };
    m_layout = std::make_unique<TVSTLayout>(m_grid, m_manager->GetItemCaption());
    // Sorting reorders the whole query list and not the page alone, so the rows of the current
    // page change and the view starts again at page 1.
    m_layout->OnSort = [this] {
        SortRows();
        ShowRows(true);
    };
}

QString TIncomeList::CellText(IIncomeRow *row, const QString &property) const
{
    return m_manager->GetItemValueByPropName(row, property);
}

// A cell is locked if the item of its row is closed, or if it is the JMSE cell of a row that
// carries the special number for summaries. Other cells are open as far as this check goes.
bool TIncomeList::CanEdit(const IIncomeRow &row, const QString &property) const
{
    const bool isSummary = row.NSRID() == GetZZLXCodeDict()->GetHzsbSpecialNo();
    return !::IsClosed(row.SDXM()) && !(isSummary && property == QLatin1String("JMSE"));
}

// Puts the button directly behind the import menu, in the layout and in the tab order. A second
// call goes in front of the first tool: with the import menu at index 2 the first button lands at
// 3, then the next one takes 3 and moves it to 4. Add tools in reverse order of their wanted
// places.
void TIncomeList::AddTool(QWidget *button)
{
    m_ui->tools->insertWidget(m_ui->tools->indexOf(m_ui->pc_Import) + 1, button);
    setTabOrder(m_ui->pc_Import, button);
}

void TIncomeList::LimitPages(bool takesLargest)
{
    m_ui->pnlMainBottom->UsualSize = 1000;
    m_ui->pnlMainBottom->TakesLargest = takesLargest;
}

bool TIncomeList::CanClose()
{
    return m_grid->EndEdit();
}

bool TIncomeList::UpdateCurrentModule()
{
    // A true result from the base class means that nothing is left to describe here.
    if (Tfrm_CustomedViewer::UpdateCurrentModule())
        return true;
    DescribeModule(*this, ModuleTitle(),
                   {{"back", m_ui->btnBack, m_ui->btnBack->text()},
                    {"SJDR", m_ui->pc_Import, m_ui->pc_Import->text(), sctComboBox},
                    {"SJDC", m_ui->pc_Export, m_ui->pc_Export->text(), sctComboBox},
                    {"lblRS", m_ui->lblRS, m_ui->lblRS->text(), sctLabel},
                    {"lblSRZE", m_ui->lblSRZE, m_ui->lblSRZE->text(), sctLabel}});
    return false;
}

void TIncomeList::showEvent(QShowEvent *event)
{
    // Spontaneous events come from the window system, for instance when a minimized window is
    // restored. They must not lead to a new load, which would take the user back to page 1.
    if (!event->spontaneous())
        Declarations()->ClearDeclareInfo(); // another view may have sent the month
    // Runs once, on the first showing and not in the constructor, since BuildMenus and ShowTotals
    // ask WaysToAdd, MoreCommands and Totals what this list offers.
    if (!std::exchange(m_isBuilt, true)) {
        BuildMenus();
        ShowTotals();
        UpdateButtons();
        // Must follow ShowTotals, which sets the flag; otherwise merely opening the view would
        // count as a change.
        m_changed = false;
    }
    Tfrm_CustomedViewer::showEvent(event);
    if (!event->spontaneous())
        m_tmrLoad.start(); // once the view has been painted
}

void TIncomeList::resizeEvent(QResizeEvent *event)
{
    Tfrm_CustomedViewer::resizeEvent(event);
    ArrangeHeader();
}

// Runs the whole start: prepare the manager, check the month, remove invalid rows, load, then ask
// about rows whose person may not have them. Each step can end the run early, and the guard then
// still enables the view again.
void TIncomeList::Load()
{
    m_ui->lblSDYF->setText(MonthCaption(Declarations()->GetSDYF()));
    ArrangeHeader();
    setEnabled(false);
    const auto enable = qScopeGuard([this] {
        // Enabling comes before the focus, because a disabled widget does not take it. An empty
        // list that may be changed puts the focus on the way to add rows, otherwise the grid gets
        // it.
        setEnabled(true);
        QWidget *const add = m_ui->btn_Add->isHidden() ? m_ui->pc_Add : static_cast<QWidget *>(m_ui->btn_Add);
        m_grid->RowCount() == 0 && !m_declared ? add->setFocus() : m_grid->Main()->setFocus();
    });
    if (!CheckBeforeLoad()) {
        close();
        return;
    }
    // Without an open month the rows are still shown, but nothing is deleted and no unlinked rows
    // are gathered; Shown and Checked are skipped too.
    if (!CheckMonthOpen())
        return LoadData(nullptr);
    // If the invalid rows could not be deleted, the load stops here and the grid keeps what it
    // had.
    if (!DeleteInvalidRows())
        return;
    const Ref<IIncomeRows> unlinked = m_manager->NewTaxItems();
    LoadData(unlinked.Get());
    Shown();
    // LoadData has already put the unlinked rows into the list, so closing the dialog in another
    // way needs no further step. After mrOk the list is queried again.
    if (ShowErrorTaxItemList(m_manager->GetItemName(), m_manager, unlinked.Get()) == mrOk)
        Reload();
    Checked();
}

bool TIncomeList::CheckBeforeLoad()
{
    if (m_manager->Init() != 0) {
        GlobalUIService()->ShowInfo(m_manager->GetErrorInfo()->GetMessage());
        return false;
    }
    // The column infos are read after Init succeeded. m_declared must be known before
    // UpdateButtons, which enables entries by it.
    m_layout->Load(m_manager->GetColumnInfos());
    m_declared = Declarations()->IsDeclared();
    m_grid->SetEditable(!m_declared);
    UpdateButtons();
    return true;
}

// Rows of items that may no longer be filed.
bool TIncomeList::DeleteInvalidRows()
{
    IUIService *const ui = GlobalUIService();
    QString message;
    const QString month = Declarations()->GetSDYF();
    if (!m_manager->GetInvalidDataInfo(message, month))
        return true;
    ui->ShowResultList(message, QStringLiteral("确定"), QStringLiteral("提示"));
    const int result = m_manager->DeleteInvalidData(month);
    // Taken once, straight after the deletion, because both outcomes below show this same text.
    const QString report = m_manager->GetErrorInfo()->GetMessage();
    if (result != 0) {
        ui->ShowInfo(report);
        return false;
    }
    m_changed = true;
    ui->ShowResultList(report, QStringLiteral("关闭"), QStringLiteral("删除结果"));
    return true;
}

void TIncomeList::BuildQueryCondition(IIncomeQueryCondition &condition) const
{
    condition.ResetIncome(false);
    condition.SetGH(m_ui->edtEdtGH->text());
    condition.SetXM(m_ui->edtEdtXM->text());
    condition.SetZZHM(m_ui->edtEdtZZHM->text());
    condition.SetSFCJLSGL(m_ui->cbxSFJCLSGL_search->currentData().toInt());
}

// Rows whose person may not have them any more also go to that list; a declared month shows all as they were declared.
void TIncomeList::LoadData(IIncomeRows *unlinked)
{
    IIncomeQueryCondition *const condition = m_manager->GetQueryCondition();
    BuildQueryCondition(*condition);
    Ref<IIncomeRows> rows = m_manager->GetQueryItems();
    if (m_manager->LoadObjects(rows, true, unlinked != nullptr, condition, GlobalUIService()->GetProgressView(),
                               unlinked)
        != 0)
        return ShowErrorInfoResult(QStringLiteral("查询结果"), m_manager->GetErrorInfo(), Close);
    for (int index = 0; unlinked && index < unlinked->GetCount(); ++index) // they are declared until somebody decides
        rows->AddTaxItem(unlinked->GetTaxItem(index));
    if (!MixInSummaries(*condition))
        return ShowErrorInfoResult(QStringLiteral("查询结果"), Summaries()->GetErrorInfo(), Close);
    // Sorting waits for the summary rows so that they take part in it; they are sure to stay
    // behind the others only while no sort is stored. Totals come last, when the list is complete.
    SortRows();
    ShowRows(true);
    ShowTotals();
}

// Behind the rows of persons, on whatever page that is.
bool TIncomeList::MixInSummaries(IIncomeQueryCondition &condition)
{
    IIncomeItemManager *const summaries = Summaries();
    if (!summaries)
        return true;
    Ref<IIncomeRows> rows = summaries->NewTaxItems();
    if (summaries->Init() != 0 || summaries->LoadObjects(rows, true, false, &condition, nullptr, nullptr) != 0)
        return false;
    for (int index = 0; index < rows->GetCount(); ++index) {
        // The summary manager's rows can belong to items of other lists, so each is checked
        // against the items of this manager before it is added.
        if (IIncomeRow *const row = rows->GetTaxItem(index); m_manager->IsOwnSDXM(row->SDXM()))
            m_manager->GetQueryItems()->AddTaxItem(row);
    }
    return true;
}

// Tells which manager a row belongs to: an empty NSRID means a summary row, provided that this
// list has a summary manager at all. A null row is not a summary. Editing, saving and deleting
// choose their manager by this.
bool TIncomeList::IsSummary(const IIncomeRow *row) const
{
    return Summaries() && row && row->NSRID().isEmpty();
}

void TIncomeList::Search()
{
    if (m_grid->EndEdit())
        Reload();
}

void TIncomeList::Reload()
{
    // The temporary list lives until the end of this full expression, so the raw pointer stays
    // valid for the whole call. Unlike Load, this does not ask about the unlinked rows; they
    // simply join the others.
    LoadData(m_declared ? nullptr : m_manager->NewTaxItems().Get());
}

void TIncomeList::SortRows()
{
    QString property;
    const TSortDirection direction = m_layout->StoredSort(property);
    if (direction != sdNone)
        (void)m_manager->GetQueryItems()->SortBy(property, direction == sdAscending);
    // A second pass over the sorted list, ascending by GXBZ, so rows with 0 come before rows with
    // 1. The order by the chosen column survives within both groups as far as SortBy keeps equal
    // rows in place.
    if (direction != sdNone && IsCalculated(property)) // what is still to be calculated stands together
        (void)m_manager->GetQueryItems()->SortBy(QStringLiteral("GXBZ"), true);
}

// Hands the current page of the query list to grid and pager without a new query. Callers pass
// false to keep the page after saving or deleting, and true when the order or content of the whole
// list is new.
void TIncomeList::ShowRows(bool firstPage)
{
    if (firstPage)
        m_manager->GetPageInfo()->SetPageIndex(1);
    m_grid->SetEmptyText(m_declared
                             ? QStringLiteral("本月没有数据。")
                             : QStringLiteral("没有符合条件的数据。点击【添加】逐条录入，或点击【导入】从文件录入。"));
    m_grid->SetPage(*m_manager->GetPageInfo());
    m_ui->pnlMainBottom->Show(m_manager->GetPageInfo());
    UpdateButtons();
}

QString TIncomeList::CountText(int persons)
{
    return QStringLiteral("申报总人数：<b>%1</b> 人").arg(persons);
}

QString TIncomeList::AmountText(const char *caption, Money amount)
{
    return QStringLiteral("%1<b>%2</b> 元").arg(QString::fromUtf8(caption), FormatMoney(amount));
}

QStringList TIncomeList::Totals() const
{
    return {CountText(m_manager->GetCurrentRS()), AmountText("收入总额：", m_manager->GetCurrentSRE()),
            AmountText("应纳税额：", m_manager->GetCurrentYNSE()),
            AmountText("应扣缴税额：", m_manager->GetCurrentYINGKJSE())};
}

// Shows as many labels as Totals returns texts, four at most. With three texts, value gives an
// empty string for index 3 and that label is hidden. Besides drawing, this marks the view as
// changed, which the destructor reports.
void TIncomeList::ShowTotals()
{
    const QStringList totals = Totals();
    QLabel *const labels[] = {m_ui->lblRS, m_ui->lblSRZE, m_ui->lblYNSE, m_ui->lblYBTSE};
    for (qsizetype index = 0; index < std::ssize(labels); ++index) {
        labels[index]->setText(totals.value(index));
        labels[index]->setVisible(index < totals.size());
    }
    ArrangeHeader();
    m_changed = true;
    if (isVisible())
        UpdateCurrentModule();
}

// The totals stand beside the heading as long as there is room.
void TIncomeList::ArrangeHeader()
{
    m_ui->unitInfo->activate(); // new texts reach the inner layouts only with this
    // With a gap of 10, a heading of 300 and totals of 500 need 820 pixels; an area 800 wide
    // therefore stacks them. The height is fixed only after the direction is set, because the size
    // hint depends on it.
    const int needed = m_ui->heading->sizeHint().width() + 2 * Look::Gap + m_ui->totals->sizeHint().width();
    const bool fits = needed <= contentsRect().marginsRemoved(m_ui->rows->contentsMargins()).width();
    m_ui->unitInfo->setDirection(fits ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom);
    m_ui->pnlUintInfo->setFixedHeight(m_ui->unitInfo->sizeHint().height());
}

bool TIncomeList::HasRows() const
{
    const IIncomeRows *const rows = m_manager->GetQueryItems();
    return rows && rows->GetCount() > 0;
}

// Exports need rows; deleting and changing a column or month need rows and an undeclared month. Of
// the remaining codes a declared month blocks adding and importing, so choosing columns and
// fetching the template stay possible.
bool TIncomeList::IsAllowed(const QString &command) const
{
    if (command == Commands::ExportPage || command == Commands::ExportAll)
        return HasRows();
    if (command == Commands::Delete || command == Commands::ChangeColumn || command == Commands::DeleteMonth)
        return HasRows() && !m_declared;
    return !m_declared || (command != Commands::Add && command != Commands::Import);
}

// Must run whenever the row count or m_declared changes. The menus are refilled as a whole,
// because the enabled state is part of each entry; the loop copies an entry so that it can set
// this.
void TIncomeList::UpdateButtons()
{
    const auto fill = [this](TPopControl *menu, const std::vector<TPopRec> &entries) {
        menu->ClearItems();
        for (TPopRec entry : entries) {
            entry.Enabled = IsAllowed(entry.Code);
            menu->AddItem(entry);
        }
    };
    fill(m_ui->pc_Add, WaysToAdd());
    fill(m_ui->pc_Import,
         {{QStringLiteral("导入数据"), Commands::Import}, {QStringLiteral("模板下载"), Commands::Template}});
    fill(m_ui->pc_Export,
         {{QStringLiteral("导出当页"), Commands::ExportPage}, {QStringLiteral("导出全部"), Commands::ExportAll}});
    fill(m_ui->pc_Advance, MoreCommands());
    m_ui->btn_Add->setEnabled(!m_declared);
    // The menu is switched off as a whole too, since its entries may carry codes of their own that
    // IsAllowed does not block.
    m_ui->pc_Add->setEnabled(!m_declared);
    m_ui->btn_Del->setEnabled(!m_declared && HasRows());
    m_ui->btn_Modify->setEnabled(!m_declared && HasRows());
    m_ui->pc_Export->setEnabled(HasRows());
    UpdateTools();
}

// Updates the view after a row was saved, without a query. A new row is expected at the end of the
// query list and gets selected there; an edited one just needs repainting. Neither case sorts
// again, so the row keeps its place until the next load or sort.
void TIncomeList::RefreshAfterSave(bool added)
{
    if (added) {
        ShowRows(false);
        const IIncomeRows *const rows = m_manager->GetQueryItems();
        m_grid->Select(rows->GetTaxItem(rows->GetCount() - 1));
        m_grid->DeselectVisited();
    } else {
        m_grid->Refresh();
    }
    ShowTotals();
}

TIncomeEdit &TIncomeList::EditForm(bool summary)
{
    // The bool serves as index: 0 holds the form for persons, 1 the one for summary rows. Each
    // form is made at its first use and then kept, so its callbacks are set once.
    std::unique_ptr<TIncomeEdit> &form = m_editForms[summary];
    if (!form) {
        form = summary ? NewSummaryForm() : m_newEditForm();
        form->OnSaved = [this, summary](bool added) {
            summary ? Reload() : RefreshAfterSave(added); // summary rows come from the list of another manager
        };
        form->OnNavigate = [this](bool forward, bool &isLast) { return GoToNeighbour(forward, isLast); };
    }
    return *form;
}

// Called by the open edit form to step through the rows. If the grid cannot move, isLast becomes
// true and the row that has the focus is returned. The bookmark follows each step, so
// EditFocusedRow comes back to the row visited last and not to the one it started with.
IIncomeRow *TIncomeList::GoToNeighbour(bool forward, bool &isLast)
{
    isLast = !(forward ? m_grid->Next() : m_grid->Prior());
    IBusinessObject *const row = m_grid->GetFocusedData();
    m_grid->Select(row);
    m_grid->SaveBookmark();
    return As<IIncomeRow>(row);
}

void TIncomeList::Add(bool summary)
{
    if (!m_grid->EndEdit())
        return;
    // A null row tells the form that there is nothing to edit yet. The manager must match the
    // form: summary rows are saved by Summaries.
    EditForm(summary).Prepare(summary ? Summaries() : m_manager, nullptr);
    EditForm(summary).Execute(TIncomeEdit::fmNew);
}

void TIncomeList::EditFocusedRow()
{
    if (!m_grid->EndEdit())
        return;
    const std::vector<IBusinessObject *> selected = m_grid->GetRowsToEdit();
    // Several rows cannot share one form. Lists with more commands offer the change of a whole
    // column instead, others just explain.
    if (selected.size() > 1) {
        return MoreCommands().empty() ? GlobalUIService()->ShowInfo(QStringLiteral("不能修改多条数据！"))
                                      : ChangeColumn();
    }
    IBusinessObject *const focused = selected.empty() ? nullptr : selected.front();
    auto *const row = As<IIncomeRow>(focused);
    if (!row)
        return GlobalUIService()->ShowInfo(QStringLiteral("请选择修改数据！"));
    m_grid->Select(focused);
    m_grid->SaveBookmark();
    // Settled before the form opens. Saving a summary row reloads the list, so row must not be
    // used after Execute.
    const bool summary = IsSummary(row);
    EditForm(summary).Prepare(summary ? Summaries() : m_manager, row);
    const bool saved = EditForm(summary).Execute(m_declared ? TIncomeEdit::fmView : TIncomeEdit::fmEdit);
    m_grid->GotoBookmark();
    if (saved)
        m_grid->DeselectVisited();
}

// Leaves out summary rows, because the callers hand the result to m_manager, which does not save
// them.
std::vector<IIncomeRow *> TIncomeList::SelectedRows() const
{
    std::vector<IIncomeRow *> rows;
    for (IBusinessObject *object : m_grid->GetSelectedList()) {
        if (auto *const row = As<IIncomeRow>(object); !IsSummary(row))
            rows.push_back(row);
    }
    return rows;
}

void TIncomeList::DeleteRows()
{
    if (!m_grid->EndEdit())
        return;
    IUIService *const ui = GlobalUIService();
    const std::vector<IBusinessObject *> selected = m_grid->GetSelectedList();
    if (selected.empty())
        return ui->ShowInfo(QStringLiteral("请选择要删除的信息！"));
    const std::vector<Ref<IBusinessObject>> asked(selected.begin(), selected.end()); // they last until the answer
    std::vector<const IIncomeRow *> incomes;
    for (IBusinessObject *object : selected)
        incomes.push_back(As<IIncomeRow>(object));
    const QString question = selected.size() > 1
        ? QStringLiteral("确认要删除这[%1]条信息？").arg(selected.size())
        : QStringLiteral("确认要删除[%1]这条信息？")
              .arg(IsSummary(incomes.front()) ? SummaryName : incomes.front()->XM());
    // The selection is compared again after the question: if it changed meanwhile, the user agreed
    // to other rows than those now selected, and nothing is deleted.
    if (!ui->Confirm(question + DescribeIncomes(incomes)) || m_grid->GetSelectedList() != selected)
        return;
    std::vector<IIncomeRow *> summaries;
    for (IBusinessObject *object : selected) {
        if (auto *const row = As<IIncomeRow>(object); IsSummary(row))
            summaries.push_back(row);
    }
    const std::vector<IIncomeRow *> rows = SelectedRows();
    QStringList reports;
    // Each manager deletes its own rows, persons first. If that fails, the summaries are not
    // tried; an empty group counts as done.
    const bool deleted = (rows.empty() || Delete(*m_manager, rows, reports))
        && (summaries.empty() || Delete(*Summaries(), summaries, reports));
    reports.removeAll(QString());
    ui->ShowResultList(reports.isEmpty() ? QStringLiteral("删除成功。") : reports.join(QStringLiteral("\r\n")), Close,
                       QStringLiteral("删除结果"));
    ShowRows(false);
    // If the persons' rows went but the summaries failed, deleted is false although the totals
    // have changed; the second condition covers this.
    if (deleted || !rows.empty())
        ShowTotals();
}

// Takes what was deleted out of the list.
bool TIncomeList::Delete(IIncomeItemManager &manager, const std::vector<IIncomeRow *> &rows, QStringList &reports)
{
    const Ref<IIncomeRows> list = manager.NewTaxItems();
    QSet<const IIncomeRow *> deleted;
    for (IIncomeRow *row : rows) {
        list->AddTaxItem(row);
        deleted.insert(row);
    }
    const int result =
        manager.SaveObjects(list.Get(), QStringLiteral("SAVETYPE=DELETE;"), GlobalUIService()->GetProgressView());
    reports << TakeReport(manager.GetErrorInfo());
    if (result != 0)
        return false;
    // Summary rows were mixed into this list as well, so whichever manager deleted them, they are
    // taken out here.
    IIncomeRows *const loaded = m_manager->GetQueryItems();
    // Runs backwards because a deletion moves later rows down: after removing index 5, index 2 is
    // still right. A row goes only if it was asked for and its own SAVERESULT is 1, so one that
    // was refused stays visible.
    for (int index = loaded->GetCount() - 1; index >= 0; --index) {
        const IIncomeRow *const row = loaded->GetTaxItem(index);
        if (deleted.contains(row) && row->GetRowParam(QStringLiteral("SAVERESULT")) == QLatin1String("1"))
            loaded->Delete(index);
    }
    return true;
}

void TIncomeList::DeleteMonth()
{
    IUIService *const ui = GlobalUIService();
    const QString month = MonthCaption(Declarations()->GetSDYF());
    const QString name = m_manager->GetItemName();
    if (!ui->Confirm(QStringLiteral("确定删除整月[%1]的%2明细数据吗？").arg(month, name) + DescribeMonth(*m_manager)))
        return;
    const QString whole = QStringLiteral("SAVETYPE=DELFFYF;");
    IIncomeItemManager *failed = nullptr;
    // No rows are passed; the option alone names the whole month. The summaries follow only after
    // this succeeded, and their option also names SDXM, because their manager holds rows of other
    // items too. failed remembers whose error is to be shown.
    if (m_manager->SaveObjects(nullptr, whole, ui->GetProgressView()) != 0)
        failed = m_manager;
    else if (Summaries()
             && Summaries()->SaveObjects(nullptr, whole + QStringLiteral("SDXM=%1;").arg(m_manager->GetSDXM()),
                                         ui->GetProgressView())
                 != 0)
        failed = Summaries();
    // Shown before Reload, since loading reports through the managers' error infos as well and
    // could replace this message.
    if (failed)
        ShowErrorInfoResult(QStringLiteral("整月清除"), failed->GetErrorInfo(), Close);
    Reload(); // what is still there stays in sight
    if (!failed)
        ui->ShowInfo(QStringLiteral("%1的%2明细数据删除成功！").arg(month, name));
}

void TIncomeList::ChangeColumn()
{
    TEditColRec change;
    TEditColOptions options = ColumnOptions();
    // Lets a column be changed if it can be imported or edited; a property without a column is
    // refused.
    options.IsEntered = [this](const QString &property) {
        const int column = m_manager->GetColumnInfos()->IndexOfPropName(property);
        if (column < 0)
            return false;
        const IColumnInfo *const info = m_manager->GetColumnInfos()->Items(column);
        return info->IsImport() || info->Editable();
    };
    if (m_grid->RowCount() == 0 || !ShowEditCol(m_grid, m_manager->GetItemName(), change, options))
        return;
    const Ref<IIncomeRows> rows = m_manager->NewTaxItems();
    // Collects the rows for the chosen scope: the selection, the current page or the whole query
    // list. Summary rows are left out of each, as m_manager does the saving.
    if (change.Scope == TEditColRec::scSelected) {
        for (IIncomeRow *row : SelectedRows())
            rows->AddTaxItem(row);
    } else {
        const IIncomeRows *const all =
            change.Scope == TEditColRec::scPage ? m_manager->GetPageItems() : m_manager->GetQueryItems();
        for (int index = 0; index < all->GetCount(); ++index) {
            if (IIncomeRow *const row = all->GetTaxItem(index); !IsSummary(row))
                rows->AddTaxItem(row);
        }
    }
    const int result = m_manager->ModifyEntireColumn(rows.Get(), GetOperatorText(change.Operator), change.Caption,
                                                     change.Value, GlobalUIService()->GetProgressView());
    ShowErrorInfoResult(m_manager->GetItemName(), m_manager->GetErrorInfo(), Close);
    if (result != 0)
        return Reload(); // the rows may show what was not saved
    ShowRows(false);
    ShowTotals();
}

// The editor saves through the manager that owns the row, so a summary row goes to Summaries.
// Afterwards a repaint and new totals suffice, as no row was added.
std::unique_ptr<TVSTEditLink> TIncomeList::CreateCellEditor(const TVSTCell &cell)
{
    IIncomeItemManager *const manager = IsSummary(As<IIncomeRow>(cell.Row)) ? Summaries() : m_manager;
    return std::make_unique<TPropertyEditLink_TaxBase>(manager, [this] { RefreshAfterSave(false); });
}
