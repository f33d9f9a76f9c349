/*
 * Lists the pension records of one deduction year page by page and runs the user's actions on
 * them. Button, menu, grid and timer handlers pass through Handle under an operation name. A load
 * reads the filter controls into m_condition, lets m_manager fill its full list and hands the
 * manager's pager to the grid. The actions on several rows copy them into a new list, call the
 * manager with the progress window and show its error info; those that can change records then ask
 * for a fresh load. The manager holds the records and the page position, so the grid is refilled
 * from it.
 */
#include "GryljMgrView.h"

#include "Dialogs.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/forms/Exported.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/grid/VstUtils.h"
#include "controls/import/ExcelImport.h"
#include "controls/style/Look.h"
#include "frame/ExchangeInfos.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/GryljManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/EntryPoints.h"
#include "interfaces/frame/IPageInfo.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/taxpayer/INsrItem.h"
#include "law/TaxLaw.h"
#include "pension/Captions.h"
#include "ui_GryljMgrView.h"

#include <QPainter>
#include <QTimer>
#include <QTreeView>

namespace {

const QString Close = QStringLiteral("关闭");
const QString SaveOrClose = QStringLiteral("保存;关闭");
const QString TemplateName = QStringLiteral("个人养老金扣除信息导入模版.xls");

IProgressView *ProgressWindow()
{
    return GlobalUIService()->GetProgressView();
}

// True when the rule for pension deductions does not yet hold in the year being worked on. The
// first showing disables the action buttons by it, and Load refuses to read anything.
bool IsTooEarly()
{
    return !TaxLaw::PensionOfYear.Start().HoldsInYear(GlobalSystemBusinessInfo()->SDNF());
}

// Turns a choice into a state code. Entry 0 is the "please select" line, so entry 1 gives code 0
// and entry 3 gives code 2; entry 0 or no entry at all (index -1) gives -1, which stands for no
// filter.
int StateIn(const TKRVComboBox &box)
{
    return box.currentIndex() > 0 ? box.currentIndex() - 1 : -1;
}

} // namespace

static int ShowGRYLJMgrView()
{
    return OpenView<TfrmGRYLJMgrView>("ShowGRYLJMgrView");
}

// Opens the view for its own function code and answers -1 for any other; the two unnamed arguments
// are not used.
extern "C" TELQUIN_API int InternalViewCenter(int, const QString &code, QString &)
{
    return code == u"22-00-00-00" ? ShowGRYLJMgrView() : -1;
}

TfrmGRYLJMgrView::TfrmGRYLJMgrView()
    : Tfrm_CustomedViewer(QStringLiteral("frmGRYLJMgr")), m_ui(std::make_unique<Ui::GryljMgrView>()),
      m_manager(GetGryljManager())
{
    // Checked before anything else because the next line and nearly every later method use the
    // manager without a test. The widgets must exist before InitForm connects them and before the
    // grid is put into its panel.
    if (!m_manager)
        throw Error(QStringLiteral("创建纳税人个人养老金管理接口失败！"));
    m_condition = m_manager->NewQueryCondition();
    m_ui->setupUi(this);
    InitForm();
    CreateVSTGrid();
}

TfrmGRYLJMgrView::~TfrmGRYLJMgrView() = default;

// Connects a click to a member function that takes no arguments. The operation name goes to Handle
// together with the call, so each button's work runs inside Handle and not bare in the Qt slot.
void TfrmGRYLJMgrView::On(QAbstractButton *button, const char *operation, Handler handler)
{
    connect(button, &QAbstractButton::clicked, this,
            [=, this] { Handle(operation, [=, this] { (this->*handler)(); }); });
}

