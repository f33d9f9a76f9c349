/*
 * Lets the user choose, add, delete and order the companies he declares for. Select either checks
 * one given company or shows the dialog, where LoadDeclareStates fetches the states and
 * RefreshKjywrInfos then filters the manager's companies into m_rows, the list that the grid
 * shows. Moving and sorting change only m_rows until SaveOrder writes the positions. Entering a
 * company has to pass CheckAuth before it becomes m_chosen, which Choose returns after the dialog
 * closes. The parameters decide whether the dialog manages companies or serves a login.
 */
#include "CompanyMgrView.h"

#include "DeclareToken.h"
#include "LoginAuth.h"
#include "NewCompany.h"
#include "SelectQYXX.h"
#include "controls/forms/Handlers.h"
#include "controls/grid/EditLink.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/StateColours.h"
#include "frame/Guarded.h"
#include "frame/MonthText.h"
#include "frame/ParamText.h"
#include "frame/Waiting.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/Business.h"
#include "frame/services/CZYManager.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/HostKit.h"
#include "frame/services/IdentityManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/ISysConfig.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/host/IPlatformManager.h"
#include "interfaces/income/IKRV_DeclareInfo.h"
#include "platform/system/ViewMessages.h"
#include "ui_CompanyMgrView.h"

#include <QPainter>

// Set before the login to another company and taken back here only if that login is refused. After
// a successful choice it is still true when the dialog closes.
bool CompanySwitchPending = false;

namespace {

// The values are used as column positions, so they have to stay in the same order as the list
// given to SetColumns in InitGrid.
enum Column { clCheck, clIndex, clNumber, clName, clEnter, clDepartment, clBranches, clDeclared, clBusiness, clRemark };

constexpr int RemarkLength = 100;
constexpr int NameWidth = 220;
constexpr QSize Size(1040, 560);
constexpr int DepartmentsWidth = 250; // of their two columns
constexpr int BusinessWidth = 140;
constexpr int OfficeWidth = 200; // behind the names

// How far a declaration is, for sorting.
int StateRank(const QString &state)
{
    // The position in this list is the rank, so the order of the lines is the sort order. The
    // payment states are inserted from the definition file in the order they have there, each with
    // the prefix "申报成功,". A text that isn't listed gets -1 and sorts before all others.
    static const QStringList order = {
        QStringLiteral("申报处理中"),        QStringLiteral("申报待反馈"),
        QStringLiteral("申报失败"),          QStringLiteral("待申报"),
#define PAYMENT_STATE(name, number, caption, declared, code) QStringLiteral("申报成功," declared),
#include "interfaces/income/PaymentStates.def"
#undef PAYMENT_STATE
        QStringLiteral("申报成功"),          QStringLiteral("作废处理中"),
        QStringLiteral("申报成功,作废失败"), QStringLiteral("申报成功,作废成功"),
        QStringLiteral("无需申报"),          QStringLiteral("---"),
    };
    return static_cast<int>(order.indexOf(state));
}

QString BranchState(const IKjywrInfo *company)
{
    // Whether departments are in use counts only after filing, so a company that hasn't filed
    // shows "未备案" even if FBMSBSFQY is set.
    return company->FBMSBBABZ() != 1 ? QStringLiteral("未备案")
        : company->FBMSBSFQY()       ? QStringLiteral("已启用")
                                     : QStringLiteral("未启用");
}

QString DepartmentOf(const IKjywrInfo *company)
{
    return company->FBMSBBABZ() == 1 && company->FBMSBSFQY()
        ? QStringLiteral("%1[%2]").arg(company->BMMC(), company->BMBH())
        : QString();
}

// One number can stand for several registrations, each with an office of its own.
QString NameOf(const IKjywrInfo *company)
{
    const IKjywrInfos &companies = *GetDKDJCompanyManager()->Companies();
    for (int index = 0; index < companies.Count(); ++index) {
        const IKjywrInfo &other = *companies.Item(index);
        // Two entries count as the same number regardless of case, as "91A" and "91a" do, and need
        // different DJXH. Then each of them is shown with its office; a number that occurs once
        // keeps the plain name.
        if (other.KJYWRBM().compare(company->KJYWRBM(), Qt::CaseInsensitive) == 0 && other.DJXH() != company->DJXH()) {
            return QStringLiteral("%1（%2）")
                .arg(company->KJYWRMC(),
                     ShortOffice(company->ZGSWSKFJ_MC().isEmpty() ? company->ZGSWJGMC() : company->ZGSWSKFJ_MC()));
        }
    }
    return company->KJYWRMC();
}

bool IsCurrent(const IKjywrInfo *company)
{
    const IKjywrInfo *current = GlobalKjywrInfo();
    // Nobody may be logged in yet, and then no company is the current one.
    return current && current->KJYWRID() == company->KJYWRID();
}

// Its data on this computer has yet to be set up, which a login does.
bool IsUnfinished(const IKjywrInfo *company)
{
    // The mark sits in BZ, the same property that the last column shows.
    return company->BZ().compare(QLatin1String("UnLocalInit"), Qt::CaseInsensitive) == 0;
}

void ShowManagerError()
{
    GlobalUIService()->ShowInfo(GetDKDJCompanyManager()->ErrorInfo()->GetMessage());
}

void SaveOperator()
{
    ICZYManager *person = GetCZYManager();
    person->PrepareSave(1);
    // A failure is reported but not returned, so the callers go on to refresh their list.
    if (person->Save() != 0)
        GlobalUIService()->ShowInfo(person->ErrorInfo()->GetMessage());
}

} // namespace

