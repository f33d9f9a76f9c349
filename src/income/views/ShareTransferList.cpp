/*
 * Shows the month's share transfer records in a grid that can be searched and sorted, and opens
 * the editor for the one clicked. The manager's list is the source: ShowRecords filters it into a
 * fresh list, sorts that by the remembered column and hands it to the grid. Searching, sorting and
 * showing the view again all go through ShowRecords, so filter and order survive each of them.
 * Showing the view also queues a clean-up of invalid records, which runs after the grid has been
 * filled.
 */
#include "ShareTransferList.h"

#include "Declaration.h"
#include "Pages.h"
#include "controls/forms/Exported.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "frame/TextFiles.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "ui_ShareTransferList.h"

namespace {

// The order must match the entries of the combo box, because IsShown compares its current index
// with these values.
enum TFillFilter { AllRecords, Unfilled, Filled }; // the entries of the search box

bool HasRows(const IGQZR_Item &record)
{
    // Having at least one contract row is what counts as filled in, for the filter, the state
    // column and the link's wording alike.
    return record.GetMXItems()->GetCount() > 0;
}

// Into a folder of the company and month below the one that the user chooses.
void ExportTransfers()
{
    IUIService *const ui = GlobalUIService();
    QString folder;
    // Cancelling the choice of folder ends the export without a message.
    if (!ui->SelectFolder(folder, QStringLiteral("个人股东股权转让信息")))
        return;
    // Both values go into one arg call, so a percent sign in the company's name is not taken for
    // the second placeholder.
    folder += u'/'
        + FileNamePart(QStringLiteral("%1_%2_个人股东股权转让信息表")
                           .arg(GlobalKjywrInfo()->KJYWRMC(), MonthCaption(Declarations()->GetSDYF())));
    IGQZRFB_Manager *const manager = ShareTransferManager();
    // Exports the manager's whole list, whatever the search box currently hides in the grid. Zero
    // means success; otherwise the manager's error info holds the text to show.
    const int result = manager->ExportObjects(manager->GetGQZRItems(), folder, 0, ui->GetProgressView());
    if (result == 0)
        ShowExported(folder, QStringLiteral("保存成功。"));
    else
        ui->ShowInfo(manager->GetErrorInfo()->GetMessage());
}

} // namespace

int ShowGQZRFB(ViewId sender)
{
    return OpenView<Tfrm_GQZRFBMain>("ShowGQZRFB", sender);
}

Tfrm_GQZRFBMain::Tfrm_GQZRFBMain(ViewId sender)
    : Tfrm_CustomedViewer(QStringLiteral("frm_GQZRFBMain")), m_ui(std::make_unique<Ui::ShareTransferList>()),
      m_sender(sender)
{
    m_ui->setupUi(this);
    m_ui->lblBBInfo->setFont(Look::Font(16, true));
    CreateGrid();

    connect(m_ui->KRVSpeedButton1, &QAbstractButton::clicked, this, &QWidget::close);
    connect(m_ui->btnExport, &QAbstractButton::clicked, this,
            [this] { Handle("Tfrm_GQZRFBMain.btnExportClick", &ExportTransfers); });
    connect(m_ui->btn1, &QAbstractButton::clicked, this,
            [this] { Handle("Tfrm_GQZRFBMain.btn1Click", [this] { ShowRecords(); }); });
    ConnectSearch(m_ui->pnlSearch, m_ui->btn_Find, m_ui->btn1, m_ui->btnClear);
}

// The message is posted rather than sent, so the sender handles it later from its event loop, when
// this view is already being torn down.
Tfrm_GQZRFBMain::~Tfrm_GQZRFBMain()
{
    PostViewMessage(m_sender, dmDataChanged, 0);
}

void Tfrm_GQZRFBMain::CreateGrid()
{
    m_grid = new TVSTGridViewer(m_ui->pnlClient);
    TVstUtils::InitVst(m_grid, false, false);
    constexpr struct {
        const char *caption;
        const char *property;
        int width;
    } columns[] = {
        {"工号", "GH", 100},
        {"姓名", "XM", 110},
        {"证件类型", "ZZLX", 120},
        {"证件号码", "ZZHM", 180},
        {"被投资企业名称", "BTZQYMC", 160},
        {"填写状态", "TXZT", 100},
        {"操作", "CZ", 80},
    };
    // The property name is the key for the rest of the view: GetCellText, sorting and the
    // auto-sized column find columns by it, so the entries can be reordered but not renamed alone.
    for (const auto &[caption, property, width] : columns) {
        TVSTColumn column = PlainColumn(caption, width);
        column.PropName = QString::fromLatin1(property);
        column.SortType = stText;
        column.Links = column.PropName == QLatin1String("CZ");
        m_grid->Columns.Add(column);
    }
    m_grid->BuildColumns();
    m_grid->SetAutoSizeColumn(m_grid->Columns.IndexOfPropName(QStringLiteral("BTZQYMC")), 160);
    m_grid->SetAllowSort(true);

    m_grid->OnGetText = [this](const TVSTCell &cell) { return GetCellText(cell); };
    m_grid->OnLinkClick = [this](const TVSTCell &cell, const QString &) { Edit(cell.Row); };
    m_grid->OnDblClick = [this](const TVSTCell &cell) { Edit(cell.Row); };
    // The grid reports just the choice of column. It is stored so that later calls of ShowRecords,
    // for example after a search, keep the same order.
    m_grid->OnSort = [this](const TVSTColumn &column, bool ascending) {
        m_sortColumn = column.PropName;
        m_ascending = ascending;
        Handle("Tfrm_GQZRFBMain.VSTSortEvent", [this] { ShowRecords(); });
    };
}