void TfrmGRYLJMgrView::InitForm()
{
    using T = TfrmGRYLJMgrView;
    On(m_ui->btnAdd, "TfrmGRYLJMgrView.btnAddClick", &T::Add);
    On(m_ui->btnDeclare, "TfrmGRYLJMgrView.btnDeclareClick", &T::Declare);
    On(m_ui->btnCancel, "TfrmGRYLJMgrView.btnCancelClick", &T::Delete);
    On(m_ui->btnUpdate, "TfrmGRYLJMgrView.btnUpdateClick", &T::Update);
    On(m_ui->btnExport, "TfrmGRYLJMgrView.btnExportClick", &T::Export);
    On(m_ui->btnQuery, "TfrmGRYLJMgrView.btnQueryClick", &T::Search);
    ConnectSearch(m_ui->pnlSearch, m_ui->btnSearch, m_ui->btnQuery, m_ui->btnReset);
    On(m_ui->btnReset, "TfrmGRYLJMgrView.btnResetClick", &T::ResetFilter);
    AskForMonth(*m_ui->dtJFYF);
    // An empty text is how GetQueryFilter recognises that no month is asked for, so the view
    // starts without a month filter.
    m_ui->dtJFYF->clear();

    // Fills a box with the captions of the codes 0, 1, 2 and so on, up to the first code without a
    // caption. The codes must therefore have no gaps, and the caption function must return an
    // empty text after the last one. With captions for 0 to 2 the box gets four entries, the added
    // first one included, which is the shift that StateIn takes back.
    const auto choices = [](TKRVComboBox *box, QString (*caption)(int)) {
        QStringList names;
        for (int code = 0; !caption(code).isEmpty(); ++code)
            names += caption(code);
        box->SetItems(GetBaseFuncs()->AddPleaseSelect(names.join(u'\n')));
        box->setCurrentIndex(0);
    };
    choices(m_ui->cbbBSZT, &GetBsztMc);
    choices(m_ui->cbbYZZT, &GetYzztMc);

    const auto menu = [this](TPopControl *button,
                             std::initializer_list<std::tuple<const char *, const char *, Handler>> entries) {
        for (const auto &[caption, code, handler] : entries) {
            button->AddItem({QString::fromUtf8(caption), QLatin1String(code)});
            // Every entry makes its own connection to the same signal, so one choice calls the
            // lambdas of all entries, and the comparison of codes lets just the chosen one act.
            // Two entries of a button with the same code would both run.
            connect(button, &TPopControl::PopSelect, this,
                    [=, this, code = code, handler = handler](const TPopRec &chosen) {
                        // The lambda keeps its own copies of the code pointer and the handler,
                        // since the list of entries is gone when the user chooses. The pointer
                        // stays valid because it points to a string literal.
                        if (chosen.Code == QLatin1String(code))
                            Handle("TfrmGRYLJMgrView.PopSelect", [=, this] { (this->*handler)(); });
                    });
        }
    };
    menu(m_ui->btnImport,
         {{"导入文件", "N_ImportFile", &T::ImportFile}, {"模板下载", "N_DownLoadMB", &T::DownloadForm}});
    menu(m_ui->btnDownload, {{"全部人员", "N_All", &T::DownloadAll}, {"指定人员", "N_Select", &T::DownloadSelected}});
    for (TKRVSpeedButton *button : std::initializer_list<TKRVSpeedButton *>{
             m_ui->btnDeclare, m_ui->btnCancel, m_ui->btnQuery, m_ui->btnSearch, m_ui->btnReset, m_ui->btnExport,
             m_ui->btnImport, m_ui->btnDownload, m_ui->btnUpdate})
        button->SetButtonKind(TKRVSpeedButton::mbkClose);

    m_ui->pageLine->UsualSize = 1000;
    // A page turn keeps the page index that the pager has; passing true here would throw the user
    // back to page 1.
    m_ui->pageLine->OnShowPage = [this] { ShowGridData(false); };
}

