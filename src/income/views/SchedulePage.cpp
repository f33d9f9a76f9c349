#include "SchedulePage.h"

#include "Declaration.h"
#include "ScheduleParts.h"
#include "controls/forms/ExportOption.h"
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

enum TColumn { ItemColumn = 4, AmountColumn = 5, StateColumn = 6, OperationColumn = 7 };

const QString Workbook = QStringLiteral("导出EXCEL文件（*.xls）|*.xls");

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
        if (property == QLatin1String("TXZT"))
            return QString::number(row.State);
        return GetPersonText(row.Person, property);
    }
    void SetValue(IBusinessObject *, const QString &, const PropertyValue &) override { }

private:
    const TSchedule &m_schedule;
};

TVSTColumn Column(const char *caption, const char *property, int width, TVSTSortType sort = stText)
{
    TVSTColumn column = PlainColumn(caption, width, sort == stNumber ? Qt::AlignRight : Qt::AlignLeft);
    column.PropName = QString::fromUtf8(property);
    column.SortType = sort;
    return column;
}

} // namespace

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
    PostViewMessage(m_sender, dmDataChanged);
}

void TSchedulePage::InitForm()
{
    setWindowTitle(m_texts.Title);
    m_ui->lblBBInfo->setText(m_texts.Title);
    m_ui->lblBBInfo->setFont(Look::Font(16, true));
    m_ui->cbxEdtTXZT->SetRelateItems(QStringLiteral("0\n1\n2\n3"));
    m_ui->cbxEdtTXZT->setItemText(fsPartly, m_texts.Partly);
    m_ui->pnlBottom->setVisible(m_texts.HasNextStep);
    m_ui->btnEdit->setVisible(m_texts.HasEditButton);
    const std::vector<QString> kinds = m_schedule->Kinds();
    m_ui->btnJSSX->setText(kinds.front());
    m_ui->btnMSSX->setText(kinds.back());

    m_ui->pc_Import->SetButtonKind(TKRVSpeedButton::mbkClose);
    m_ui->pc_Import->setVisible(!m_texts.TemplateName.isEmpty());
    m_ui->btnExport->setVisible(!m_texts.ExportName.isEmpty());
    m_ui->pc_Import->AddItem({m_texts.ImportEntry, QStringLiteral("pmImportFile")});
    m_ui->pc_Import->AddItem({QStringLiteral("模板下载"), QStringLiteral("pmDownload")});
    connect(m_ui->pc_Import, &TPopControl::PopSelect, this, [this](const TPopRec &entry) {
        Handle("TSchedulePage.pcImportPopSelect",
               [&] { entry.Code == QLatin1String("pmImportFile") ? Import() : DownloadTemplate(); });
    });

    const auto on = [this](QAbstractButton *button, const char *operation, auto handler) {
        connect(button, &QAbstractButton::clicked, this, [=] { Handle(operation, handler); });
    };
    on(m_ui->btnJSSX, "TSchedulePage.btnJSSXClick", [this] { ShowKind(0); });
    on(m_ui->btnMSSX, "TSchedulePage.btnMSSXClick", [this] { ShowKind(1); });
    on(m_ui->btnSearch, "TSchedulePage.btnSearchClick", [this] { ShowKind(m_kind); });
    on(m_ui->btnExport, "TSchedulePage.btnExportClick", [this] { Export(); });
    on(m_ui->btnEdit, "TSchedulePage.btnEditClick", [this] {
        if (m_grid->GetFocusedData())
            Edit(m_grid->GetFocusedData());
        else if (m_grid->RowCount() > 0)
            GlobalUIService()->ShowInfo(
                QStringLiteral("请选择需要修改的%1。").arg(m_schedule->Kinds()[static_cast<size_t>(m_kind)]));
    });
    on(m_ui->KRVSpeedButton1, "TSchedulePage.KRVSpeedButton1Click", [this] {
        SendViewMessage(m_sender, dmGoToStep, 3);
        close();
    });
    connect(m_ui->btnBack, &QAbstractButton::clicked, this, &QWidget::close);
    ConnectSearch(m_ui->pnlSearch, m_ui->btn_Find, m_ui->btnSearch, m_ui->btnClear);
}