TFrmCompanyMgrView::TFrmCompanyMgrView()
    : Tfrm_CustomedDlg(QStringLiteral("frmCompanyMgr")), m_ui(std::make_unique<Ui::CompanyMgrView>())
{
    setProperty("ManualChapter", QStringLiteral("companies"));
    // The order is fixed: the grid needs the panel from SetupUi, and the tab order below needs the
    // grid.
    SetupUi(*m_ui);
    InitGrid();
    for (TKRVSpeedButton *button : {m_ui->btnSearch, m_ui->btnDelete, m_ui->btnUp, m_ui->btnDown, m_ui->btnSaveIndex})
        button->SetButtonKind(TKRVSpeedButton::mbkClose);
    SearchOnEnter(Body(), m_ui->btnSearch);
    setTabOrder(m_ui->btnDelete, m_grid->Main());
    setTabOrder(m_grid->Main(), m_ui->btnUp);
    connect(m_ui->btnSearch, &QAbstractButton::clicked, this, &TFrmCompanyMgrView::RefreshKjywrInfos);
    connect(m_ui->btnAdd, &QAbstractButton::clicked, this, &TFrmCompanyMgrView::AddCompany);
    connect(m_ui->btnDelete, &QAbstractButton::clicked, this, &TFrmCompanyMgrView::DeleteCompanies);
    connect(m_ui->btnUp, &QAbstractButton::clicked, this, [this] { MoveFocused(-1); });
    connect(m_ui->btnDown, &QAbstractButton::clicked, this, [this] { MoveFocused(1); });
    connect(m_ui->btnSaveIndex, &QAbstractButton::clicked, this, &TFrmCompanyMgrView::SaveOrder);
}

// Defined here because destroying the unique_ptr needs the complete Ui class, which this file
// includes.
TFrmCompanyMgrView::~TFrmCompanyMgrView() = default;