void TfrmGRYLJMgrView::CreateVSTGrid()
{
    m_grid = new TVSTGridViewer(m_ui->pnlVST);
    TVstUtils::InitVst(m_grid, true, false);
    const auto column = [](const char *caption, const char *property, int width) {
        return TVSTColumn{.Caption = QString::fromUtf8(caption), .PropName = QLatin1String(property), .Width = width};
    };
    TVSTColumn state = column("报送状态", "BSZT", 80), amount = column("缴费金额", "JFJE", 120);
    // This column alone can show links, and OnHasLinks below narrows them to the rows whose report
    // has failed.
    state.Links = true;
    amount.Alignment = Qt::AlignRight;
    m_grid->SetColumns({{.Width = 30, .Fixed = true},
                        column("工号", "GH", 85),
                        column("姓名", "XM", 100),
                        column("证件类型", "ZZLX", 190),
                        column("证件号码", "ZZHM", 210),
                        column("凭证编码", "PZBM", 200),
                        state,
                        column("验证状态", "YZZT", 80),
                        column("凭证类别", "PZLB", 60),
                        column("缴费月度", "SDYF", 100),
                        amount,
                        column("采集来源", "CJLY", 100),
                        column("更新时间", "GXSJ", 110)});
    for (const int whose : {1, 2}) // number and name stay in sight
        m_grid->Columns.GetItem(whose)->Fixed = true;
    m_grid->BuildColumns();
    m_grid->SetEmptyText(QStringLiteral("暂无个人养老金扣除信息，请点击【添加】、【导入】或【下载更新】。"));
    m_grid->OnGetText = [this](const TVSTCell &cell) { return CellText(cell); };
    // One test for both the link and the colour, so that a state drawn as an error is also one
    // that can be clicked. It looks at the row alone, which is why the painting checks the column
    // as well.
    const auto hasFailed = [](const TVSTCell &cell) { return As<IKRV_GryljItem>(cell.Row)->BSZT() == gssFailed; };
    m_grid->OnHasLinks = hasFailed;
    m_grid->OnPaintText = [=, this](const TVSTCell &cell, QPainter &painter) {
        if (m_grid->Columns.GetItem(cell.Column)->PropName == u"BSZT" && hasFailed(cell))
            painter.setPen(QColor(Look::ErrorText));
    };
    m_grid->OnLinkClick = [](const TVSTCell &cell, const QString &) {
        GlobalUIService()->ShowResultList(As<IKRV_GryljItem>(cell.Row)->FKXX(), SaveOrClose, QStringLiteral("结果"));
    };
    m_grid->OnDblClick = [this](const TVSTCell &cell) {
        // Edit gets no row from here but asks the grid for the rows to edit, so the clicked row is
        // selected first.
        m_grid->Select(cell.Row);
        Handle("TfrmGRYLJMgrView.GridDblClick", [this] { Edit(); });
    };
    m_grid->OnSort = [this](const TVSTColumn &sorted, bool ascending) {
        // The sort works on the manager's page items and not on the grid. The grid is then given
        // the page again to show the new order, and the page index stays as it is.
        As<ISortIntf>(m_manager->GetPageItems())->Sort(sorted.PropName, ascending);
        m_grid->SetPage(*m_manager->GetPager());
    };
}

// Gives the text of one cell. Name, number and document come from the person behind the record,
// codes are turned into captions, and amounts and dates are formatted. The column's property name
// decides, so it must match the names given in CreateVSTGrid.
QString TfrmGRYLJMgrView::CellText(const TVSTCell &cell) const
{
    const auto &item = *As<IKRV_GryljItem>(cell.Row);
    const QString &property = m_grid->Columns.GetItem(cell.Column)->PropName;
    // A record may have no person. Its person columns then match none of the tests below and end
    // at the grid's own text for the property.
    if (const INsrItem *const person = item.NsrItem()) {
        if (property == u"ZZLX")
            return GetZZLXCodeDict()->GetNameByCode(person->ZZLX());
        if (property == u"GH" || property == u"XM" || property == u"ZZHM")
            return person->GetPropValueByName(property);
    }
    if (property == u"BSZT")
        return GetBsztMc(item.BSZT());
    if (property == u"YZZT")
        return GetYzztMc(item.YZZT());
    if (property == u"PZLB")
        return GetPzlbMc(item.PZLB());
    if (property == u"SDYF")
        return GetBaseFuncs()->FormatPeriod(item.SDYF(), QStringLiteral("YYYY-MM"));
    if (property == u"JFJE")
        return item.JFJE().ToText();
    if (property == u"CJLY")
        return GetCjlyMc(item.CJLY());
    if (property == u"GXSJ")
        return item.GXSJ().toString(QStringLiteral("yyyy-MM-dd"));
    return m_grid->PropertyText(cell);
}

void TfrmGRYLJMgrView::showEvent(QShowEvent *event)
{
    Tfrm_CustomedViewer::showEvent(event);
    // Qt sends a show event each time the view appears again. The exchange returns the old flag
    // and sets it in one step: the first time it gives false and the setup runs, later it gives
    // true and the loaded data and filter stay.
    if (std::exchange(m_loaded, true))
        return;
    m_ui->lblKCND->setText(QStringLiteral("扣除年度：<b>%1</b>").arg(GlobalSystemBusinessInfo()->SDNF()));
    // The query and reset buttons are not in this list, so a query can still be started in a year
    // that is too early; Load then answers it with the warning.
    for (QWidget *button :
         std::initializer_list<QWidget *>{m_ui->btnAdd, m_ui->btnDeclare, m_ui->btnCancel, m_ui->btnDownload,
                                          m_ui->btnImport, m_ui->btnUpdate, m_ui->btnSearch, m_ui->btnExport})
        button->setEnabled(!IsTooEarly());
    LoadLater();
}