void Tfrm_GQZRFBMain::showEvent(QShowEvent *event)
{
    Tfrm_CustomedViewer::showEvent(event);
    // Spontaneous events come from the window system, as when a minimised window is restored;
    // reloading then would be needless.
    if (event->spontaneous())
        return;
    Handle("Tfrm_GQZRFBMain.FormShow", [this] {
        m_ui->lblSDYF->setText(MonthCaption(Declarations()->GetSDYF()));
        m_ui->btnExport->setEnabled(ShareTransferManager()->GetGQZRItems()->GetCount() > 0);
        ShowRecords();
        m_grid->Main()->setFocus();
    });
    // Being queued, the call waits until control is back in the event loop, so its progress and
    // message don't hold up this handler. With the view as context object, it is dropped if the
    // view is destroyed first.
    QMetaObject::invokeMethod(
        this, [this] { Handle("Tfrm_GQZRFBMain.DeleteInvalid", [this] { DeleteInvalidRecords(); }); },
        Qt::QueuedConnection); // once the view has been painted
}

void Tfrm_GQZRFBMain::ShowRecords()
{
    const IGQZR_Items *const records = ShareTransferManager()->GetGQZRItems();
    // Filtering and sorting work on a separate list, so the manager's own list keeps its contents
    // and order.
    const Ref<IGQZR_Items> shown = ShareTransferManager()->NewGQZRItems();
    for (int index = 0; index < records->GetCount(); ++index) {
        if (IsShown(*records->GetItem(index)))
            shown->Add(records->GetItem(index));
    }
    // Until a column has been chosen for sorting, the records keep the manager's order.
    if (!m_sortColumn.isEmpty())
        As<ISortIntf>(shown.Get())->Sort(m_sortColumn, m_ascending);
    m_grid->SetRows(shown.Get());
}

// Of the texts to search for, the last one that was entered counts, in any of the three columns.
bool Tfrm_GQZRFBMain::IsShown(const IGQZR_Item &record) const
{
    // With Unfilled chosen, a record with two rows gives true != false and is hidden, while one
    // without rows gives false != false and passes on to the text search.
    const int filter = m_ui->cbxEdtTXZT->currentIndex();
    if (filter != AllRecords && HasRows(record) != (filter == Filled))
        return false;
    // If the fields are blank this stays empty, and since each string contains the empty one, the
    // record is shown.
    QString wanted;
    for (const TKRVEdit *edit : {m_ui->edtEdtGH, m_ui->edtEdtXM, m_ui->edtEdtZZHM}) {
        if (const QString text = edit->text().trimmed(); !text.isEmpty())
            wanted = text;
    }
    const QStringList texts{record.GH(), record.XM(), record.ZZHM()};
    return std::any_of(texts.begin(), texts.end(),
                       [&](const QString &text) { return text.contains(wanted, Qt::CaseInsensitive); });
}

// Once the month is declared they stay: they back the declaration.
void Tfrm_GQZRFBMain::DeleteInvalidRecords()
{
    IGQZRFB_Manager *const manager = ShareTransferManager();
    IGQZR_Items *const invalid = manager->GetInvalidItems();
    if (invalid->GetCount() == 0 || Declarations()->IsDeclared())
        return;
    IUIService *const ui = GlobalUIService();
    // The list is emptied only after the manager reports success, so after a failure the records
    // are still there to be tried again the next time the view is shown.
    if (manager->SaveObjects(invalid, true, ui->GetProgressView()) != 0) {
        ui->ShowInfo(manager->GetErrorInfo()->GetMessage());
        return;
    }
    invalid->Clear();
    ui->ShowInfo(QStringLiteral("个人股东股权转让附表本月存在无效数据，已经自动清除。"));
}

// The document type is stored as a code and translated through the dictionary; state and link text
// are worked out from the rows. Other columns show the property itself.
QString Tfrm_GQZRFBMain::GetCellText(const TVSTCell &cell) const
{
    const auto &record = *As<IGQZR_Item>(cell.Row);
    const QString &property = m_grid->Columns.GetItem(cell.Column)->PropName;
    if (property == QLatin1String("ZZLX"))
        return GetZZLXCodeDict()->GetNameByCode(record.ZZLX());
    if (property == QLatin1String("TXZT"))
        return HasRows(record) ? QStringLiteral("已填写") : QStringLiteral("未填写");
    if (property == QLatin1String("CZ"))
        return HasRows(record) ? QStringLiteral("查看") : QStringLiteral("填写");
    return m_grid->PropertyText(cell);
}

// The editor is told which record to open by its GQZRWYID rather than by its position, since
// filtering and sorting make grid positions differ from those in the manager's list.
void Tfrm_GQZRFBMain::Edit(IBusinessObject *row)
{
    QString parameters;
    GetBaseFuncs()->SetValue(parameters, QStringLiteral("PreHandle"), QString::number(Id()));
    GetBaseFuncs()->SetValue(parameters, QStringLiteral("GQZRWYID"), As<IGQZR_Item>(row)->GQZRWYID());
    CallFunc(ThisDeclaration().ShareTransferEditor, parameters, Id());
}