void TSchedulePage::BuildGrid()
{
    m_grid = new TVSTGridViewer(m_ui->pnlMain);
    m_grid->setObjectName(QStringLiteral("VSTJMSX"));
    TVstUtils::InitVst(m_grid, false, false);
    m_grid->SetAllowSort(true);
    m_grid->SetValueObject(MakeRef<TScheduleValues>(*m_schedule));
    m_grid->SetColumns({
        Column("工号", "GH", 80),
        Column("姓名", "XM", 100),
        Column("证件类型", "ZZLX", 120),
        Column("证件号码", "ZZHM", 170),
        Column("所得项目", "SDXM", 200),
        Column("", "JE", 130, stNumber),
        Column("填写状态", "TXZT", 100),
        PlainColumn("操作", 70),
    });
    m_grid->Columns.GetItem(ItemColumn)->Visible = m_schedule->HasIncomeItems();
    m_grid->Columns.GetItem(OperationColumn)->Links = true;
    m_grid->OnGetText = [this](const TVSTCell &cell) { return CellText(cell); };
    m_grid->OnPaintText = [this](const TVSTCell &cell, QPainter &painter) {
        if (cell.Column == StateColumn)
            painter.setPen(GetFillStateColor(CellText(cell)));
    };
    m_grid->OnLinkClick = [this](const TVSTCell &cell, const QString &) {
        Handle("TSchedulePage.VSTMainMouseUp", [&] { Edit(cell.Row); });
    };
    m_grid->OnDblClick = [this](const TVSTCell &cell) { // and Enter
        Handle("TSchedulePage.VSTMainDblClick", [&] { Edit(cell.Row); });
    };
}

void TSchedulePage::showEvent(QShowEvent *event)
{
    Tfrm_CustomedViewer::showEvent(event);
    if (!event->spontaneous())
        m_tmrInit.start(); // once the view has been painted
}

void TSchedulePage::Load()
{
    m_declared = !m_schedule->IsOpen();
    m_ui->lblSDYF->setText(MonthCaption(m_schedule->Month()));
    m_ui->pc_Import->setEnabled(!m_declared);
    m_ui->btnEdit->setEnabled(!m_declared);
    const bool hasTabs = m_schedule->Kinds().size() > 1;
    m_ui->pnlHint->setVisible(hasTabs);
    if (!m_schedule->Load())
        return;
    if (m_kind < 0 || (m_kind == 1 && !hasTabs)) {
        const bool onlyFirst =
            !hasTabs || (m_schedule->Records(1)->GetCount() == 0 && m_schedule->Records(0)->GetCount() > 0);
        m_kind = onlyFirst ? 0 : 1;
    }
    ShowKind(m_kind);
    m_grid->Main()->setFocus();
}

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

void TSchedulePage::ShowKind(int kind)
{
    const IItems *const records = m_schedule->Records(kind);
    std::vector<IBusinessObject *> wanted;
    for (int index = 0; index < records->GetCount(); ++index) {
        if (auto *const record = records->At<IBusinessObject>(index); IsWanted(m_schedule->Describe(*record)))
            wanted.push_back(record);
    }
    m_kind = kind;
    (kind == 1 ? m_ui->btnMSSX : m_ui->btnJSSX)->SetActive(true);
    const QString caption = m_schedule->Kinds()[static_cast<size_t>(kind)];
    if (TVSTColumn &amount = *m_grid->Columns.GetItem(AmountColumn); amount.Caption != caption) {
        amount.Caption = caption;
        m_grid->BuildColumns();
    }
    m_grid->SetAutoSizeColumn(m_schedule->HasIncomeItems() ? ItemColumn : ItemColumn - 1, 150);
    m_grid->SetRows(wanted);
    ShowTotals();
}

// Who has filled in something, and for how much.
void TSchedulePage::ShowTotals()
{
    const std::vector<QString> kinds = m_schedule->Kinds();
    const std::pair<QLabel *, QLabel *> labels[] = {{m_ui->lbJSRS, m_ui->lbJSJE}, {m_ui->lbMSRS, m_ui->lbMSJE}};
    for (size_t kind = 0; kind < kinds.size(); ++kind) {
        QSet<QString> persons;
        Money total;
        const IItems *const records = m_schedule->Records(static_cast<int>(kind));
        for (int index = 0; index < records->GetCount(); ++index) {
            const TScheduleRow row = m_schedule->Describe(*records->At<IBusinessObject>(index));
            if (row.State == fsUnfilled)
                continue;
            persons.insert(row.Nsrid.toUpper());
            total += row.Amount;
        }
        labels[kind].first->setText(QStringLiteral("填写人数：<b>%1</b> 人").arg(persons.size()));
        labels[kind].second->setText(QStringLiteral("%1：<b>%2</b> 元").arg(kinds[kind], total.ToText()));
    }
    m_ui->pnlJSTotal->setVisible(m_kind == 0);
    m_ui->pnlMSTotal->setVisible(m_kind == 1);
}

