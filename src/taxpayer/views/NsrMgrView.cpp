/*
 * Runs the window around the grid: buttons, tabs, search fields, paging and counters. The
 * constructor wires them but loads no persons; the first showEvent schedules FirstLoad, which
 * prepares the manager and calls ShowTab. From then on a search, a change of tab and a reload take
 * the same path: LoadData turns the fields into a query condition, has the manager run it, and
 * passes on to ShowGridData, which shows one page and brings menu and counters up to date. Buttons
 * and menu entries reach their methods through Run.
 */
#include "NsrMgrView.h"

#include "PersonDownload.h"
#include "Public.h"
#include "controls/fields/LineValidator.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/SharedPicture.h"
#include "controls/forms/ViewHelpers.h"
#include "frame/PropertyText.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/EntryPoints.h"
#include "interfaces/frame/IPageInfo.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/IUserConfig.h"
#include "interfaces/host/IPlatformManager.h"
#include "ui_NsrMgrView.h"

#include <QScopeGuard>
#include <QTimer>

namespace {

const QDate NoDate = PropertyText::ClearedDate;

void ShowInfo(const QString &message)
{
    GlobalUIService()->ShowInfo(message);
}

// An empty field becomes an empty text in the query condition; otherwise the form is 2024-03-05.
QString Day(const TKRVDateEdit &edit)
{
    return edit.Date() == NoDate ? QString() : edit.Date().toString(Qt::ISODate);
}

// Unlike Day it drops the day and the hyphen: March 2024 becomes 202403.
QString Month(const TKRVDateEdit &edit)
{
    return edit.Date() == NoDate ? QString() : edit.Date().toString(QStringLiteral("yyyyMM"));
}

// Entry 0 is the "please select" line, so it gives -1, as does a box without a choice. The other
// entries carry the code that InitControlsValue stored with them.
int CodeIn(const TKRVComboBox &box)
{
    return box.currentIndex() > 0 ? box.currentData().toInt() : -1;
}

} // namespace

// C linkage keeps the exported name undecorated, so it can be looked up as plain text. The three
// arguments are not used.
extern "C" TELQUIN_API int ShowNSRInfoMgr(int, const QString &, QString &)
{
    return OpenView<TfrmNsrMgrView>("ShowNSRInfoMgr");
}

TfrmNsrMgrView::TfrmNsrMgrView()
    : Tfrm_CustomedViewer(QStringLiteral("frmRYXXCJ")), m_ui(std::make_unique<Ui::NsrMgrView>()),
      m_persons(GetTaxNsrManager())
{
    if (!m_persons)
        throw Error(QStringLiteral("创建纳税人管理接口失败！"));
    // The order matters: the list comes from the manager, InitForm needs the widgets that setupUi
    // makes, and the grid goes into one of them. Columns wait for ShowTab.
    m_found = m_persons->NewNsrItems();
    m_ui->setupUi(this);
    InitForm();
    AutoCreateVST();
}

// Defined here and not in the header, because destroying m_ui needs the complete Ui::NsrMgrView,
// which the header merely declares.
TfrmNsrMgrView::~TfrmNsrMgrView() = default;

void TfrmNsrMgrView::Run(const char *operation, Handler handler)
{
    // One way in for buttons, menus, links and timers, so that they all get what Handle does,
    // under a name that tells them apart.
    Handle(operation, [&] { (this->*handler)(); });
}

void TfrmNsrMgrView::On(QAbstractButton *button, const char *operation, Handler handler)
{
    connect(button, &QAbstractButton::clicked, this, [=, this] { Run(operation, handler); });
}

void TfrmNsrMgrView::OnChoice(TPopControl *menu, const char *operation,
                              std::initializer_list<std::pair<const char *, Handler>> entries)
{
    // The entries are copied into a vector, since the array behind an initializer_list ends with
    // the call while the connection lives on. A code that isn't in the list is ignored.
    connect(menu, &TPopControl::PopSelect, this,
            [this, operation, entries = std::vector(entries)](const TPopRec &chosen) {
                // Later, since the handler may make the menu anew, whose entry is still at work.
                for (const auto &[code, handler] : entries) {
                    if (chosen.Code == QLatin1String(code))
                        QTimer::singleShot(0, this, [this, operation, handler = handler] { Run(operation, handler); });
                }
            });
}

