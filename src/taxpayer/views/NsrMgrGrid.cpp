/*
 * Shows the register's rows in a grid, decides what a click on a cell does, and carries out the
 * commands that add, edit, delete, hide or show persons. The grid is built once by the
 * constructor; InitColumns then gives it a layout for the tab in m_foreign, and must have run
 * before ApplySavedSort, which reads m_layout. Commands that change persons go through m_persons
 * and then reload, show the page again or refresh, so that grid, menu and counters follow the
 * data.
 */
#include "AddSFZYCRYView.h"
#include "DeclareConfirmation.h"
#include "NsrEditView.h"
#include "NsrMgrView.h"
#include "NsrPlxg.h"
#include "Public.h"
#include "controls/fields/KRVSpeedButton.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/style/Look.h"
#include "frame/CommonObjects.h"
#include "frame/PropertyText.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IPageInfo.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/IUserConfig.h"
#include "ui_NsrMgrView.h"

#include <QPainter>
#include <QTreeView>
#include <QVBoxLayout>

// The grid of the register and what can be done with its rows.

namespace {

const QString Close = QStringLiteral("关闭");

void ShowInfo(const QString &message)
{
    GlobalUIService()->ShowInfo(message);
}

} // namespace

// Runs in the constructor, while m_layout is still null. The handlers look up column and manager
// only when the grid calls them, so they serve both tabs without being set again.
void TfrmNsrMgrView::AutoCreateVST()
{
    m_grid = new TVSTGridViewer(m_ui->pnlGrid);
    TVstUtils::InitVst(m_grid, true, false);
    m_grid->SetEmptyText(QStringLiteral("还没有符合条件的人员，请点击【添加】或【导入】登记人员。"));
    m_download = new TKRVSpeedButton(QStringLiteral("从税务局下载人员"));
    m_download->setObjectName(QStringLiteral("btnDownload"));
    m_download->hide();
    // The layout lies on the viewport, so the button floats over the empty grid. The stretches
    // split the spare height 3 to 2: of 500 pixels, 300 go above the button and 200 below.
    auto *middle = new QVBoxLayout(m_grid->Main()->viewport());
    middle->addStretch(3);
    middle->addWidget(m_download, 0, Qt::AlignHCenter);
    middle->addStretch(2);
    On(m_download, "TfrmNsrMgrView.btnDownloadClick", &TfrmNsrMgrView::DownloadPersons);
    m_grid->OnGetText = [this](const TVSTCell &cell) {
        return m_persons->GetPropDisplayText(As<INsrItem>(cell.Row), m_grid->Columns.GetItem(cell.Column)->PropName);
    };
    m_grid->OnPaintText = [this](const TVSTCell &cell, QPainter &painter) {
        const QString &property = m_grid->Columns.GetItem(cell.Column)->PropName;
        if (property == QLatin1String("SBZT") && As<INsrItem>(cell.Row)->SBZT() == nssFailed)
            painter.setPen(QColor(Look::ErrorText));
    };
    // The row is selected first because ModifyNSR takes no argument and asks the grid which rows
    // to edit.
    const auto open = [this](const TVSTCell &cell) {
        m_grid->Select(cell.Row);
        Run("TfrmNsrMgrView.ModifyNSR", &TfrmNsrMgrView::ModifyNSR);
    };
    m_grid->OnDblClick = open;
    m_grid->OnHasLinks = [this](const TVSTCell &cell) { return IsName(cell) || !ExplanationOf(cell).isEmpty(); };
    m_grid->OnLinkClick = [=, this](const TVSTCell &cell, const QString &) {
        if (IsName(cell))
            open(cell);
        else
            ShowInfo(ExplanationOf(cell));
    };
}