void TfrmGRYLJMgrView::Search()
{
    // A wrong date in the search panel stops the query here, before GetQueryFilter would read it.
    if (!HasWrongDate(m_ui->pnlSearch))
        LoadLater();
}

void TfrmGRYLJMgrView::LoadLater()
{
    // The view is the timer's context object, so the call is dropped if the view is destroyed
    // before the timer fires. The load gets a Handle of its own because the one that asked for it
    // has already returned.
    QTimer::singleShot(1, this, [this] { Handle("TfrmGRYLJMgrView.tmrInitTimer", [this] { Load(); }); });
}

void TfrmGRYLJMgrView::Load()
{
    if (IsTooEarly())
        return GlobalUIService()->ShowWarning(
            QStringLiteral("根据政策要求，只能办理%1年及之后的相关业务。").arg(TaxLaw::PensionOfYear.Start().Year()));
    // The manager has to be initialised before its list is filled. Zero means success here and in
    // the other calls whose result is tested, and the reason for a failure is read from
    // GetErrorInfo.
    if (m_manager->Init({}) != 0)
        return ShowErrorInfo(m_manager->GetErrorInfo());
    LoadData();
    // Moves the focus to the grid, or to the add button when nothing was found. With the search
    // panel open the focus is left alone, so that the user can go on changing the filter.
    if (!m_ui->pnlSearch->isVisible())
        m_grid->RowCount() == 0 ? m_ui->btnAdd->setFocus() : m_grid->Main()->setFocus();
}

void TfrmGRYLJMgrView::ResetFilter()
{
    m_condition->Reset();
    m_ui->dtJFYF->SetDate({});
}

void TfrmGRYLJMgrView::GetQueryFilter()
{
    // The month is set just when one is entered. Without this reset the month of an earlier query
    // would still limit the new one after the field was emptied.
    m_condition->Reset();
    if (!m_ui->dtJFYF->text().isEmpty())
        m_condition->SetSDYF(m_ui->dtJFYF->Date().toString(QStringLiteral("yyyyMM")));
    m_condition->SetXM(m_ui->edtXM->text().trimmed());
    m_condition->SetZZHM(m_ui->edtZZHM->text().trimmed());
    m_condition->SetPZBM(m_ui->edtPZBM->text().trimmed());
    m_condition->SetBSZT(StateIn(*m_ui->cbbBSZT));
    m_condition->SetYZZT(StateIn(*m_ui->cbbYZZT));
}

void TfrmGRYLJMgrView::LoadData()
{
    // The controls are read at every load and not just at a query. A reload after an import or a
    // deletion therefore uses what stands in the filter fields at that moment.
    GetQueryFilter();
    Ref<IKRV_GryljItems> items = m_manager->GetAllItems();
    if (m_manager->LoadObjects(items, m_condition.Get(), ProgressWindow()) != 0)
        return ShowErrorInfo(m_manager->GetErrorInfo());
    ShowGridData(true);
}

void TfrmGRYLJMgrView::ShowGridData(bool firstPage)
{
    // New data starts at page 1, as the old index may lie behind the last page of a shorter
    // result. Page turns and edits pass false and stay where they are.
    if (firstPage)
        m_manager->GetPager()->SetPageIndex(1);
    m_grid->SetPage(*m_manager->GetPager());
    m_ui->pageLine->Show(m_manager->GetPager());
}

Ref<IKRV_GryljItems> TfrmGRYLJMgrView::SelectedItems() const
{
    const Ref<IKRV_GryljItems> items = m_manager->NewItems();
    for (IBusinessObject *row : m_grid->GetSelectedList())
        items->AddItem(As<IKRV_GryljItem>(row));
    return items;
}