void TfrmNsrMgrView::InitForm()
{
    // The casts give the braced list one element type, without which the loop would not compile.
    for (TKRVSpeedButton *button :
         {m_ui->btnBSDJ, m_ui->btn1, m_ui->btnSearch, m_ui->btn6, static_cast<TKRVSpeedButton *>(m_ui->btnImport),
          static_cast<TKRVSpeedButton *>(m_ui->btnExport), static_cast<TKRVSpeedButton *>(m_ui->btnTopAdvance)})
        button->SetButtonKind(TKRVSpeedButton::mbkClose);
    m_ui->btnSBBBS->SetButtonKind(TKRVSpeedButton::mbkNext);
    // The second text of an entry is its code, and must equal the one given to OnChoice below. The
    // entries of btnTopAdvance are missing here because UpdateButtonStates makes them.
    m_ui->btnImport->AddItem({QStringLiteral("导入文件"), QStringLiteral("N_ImportFile")});
    m_ui->btnImport->AddItem({QStringLiteral("模板下载"), QStringLiteral("N_ModuleDownload")});
    m_ui->btnExport->AddItem({QStringLiteral("选中人员"), QStringLiteral("DoExportSelected")});
    m_ui->btnExport->AddItem({QStringLiteral("全部人员"), QStringLiteral("DoExportAll")});

    using T = TfrmNsrMgrView;
    On(m_ui->btnAdd, "TfrmNsrMgrView.btnAddClick", &T::Add);
    On(m_ui->btnBSDJ, "TfrmNsrMgrView.btnBSDJClick", &T::Submit);
    On(m_ui->btnSBBBS, "TfrmNsrMgrView.btnSBBBSClick", &T::FillReport);
    OnChoice(m_ui->btnImport, "TfrmNsrMgrView.btnImportPopSelect",
             {{"N_ImportFile", &T::DoImportExcel}, {"N_ModuleDownload", &T::ModuleDownload}});
    OnChoice(m_ui->btnExport, "TfrmNsrMgrView.btnExportPopSelect",
             {{"DoExportSelected", &T::DoExportSelected}, {"DoExportAll", &T::DoExportAll}});
    OnChoice(m_ui->btnTopAdvance, "TfrmNsrMgrView.btnTopAdvancePopSelect",
             {{"miDel", &T::DeleteNSR},
              {"miPLXG", &T::BatchModifyNSR},
              {"miCustomShowCol", &T::DoCustomShowCol},
              {"miHideUnNomalNSR", &T::HideUnNomalNSR},
              {"miShowUnNomalNSR", &T::ShowUnNomalNSR},
              {"miSFYZZT", &T::DoUpdateSFYZZT},
              {"miNYCSFZ", &T::HandleSpecialCases},
              {"miKJSBQR", &T::InviteToConfirm}});
    for (const bool foreign : {false, true}) {
        TKRVTabControl *const tab = foreign ? m_ui->btnForeigner : m_ui->btnChinese;
        connect(tab, &QAbstractButton::clicked, this, [=, this] {
            // Set before ShowTab, which reads it for the tabs, the columns and the query.
            m_foreign = foreign;
            Run("TfrmNsrMgrView.btnChineseClick", &T::ShowTab);
        });
    }
    BuildSearch();
    GetJZDZCodeDict(); // starts reading the regions, which the editor needs

    m_ui->pageLine->UsualSize = 1000;
    m_ui->pageLine->TakesLargest = true;
    // The page line has already chosen the page, so false keeps it; true would jump back to the
    // first.
    m_ui->pageLine->OnShowPage = [this] { ShowGridData(false); };
}

