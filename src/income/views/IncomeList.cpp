#include "IncomeList.h"

#include "CellEditor.h"
#include "Declaration.h"
#include "ErrorTaxItemList.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/import/IncomeExchange.h"
#include "controls/style/Look.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IPageInfo.h"
#include "interfaces/income/IIncomeQueryCondition.h"
#include "interfaces/income/IIncomeRows.h"
#include "ui_IncomeList.h"

#include <QSet>

namespace {

// The texts that the lists show for the rows. Cells are changed by their editor only.
class TIncomeRowTexts final : public TInterfacedObject, public IPropValueObject {
public:
    explicit TIncomeRowTexts(IIncomeItemManager *manager) : m_manager(manager) { }

    PropertyValue GetValue(IBusinessObject *row, const QString &property) override
    {
        return m_manager->GetItemValueByPropName(As<IIncomeRow>(row), property);
    }
    void SetValue(IBusinessObject *, const QString &, const PropertyValue &) override { }

private:
    Ref<IIncomeItemManager> m_manager;
};

} // namespace

TIncomeList::TIncomeList(const char *name, IIncomeItemManager *manager, NewForm newEditForm, ViewId sender)
    : Tfrm_CustomedViewer(QString::fromLatin1(name)), m_ui(std::make_unique<Ui::IncomeList>()), m_manager(manager),
      m_newEditForm(newEditForm), m_sender(sender)
{
    setObjectName(QString::fromLatin1(name));
    m_ui->setupUi(this);
    InitForm();
    BuildMenus();
    CreateGrid();
    m_ui->pnlMainBottom->Show(m_manager->GetPageInfo());
    ShowTotals();
    UpdateButtons();
    m_changed = false;

    m_tmrLoad.setSingleShot(true);
    m_tmrLoad.setInterval(1);
    connect(&m_tmrLoad, &QTimer::timeout, this, [this] { Handle("TIncomeList.tmrLoadTimer", [this] { Load(); }); });
}

TIncomeList::~TIncomeList()
{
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
    m_ui->pnlMainBottom->OnLeave = [this] { return m_grid->EndEdit(); };
    m_ui->pnlMainBottom->OnShowPage = [this] { ShowRows(false); };

    for (TKRVSpeedButton *button :
         {m_ui->btnBack, m_ui->btn_Modify, m_ui->btn_Del, m_ui->btnColumns, m_ui->btn_Find, m_ui->btnClear})
        button->SetButtonKind(TKRVSpeedButton::mbkClose);

    const auto on = [this](QAbstractButton *button, const char *operation, void (TIncomeList::*handler)()) {
        connect(button, &QAbstractButton::clicked, this,
                [=, this] { Handle(operation, [=, this] { (this->*handler)(); }); });
    };
    on(m_ui->btn_Add, "TIncomeList.btn_AddClick", &TIncomeList::Add);
    on(m_ui->btn_Modify, "TIncomeList.btn_ModifyClick", &TIncomeList::EditFocusedRow);
    on(m_ui->btn_Del, "TIncomeList.btn_DelClick", &TIncomeList::DeleteRows);
    on(m_ui->btnSearch, "TIncomeList.btnSearchClick", &TIncomeList::Search);
    connect(m_ui->btnBack, &QAbstractButton::clicked, this, [this] {
        if (CanClose())
            close();
    });
    connect(m_ui->btnColumns, &QAbstractButton::clicked, this, [this] { m_layout->Choose(); });
    ConnectSearch(m_ui->pnlSearch, m_ui->btn_Find, m_ui->btnSearch, m_ui->btnClear);
}

void TIncomeList::BuildMenus()
{
    m_ui->pc_Import->AddItem({QStringLiteral("导入数据"), QStringLiteral("N_ImportFile")});
    m_ui->pc_Import->AddItem({QStringLiteral("模板下载"), QStringLiteral("N_ModuleDownload")});
    m_ui->pc_Export->AddItem({QStringLiteral("导出当页"), QStringLiteral("miExportCurPage")});
    m_ui->pc_Export->AddItem({QStringLiteral("导出全部"), QStringLiteral("miExportAll")});
    for (TPopControl *menu : {m_ui->pc_Import, m_ui->pc_Export}) {
        menu->SetButtonKind(TKRVSpeedButton::mbkClose);
        connect(menu, &TPopControl::PopSelect, this, [this](const TPopRec &entry) {
            if (m_grid->EndEdit())
                ExchangeIncomeRows(this, m_manager, entry.Code, [this] { Search(); });
        });
    }
}