QString TSchedulePage::StateCaption(int state) const
{
    return state == fsPartly ? m_texts.Partly : GetTXZTCaption(state);
}

QString TSchedulePage::CellText(const TVSTCell &cell) const
{
    if (cell.Column == StateColumn)
        return StateCaption(m_schedule->Describe(*cell.Row).State);
    if (cell.Column != OperationColumn)
        return m_grid->PropertyText(cell);
    const bool finished = m_declared || m_schedule->Describe(*cell.Row).State == fsFilled;
    return finished ? QStringLiteral("查看") : QStringLiteral("填写");
}

// The dialog steps through the records as they are sorted here.
void TSchedulePage::Edit(const IBusinessObject *record)
{
    if (const QString hint = m_schedule->HintBeforeEdit(m_schedule->Describe(*record)); !hint.isEmpty())
        GlobalUIService()->ShowInfo(hint);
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
    position = ShowScheduleEdit(*form, records, position, [this] {
        PostViewMessage(m_sender, dmDataChanged, 1);
        ShowTotals();
        m_grid->Refresh();
    });
    m_grid->Select(m_grid->Row(position));
}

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
    if (records->GetCount() == 0)
        return ShowErrorInfoResult(QStringLiteral("导入结果"), error, QStringLiteral("关闭"));
    if (GlobalUIService()->ShowResultList(TakeReport(error), QStringLiteral("继续导入;取消"), QStringLiteral("结果"))
        != 1)
        return;
    error->Clear();
    if (m_schedule->Save(records.Get(), progress) != 0)
        return GlobalUIService()->ShowInfo(QStringLiteral("导入失败"));
    if (const QString notice = error->GetMessage(); !notice.isEmpty())
        GlobalUIService()->ShowResultList(notice, QStringLiteral("保存;关闭"), QStringLiteral("结果"));
    else
        GlobalUIService()->ShowInfo(QStringLiteral("导入成功"));
    PostViewMessage(m_sender, dmDataChanged, 1);
    Load();
}

void TSchedulePage::ShowOutcome(int result)
{
    if (result == 0)
        GlobalUIService()->ShowInfo(QStringLiteral("导出成功。"));
    else if (!m_schedule->Error()->GetMessage().isEmpty())
        ShowErrorInfoResult(QStringLiteral("导出结果"), m_schedule->Error(), QStringLiteral("关闭"));
    else
        GlobalUIService()->ShowInfo(QStringLiteral("导出失败。"));
}

void TSchedulePage::DownloadTemplate()
{
    QString file = FileNamePart(m_texts.TemplateName);
    if (AskExportFile(file, QStringLiteral("保存"), Workbook, QStringLiteral(".xls")))
        ShowOutcome(m_schedule->WriteTemplate(file, GlobalUIService()->GetProgressView()));
}

void TSchedulePage::Export()
{
    int count = 0;
    for (size_t kind = 0; kind < m_schedule->Kinds().size(); ++kind)
        count += m_schedule->Records(static_cast<int>(kind))->GetCount();
    const QString month = MonthCaption(m_schedule->Month());
    if (count == 0)
        return GlobalUIService()->ShowInfo(m_texts.NothingToExport.arg(month));
    Ref<IExportInfo> info = CreateExportInfo();
    info->SetFileName(FileNamePart(QString(m_texts.ExportName)
                                       .replace(QLatin1String("%1"), GetGlobalVars()->GetKjywrInfo()->KJYWRMC())
                                       .replace(QLatin1String("%2"), month)));
    if (ShowExportFBOption(m_texts.ExportTitle, info, Workbook) == 0)
        ShowOutcome(m_schedule->Export(info.Get(), GlobalUIService()->GetProgressView()));
}
