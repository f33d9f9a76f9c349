/*
 * Runs the month's tax calculation and shows its rows list by list. Entering starts a short timer;
 * when it fires, the page reads the declaration record, calculates if the month is still open, and
 * then shows the chosen list. Rows pass through three collections: those loaded, those that match
 * the search, and the page cut from them for the grid. Recalculation takes the same route as the
 * automatic run, from the earlier months through calculating to storing, and then reloads the
 * rows. Opening and recalculating share one busy flag, so neither starts inside the other.
 */
#include "CalcTaxPage.h"

#include "CalcLists.h"
#include "controls/fields/PopMenuControl.h"
#include "controls/forms/Exported.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/style/Look.h"
#include "frame/CommonObjects.h"
#include "frame/TextFiles.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/Withholding.h"
#include "income/rows/IncomeRows.h"
#include "income/views/Declaration.h"
#include "income/views/ModulePicture.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/taxpayer/INsrItem.h"
#include "ui_CalcTaxPage.h"

#include <QFile>
#include <QScopeGuard>
#include <QScopedValueRollback>
#include <QTreeView>

namespace {

const QString Close = QStringLiteral("关闭");
const QString Caption = QStringLiteral("税款计算");
// The popup handler compares with this code alone; an entry with another code counts as everybody.
const QString Selected = QStringLiteral("M_SELECTED");
const QString Everybody = QStringLiteral("M_WHOLE");

IKRV_YKYJ_TaxItemManager *ManagerOf(const TaxItemGroup &list)
{
    return GetYKYJCategoryManager()->GetTaxItemManager(list.FirstCode());
}

IProgressView *Progress()
{
    return GlobalUIService()->GetProgressView();
}

// The income of the month alone, also where the manager's own sum is that of the year.
Money IncomeOf(IKRV_YKYJ_TaxItemManager &manager)
{
    return manager.GetCurrentBQSRE();
}

QString Amount(const char *caption, const QString &amount)
{
    return QStringLiteral("%1<b>%2</b>").arg(QString::fromUtf8(caption), amount);
}

// Whether rows of the month, or of one list, were changed since their tax was calculated.
bool IsOutdated(const TaxItemGroup *list = nullptr)
{
    QStringList outdated;
    // A query that fails, with a result other than 0, counts as not outdated. Without a list one
    // waiting code is enough; with a list the code must be one that it serves.
    return GetYKYJUnevenTaxManager()->GetItemsToCalculate(outdated) == 0
        && std::ranges::any_of(outdated, [&](const QString &code) { return !list || list->Serves(code); });
}

QString TaxText(Money tax, bool isOutdated)
{
    return isOutdated ? ToCalculate : FormatMoney(tax);
}

// As the user would order them: amounts by their value, work numbers by the numbers in them.
bool IsLess(const QString &left, const QString &right, bool isNumber)
{
    // The marker is not an amount, so it ranks below every number: first when ascending, last when
    // descending. Two markers go on to the next comparison and come out equal.
    if (isNumber && (left == ToCalculate) != (right == ToCalculate))
        return left == ToCalculate;
    if (isNumber)
        return Money::FromDouble(left.toDouble()) < Money::FromDouble(right.toDouble());
    return GetBaseFuncs()->CompareTextThenNum(left, right) < 0;
}

} // namespace