void TFrmCompanyMgrView::InitGrid()
{
    m_grid = new TVSTGridViewer(m_ui->pnlGrid);
    TVstUtils::InitVst(m_grid, true, false);
    m_grid->SetAllowSort(true);
    m_grid->SetColumns({
        {.Width = 36, .SortType = stNone},
        {.Caption = QStringLiteral("序号"), .Width = 60, .Alignment = Qt::AlignCenter, .SortType = stNone},
        {.Caption = QStringLiteral("纳税人识别号"), .PropName = QStringLiteral("KJYWRBM"), .Width = 180},
        {.Caption = QStringLiteral("纳税人名称"), .PropName = QStringLiteral("KJYWRMC"), .Width = NameWidth},
        {.Caption = QStringLiteral("操作"), // in sight however narrow the window is
         .Width = 80,
         .Alignment = Qt::AlignCenter,
         .Links = true,
         .SortType = stNone},
        {.Caption = QStringLiteral("部门"), .PropName = QStringLiteral("BMBH"), .Width = 150},
        {.Caption = QStringLiteral("分部门申报"), .PropName = QStringLiteral("FBMSBBABZ"), .Width = 100},
        {.Caption = QStringLiteral("综合所得申报"), .PropName = QStringLiteral("KJYWRID"), .Width = 165},
        {.Caption = QStringLiteral("经营所得预缴申报"), .PropName = QStringLiteral("KJYWRID"), .Width = BusinessWidth},
        {.Caption = QStringLiteral("备注"), .PropName = QStringLiteral("BZ"), .Width = 120, .Editable = true},
    });
    m_grid->SetEditable(true);
    m_grid->SetEmptyText(QStringLiteral("没有符合条件的单位。"));
    m_grid->OnGetText = [this](const TVSTCell &cell) { return CellText(cell); };
    // The grid leaves sorting to SortBy, as m_rows decides the order and would otherwise disagree
    // with what is shown.
    m_grid->OnSort = [this](const TVSTColumn &column, bool ascending) { SortBy(column, ascending); };
    m_grid->OnDblClick = [this](const TVSTCell &cell) {
        // In the remark column a double click starts editing; anywhere else it enters the company.
        if (cell.Column == clRemark)
            m_grid->EditCell(cell);
        else
            EnterKjywrInfo(As<IKjywrInfo>(cell.Row));
    };
    m_grid->OnLinkClick = [this](const TVSTCell &cell, const QString &) { EnterKjywrInfo(As<IKjywrInfo>(cell.Row)); };
    m_grid->OnChange = [this](IBusinessObject *) { UpdateButtons(); };
    m_grid->OnChecked = [](IBusinessObject *, bool) {}; // only what is ticked is deleted, not what is looked at
    m_grid->OnPaintText = [this](const TVSTCell &cell, QPainter &painter) {
        const auto *company = As<IKjywrInfo>(cell.Row);
        // The colour is looked up by the shown text, so changing a state's caption affects its
        // colour as well as its rank.
        if (cell.Column == clDeclared || cell.Column == clBusiness)
            painter.setPen(GetDeclareStateColor(CellText(cell)));
        if (IsCurrent(company)) {
            QFont font = painter.font();
            font.setBold(true);
            painter.setFont(font);
        }
    };
    m_grid->OnGetHint = [](const TVSTCell &cell) {
        auto *company = As<IKjywrInfo>(cell.Row);
        return QStringLiteral("%1%2\n%3")
            .arg(NameOf(company), IsCurrent(company) ? QStringLiteral("（当前单位）") : QString(),
                 GetDKDJCompanyManager()->DescribeMonth(company));
    };
    m_grid->OnCreateEditor = [](const TVSTCell &) {
        auto link = std::make_unique<TPropertyEditLink>(etText);
        link->OnEditorCreated = [](TPropertyEditLink &created) {
            // The cast is used unchecked, which holds as long as etText creates a line edit.
            // Another kind of editor needs another way to limit the length.
            qobject_cast<QLineEdit *>(created.Editor())->setMaxLength(RemarkLength);
        };
        return link;
    };
    m_grid->OnNewText = [](const TVSTCell &cell, const QString &text) {
        auto *company = As<IKjywrInfo>(cell.Row);
        // Unchanged text is accepted without writing. False makes the grid refuse the new text
        // after the manager's message was shown.
        if (text == company->BZ() || GetDKDJCompanyManager()->UpdateColumns(company, QStringLiteral("BZ=") + text) == 0)
            return true;
        ShowManagerError();
        return false;
    };
}

Ref<IKjywrInfo> TFrmCompanyMgrView::Select()
{
    // Parameters of an earlier call would otherwise still apply, and the dialog could open for
    // managing.
    m_parameters.clear();
    return Choose();
}

Ref<IKjywrInfo> TFrmCompanyMgrView::Select(TLoginKind kind, IKjywrInfo *company, const QString &parameters)
{
    // A given company needs no dialog: it comes back if the login is granted, and otherwise the
    // result is empty.
    if (company)
        return CheckAuth(kind, company) ? company : nullptr;
    m_parameters = parameters;
    return Choose();
}