void TIncomeList::CreateGrid()
{
    m_grid = new TVSTGridViewer(m_ui->pnlMainGrd);
    TVstUtils::InitVst(m_grid, true, true);
    m_grid->SetValueObject(MakeRef<TIncomeRowTexts>(m_manager));
    m_grid->SetEditable(true);
    m_grid->OnCreateEditor = [this](const TVSTCell &cell) { return CreateCellEditor(cell); };
    m_grid->OnDblClick = [this](const TVSTCell &cell) {
        m_grid->Select(cell.Row);
        Handle("TIncomeList.EditFocusedRow", [this] { EditFocusedRow(); });
    };
    m_layout = std::make_unique<TVSTLayout>(m_grid, m_manager->GetItemCaption());
    m_layout->OnSort = [this] {
        SortRows();
        ShowRows(true);
    };
}

bool TIncomeList::CanClose()
{
    return m_grid->EndEdit();
}

void TIncomeList::showEvent(QShowEvent *event)
{
    Tfrm_CustomedViewer::showEvent(event);
    if (!event->spontaneous())
        m_tmrLoad.start(); // once the view has been painted
}

void TIncomeList::resizeEvent(QResizeEvent *event)
{
    Tfrm_CustomedViewer::resizeEvent(event);
    ArrangeHeader();
}

void TIncomeList::Load()
{
    m_ui->lblSDYF->setText(MonthCaption(Declarations()->GetSDYF()));
    ArrangeHeader();
    setEnabled(false);
    const auto enable = qScopeGuard([this] {
        setEnabled(true);
        m_grid->RowCount() == 0 && !m_declared ? m_ui->btn_Add->setFocus() : m_grid->Main()->setFocus();
    });
    if (!CheckBeforeLoad()) {
        close();
        return;
    }
    if (!CheckMonthOpen())
        return LoadData(nullptr);
    if (!DeleteInvalidRows())
        return;
    const Ref<IIncomeRows> unlinked = m_manager->NewTaxItems();
    LoadData(unlinked.Get());
    if (ShowErrorTaxItemList(m_manager->GetItemName(), m_manager, unlinked.Get()) == mrOk)
        ShowTotals();
}