void TfrmNsrMgrView::BuildSearch()
{
    ConnectSearch(m_ui->pnlSearch, m_ui->btnSearch, m_ui->btn1, m_ui->btn6);
    On(m_ui->btn1, "TfrmNsrMgrView.btn1Click", &TfrmNsrMgrView::Search);
    On(m_ui->btn6, "TfrmNsrMgrView.btn6Click", &TfrmNsrMgrView::InitControlsValue);
    // Accepts ASCII characters only, so that full-width digits and letters from a Chinese input
    // method don't get into the number.
    m_ui->edtZZHM_search->setValidator(new TLineValidator(this, QStringLiteral("[\\x00-\\x7f]*")));
    for (TKRVDateEdit *day : {m_ui->dtGXSJ_Q, m_ui->dtGXSJ_Z})
        day->SetDateFmt(QStringLiteral("yyyy-mm-dd"));
    for (TKRVDateEdit *month : {m_ui->dtRZYF, m_ui->dtLZYF}) {
        month->SetCalendarMode(cmMonths);
        month->SetDateFmt(QStringLiteral("yyyy-mm"));
    }
}

void TfrmNsrMgrView::InitControlsValue()
{
    // Fills a box with names and stores each code beside its name, for CodeIn to read. It starts
    // at 1 because AddPleaseSelect puts its own line first, which stays without a code.
    const auto fill = [this](TKRVComboBox *box, const QString &names, auto &&codeOf) {
        box->SetItems(GetBaseFuncs()->AddPleaseSelect(names));
        for (int index = 1; index < box->count(); ++index)
            box->setItemData(index, codeOf(box->itemText(index)));
    };
    fill(m_ui->cbxRZZT_search, m_persons->GetRZZTDict(),
         [this](const QString &name) { return m_persons->GetRZZTCode(name); });
    fill(m_ui->cbbBSZT_Search, m_persons->GetSBZTDict(),
         [this](const QString &name) { return m_persons->GetSBZTCode(name); });
    const Ref<IRZSGCYLXCodeDict> employments = GetRZSGCYLXCodeDict();
    fill(m_ui->cbxSFGY_search, employments->GetNameList(),
         [&](const QString &name) { return employments->GetCodeByName(name).toInt(); });
    fill(m_ui->cbxSFJCLSGL_search, GetSIFUCodeDict()->GetYesNoList(),
         [](const QString &name) { return GetSIFUCodeDict()->ParseYesNoInt(name); });
    // Goes over whatever boxes and dates the panel holds, so one added to the form later is reset
    // as well.
    for (TKRVComboBox *box : m_ui->pnlSearch->findChildren<TKRVComboBox *>())
        box->setCurrentIndex(0);
    for (TKRVDateEdit *date : m_ui->pnlSearch->findChildren<TKRVDateEdit *>())
        date->SetDate({});
}

void TfrmNsrMgrView::FillQueryCondition()
{
    INsrQueryCondition *const condition = m_persons->GetQueryCondition();
    // Clears what the last search left, before the fields are written.
    condition->Reset();
    condition->SetSFWJR(m_foreign);
    // 0 restricts the query to normal persons; -1 sets no limit, as it does for the boxes without
    // a choice below.
    condition->SetNSRZT(GlobalUserConfig()->HideNsr() ? 0 : -1);
    condition->SetGH(m_ui->edtGH_search->text().trimmed());
    condition->SetXM(m_ui->edtXM_search->text().trimmed());
    condition->SetZZHM(m_ui->edtZZHM_search->text().trimmed());
    condition->SetNSRSBH(m_ui->edtNSRSBH_search->text().trimmed());
    condition->SetSBZT(QString::number(CodeIn(*m_ui->cbbBSZT_Search)));
    condition->SetRZZT(QString::number(CodeIn(*m_ui->cbxRZZT_search)));
    condition->SetSFGY(CodeIn(*m_ui->cbxSFGY_search));
    condition->SetSFCJLSGL(CodeIn(*m_ui->cbxSFJCLSGL_search));
    condition->SetGXSJ_Q(Day(*m_ui->dtGXSJ_Q));
    condition->SetGXSJ_Z(Day(*m_ui->dtGXSJ_Z));
    condition->SetRZYF(Month(*m_ui->dtRZYF));
    condition->SetLZYF(Month(*m_ui->dtLZYF));
}