Ref<IKjywrInfo> TFrmCompanyMgrView::Choose()
{
    return Guarded("TFrmCompanyMgrView.Select", nullptr, Ref<IKjywrInfo>(), [this] {
        HostKit()->CloseSplash();
        // The dialog object can be shown more than once, so the last choice and the last filter
        // have to go first.
        m_chosen = nullptr;
        m_ui->edtNSRSBH->clear();
        m_ui->edtNSRMC->clear();
        // The states come before the rows, because the summary line written by RefreshKjywrInfos
        // counts them.
        LoadDeclareStates();
        RefreshKjywrInfos();
        // Hidden columns add nothing. This has to follow RefreshKjywrInfos, which decides what is
        // visible. With departments and office names but no business column, the width is 1040 +
        // 250 + 200 = 1490.
        const auto widthOf = [this](Column column, int width) {
            return m_grid->Columns.GetItem(column)->Visible ? width : 0;
        };
        SetBodySize(Size.grownBy(
            {0, 0,
             widthOf(clDepartment, DepartmentsWidth) + widthOf(clBusiness, BusinessWidth) + NamesWidth() - NameWidth,
             0}));
        if (!IsManaging() && !m_rows.empty()) { // Enter goes in
            m_grid->Select(m_rows.front().Get());
            m_grid->Main()->setFocus();
        }
        // Closing without a choice leaves no message behind that the caller could take for a
        // failure.
        if (ShowModal() != mrOk)
            GetDKDJCompanyManager()->ErrorInfo()->Clear();
        // Hands over the choice and empties the member, so the dialog doesn't keep the company
        // alive.
        return std::exchange(m_chosen, nullptr);
    });
}

// Opened from the menu, not for a login.
bool TFrmCompanyMgrView::IsManaging() const
{
    return GetParamText(m_parameters, QStringLiteral("ShowDelete")) == u"1";
}

// Rows

static std::vector<const IKjywrInfo *> BusinessCompanies()
{
    // The pointers are borrowed from the manager's list, so use the result at once and don't keep
    // it across adding or deleting.
    std::vector<const IKjywrInfo *> found;
    const IKjywrInfos *companies = GetDKDJCompanyManager()->Companies();
    for (int index = 0; index < companies->Count(); ++index) {
        if (companies->Item(index)->IsSCJYCompany())
            found.push_back(companies->Item(index));
    }
    return found;
}

void TFrmCompanyMgrView::LoadDeclareStates()
{
    constexpr int declared = 3;
    m_states.clear();
    const IKRV_DeclareInfos *records = GetDKDJCompanyManager()->DeclareInfos();
    for (int index = 0; index < records->GetCount(); ++index) {
        const auto *record = records->At<IKRV_DeclareInfo>(index);
        // Keeps the caption for the column and, apart from it, whether the declaration counts as
        // done in the summary line.
        m_states.insert(record->KJYWRID(), {record->GetStateCaption(), record->SBFKBZ() == declared});
    }

    m_businessStates.clear();
    // The manager is fetched only if some company has business income. If it is missing or the
    // query fails, the map stays empty and those companies show "待申报".
    ISCJYDecFeedManager *const manager = !BusinessCompanies().empty() ? GetSCJYDecFeedManager() : nullptr;
    Ref<ISCJYDeclareInfos> advances;
    if (!manager || manager->QueryCompanyStates(advances, nullptr) != 0) // the log says why
        return;
    for (int index = 0; index < advances->GetCount(); ++index) {
        const ISCJYDeclareInfo &advance = *advances->GetItem(index);
        m_businessStates.insert(advance.KJYWRID(),
                                {manager->GetSBZTName(advance.SBZT()), advance.SBZT() == bsDeclared});
    }
}

void TFrmCompanyMgrView::RefreshKjywrInfos()
{
    const QString number = m_ui->edtNSRSBH->text().trimmed();
    const QString name = m_ui->edtNSRMC->text().trimmed();
    // While a filter is on, rows can't be moved and the order can't be saved, since m_rows then
    // holds only part of the companies.
    m_filtered = !number.isEmpty() || !name.isEmpty();
    m_rows.clear();
    bool departments = false;
    const IKjywrInfos *companies = GetDKDJCompanyManager()->Companies();
    for (int index = 0; index < companies->Count(); ++index) {
        IKjywrInfo *company = companies->Item(index);
        // Looks at all companies and not just those that match, so the department columns don't
        // come and go with the filter.
        departments |= company->FBMSBSFQY();
        // An empty field matches everything. The number is compared regardless of case, the name
        // exactly.
        if (company->KJYWRBM().contains(number, Qt::CaseInsensitive) && company->KJYWRMC().contains(name))
            m_rows.emplace_back(company);
    }
    // Back to the saved order. Companies with the same CINDEX stay as the manager lists them.
    std::stable_sort(m_rows.begin(), m_rows.end(),
                     [](const auto &left, const auto &right) { return left->CINDEX() < right->CINDEX(); });

    for (const int column : {clDepartment, clBranches})
        m_grid->Columns.GetItem(column)->Visible = departments;
    m_grid->Columns.GetItem(clDeclared)->Visible = GlobalPlatformManager()->AppCode() != u"M7";
    m_grid->Columns.GetItem(clBusiness)->Visible = !BusinessCompanies().empty();
    // Visibility has to be set before the columns are built, and the rows are filled in
    // afterwards.
    m_grid->BuildColumns();
    m_grid->SetAutoSizeColumn(clName, NamesWidth());
    ShowRows();
    UpdateKjywrInfoTip();
}