TCalcTaxPage::TCalcTaxPage(ViewId declaration, QWidget *parent)
    : TStepPage(QStringLiteral("frmZHSDGZJS"), parent), m_ui(std::make_unique<Ui::CalcTaxPage>()),
      m_declaration(declaration), m_loaded(GetYKYJUnevenTaxManager()->NewCalcItems()),
      m_filtered(GetYKYJUnevenTaxManager()->NewCalcItems()), m_page(GetYKYJUnevenTaxManager()->NewCalcItems()),
      m_pages(CreatePageInfo())
{
    m_ui->setupUi(this);
    m_ui->lblTitle->setFont(Look::Font(16, true));
    for (TKRVSpeedButton *button : {m_ui->btnExport, m_ui->btnColumns, m_ui->btnFind, m_ui->btnClear})
        button->SetButtonKind(TKRVSpeedButton::mbkClose);
    // The pager is bound to m_filtered and m_page right after the grid is built. Later code
    // therefore refills m_filtered in place with Clear and Add and does not put another collection
    // in its stead.
    BuildGrid();
    (void)m_pages->Init(m_filtered.Get(), m_page.Get(), GetPageSize());
    m_ui->pnlPage->UsualSize = 1000;
    m_ui->pnlPage->TakesLargest = true;
    // Paging passes false to keep the index that the pager has just been given; true would jump
    // back to page 1.
    m_ui->pnlPage->OnShowPage = [this] { ShowPage(false); };

    m_ui->pcntrl_ReCalc->AddItem({QStringLiteral("选中人员"), Selected});
    m_ui->pcntrl_ReCalc->AddItem({QStringLiteral("全部人员"), Everybody});
    connect(m_ui->pcntrl_ReCalc, &TPopControl::PopSelect, this, [this](const TPopRec &entry) {
        Handle("TCalcTaxPage.pcntrl_ReCalcPopSelect", [&] { RecalculateByChoice(entry.Code == Selected); });
    });
    connect(m_ui->cbxSDXM, &QComboBox::currentIndexChanged, this,
            [this] { Handle("TCalcTaxPage.cbxSDXMChange", [this] { ShowList(); }); });
    connect(m_ui->btnSearch, &QAbstractButton::clicked, this,
            [this] { Handle("TCalcTaxPage.btnSearchClick", [this] { LoadRows(); }); });
    connect(m_ui->btnExport, &QAbstractButton::clicked, this,
            [this] { Handle("TCalcTaxPage.btnExportClick", [this] { Export(); }); });
    connect(m_ui->btnColumns, &QAbstractButton::clicked, this, [this] {
        if (m_layout)
            m_layout->Choose();
    });
    ConnectSearch(m_ui->pnlSearchPanel, m_ui->btnFind, m_ui->btnSearch, m_ui->btnClear);
    // Being single-shot, the timer opens the page once per start, and a second Enter before it
    // fires restarts it instead of queueing another Open.
    m_open.setSingleShot(true);
    m_open.setInterval(1);
    connect(&m_open, &QTimer::timeout, this, [this] { Handle("TCalcTaxPage.DoInitFormData", [this] { Open(); }); });
}

// Defined here, where Ui::CalcTaxPage is complete; the header only declares it, and unique_ptr
// could not delete it there.
TCalcTaxPage::~TCalcTaxPage() = default;

void TCalcTaxPage::BuildGrid()
{
    m_grid = new TVSTGridViewer(m_ui->pnlClient);
    TVstUtils::InitVst(m_grid, true, true);
    m_grid->SetValueObject(MakeRef<TBusinessValueObject>()); // the row's own properties too
    m_grid->SetEmptyText(QStringLiteral("没有符合条件的数据。"));
    m_grid->OnGetText = [this](const TVSTCell &cell) {
        const QString property = m_grid->Columns.GetItem(cell.Column)->PropName;
        // The marker is tested on the raw property before the grid formats the cell, so it reaches
        // the screen unchanged in whatever column it stands.
        if (As<IYKYJCalcItem>(cell.Row)->GetPropValueByName(property) == ToCalculate)
            return ToCalculate;
        const QString text = m_grid->PropertyText(cell);
        if (property == QLatin1String("ZZLX"))
            return GetZZLXCodeDict()->GetNameByCode(text);
        if (property != QLatin1String("SDXM"))
            return text;
        // The column is bound to SDXM, but the name is looked up by the row's SDZM code.
        return GetSDXMCodeDict()->GetNameByCode(As<IYKYJCalcItem>(cell.Row)->SDZM()); // labour alone shows it
    };
    // One waiting row makes a sum meaningless, so the footer shows the marker instead. The search
    // covers m_filtered, hence every page and not just the visible one. If m_isOutdated is false
    // the loop is skipped and the value stays untouched.
    m_grid->OnSummary = [this](const TVSTColumn &column, PropertyValue &value) {
        const bool isSum = column.Footer.SummaryType == smSum;
        for (int index = 0; m_isOutdated && isSum && index < m_filtered->GetCount(); ++index) {
            if (m_filtered->GetItem(index)->GetPropValueByName(column.PropName) == ToCalculate) {
                value = ToCalculate;
                return true;
            }
        }
        return false;
    };
    m_grid->OnDblClick = [this](const TVSTCell &cell) {
        // m_list is set by the time there are rows to click, because LoadRows returns early
        // without it; only the row itself needs the check.
        if (auto *const item = As<IYKYJCalcItem>(cell.Row))
            ShowYKYJCalcItemMX(*m_list, *item);
    };
}