void TfrmNsrMgrView::showEvent(QShowEvent *event)
{
    Tfrm_CustomedViewer::showEvent(event);
    // The flag is set before the timer fires, so a second showEvent in between doesn't start
    // another load.
    if (!std::exchange(m_loaded, true)) // once the view has been painted
        QTimer::singleShot(1, this, [this] { Run("TfrmNsrMgrView.DoOnTimeShowView", &TfrmNsrMgrView::FirstLoad); });
}

void TfrmNsrMgrView::FirstLoad()
{
    setEnabled(false);
    // Enables the view again on every way out, including the early return and an exception.
    const auto enable = qScopeGuard([this] { setEnabled(true); });
    if (m_persons->Init({}, GlobalUIService()->GetProgressView()) != 0)
        return ShowInfo(m_persons->GetErrorInfo()->GetMessage());
    GetJZDZCodeDict()->GetProvinceNameList(); // the form of a person needs it at once
    ShowTab();
    // Needed although the guard does the same later: a disabled widget can't take the focus, which
    // the next line sets. An empty grid sends it to the add button.
    setEnabled(true);
    m_grid->RowCount() == 0 ? m_ui->btnAdd->setFocus() : m_grid->Main()->setFocus();
    ShowRYDJTips();
    DownloadPersons();
}

void TfrmNsrMgrView::DownloadPersons()
{
    // Reached from FirstLoad and from the button in the grid; the list is reloaded when the
    // download calls back.
    OfferDownloadFromBureau([this] { LoadData(); });
}

void TfrmNsrMgrView::ShowTab()
{
    m_ui->btnChinese->SetActive(!m_foreign);
    m_ui->btnForeigner->SetActive(m_foreign);
    // LoadData comes last because it depends on both steps before it: FillQueryCondition reads the
    // search fields, and ApplySavedSort needs the layout that InitColumns makes.
    InitControlsValue();
    InitColumns();
    LoadData();
}

void TfrmNsrMgrView::Search()
{
    if (!HasWrongDate(m_ui->pnlSearch))
        LoadData();
}

// Ends on the first page, so a caller who wants another one sets it afterwards, as ModifyNSR and
// GoToPerson do. If the dates are refused or the query fails, it returns before the grid is
// touched.
void TfrmNsrMgrView::LoadData()
{
    const QDate from = m_ui->dtGXSJ_Q->Date(), to = m_ui->dtGXSJ_Z->Date();
    // An open end is allowed, and so are equal dates, which ask for a single day.
    if (to != NoDate && from > to)
        return ShowInfo(QStringLiteral("[更新时间]起始日期不能大于终止日期。"));
    FillQueryCondition();
    IProgressView *const progress = GlobalUIService()->GetProgressView();
    if (m_persons->QueryNsrItems(m_found.Get(), m_persons->GetQueryCondition(), progress) != 0)
        return ShowInfo(m_persons->GetErrorInfo()->GetMessage());
    ApplySavedSort(m_persons->GetQueryNsrItems());
    ShowGridData(true);
}

void TfrmNsrMgrView::ShowGridData(bool firstPage)
{
    IPageInfo *const pages = m_persons->GetPageInfo();
    // Size and index come before GetPageNsrItems, because they determine which rows belong to the
    // page.
    pages->SetPageSize(GetPageSize());
    if (firstPage)
        pages->SetPageIndex(1);
    m_grid->SetRows(m_persons->GetPageNsrItems());
    // The authority doesn't know who belongs to which department.
    m_download->setVisible(m_persons->GetAllNsrItems()->GetCount() == 0 && !GlobalKjywrInfo()->FBMSBSFQY());
    m_ui->pageLine->Show(pages);
    UpdateButtonStates();
    RefreshCounters();
}