int TFrmCompanyMgrView::NamesWidth() const
{
    // Room for offices is needed as soon as one shown name differs from the plain one.
    const bool hasOffices =
        std::ranges::any_of(m_rows, [](const auto &company) { return NameOf(company.Get()) != company->KJYWRMC(); });
    return NameWidth + (hasOffices ? OfficeWidth : 0);
}

void TFrmCompanyMgrView::ShowRows()
{
    std::vector<IBusinessObject *> rows;
    for (const auto &company : m_rows)
        rows.push_back(company.Get());
    // The ticks are read before the rows are replaced and set again afterwards, so moving or
    // sorting doesn't lose them.
    const std::vector<IBusinessObject *> ticked = m_grid->GetCheckedList();
    m_grid->SetRows(rows);
    m_grid->SetChecked(ticked, true);
    UpdateButtons();
}

void TFrmCompanyMgrView::UpdateKjywrInfoTip()
{
    QString text = QStringLiteral("税款所属月份：%1　　单位总数：%2")
                       .arg(MonthText(GlobalSystemBusinessInfo()->SDYF()))
                       .arg(m_rows.size());
    // Counts among the rows shown, so a filter changes both numbers. The business count below
    // covers all companies with business income, filtered or not.
    const auto declared = std::count_if(m_rows.begin(), m_rows.end(), [this](const auto &company) {
        return m_states.value(company->KJYWRID()).declared;
    });
    if (m_grid->Columns.GetItem(clDeclared)->Visible)
        text += QStringLiteral("　　综合所得申报情况：%1/%2").arg(declared).arg(m_rows.size());
    if (const auto companies = BusinessCompanies(); !companies.empty()) {
        const auto done = std::ranges::count_if(companies, [this](const IKjywrInfo *company) {
            return m_businessStates.value(company->KJYWRID()).declared;
        });
        text += QStringLiteral("　　经营所得预缴申报情况：%1/%2").arg(done).arg(companies.size());
    }
    m_ui->lblSummary->setText(text);
}

void TFrmCompanyMgrView::UpdateButtons()
{
    IDKDJCompanyManager *manager = GetDKDJCompanyManager();
    const bool manages = IsManaging();
    // The last company can't be deleted, so the button goes away when only one is left.
    m_ui->btnDelete->setVisible(manages && manager->Companies()->Count() != 1);
    // When managing, the button shows even offline, and AddCompany then explains why it can't go
    // on.
    m_ui->btnAdd->setVisible(manages || manager->LoginKind() != lkOffline);
    const IBusinessObject *focused = m_grid->GetFocusedData();
    // front() and back() need a row. The tests before them make sure of that, because a focused
    // row exists only if m_rows has one.
    m_ui->btnUp->setEnabled(focused && !m_filtered && focused != m_rows.front().Get());
    m_ui->btnDown->setEnabled(focused && !m_filtered && focused != m_rows.back().Get());
    m_ui->btnSaveIndex->setEnabled(!m_filtered && m_orderChanged);
}

QString TFrmCompanyMgrView::DeclareState(const IKjywrInfo *company) const
{
    const auto state = m_states.constFind(company->KJYWRID());
    // A company without a record hasn't begun its declaration, so that isn't an error.
    return state == m_states.cend() ? QStringLiteral("待申报") : state->caption;
}

QString TFrmCompanyMgrView::BusinessState(const IKjywrInfo *company) const
{
    if (!company->IsSCJYCompany())
        return QStringLiteral("---");
    const auto state = m_businessStates.constFind(company->KJYWRID());
    return state == m_businessStates.cend() ? QStringLiteral("待申报") : state->caption;
}