void TCalcTaxPage::Enter(bool byUser)
{
    // Kept in a member because the calculation that depends on it runs later, from the timer.
    m_byUser = byUser;
    m_ui->lbl_NY->setText(MonthCaption(Declarations()->GetSDYF()));
    m_ui->lblHZSBHint->setHidden(GetHZSBKTXXCodeDict()->GetCodeList().isEmpty());
    m_open.start();
}

void TCalcTaxPage::Open()
{
    if (m_busy)
        return;
    // The flag is reset however the function is left. It is declared before the scope guard and so
    // destroyed after it, which keeps the page busy while the list is being shown.
    const QScopedValueRollback busy(m_busy, true);
    Declarations()->ClearDeclareInfo(); // another window may have sent it
    const Ref<IKRV_DeclareInfo> record = Declarations()->GetDeclareInfo();
    m_declared = record->SBBZ() == dsSent;
    // Only a result of 1 counts as a later declared month; any other leaves the page in its
    // ordinary mode.
    m_amending = record->IsAmending() && Declarations()->HasLaterDeclared(record.Get()) == 1;
    m_ui->pcntrl_ReCalc->setEnabled(!m_declared);
    ShowTotals();
    OfferLists();
    // Deferred to the end so that the list is loaded after the calculation, with its new results,
    // and is shown in the other branches and after a failed calculation as well.
    const auto show = qScopeGuard([this] {
        m_ui->lbl_JJFS->setText(QStringLiteral("算税方式：<b>%1</b>")
                                    .arg(GetYKYJPreviousTaxManager()->IsOnline() ? QStringLiteral("在线算税")
                                                                                 : QStringLiteral("离线算税")));
        ShowList();
        m_grid->Main()->setFocus();
    });
    // This test comes first because a record that could not be read says nothing reliable about
    // having been sent.
    if (record->KJYWRID() == 0)
        GlobalUIService()->ShowInfo(QStringLiteral("申报记录读取失败，数据仅允许查看，请稍后重新打开。"),
                                    Declarations()->GetErrorInfo()->GetMessage());
    else if (m_declared)
        GlobalUIService()->ShowInfo(QStringLiteral("当前所得月份已申报，数据仅允许查看，请注意！"));
    else
        CalculateMonth();
}

void TCalcTaxPage::OfferLists()
{
    // Clearing and refilling the box changes its current index, and each change would run
    // ShowList. Open shows the list itself once everything is ready.
    const QSignalBlocker quiet(m_ui->cbxSDXM);
    const QVariant chosen = m_ui->cbxSDXM->currentData();
    m_ui->cbxSDXM->clear();
    for (const TaxItemGroup *list : TaxItemGroups::InOrderOf(&TaxItemGroup::menuPlace)) {
        if (ManagerOf(*list)->GetCurrentRC() > 0)
            m_ui->cbxSDXM->addItem(CalcListName(*list), list->FirstCode());
    }
    // With no rows in any list, wages are offered so that ShowList still has a code to work with;
    // it returns at once on an empty one.
    if (m_ui->cbxSDXM->count() == 0)
        m_ui->cbxSDXM->addItem(CalcListName(TaxItemGroups::Wages), TaxItemGroups::Wages.FirstCode());
    // findData gives -1 when the earlier choice is gone or there was none, and max turns that into
    // the first entry.
    m_ui->cbxSDXM->setCurrentIndex(std::max(m_ui->cbxSDXM->findData(chosen), 0));
}