Ref<IKRV_GryljItems> TfrmGRYLJMgrView::SourceItems() const
{
    Ref<IKRV_GryljItems> items = SelectedItems();
    // Without a selection the action covers the manager's full list, which means the rows of all
    // pages and not just the visible one. The confirmations that follow name the count for this
    // reason.
    return items->GetCount() > 0 ? items : Ref(m_manager->GetAllItems());
}

void TfrmGRYLJMgrView::Add()
{
    // A null item makes the dialog start a new record. The reload follows only if the dialog
    // reports a change.
    if (ShowGRYLJEditView(nullptr))
        LoadLater();
}

void TfrmGRYLJMgrView::Edit()
{
    const std::vector<IBusinessObject *> rows = m_grid->GetRowsToEdit();
    if (rows.empty())
        return;
    // The position is saved before the dialog because showing the data again refills the grid. It
    // is restored in both cases, saved or not, while the page is drawn again just after a save.
    m_grid->SaveBookmark();
    const bool saved = ShowGRYLJEditView(As<IKRV_GryljItem>(rows.front()));
    if (saved)
        ShowGridData(false);
    m_grid->GotoBookmark();
    if (saved)
        m_grid->DeselectVisited();
}

void TfrmGRYLJMgrView::Declare()
{
    const Ref<IKRV_GryljItems> source = SourceItems(), items = m_manager->NewItems();
    // The two flags are gathered from every source row, also from those already submitted and so
    // not sent again. A record without a person sets both. With five rows of which two are
    // submitted, three are sent, but the persons of all five are checked.
    bool isUnreported = false, isUnverified = false;
    for (int index = 0; index < source->GetCount(); ++index) {
        IKRV_GryljItem *const item = source->GetItem(index);
        const INsrItem *const person = item->NsrItem();
        isUnreported |= !person || person->SBZT() != nssSubmitted;
        isUnverified |= !person || person->RZZT() == nvsFailed;
        if (item->BSZT() != gssSubmitted)
            items->AddItem(item);
    }
    IUIService &ui = *GlobalUIService();
    if (items->GetCount() == 0)
        return ui.ShowWarning(QStringLiteral("当前选择的数据无可报送的记录。"));
    // A person who is not yet reported stops the whole declaration. A failed identity check merely
    // asks, and the user may go on. The question with the count comes last, when nothing else can
    // stop the sending.
    if (isUnreported)
        return ui.ShowWarning(
            QStringLiteral("您准备提交的申报表中，存在人员信息报送状态不是【报送成功】的人员，请先通过【人员信息采集】"
                           "功能报送成功后，再提交申报。"));
    if (isUnverified
        && !ui.Confirm(
            QStringLiteral("您准备提交的申报表中，包含身份信息验证不通过的人员，请核实是否采集正确。填写无误的，"
                           "点击【确定】继续报送；存在错误的，请及时更正。")))
        return;
    if (!ui.Confirm(QStringLiteral("是否对选择的【%1】条信息进行报送？").arg(items->GetCount())))
        return;
    (void)m_manager->Declare(items.Get(), ProgressWindow());
    ShowErrorInfoResult(QStringLiteral("报送结果"), m_manager->GetErrorInfo(), SaveOrClose);
    // Loaded again whatever the result was, so that the grid shows the states as they are after
    // the attempt.
    LoadLater();
}

void TfrmGRYLJMgrView::Update()
{
    const Ref<IKRV_GryljItems> source = SourceItems(), items = m_manager->NewItems();
    for (int index = 0; index < source->GetCount(); ++index) {
        // An update concerns records that are submitted and still await their verification. One
        // not yet submitted, or one whose verification has ended, is left out, and if none remains
        // the user is told so.
        if (IKRV_GryljItem *const item = source->GetItem(index);
            item->BSZT() == gssSubmitted && item->YZZT() == gvsAwaiting)
            items->AddItem(item);
    }
    if (items->GetCount() == 0)
        return GlobalUIService()->ShowWarning(QStringLiteral("当前选择的数据无可更新的记录。"));
    if (!GlobalUIService()->Confirm(QStringLiteral("是否对选择的【%1】条信息进行更新？").arg(items->GetCount())))
        return;
    (void)m_manager->Update(items.Get(), ProgressWindow());
    ShowErrorInfoResult(QStringLiteral("更新结果"), m_manager->GetErrorInfo(), SaveOrClose);
    LoadLater();
}