// ShowTab calls this at each change of tab, before LoadData. Each tab has its own layout key, so
// the columns and sort order stored for one don't mix with those of the other.
void TfrmNsrMgrView::InitColumns()
{
    // The user may hide neither name nor document; here they are columns like the others.
    const Ref<IColumnInfos> columns = CreateColumnInfos();
    columns->Assign(PersonColumns(m_foreign));
    for (int index = 0; index < columns->GetCount(); ++index)
        columns->Items(index)->SetEnable(true);
    m_layout = std::make_unique<TVSTLayout>(
        m_grid, m_foreign ? QStringLiteral("NSRJCXXB_WJR") : QStringLiteral("NSRJCXXB_ZGJ"));
    m_layout->OnColumn = [](const IColumnInfo &info, TVSTColumn &column) {
        // These must agree with IsName and ExplanationOf: a property explained there but absent
        // here would not be marked as a link column.
        static const QStringList links = {"XM", "SBZT", "RZZT", "YHZH_YZZT"};
        column.Links = links.contains(info.PropName());
        column.Footer = {};
    };
    m_layout->OnSort = [this] { SortRows(); };
    m_layout->Load(columns.Get());
}

// Sorts by the column and direction stored in the layout; with sdNone the list keeps the order it
// came in. LoadData uses it too, so a new query keeps the user's order.
void TfrmNsrMgrView::ApplySavedSort(INsrItems *persons) const
{
    QString property;
    const TSortDirection direction = m_layout->StoredSort(property);
    if (direction == sdNone)
        return;
    persons->SortByProp(property, direction == sdAscending);
    if (const IItems::ChangeHandler changed = persons->GetOnChange())
        changed(nullptr, ItemChange::Added); // or its pages would stay as they were
}

void TfrmNsrMgrView::SortRows()
{
    // Beyond the first page, the user sorts what he sees.
    const bool isFirst = m_persons->GetPageInfo()->PageIndex() <= 1;
    // On page 3, for example, just that page's rows change places and the page stays; on page 1
    // the whole result is sorted and shown from its start.
    ApplySavedSort(isFirst ? m_persons->GetQueryNsrItems() : m_persons->GetPageNsrItems());
    ShowGridData(isFirst);
}

void TfrmNsrMgrView::UpdateButtonStates()
{
    const bool hasRows = m_persons->GetQueryNsrItems()->GetCount() > 0;
    const bool isHidden = GlobalUserConfig()->HideNsr();
    m_ui->btnExport->setEnabled(m_found->GetCount() > 0);
    // ShowGridData comes here each time, so the old entries must go first or they would pile up.
    // The codes below have to match those that InitForm gives to OnChoice, or choosing an entry
    // does nothing.
    m_ui->btnTopAdvance->ClearItems();
    for (const TPopRec &entry : std::initializer_list<TPopRec>{
             {QStringLiteral("删除"), QStringLiteral("miDel"), true, hasRows},
             {QStringLiteral("批量修改"), QStringLiteral("miPLXG")},
             {QStringLiteral("自定义显示列"), QStringLiteral("miCustomShowCol")},
             {QStringLiteral("隐藏非正常人员"), QStringLiteral("miHideUnNomalNSR"), !isHidden},
             {QStringLiteral("显示非正常人员"), QStringLiteral("miShowUnNomalNSR"), isHidden},
             {QStringLiteral("状态更新"), QStringLiteral("miSFYZZT")},
             {QStringLiteral("特殊情形处理"), QStringLiteral("miNYCSFZ")},
             {QStringLiteral("扣缴申报确认"), QStringLiteral("miKJSBQR"), true,
              GlobalKjywrInfo()->SFMYBMDBZ() != QLatin1String("1")},
         })
        m_ui->btnTopAdvance->AddItem(entry);
}

// What a click on a state tells; empty when there is nothing to say.
QString TfrmNsrMgrView::ExplanationOf(const TVSTCell &cell) const
{
    // OnHasLinks asks this method too, so an empty text also means that the cell is no link. A
    // failed SBZT gives the person's own FKXX; the two verification states give fixed texts.
    const QString later = QStringLiteral("等待验证结果，请稍后通过【更多操作】功能进行【状态更新】。");
    const auto &person = *As<INsrItem>(cell.Row);
    const QString &property = m_grid->Columns.GetItem(cell.Column)->PropName;
    const auto explain = [&](int state, const char *failed) {
        return state == nvsVerifying ? later : state == nvsFailed ? QString::fromUtf8(failed) : QString();
    };
    if (property == QLatin1String("SBZT"))
        return person.SBZT() == nssFailed ? person.FKXX() : QString();
    if (property == QLatin1String("RZZT"))
        return explain(person.RZZT(),
                       "如核实身份信息准确无误，则请该人员前往办税服务厅进行现场身份核验，并在核验通过后，通过"
                       "【更多操作】功能进行【状态更新】。");
    if (property == QLatin1String("YHZH_YZZT"))
        return explain(person.YHZH_YZZT(), "可能不是纳税人本人正确的卡号，或其他原因。此状态不影响扣缴申报业务。");
    return {};
}