void TCalcTaxPage::ShowList()
{
    const QString code = m_ui->cbxSDXM->currentData().toString();
    if (code.isEmpty())
        return;
    const TaxItemGroup *const list = TaxItemGroups::Find(code);
    const bool isNew = m_list != list;
    if (isNew) {
        m_list = list;
        // The list's code is part of the layout's key, so every list has a layout of its own.
        m_layout = std::make_unique<TVSTLayout>(m_grid, Caption + code);
        m_layout->OnSort = [this] {
            SortRows();
            ShowPage(true);
        };
        const QString file = GlobalDKDJSubAppInfo()->ColumnInfoPath() + QString::fromLatin1(m_list->calculation)
            + QStringLiteral(".dat");
        const Ref<IColumnInfos> columns = CreateColumnInfos();
        if (!QFile::exists(file))
            GlobalUIService()->ShowInfo(QStringLiteral("列信息配置不存在，请检查系统环境是否完整。"));
        else if (!columns->Init(file))
            GlobalUIService()->ShowInfo(QStringLiteral("列信息配置初始化出错。"));
        m_layout->Load(columns.Get());
    }
    OfferRecalculation();
    // Rows are read again if the list changed, if the data has no version, or if the version
    // differs from the loaded one. Coming back to unchanged data keeps the rows, the search and
    // the page as they were.
    if (const QString version = GetYKYJUnevenTaxManager()->GetDataVersion();
        isNew || version.isEmpty() || version != m_loadedVersion)
        LoadRows();
}

void TCalcTaxPage::LoadRows()
{
    if (!m_list) // a double click on the step came before it was open
        return;
    IYKYJUnevenTaxManager *const tax = GetYKYJUnevenTaxManager();
    // Read before the rows: if the data changes during loading, the older version is remembered
    // and the next ShowList loads again. A failed load leaves m_loadedVersion alone.
    const QString version = tax->GetDataVersion();
    if (tax->LoadCalcItems(m_list->CalculatedCode(), m_loaded, m_list->CalculatedParams()) != 0)
        return ShowErrorInfoResult(Caption, tax->GetErrorInfo(), Close);
    m_loadedVersion = version;
    // Must be set before the totals and the grid are refreshed, since both read it.
    m_isOutdated = IsOutdated(m_list);
    ShowListTotals();
    Filter();
}

void TCalcTaxPage::Filter()
{
    const QString number = m_ui->edtEdtGH->text().trimmed();
    const QString name = m_ui->edtEdtXM->text().trimmed();
    const QString document = m_ui->edtEdtZZHM->text().trimmed();
    m_filtered->Clear();
    for (int index = 0; index < m_loaded->GetCount(); ++index) {
        IYKYJCalcItem *const item = m_loaded->GetItem(index);
        // The person is fetched only for a search by number. A row without one then fails the
        // test, while an empty number lets it pass.
        const INsrItem *const person = number.isEmpty() ? nullptr : item->GetNsr();
        // The filled fields must all match, each as part of the text: number 12 finds 123 and 512,
        // and adding a name narrows these further.
        if ((number.isEmpty() || (person && person->GH().contains(number)))
            && (name.isEmpty() || item->XM().contains(name)) && (document.isEmpty() || item->ZZHM().contains(document)))
            m_filtered->Add(item);
    }
    SortRows();
    ShowPage(true);
}

