/*
 * Lists the month's reduction summaries of one kind, tax reductions or exempt income, and opens
 * the editor on them. A timer started by showEvent runs Load, which prepares the manager for the
 * month, picks a kind the first time and passes it to ShowKind. ShowKind has Query fill m_summarys
 * by the search fields, gives them to the grid and shows the totals. Edit hands the rows to the
 * dialog in their shown order and then selects the one where the user ended. The sender gets a
 * message when he goes on to the next step, and another when the view is destroyed.
 */
#include "ReductionList.h"

#include "Declaration.h"
#include "Pages.h"
#include "ReductionEdit.h"
#include "ScheduleParts.h"
#include "Schedules.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/ISysConfig.h"
#include "ui_ReductionList.h"

#include <QPainter>
#include <QSet>
#include <QTreeView>

namespace {

// Positions in the list that BuildGrid gives to SetColumns, counted from 0: 所得项目 is the fifth
// column and so 4. Whoever moves or inserts a column there has to change these too, or the link,
// the state colour and the changing caption land on the wrong column.
enum TColumn { ItemColumn = 4, AmountColumn = 5, StateColumn = 6, OperationColumn = 7 };

// What the list shows of a summary and its person, who may have left the register.
class TJMSummaryValueObject final : public TInterfacedObject, public IPropValueObject {
public:
    PropertyValue GetValue(IBusinessObject *row, const QString &property) override
    {
        const IKRV_JMSummary &summary = *As<IKRV_JMSummary>(row);
        if (property == QLatin1String("SDXM"))
            return GetSDXMCodeDict()->GetNameByCode(summary.SDXM());
        if (property == QLatin1String("JMJE"))
            return summary.JMJE();
        if (property == QLatin1String("TXZT"))
            return GetTXZTCaption(summary.GetTXZT());
        return GetPersonText(summary.GetNsr(), property);
    }
    void SetValue(IBusinessObject *, const QString &, const PropertyValue &) override { }
};

TVSTColumn Column(const char *caption, const char *property, int width, TVSTSortType sort = stText)
{
    TVSTColumn column = PlainColumn(caption, width, sort == stNumber ? Qt::AlignRight : Qt::AlignLeft);
    column.PropName = QString::fromLatin1(property);
    column.SortType = sort;
    return column;
}

// Who has filled in something, and for how much.
void ShowTotal(const IKRV_JMSummarys &summarys, const QString &caption, QLabel &persons, QLabel &amount)
{
    // One person can have summaries for several income items, so the set counts an NSRID once,
    // whatever its case. Two filled summaries of one person with 100 and 50 give 1 person and 150.
    QSet<QString> filled;
    Money total;
    for (int index = 0; index < summarys.GetCount(); ++index) {
        const IKRV_JMSummary &summary = *summarys.GetItem(index);
        // An unfilled summary counts for neither figure, even if it already has an amount.
        if (summary.GetTXZT() == fsUnfilled)
            continue;
        filled.insert(summary.NSRID().toUpper());
        total += summary.JMJE();
    }
    persons.setText(QStringLiteral("填写人数：<b>%1</b> 人").arg(filled.size()));
    amount.setText(QStringLiteral("%1：<b>%2</b> 元").arg(caption, total.ToText()));
}

} // namespace

int ShowJMXXList(ViewId sender)
{
    return OpenView<TfrmJMSXMgr>("ShowJMXXList", sender);
}

TfrmJMSXMgr::TfrmJMSXMgr(ViewId sender)
    : Tfrm_CustomedViewer(QStringLiteral("frmJMSXMgr")), m_ui(std::make_unique<Ui::ReductionList>()),
      m_manager(ReductionManager()), m_summarys(m_manager->NewJMSummarys()), m_sender(sender)
{
    setObjectName(QStringLiteral("frmJMSXMgr"));
    m_ui->setupUi(this);
    InitForm();
    BuildGrid();
    ShowTotals();
    m_tmrInit.setSingleShot(true);
    m_tmrInit.setInterval(1);
    connect(&m_tmrInit, &QTimer::timeout, this, [this] { Handle("TfrmJMSXMgr.tmrInitTimer", [this] { Load(); }); });
}

TfrmJMSXMgr::~TfrmJMSXMgr()
{
    PostViewMessage(m_sender, dmDataChanged);
}