QString TFrmCompanyMgrView::CellText(const TVSTCell &cell) const
{
    const auto *company = As<IKjywrInfo>(cell.Row);
    switch (cell.Column) {
    case clIndex:
        // The number is the place in the grid and not something stored, so it is right again after
        // every move or sort.
        return QString::number(cell.Index.row() + 1);
    case clDepartment:
        return DepartmentOf(company);
    case clName:
        return NameOf(company);
    case clBranches:
        return BranchState(company);
    case clDeclared:
        return DeclareState(company);
    case clBusiness:
        return BusinessState(company);
    case clEnter:
        return QStringLiteral("进入");
    default:
        return m_grid->PropertyText(cell);
    }
}

// Choice

bool TFrmCompanyMgrView::CheckAuth(TLoginKind kind, IKjywrInfo *company)
{
    // From the cheapest way to the dearest: offline needs no login, an account may already cover
    // the company or be authorised for it, an earlier login may be resumed, and only then is the
    // user asked. A failed authorisation isn't final, as the later ways are still tried. False is
    // the fallback handed to Guarded.
    return Guarded("TFrmCompanyMgrView.CheckAuth", nullptr, false, [&] {
        if (kind == lkOffline)
            return true;
        if (IsAccountLogin(kind)) {
            IIdentityManager *identity = GetIdentityManager();
            if (identity->Companies()->IndexOf(company->DJXH()) >= 0
                || identity->Authorise(company, GlobalUIService()->GetProgressView()) == 0)
                return true;
        }
        return GetDKDJCompanyManager()->ResumeLogin(company)
            || (MayWait() && LoginAuth(isVisible() ? this : nullptr, company)); // else nobody knows what he may do
    });
}

void TFrmCompanyMgrView::EnterKjywrInfo(IKjywrInfo *company)
{
    if (!company)
        return;
    // Already logged in, so the dialog closes without setting m_chosen and Select returns nothing
    // to switch to. An unfinished company goes on to the login even if it is the current one.
    if (IsCurrent(company) && !IsUnfinished(GlobalKjywrInfo())) {
        LogMessage(QStringLiteral("TFrmCompanyMgrView.EnterKjywrInfo 当前企业【%1】已登录。").arg(company->KJYWRBM()));
        return accept();
    }
    CompanySwitchPending = true;
    // Holds the company while the login runs, so it stays alive even if the manager's list changes
    // meanwhile.
    const Ref<IKjywrInfo> chosen = company;
    IDKDJCompanyManager *manager = GetDKDJCompanyManager();
    manager->ErrorInfo()->Clear();
    DeclareToken token;
    // Cleared before the login, so that what is kept afterwards comes from this company. KeepNew
    // is reached only after success; a refused login leaves without it.
    token.Clear();
    if (!CheckAuth(manager->LoginKind(), company)) {
        CompanySwitchPending = false;
        return;
    }
    token.KeepNew();
    m_chosen = chosen;
    accept();
}

// Changes

void TFrmCompanyMgrView::AddCompany()
{
    IDKDJCompanyManager *manager = GetDKDJCompanyManager();
    const ISysConfig *settings = GlobalSysConfig();
    if (manager->LoginKind() == lkOffline)
        return GlobalUIService()->ShowInfo(
            QStringLiteral("当前为离线登录模式，请先在系统右上角点击【登录状态】切换到在线登录模式后再来执行此操作。"));
    // The limit is inclusive: with a maximum of 50, the 50th company can be added and the 51st is
    // refused. Without the control switched on there is no limit.
    if (settings->IsCompanyCountCtrl() && manager->Companies()->Count() >= settings->MaxCompanyCount())
        return GlobalUIService()->ShowInfo(
            QStringLiteral("为保证系统正常运行，最多可添加%1户企业").arg(settings->MaxCompanyCount()));
    if (Tfrm_NewCompany_STD(this).ShowModal() != mrOk)
        return;
    SaveOperator();
    // The list has a new member, so its order may be saved again.
    m_orderChanged = true;
    LoadDeclareStates();
    RefreshKjywrInfos();
}