bool TIncomeList::CheckBeforeLoad()
{
    if (m_manager->Init() != 0) {
        GlobalUIService()->ShowInfo(m_manager->GetErrorInfo()->GetMessage());
        return false;
    }
    m_layout->Load(m_manager->GetColumnInfos());
    Declarations()->ClearDeclareInfo();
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

// Rows whose person can't be linked go to that list; a declared month shows all as they were declared.
void TIncomeList::LoadData(IIncomeRows *unlinked)
{
    IIncomeQueryCondition *const condition = m_manager->GetQueryCondition();
    BuildQueryCondition(*condition);
    Ref<IIncomeRows> rows = m_manager->GetQueryItems();
    if (m_manager->LoadObjects(rows, true, unlinked != nullptr, condition, GlobalUIService()->GetProgressView(),
                               unlinked)
        != 0)
        return ShowErrorInfoResult(QStringLiteral("查询结果"), m_manager->GetErrorInfo(), QStringLiteral("关闭"));
    SortRows();
    ShowRows(true);
    ShowTotals();
}

void TIncomeList::Search()
{
    if (m_grid->EndEdit())
        LoadData(m_declared ? nullptr : m_manager->NewTaxItems().Get());
}

void TIncomeList::SortRows()
{
    QString property;
    const TSortDirection direction = m_layout->StoredSort(property);
    if (direction != sdNone)
        m_manager->GetQueryItems()->SortBy(property, direction == sdAscending);
}

void TIncomeList::ShowRows(bool firstPage)
{
    if (firstPage)
        m_manager->GetPageInfo()->SetPageIndex(1);
    m_grid->SetEmptyText(m_declared
                             ? QStringLiteral("本月没有数据。")
                             : QStringLiteral("没有符合条件的数据。点击【新增】逐条录入，或点击【导入】从文件录入。"));
    m_grid->SetRows(m_manager->GetPageItems());
    m_ui->pnlMainBottom->Show(m_manager->GetPageInfo());
    UpdateButtons();
}

void TIncomeList::ShowTotals()
{
    const auto amount = [](const char *caption, Money value) {
        return QStringLiteral("%1<b>%2</b> 元").arg(QString::fromUtf8(caption), value.ToText());
    };
    m_ui->lblRS->setText(QStringLiteral("申报总人数：<b>%1</b> 人").arg(m_manager->GetCurrentRS()));
    m_ui->lblSRZE->setText(amount("收入总额：", m_manager->GetCurrentSRE()));
    m_ui->lblYNSE->setText(amount("应纳税额：", m_manager->GetCurrentYNSE()));
    m_ui->lblYBTSE->setText(amount("应扣缴税额：", m_manager->GetCurrentYINGKJSE()));
    ArrangeHeader();
    m_changed = true;
}

// The totals stand beside the heading as long as there is room.
void TIncomeList::ArrangeHeader()
{
    m_ui->unitInfo->activate(); // new texts reach the inner layouts only with this
    const int needed = m_ui->heading->sizeHint().width() + 2 * Look::Gap + m_ui->totals->sizeHint().width();
    const bool fits = needed <= contentsRect().marginsRemoved(m_ui->rows->contentsMargins()).width();
    m_ui->unitInfo->setDirection(fits ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom);
    m_ui->pnlUintInfo->setFixedHeight(m_ui->unitInfo->sizeHint().height());
}

void TIncomeList::UpdateButtons()
{
    const IIncomeRows *const rows = m_manager->GetQueryItems();
    const bool hasRows = rows && rows->GetCount() > 0;
    m_ui->btn_Add->setEnabled(!m_declared);
    m_ui->pc_Import->setEnabled(!m_declared);
    m_ui->btn_Del->setEnabled(!m_declared && hasRows);
    m_ui->btn_Modify->setEnabled(!m_declared && hasRows);
    m_ui->pc_Export->setEnabled(hasRows);
}

void TIncomeList::RefreshAfterSave(bool added)
{
    if (added) {
        ShowRows(false);
        const IIncomeRows *const rows = m_manager->GetQueryItems();
        m_grid->Select(rows->GetTaxItem(rows->GetCount() - 1));
    } else {
        m_grid->Refresh();
    }
    ShowTotals();
}

TIncomeEdit &TIncomeList::EditForm()
{
    if (!m_editForm) {
        m_editForm = m_newEditForm();
        m_editForm->OnSaved = [this](bool added) { RefreshAfterSave(added); };
    }
    return *m_editForm;
}

void TIncomeList::Add()
{
    if (!m_grid->EndEdit())
        return;
    EditForm().Prepare(m_manager, nullptr);
    EditForm().Execute(TIncomeEdit::fmNew);
}

void TIncomeList::EditFocusedRow()
{
    if (!m_grid->EndEdit())
        return;
    const std::vector<IBusinessObject *> selected = m_grid->GetSelectedList();
    if (selected.size() > 1)
        return GlobalUIService()->ShowInfo(QStringLiteral("不能修改多条数据！"));
    IBusinessObject *const row = selected.empty() ? m_grid->GetFocusedData() : selected.front();
    if (!row)
        return GlobalUIService()->ShowInfo(QStringLiteral("请选择修改数据！"));
    m_grid->Select(row);
    m_grid->SaveBookmark();
    EditForm().Prepare(m_manager, As<IIncomeRow>(row));
    EditForm().Execute(m_declared ? TIncomeEdit::fmView : TIncomeEdit::fmEdit);
    m_grid->GotoBookmark();
}

void TIncomeList::DeleteRows()
{
    if (!m_grid->EndEdit())
        return;
    IUIService *const ui = GlobalUIService();
    const std::vector<IBusinessObject *> selected = m_grid->GetSelectedList();
    if (selected.empty())
        return ui->ShowInfo(QStringLiteral("请选择要删除的信息！"));
    const Ref<IIncomeRows> rows = m_manager->NewTaxItems();
    QSet<const IIncomeRow *> deleted;
    for (IBusinessObject *object : selected) {
        auto *const row = As<IIncomeRow>(object);
        rows->AddTaxItem(row);
        deleted.insert(row);
    }
    const QString question = selected.size() > 1
        ? QStringLiteral("确认要删除这[%1]条信息？").arg(selected.size())
        : QStringLiteral("确认要删除[%1]这条信息？").arg(As<IIncomeRow>(selected.front())->XM());
    if (!ui->Confirm(question))
        return;
    const int result = m_manager->SaveObjects(rows.Get(), QStringLiteral("SAVETYPE=DELETE;"), ui->GetProgressView());
    ShowErrorInfoResult(QStringLiteral("删除结果"), m_manager->GetErrorInfo(), QStringLiteral("关闭"));
    if (result != 0)
        return;
    IIncomeRows *const loaded = m_manager->GetQueryItems();
    for (int index = loaded->GetCount() - 1; index >= 0; --index) {
        const IIncomeRow *const row = loaded->GetTaxItem(index);
        if (deleted.contains(row) && row->GetRowParam(QStringLiteral("SAVERESULT")) == QLatin1String("1"))
            loaded->Delete(index);
    }
    ShowRows(false);
    ShowTotals();
}

std::unique_ptr<TVSTEditLink> TIncomeList::CreateCellEditor(const TVSTCell &cell)
{
    const auto *const row = As<IIncomeRow>(cell.Row);
    const bool isSummary = row->NSRID() == GetZZLXCodeDict()->GetHzsbSpecialNo();
    if (row->SDXM() == GetSDXMCodeDict()->GetCode0708()
        || (isSummary && m_grid->Columns.GetItem(cell.Column)->PropName == QLatin1String("JMSE")))
        return nullptr;
    return std::make_unique<TPropertyEditLink_TaxBase>(m_manager, [this] { RefreshAfterSave(false); });
}