// All of them, before pages are cut.
void TCalcTaxPage::SortRows()
{
    QString property;
    const TSortDirection direction = m_layout->StoredSort(property);
    // Without a stored sort the rows keep the order they have, which after Filter is the order of
    // loading.
    if (direction == sdNone)
        return;
    const int column = m_grid->Columns.IndexOfPropName(property);
    // A property without a column in this list is compared as text.
    const bool isNumber = column >= 0 && m_grid->Columns.GetItem(column)->SortType == stNumber;
    // Each key is read once here instead of at every comparison, and the references hold the items
    // while m_filtered is emptied and refilled.
    std::vector<std::pair<QString, Ref<IYKYJCalcItem>>> rows;
    for (int index = 0; index < m_filtered->GetCount(); ++index) {
        IYKYJCalcItem *const item = m_filtered->GetItem(index);
        rows.emplace_back(item->GetPropValueByName(property), item);
    }
    // Descending swaps the operands rather than negating the result, because a negated "less"
    // would be true for equal values and break the sort. Being stable, it keeps equal rows in
    // their previous order either way.
    std::ranges::stable_sort(rows, [&](const auto &left, const auto &right) {
        return direction == sdAscending ? IsLess(left.first, right.first, isNumber)
                                        : IsLess(right.first, left.first, isNumber);
    });
    m_filtered->Clear();
    for (const auto &[value, item] : rows)
        m_filtered->Add(item.Get());
}

void TCalcTaxPage::ShowPage(bool first)
{
    // After a new search or sort the old index may point past the end or to unrelated rows.
    if (first)
        m_pages->SetPageIndex(1);
    m_grid->SetPage(*m_pages);
    m_ui->pnlPage->Show(m_pages.Get());
}

void TCalcTaxPage::ShowTotals()
{
    const Ref<const IKRV_DeclareInfo> record = Declarations()->GetDeclareInfo();
    Money income;
    for (IKRV_YKYJ_TaxItemManager *manager : GetYKYJCategoryManager()->GetTaxItemManagers())
        income += IncomeOf(*manager);
    m_ui->lblRS->setText(QStringLiteral("申报总人数：<b>%1</b> 人").arg(record->SBRS()));
    m_ui->lblSRZE->setText(Amount("本期收入总额：", FormatMoney(income)));
    // The income is summed from all managers, but the tax comes from the record. IsOutdated gets
    // no list here, so one waiting item anywhere replaces the month's tax with the marker.
    m_ui->lblYBTSE->setText(Amount("应补退税额：", TaxText(record->YBTSE(), IsOutdated())));
}

void TCalcTaxPage::ShowListTotals()
{
    IKRV_YKYJ_TaxItemManager &manager = *ManagerOf(*m_list);
    // Covers the whole list as its manager knows it; the search fields do not change these
    // figures.
    m_ui->lblSDXMHZ->setText(QStringLiteral("人数：<b>%1</b>&nbsp; %2&nbsp; %3")
                                 .arg(manager.GetCurrentRS())
                                 .arg(Amount("收入：", FormatMoney(IncomeOf(manager))),
                                      Amount("应补退税额：", TaxText(manager.GetCurrentYBTSE(), m_isOutdated))));
}

bool TCalcTaxPage::IsJanuary() const
{
    // A month such as 202401 passes, while 202411 and 202410 do not. In January no earlier month
    // of the year has to be accounted for, so CalculateMonth skips the download.
    return Declarations()->GetSDYF().endsWith(QLatin1String("01"));
}

TCalcTaxPage::TDownload TCalcTaxPage::Download(bool asks)
{
    IYKYJPreviousTaxManager *const previous = GetYKYJPreviousTaxManager();
    // Without asking, the earlier months are only checked for open ones, with no progress view.
    // Both calls answer alike: 0 for done, 1 for done with a message, anything else for failure.
    const int result = asks ? previous->Download(Progress()) : previous->FindOpenMonths();
    if (result == 0)
        return Done;
    if (result == 1) { // what the rows here lack is told once
        const QString message = previous->GetErrorInfo()->GetMessage();
        // exchange stores the new message and returns the previous one. A first "A" is reported, a
        // second "A" gives Done, and a following "B" is reported again. When asks is true the
        // message is passed on each time and m_told stays as it is.
        return !asks && std::exchange(m_told, message) == message ? Done : DoneWithMessage;
    }
    GlobalUIService()->ShowInfo(previous->GetErrorInfo()->GetMessage());
    return Failed;
}