bool TfrmNsrMgrView::IsName(const TVSTCell &cell) const
{
    return m_grid->Columns.GetItem(cell.Column)->PropName == QLatin1String("XM");
}

Ref<INsrItems> TfrmNsrMgrView::SelectedPersons() const
{
    // A list of its own lets the commands loop over the selection while they change the manager's
    // lists.
    const Ref<INsrItems> persons = m_persons->NewNsrItems();
    for (IBusinessObject *row : m_grid->GetSelectedList())
        persons->AddNsrItem(As<INsrItem>(row));
    return persons;
}

void TfrmNsrMgrView::Add()
{
    // The editor returns the id of the person saved, or an empty text if none was. LoadData comes
    // before GoToPerson, which searches the new query result.
    const QString added = ShowNsrEditView(nullptr);
    if (added.isEmpty())
        return;
    LoadData();
    GoToPerson(added);
}

// On whatever page he is; nowhere when the search leaves him out.
void TfrmNsrMgrView::GoToPerson(const QString &id)
{
    const INsrItems *const persons = m_persons->GetQueryNsrItems();
    for (int index = 0; index < persons->GetCount(); ++index) {
        INsrItem *const person = persons->GetNsrItem(index);
        if (person->NSRID() != id)
            continue;
        IPageInfo *const pages = m_persons->GetPageInfo();
        // Pages count from 1, the index from 0: with 100 rows a page, index 250 gives 250 / 100 +
        // 1 = 3. The index fits what the user sees because LoadData has already sorted this list.
        pages->SetPageIndex(index / pages->PageSize() + 1);
        ShowGridData(false);
        m_grid->Select(person);
        m_grid->DeselectVisited();
        return;
    }
}

void TfrmNsrMgrView::ModifyNSR()
{
    const std::vector<IBusinessObject *> persons = m_grid->GetRowsToEdit();
    if (persons.empty())
        return ShowInfo(QStringLiteral("请先勾选要修改的人员。"));
    if (persons.size() > 1)
        return BatchModifyNSR();
    // LoadData goes back to page 1, so page and bookmark are taken before the editor opens and
    // restored afterwards. After a cancelled edit there is no reload, and the bookmark alone is
    // restored.
    const int page = m_persons->GetPageInfo()->PageIndex();
    m_grid->SaveBookmark();
    const bool saved = !ShowNsrEditView(As<INsrItem>(persons.front())).isEmpty();
    if (saved) {
        LoadData();
        m_persons->GetPageInfo()->SetPageIndex(page);
        ShowGridData(false);
    }
    m_grid->GotoBookmark();
    if (saved)
        m_grid->DeselectVisited();
}