void TfrmNsrMgrView::RefreshCounters()
{
    const auto show = [](QLabel *label, const QString &caption, int count) {
        label->setText(QStringLiteral("%1：<b>%2</b> 人").arg(caption).arg(count));
    };
    const QString month = QStringLiteral("%1月").arg(QDate::currentDate().month()); // not that of withholding
    const int normal = m_persons->GetNormalNsrItems()->GetCount();
    show(m_ui->lblZRS, QStringLiteral("总人数"), normal);
    show(m_ui->lblBYRZ, month + QStringLiteral("入职"), m_persons->GetHiredThisMonthCount());
    show(m_ui->lblBYLZ, month + QStringLiteral("离职"), m_persons->GetLeftThisMonthCount());
    // With 30 normal persons of whom 27 are reported, 3 are pending and the text names them; at 0
    // it gives the general reminder.
    const int pending = normal - m_persons->GetReportedNormalCount();
    m_ui->lblTips1->setText(pending < 1
                                ? QStringLiteral("只有“报送成功”的纳税人才能进行扣缴申报操作，请及时进行【报送】。")
                                : QStringLiteral("只有“报送成功”的纳税人才能进行扣缴申报操作，当前有 <b>%1</b> "
                                                 "位纳税人（不含非正常）不是该状态，请及时【报送】。")
                                      .arg(pending));
    // Comes last, as it passes on the label texts just set.
    UpdateCurrentModule();
}

// Once a day, as long as the user wants it: somebody's identity could not be verified.
void TfrmNsrMgrView::ShowRYDJTips()
{
    const QString section = QStringLiteral("ShowRYDJTips202104");
    const QString key = QStringLiteral("IsShowRYDJTips%1").arg(GlobalKjywrInfo()->KJYWRID());
    // The stored value is the date on which the user ticked the box. Today's date keeps the tip
    // away; tomorrow it no longer matches and the tip can come again. Without the tick nothing is
    // stored. KJYWRID in the key keeps the choices apart.
    const QString today = QDate::currentDate().toString(Qt::ISODate);
    if (GlobalUserConfig()->ReadValue(section, key, {}) == today || !m_persons->HasUnverifiedPersons())
        return;
    bool isEnough = false;
    GlobalUIService()->ConfirmOkCheck(
        QStringLiteral(
            "当前存在【身份验证状态】为【验证不通过】的人员，请核实是否采集正确。填写错误的，请及时修改并重新报送；"
            "填写无误的，可联系纳税人前往办税服务厅进行身份验证后，通过【更多操作】进行【状态更新】。"),
        isEnough, QStringLiteral("今日不再提示"));
    if (isEnough)
        GlobalUserConfig()->WriteValue(section, key, today);
}

void TfrmNsrMgrView::FillReport()
{
    QString parameters;
    const QString function = GlobalDKDJSubAppInfo()->Code() + QStringLiteral("300-06-01-00-00");
    // On failure the text to show is taken from parameters, which the call fills.
    if (!GlobalPlatformManager()->RunFunction(function, parameters))
        ShowInfo(GetBaseFuncs()->GetValue(parameters, QStringLiteral("ExecuteMsg")));
}

bool TfrmNsrMgrView::UpdateCurrentModule()
{
    // If the base class returns true, nothing is left to do here. Otherwise title, buttons and
    // labels are written to the shared picture. The result stays false even after a successful
    // save, and a failed save is merely logged.
    if (Tfrm_CustomedViewer::UpdateCurrentModule())
        return true;
    IShareDataInf *const picture = ActiveSharedPicture();
    IModuleViewDataInf *const module = picture->GetCurrentModule();
    module->SetTitle(QStringLiteral("人员信息采集"));
    const std::pair<const char *, QAbstractButton *> buttons[] = {
        {"SJTJ", m_ui->btnAdd}, {"SJDR", m_ui->btnImport}, {"SJBS", m_ui->btnBSDJ}, {"SJDC", m_ui->btnExport}};
    for (const auto &[code, button] : buttons)
        module->AddControl(QLatin1String(code), button, sctButton, button->text(), 0, 0, 0, 0);
    // The labels go in under their object names, so renaming one in the form changes its key in
    // the picture.
    for (QLabel *label : {m_ui->lblZRS, m_ui->lblBYRZ, m_ui->lblBYLZ})
        module->AddControl(label->objectName(), label, sctLabel, label->text(), 0, 0, 0, 0);
    if (!picture->SaveToShareMem(false))
        picture->WriteLog(QStringLiteral("TfrmNsrMgrView.UpdateCurrentModule 失败"));
    return false;
}