void TCalcTaxPage::CalculateMonth()
{
    const bool accumulates = std::ranges::any_of(TaxItemGroups::All(), [](const TaxItemGroup *list) {
        return list->RestsOnYear() && ManagerOf(*list)->GetCurrentRC() > 0;
    });
    // Who comes from the sending page has heard that the earlier months changed.
    const bool asks = accumulates && !IsJanuary() && (!m_byUser || !GetYKYJPreviousTaxManager()->IsComplete());
    IYKYJUnevenTaxManager *const tax = GetYKYJUnevenTaxManager();
    // Nothing to do for a calculated month in January, without cumulative lists, or when the user
    // comes by themselves and the earlier months are complete.
    if (!asks && tax->IsCalculated())
        return;
    const TDownload download = accumulates && !IsJanuary() ? Download(asks) : Done;
    // Runs even if the download failed; that result stops the calculation only further down, after
    // the message of this step has been passed on.
    if (!tax->Prepare(Progress()))
        return ShowErrorInfoResult(Caption, tax->GetErrorInfo(), Close);
    GlobalUIService()->ShowInfo(tax->GetErrorInfo()->GetMessage()); // whose sums have followed an earlier month
    if (download == Failed)
        return;
    QString params;
    if (m_amending) {
        QStringList persons;
        bool renews = false;
        // Cancelling the dialog does not stop the calculation here: renews stays false and JCFY=0
        // is sent, just as when no person is waiting.
        if (tax->GetNsrsToCalculate(persons) == 0 && !persons.isEmpty())
            ShowReCalcJcfy(renews);
        params = QStringLiteral("JCFY=%1;JCFYOF=MARKED;").arg(renews ? 1 : 0); // the others were asked about before
    }
    // Empty persons and an empty item mean the whole month.
    if (!Calculate({}, {}, params, download))
        return;
    if (!m_byUser)
        GlobalUIService()->ShowInfo(QStringLiteral("自动在线算税成功，确认后即可进行申报表报送。"));
    Store();
}

// Nothing is stored after a calculation that failed.
bool TCalcTaxPage::Calculate(const QStringList &persons, const QString &sdxm, const QString &params, TDownload download)
{
    IYKYJUnevenTaxManager *const tax = GetYKYJUnevenTaxManager();
    if (tax->Calculate(persons, sdxm, Progress(), params) != 0) {
        ShowErrorInfoResult(Caption, tax->GetErrorInfo(), Close);
        return false;
    }
    // The message from the earlier months is held back until the calculation has succeeded, so
    // that it does not appear alongside an error.
    if (download == DoneWithMessage)
        GlobalUIService()->ShowInfo(GetYKYJPreviousTaxManager()->GetErrorInfo()->GetMessage());
    return true;
}

void TCalcTaxPage::Store()
{
    IYKYJUnevenTaxManager *const tax = GetYKYJUnevenTaxManager();
    if (!tax->StoreResults(Progress()))
        return ShowErrorInfoResult(Caption, tax->GetErrorInfo(), Close);
    // Sent only once the results are stored, so the declaration view does not reload for a failed
    // attempt.
    PostViewMessage(m_declaration, dmDataChanged);
    ShowTotals();
}