void TfrmNsrMgrView::BatchModifyNSR()
{
    const Ref<INsrItems> selected = SelectedPersons();
    if (selected->GetCount() == 0)
        return ShowInfo(QStringLiteral("请先勾选要修改的人员。"));
    const std::optional<TNsrChange> change = AskNsrChange(PersonColumns(m_foreign), selected.Get());
    if (!change)
        return;
    // Status 0 for somebody who has left is a return, which needs a new day of hiring.
    const bool isNormal = change->property == QLatin1String("NSRZT") && change->value == QLatin1String("0");
    // The register's own persons change only when all is stored.
    const Ref<INsrItems> copies = m_persons->NewNsrItems();
    for (int index = 0; index < selected->GetCount(); ++index) {
        INsrItem *const person = selected->GetNsrItem(index);
        const bool isBack = isNormal && HasLeft(*person);
        // Leaves out whoever awaits feedback, and those who return without a day of hiring. Of
        // five selected with two left out, three are copied, and the closing message says three.
        if (person->SBZT() == nssAwaitingFeedback || (isBack && !change->hired))
            continue;
        const Ref<INsrItem> copy = m_persons->NewNsrItem();
        copy->AssignFrom(person);
        if (isBack)
            copy->SetRZSGRQ(*change->hired);
        // Whoever returns loses the day of leaving even if the dialog set none, since value_or
        // then gives ClearedDate. For the others an unset date means no change, while a set one is
        // written, be it real or cleared.
        if (isBack || change->left)
            copy->SetLZRQ(change->left.value_or(PropertyText::ClearedDate));
        copies->AddNsrItem(copy.Get());
    }
    if (copies->GetCount() == 0)
        return ShowInfo(QStringLiteral("所选人员的报送状态均为待反馈，请稍后再次点击【报送】取回结果。"));
    const bool isChanged = m_persons->BatchModifyNsrItems(copies.Get(), change->property, change->value,
                                                          GlobalUIService()->GetProgressView())
        == 0;
    // Read before LoadData, which runs another query on the same manager.
    const QString failure = m_persons->GetErrorInfo()->GetMessage();
    if (GlobalUserConfig()->HideNsr()) {
        LoadData(); // some may have left by this
    } else {
        m_grid->Refresh();
        RefreshCounters();
    }
    if (isChanged)
        ShowInfo(QStringLiteral("成功修改%1条人员信息！").arg(copies->GetCount()));
    else
        GlobalUIService()->ShowInfo(QStringLiteral("批量修改数据失败！"), failure);
}

void TfrmNsrMgrView::DeleteNSR()
{
    const Ref<INsrItems> persons = SelectedPersons();
    const int count = persons->GetCount();
    if (count == 0)
        return ShowInfo(QStringLiteral("请选择您要删除的纳税人信息。"));
    QStringList names;
    for (int index = 0; index < count; ++index)
        names << persons->GetNsrItem(index)->XM();
    if (!GlobalUIService()->Confirm(
            count == 1 ? QStringLiteral("您确认要删除[%1]这个纳税人的信息吗？").arg(names.first())
                       : QStringLiteral("您确认要删除这[%1]个纳税人的信息吗？").arg(count) + FirstNames(names)))
        return;
    const int result = m_persons->SaveNsrItems(persons.Get(), QStringLiteral("SAVETYPE=DELETE;"),
                                               GlobalUIService()->GetProgressView());
    // Shown before the result is judged, so the user sees the details of a failure as well.
    ShowErrorInfoResult(QStringLiteral("删除结果"), m_persons->GetErrorInfo(), Close);
    if (result == -1)
        return;
    // Whoever could not be deleted stays in the list.
    for (int index = 0; index < count; ++index) {
        // An id that the manager no longer finds was deleted, and its person leaves both the
        // sorted result and m_found. The loop isn't disturbed, as it runs over its own list.
        if (INsrItem *const person = persons->GetNsrItem(index); !m_persons->FindNsrByID(person->NSRID())) {
            m_persons->GetQueryNsrItems()->RemoveNsrItem(person);
            m_found->RemoveNsrItem(person);
        }
    }
    ShowGridData(false);
}

void TfrmNsrMgrView::DoCustomShowCol()
{
    m_layout->Choose();
}

void TfrmNsrMgrView::HideUnNomalNSR()
{
    SwitchUnNomalNSR(true);
}

void TfrmNsrMgrView::ShowUnNomalNSR()
{
    SwitchUnNomalNSR(false);
}

void TfrmNsrMgrView::SwitchUnNomalNSR(bool hidden)
{
    // Stored before LoadData, since FillQueryCondition reads it there. The number told is a
    // difference: 50 persons, 46 of them normal, give 4.
    GlobalUserConfig()->SetHideNsr(hidden);
    const int count = m_persons->GetAllNsrItems()->GetCount() - m_persons->GetNormalNsrItems()->GetCount();
    ShowInfo(
        (hidden ? QStringLiteral("共隐藏[%1]条非正常纳税人信息。") : QStringLiteral("共恢复[%1]条非正常纳税人信息。"))
            .arg(count));
    LoadData();
}

void TfrmNsrMgrView::HandleSpecialCases()
{
    if (ShowAddSFZYCRYView())
        LoadData();
}

void TfrmNsrMgrView::InviteToConfirm()
{
    ShowDeclareConfirmation();
}