void TfrmJMSXMgr::InitForm()
{
    m_ui->lblBBInfo->setFont(Look::Font(16, true));
    m_ui->cbxEdtTXZT->SetRelateItems(QStringLiteral("0\n1\n2\n3"));

    m_ui->pc_Import->SetButtonKind(TKRVSpeedButton::mbkClose);
    m_ui->pc_Import->AddItem({QStringLiteral("导入文件"), QStringLiteral("N_Import")});
    m_ui->pc_Import->AddItem({QStringLiteral("模板下载"), QStringLiteral("N_MBXZ")});
    connect(m_ui->pc_Import, &TPopControl::PopSelect, this,
            [](const TPopRec &entry) { ShowNotProvided(entry.Caption); });
    connect(m_ui->btnExport, &QAbstractButton::clicked, this, [this] { ShowNotProvided(m_ui->btnExport->text()); });

    const auto on = [this](QAbstractButton *button, const char *operation, auto handler) {
        connect(button, &QAbstractButton::clicked, this, [=] { Handle(operation, handler); });
    };
    on(m_ui->btnJSSX, "TfrmJMSXMgr.btnJSSXClick", [this] { ShowKind(Reduced); });
    on(m_ui->btnMSSX, "TfrmJMSXMgr.btnMSSXClick", [this] { ShowKind(Exempt); });
    on(m_ui->btnSearch, "TfrmJMSXMgr.btnSearchClick", [this] { ShowKind(m_kind); });
    on(m_ui->KRVSpeedButton1, "TfrmJMSXMgr.KRVSpeedButton1Click", [this] { GoOn(); });
    connect(m_ui->btnBack, &QAbstractButton::clicked, this, &QWidget::close);
    ConnectSearch(m_ui->pnlSearch, m_ui->btn_Find, m_ui->btnSearch, m_ui->btnClear);
}

void TfrmJMSXMgr::BuildGrid()
{
    m_grid = new TVSTGridViewer(m_ui->pnlMain);
    m_grid->setObjectName(QStringLiteral("VSTJMSX"));
    TVstUtils::InitVst(m_grid, false, false);
    m_grid->SetAllowSort(true);
    m_grid->SetValueObject(MakeRef<TJMSummaryValueObject>());
    m_grid->SetColumns({
        Column("工号", "GH", 80),
        Column("姓名", "XM", 100),
        Column("证件类型", "ZZLX", 110),
        Column("证件号码", "ZZHM", 170),
        Column("所得项目", "SDXM", 200),
        Column("减免税额", "JMJE", 110, stNumber),
        Column("填写状态", "TXZT", 100),
        PlainColumn("操作", 70),
    });
    m_grid->Columns.GetItem(OperationColumn)->Links = true;
    m_grid->OnGetText = [this](const TVSTCell &cell) { return CellText(cell); };
    m_grid->OnPaintText = [this](const TVSTCell &cell, QPainter &painter) {
        if (cell.Column == StateColumn)
            painter.setPen(GetFillStateColor(CellText(cell)));
    };
    m_grid->OnLinkClick = [this](const TVSTCell &cell, const QString &) {
        Handle("TfrmJMSXMgr.VSTJMSXMouseUp", [&] { Edit(cell.Row); });
    };
    m_grid->OnDblClick = [this](const TVSTCell &cell) { // and Enter
        Handle("TfrmJMSXMgr.VSTJMSXDblClick", [&] { Edit(cell.Row); });
    };
}

void TfrmJMSXMgr::showEvent(QShowEvent *event)
{
    Tfrm_CustomedViewer::showEvent(event);
    // A spontaneous show comes from the window system, as when a minimised window is restored, and
    // doesn't load again.
    if (!event->spontaneous())
        m_tmrInit.start(); // once the view has been painted
}

void TfrmJMSXMgr::Load()
{
    const QString month = Declarations()->GetSDYF();
    // Has to come before IsDeclared(), which could otherwise answer from what was known earlier.
    Declarations()->ClearDeclareInfo();
    m_declared = Declarations()->IsDeclared();
    m_ui->lblSDYF->setText(MonthCaption(month));
    m_ui->pc_Import->setEnabled(!m_declared);
    const bool exemptIncome = GlobalSysConfig()->MSEnabled();
    m_ui->pnlHint->setVisible(exemptIncome);
    // A failure is shown but doesn't end the loading: the kind is still chosen and the query still
    // runs.
    if (m_manager->Init(month, QStringLiteral("FORCEUPDATE")) != 0)
        ShowErrorInfo(m_manager->GetErrorInfo());
    // Chosen only once, so that coming back keeps the kind the user was on. With exempt income
    // enabled, 0 exempt and 3 reduced summaries give Reduced, while 0 and 0, or 2 and 3, give
    // Exempt. Without it the result is Reduced in every case.
    if (m_kind == None) {
        const bool onlyReduced =
            m_manager->GetMSSDSummarys()->GetCount() == 0 && m_manager->GetJMSESummarys()->GetCount() > 0;
        m_kind = exemptIncome && !onlyReduced ? Exempt : Reduced;
    }
    ShowKind(m_kind);
    m_grid->Main()->setFocus();
}