void TfrmGRYLJMgrView::Delete()
{
    // This takes the selected rows and not SourceItems: with nothing selected a deletion must not
    // spread to the whole list.
    const Ref<IKRV_GryljItems> items = SelectedItems();
    if (items->GetCount() == 0)
        return GlobalUIService()->ShowInfo(QStringLiteral("请先勾选要删除的信息。"));
    QStringList names;
    for (int index = 0; index < items->GetCount(); ++index) {
        const INsrItem *const person = items->GetItem(index)->NsrItem();
        // A record without a person is named by its voucher code, so that the question has a name
        // for each row.
        names << (person ? person->XM() : items->GetItem(index)->PZBM());
    }
    if (!GlobalUIService()->Confirm(QStringLiteral("确认要删除这【%1】条信息？").arg(items->GetCount())
                                    + FirstNames(names)))
        return;
    (void)m_manager->Cancel(items.Get(), ProgressWindow());
    ShowErrorInfoResult(QStringLiteral("删除结果"), m_manager->GetErrorInfo(), SaveOrClose);
    LoadLater();
}

void TfrmGRYLJMgrView::Export()
{
    const Ref<IKRV_GryljItems> items = SourceItems();
    // With no records at all the export ends silently, before the user is asked for a file.
    if (items->GetCount() == 0)
        return;
    QString fileName = QStringLiteral("%1_个人养老金扣除信息_%2")
                           .arg(GlobalKjywrInfo()->KJYWRMC(), QDate::currentDate().toString(Qt::ISODate));
    if (!AskExportWorkbook(QStringLiteral("导出个人养老金扣除信息"), fileName))
        return;
    const Ref<TExportInfo> info = MakeRef<TExportInfo>();
    info->SetExportOption(1);
    info->SetData(items.Get());
    info->SetFileName(fileName);
    const int result = m_manager->ExportObjects(info.Get(), ProgressWindow());
    ShowExportResult(result, m_manager->GetErrorInfo(), fileName);
}

void TfrmGRYLJMgrView::ImportFile()
{
    QString fileName;
    if (!GlobalUIService()->OpenFileDialog(fileName, QStringLiteral("导入Excel文件"),
                                           QStringLiteral("导入文件（*.xls;*.xlsx）|*.xls;*.xlsx")))
        return;
    const Ref<TImportInfo> info = MakeRef<TImportInfo>();
    info->SetFileName(fileName);
    const int result = m_manager->ImportObjects(info.Get(), ProgressWindow());
    // The manager reports a missing voucher kind column by its own code. If the user agrees, the
    // caption of kind 01 goes into the tag, and the same file is imported a second time with the
    // same info object. If he declines, nothing is reported or loaded again. Other failures skip
    // the question and appear in the result below.
    if (result != 0 && m_manager->GetErrorInfo()->GetCode() == IKRV_GryljManager::ecNoKinds) {
        if (!GlobalUIService()->Confirm(QStringLiteral("文件中没有【凭证类型】列，是否全部按月度凭证导入？")))
            return;
        info->SetTag(GetPzlbMc(QStringLiteral("01")));
        (void)m_manager->ImportObjects(info.Get(), ProgressWindow());
    }
    ShowErrorInfoResult(QStringLiteral("导入结果"), m_manager->GetErrorInfo(), Close);
    LoadLater();
}

void TfrmGRYLJMgrView::DownloadForm()
{
    DownloadTemplate(GlobalDKDJSubAppInfo()->HelpPath() + QStringLiteral("zy/") + TemplateName, TemplateName,
                     QStringLiteral("个人养老金扣除信息导入模板下载成功！"));
}

void TfrmGRYLJMgrView::DownloadAll()
{
    // A failed check ends here with its own result window, and no download is started.
    if (m_manager->VerifyBeforeDownload({}, ProgressWindow()) != 0)
        return ShowErrorInfoResult(QStringLiteral("校验结果"), m_manager->GetErrorInfo(), Close);
    (void)m_manager->Download(nullptr, {}, ProgressWindow());
    ShowErrorInfoResult(QStringLiteral("下载结果"), m_manager->GetErrorInfo(), Close);
    LoadLater(); // also after a failure: some of the persons may have theirs
}

void TfrmGRYLJMgrView::DownloadSelected()
{
    // The dialog does the download itself; the list is loaded again only when it returns true.
    if (GryljDownloadByNsr())
        LoadLater();
}