// An amendment before declared months asks whose basic deduction it may compute anew.
void TCalcTaxPage::OfferRecalculation()
{
    const bool asks = m_amending && m_list->cumulative;
    // An empty function removes the direct click, which leaves the two menu entries, and those ask
    // through the dialog. Otherwise a click recalculates everybody in the list, with JCFY=0 in an
    // amendment and JCFY=1 elsewhere. ShowList calls this each time because m_amending can change
    // with every Open.
    m_ui->pcntrl_ReCalc->SetOnCustomClick(asks ? std::function<void()>() : [this] {
        Handle("TCalcTaxPage.btnReCalcClick",
               [this] { Recalculate({}, m_amending ? QStringLiteral("JCFY=0;") : QStringLiteral("JCFY=1;")); });
    });
}

QStringList TCalcTaxPage::SelectedPersons() const
{
    QStringList persons;
    for (IBusinessObject *row : m_grid->GetSelectedList())
        persons += As<IYKYJCalcItem>(row)->NSRID();
    return persons;
}

void TCalcTaxPage::RecalculateByChoice(bool selected)
{
    const QStringList persons = selected ? SelectedPersons() : QStringList();
    // An empty list of persons means everybody further on, so a selection without rows has to stop
    // here.
    if (selected && persons.isEmpty())
        return GlobalUIService()->ShowInfo(QStringLiteral("请选中待计税人员。"));
    bool renews = false;
    // Unlike in CalculateMonth, cancelling gives up the whole recalculation.
    if (ShowReCalcJcfy(renews))
        Recalculate(persons, QStringLiteral("JCFY=%1;").arg(renews ? 1 : 0));
}

void TCalcTaxPage::Recalculate(const QStringList &persons, const QString &params)
{
    if (!m_list || m_busy || !CheckMonthOpen())
        return;
    const QScopedValueRollback busy(m_busy, true);
    // The download is skipped only for chosen persons in an amendment whose earlier months are
    // complete; Download then just looks for open months.
    const bool asks = !m_amending || persons.isEmpty() || !GetYKYJPreviousTaxManager()->IsComplete();
    const TDownload download = Download(asks);
    // Evaluated left to right, so a failed download prevents the calculation. The parameters are
    // joined as text, which is why each part ends with a semicolon.
    if (download == Failed
        || !Calculate(persons, m_list->CalculatedCode(), m_list->CalculatedParams() + params, download))
        return;
    Store();
    // Loads directly, without the version check of ShowList, so that the grid follows the
    // recalculation in any case.
    LoadRows();
}

void TCalcTaxPage::Export()
{
    if (!m_list)
        return;
    QString name =
        FileNamePart(QStringLiteral("%1_%2_税款计算_%3")
                         .arg(GlobalKjywrInfo()->KJYWRMC(), Declarations()->GetSDYF(), CalcListName(*m_list)));
    if (!AskExportFile(name, QStringLiteral("导出收入信息"), QStringLiteral("导出Excel文件（*.xls）|*.xls"),
                       QStringLiteral(".xls")))
        return;
    IYKYJUnevenTaxManager *const tax = GetYKYJUnevenTaxManager();
    const QString params = QStringLiteral("COLUMNS=%1;").arg(QString::fromLatin1(m_list->calculation));
    // Takes m_filtered and not m_page: the file holds all rows that match the search, in their
    // sorted order, whichever page is open.
    if (tax->ExportCalcItems(m_filtered.Get(), name, Progress(), params))
        ShowExported(name);
    else
        ShowErrorInfoResult(QStringLiteral("导出结果"), tax->GetErrorInfo(), Close);
}

bool TCalcTaxPage::UpdateCurrentModule()
{
    // If the base class answers true, its result stands and nothing is described here. Otherwise
    // the captions are read from the buttons, so the description follows their current text.
    if (TStepPage::UpdateCurrentModule())
        return true;
    DescribeModule(*this, QStringLiteral("综合所得工资计算"),
                   {{"CXJX", m_ui->pcntrl_ReCalc, m_ui->pcntrl_ReCalc->text()},
                    {"SJDC", m_ui->btnExport, m_ui->btnExport->text()}});
    return false;
}