void TfrmJMSXMgr::ShowKind(TKind kind)
{
    // The query comes before any change to the view: when it fails, m_kind, the active button and
    // the caption stay as they were.
    if (!Query(kind))
        return;
    m_kind = kind;
    (kind == Exempt ? m_ui->btnMSSX : m_ui->btnJSSX)->SetActive(true);
    // The amount column is named after the kind, and the columns are built again only when that
    // name changes.
    if (TVSTColumn &amount = *m_grid->Columns.GetItem(AmountColumn); amount.Caption != GetJMFSCaption(kind == Exempt)) {
        amount.Caption = GetJMFSCaption(kind == Exempt);
        m_grid->BuildColumns();
    }
    m_grid->SetAutoSizeColumn(ItemColumn, 150);
    m_grid->SetRows(m_summarys.Get());
    ShowTotals();
}

bool TfrmJMSXMgr::Query(TKind kind)
{
    if (CleanReductions() == TCleaning::Failed)
        return false;
    const Ref<IKRV_JMQueryCondition> condition = m_manager->NewJMQueryCondition();
    condition->SetJMFS(kind);
    condition->SetTXZT(m_ui->cbxEdtTXZT->currentData().toInt());
    condition->SetGH(m_ui->edtEdtGH->text().trimmed());
    condition->SetXM(m_ui->edtEdtXM->text().trimmed());
    condition->SetZZHM(m_ui->edtEdtZZHM->text().trimmed());
    if (m_manager->LoadObjects(condition.Get(), m_summarys, GlobalUIService()->GetProgressView()) == 0)
        return true;
    LogMessage(QStringLiteral("获取减免事项失败：") + m_manager->GetErrorInfo()->GetMessage());
    return false;
}

void TfrmJMSXMgr::ShowTotals()
{
    // Both kinds are counted over the manager's lists and not over the rows found, so a search
    // doesn't narrow the figures. Only the panel of the shown kind is visible; while m_kind is
    // still None, as in the constructor, neither is.
    ShowTotal(*m_manager->GetJMSESummarys(), GetJMFSCaption(false), *m_ui->lbJSRS, *m_ui->lbJSJE);
    ShowTotal(*m_manager->GetMSSDSummarys(), GetJMFSCaption(true), *m_ui->lbMSRS, *m_ui->lbMSJE);
    m_ui->pnlJSTotal->setVisible(m_kind == Reduced);
    m_ui->pnlMSTotal->setVisible(m_kind == Exempt);
}

QString TfrmJMSXMgr::CellText(const TVSTCell &cell) const
{
    if (cell.Column != OperationColumn)
        return m_grid->PropertyText(cell);
    // In a declared month nothing can be filled in, so each row offers 查看; otherwise a summary
    // that isn't fsFilled, also one that is only begun, offers 填写.
    const bool finished = m_declared || As<IKRV_JMSummary>(cell.Row)->GetTXZT() == fsFilled;
    return finished ? QStringLiteral("查看") : QStringLiteral("填写");
}

// The dialog steps through the rows as they are sorted here.
void TfrmJMSXMgr::Edit(const IBusinessObject *row)
{
    std::vector<IKRV_JMSummary *> summarys;
    int position = 0;
    for (int index = 0; index < m_grid->RowCount(); ++index) {
        summarys.push_back(As<IKRV_JMSummary>(m_grid->Row(index)));
        if (m_grid->Row(index) == row)
            position = index;
    }
    // The callback runs while the dialog is still open, so the totals and states behind it are up
    // to date before the user steps on.
    position = ShowJMSXEdit(summarys, position, [this] {
        ShowTotals();
        m_grid->Refresh();
    });
    // The user may have stepped on, so this is the row where he ended and not the one he opened.
    m_grid->Select(m_grid->Row(position));
}

void TfrmJMSXMgr::GoOn()
{
    // Goes out before the view closes; the destructor posts dmDataChanged as well.
    SendViewMessage(m_sender, dmGoToStep, 3);
    close();
}