void TFrmCompanyMgrView::DeleteCompanies()
{
    IUIService *ui = GlobalUIService();
    // Holds references, because Remove takes companies out of the manager's list while this loop
    // still needs them.
    std::vector<Ref<IKjywrInfo>> companies;
    for (IBusinessObject *row : m_grid->GetCheckedList())
        companies.emplace_back(As<IKjywrInfo>(row));
    if (companies.empty())
        return ui->ShowInfo(QStringLiteral("请选择需要删除的企业。"));
    IDKDJCompanyManager *manager = GetDKDJCompanyManager();
    constexpr size_t most = 10;
    QString names;
    // Names at most ten companies, as the question would grow too long. For 12 companies there are
    // ten lines and then "等12户单位", which gives the total and not the rest.
    for (size_t index = 0; index < std::min(companies.size(), most); ++index) {
        IKjywrInfo *company = companies[index].Get();
        names +=
            QStringLiteral("\n%1%2（%3）").arg(NameOf(company), DepartmentOf(company), manager->DescribeData(company));
    }
    if (companies.size() > most)
        names += QStringLiteral("\n等%1户单位").arg(companies.size());
    bool allData = false;
    // Ticking the box sets allData and brings a second question, since that data can't be
    // restored. Any answer but 1 deletes nothing.
    if (ui->ConfirmYesNoCheckConfirm(
            QStringLiteral("确定删除所选单位吗？") + names, allData, QStringLiteral("删除本单位全部数据"),
            QStringLiteral("是否确定需要删除该单位全部数据？删除后数据将不可恢复，请谨慎操作！") + names)
        != 1)
        return;
    for (const auto &company : companies) {
        // The current company is skipped with a message, and the others are still deleted.
        if (IsCurrent(company.Get())) {
            ui->ShowInfo(QStringLiteral("不能删除当前登录的企业。"));
            continue;
        }
        // The message is shown whatever Remove returns, so the one for the company before has to
        // be cleared first.
        manager->ErrorInfo()->Clear();
        manager->Remove(company.Get(), allData, {});
        ShowManagerError();
    }
    m_orderChanged = true;
    SaveOperator();
    LoadDeclareStates();
    RefreshKjywrInfos();
}

void TFrmCompanyMgrView::MoveFocused(int by)
{
    IBusinessObject *focused = m_grid->GetFocusedData();
    const auto row = std::find_if(m_rows.begin(), m_rows.end(), [=](const auto &company) {
        return static_cast<IBusinessObject *>(company.Get()) == focused;
    });
    // For the first row, moving up gives 0 - 1 = -1, and the test below leaves. That test also
    // covers no focused row, before row is dereferenced.
    const auto target = row - m_rows.begin() + by;
    if (row == m_rows.end() || target < 0 || target >= std::ssize(m_rows))
        return;
    std::swap(*row, m_rows[target]);
    m_orderChanged = true;
    ShowRows();
    // ShowRows fills the grid anew, so the moved row is selected again and can be moved further
    // with the next click.
    m_grid->Select(focused);
}

void TFrmCompanyMgrView::SortBy(const TVSTColumn &column, bool ascending)
{
    // The grid passes the column and not its position, so the caption has to be unique among the
    // columns.
    const int index = m_grid->Columns.IndexOfCaption(column.Caption);
    const auto less = [&](const Ref<IKjywrInfo> &left, const Ref<IKjywrInfo> &right) {
        // Both state columns name KJYWRID as their property, which says nothing about the state.
        // They are therefore sorted by rank and not by property.
        if (index == clDeclared)
            return StateRank(DeclareState(left.Get())) < StateRank(DeclareState(right.Get()));
        if (index == clBusiness)
            return StateRank(BusinessState(left.Get())) < StateRank(BusinessState(right.Get()));
        if (index == clBranches)
            return BranchState(left.Get()) < BranchState(right.Get());
        return left->GetPropValueByName(column.PropName)
                   .compare(right->GetPropValueByName(column.PropName), Qt::CaseInsensitive)
            < 0;
    };
    std::stable_sort(m_rows.begin(), m_rows.end(), [&](const auto &left, const auto &right) {
        // Descending swaps the arguments instead of negating the result. Negation would call equal
        // rows smaller than each other, which std::stable_sort doesn't allow.
        return ascending ? less(left, right) : less(right, left);
    });
    m_orderChanged = true;
    ShowRows();
}

void TFrmCompanyMgrView::SaveOrder()
{
    if (!GlobalUIService()->Confirm(QStringLiteral("您是否确认将当前列表的排序作为默认排序？")))
        return;
    // Positions start at 0 and cover every company, because the button is disabled while a filter
    // hides some. Otherwise hidden rows would share numbers with shown ones.
    for (int index = 0; index < std::ssize(m_rows); ++index) {
        if (GetDKDJCompanyManager()->UpdateColumns(m_rows[index].Get(), QStringLiteral("CINDEX=%1").arg(index)) != 0)
            return ShowManagerError();
    }
    m_orderChanged = false;
    UpdateButtons();
}
