#include "DeclarationPage.h"

#include "Declaration.h"
#include "Pages.h"
#include "SendingPage.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Icons.h"
#include "controls/style/Look.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/host/IPlatformManager.h"
#include "interfaces/income/IIncomeItemManager.h"
#include "interfaces/income/IIncomeRows.h"
#include "ui_DeclarationPage.h"

#include <QPainter>
#include <QTreeView>

namespace {

constexpr int NameColumn = 0;
constexpr int StateColumn = 1;
constexpr int LeastNameWidth = 150;
const QString Fill = QStringLiteral("填写");
const QString Clear = QStringLiteral("清除数据");

TVSTColumn NameOf(const char *caption, int width)
{
    TVSTColumn column = PlainColumn(caption, width);
    column.Cursor = Qt::PointingHandCursor;
    return column;
}

TVSTColumn Links(const char *caption, int width)
{
    TVSTColumn column = PlainColumn(caption, width);
    column.Links = true;
    return column;
}

IIncomeItemManager *ManagerOf(IKRV_ReportItem &report)
{
    return As<IIncomeItemManager>(report.GetTaxItemManager());
}

} // namespace

int ShowDeclarationPage(ViewId)
{
    return OpenView<TDeclarationPage>("ShowDeclarationPage");
}

TDeclarationPage::TDeclarationPage() : m_ui(std::make_unique<Ui::DeclarationPage>())
{
    m_ui->setupUi(this);
    setWindowTitle(ThisDeclaration().Title);
    m_ui->lblTitle->setText(ThisDeclaration().Title);
    m_steps = {{Income, m_ui->btnTXBB}, {Schedules, m_ui->btnTXFB}, {Sending, m_ui->btnSBBBS}};
    for (const auto &[step, button] : m_steps)
        connect(button, &QAbstractButton::clicked, this, [this, step = step] { GoToStep(step); });
    for (QLabel *arrow : {m_ui->btnSplt1, m_ui->btnSplt2})
        arrow->setPixmap(Look::Icon(QStringLiteral("chevron-right"), QColor(Look::TextMuted))
                             .pixmap(QSize(16, 16), devicePixelRatioF()));
    for (QLabel *title : {m_ui->lblTitle, m_ui->lblTitle2})
        title->setFont(Look::Font(16, true));

    BuildIncomeGrid();
    BuildScheduleGrid();
    Categories()->ReSet();
}

TDeclarationPage::~TDeclarationPage() = default;

TVSTGridViewer *TDeclarationPage::BuildGrid(QWidget *panel, std::initializer_list<TVSTColumn> columns,
                                            QString (TDeclarationPage::*text)(const TVSTCell &) const)
{
    auto *const grid = new TVSTGridViewer(panel);
    TVstUtils::InitVst(grid, false, false);
    grid->SetColumns(columns);
    grid->SetAutoSizeColumn(NameColumn, LeastNameWidth);
    grid->OnGetText = [this, text](const TVSTCell &cell) { return (this->*text)(cell); };
    grid->OnPaintText = [this, text](const TVSTCell &cell, QPainter &painter) {
        if (cell.Column == NameColumn && As<IKRV_ReportItem>(cell.Row))
            painter.setPen(QColor(Look::Accent));
        else if (cell.Column == StateColumn)
            painter.setPen(GetFillStateColor((this->*text)(cell)));
    };
    grid->OnClick = [this](const TVSTCell &cell) {
        if (cell.Column == NameColumn)
            DoFillAction(cell.Row);
    };
    grid->OnDblClick = [this](const TVSTCell &cell) { DoFillAction(cell.Row); }; // and Enter
    grid->OnLinkClick = [this](const TVSTCell &cell, const QString &word) {
        word == Clear ? DoDeleteAction(cell.Row) : DoFillAction(cell.Row);
    };
    return grid;
}

void TDeclarationPage::BuildIncomeGrid()
{
    m_reports = BuildGrid(m_ui->VSTFLSDGrid,
                          {
                              NameOf("所得项目名称", 300),
                              PlainColumn("填写状态", 80),
                              PlainColumn("填写人数", 80, Qt::AlignRight),
                              PlainColumn("收入合计", 110, Qt::AlignRight),
                              PlainColumn("应纳税额", 110, Qt::AlignRight),
                              PlainColumn("应补（退）税额", 120, Qt::AlignRight),
                              Links("操作", 125),
                          },
                          &TDeclarationPage::ReportText);
    m_reports->OnInitChildren = [](IBusinessObject *row, int) {
        std::vector<IBusinessObject *> below;
        if (auto *const category = As<IKRV_CategoryItem>(row)) {
            for (IKRV_ReportItem *report : EnabledItems(category->GetReportItems()))
                below.push_back(report);
        }
        return below;
    };
}

void TDeclarationPage::BuildScheduleGrid()
{
    m_schedules = BuildGrid(m_ui->VSTFLSDFBGrd,
                            {
                                NameOf("附表名称", 425),
                                PlainColumn("填写状态", 120),
                                PlainColumn("填写人数", 120, Qt::AlignRight),
                                Links("操作", 125),
                            },
                            &TDeclarationPage::ScheduleText);
    m_schedules->OnAfterPaintCell = [this](const TVSTCell &cell, QPainter &painter, const QRect &rect) {
        if (cell.Column != NameColumn || m_states[cell.Row].IsComplete())
            return;
        constexpr int size = 16;
        const int after = 2 * Look::Gap + painter.fontMetrics().horizontalAdvance(ScheduleText(cell));
        const QPoint place(rect.left() + after + Look::Gap, rect.center().y() - size / 2);
        Look::Icon(QStringLiteral("warning")).paint(&painter, QRect(place, QSize(size, size)));
    };
}

bool TDeclarationPage::event(QEvent *event)
{
    if (const ViewMessage *message = ViewMessage::From(event)) {
        if (message->message == dmDataChanged) {
            Handle("TDeclarationPage.DataChanged", [&] {
                if (message->number == 1)
                    ReloadData();
                ShowSchedules();
                m_reports->Refresh();
            });
        } else if (message->message == dmGoToStep && message->number == Sending) {
            GoToStep(Sending);
        }
    }
    return Tfrm_CustomedViewer::event(event);
}

void TDeclarationPage::showEvent(QShowEvent *event)
{
    Tfrm_CustomedViewer::showEvent(event);
    if (!std::exchange(m_shown, true))
        Handle("TDeclarationPage.FormShow", [this] { FirstShow(); });
}

void TDeclarationPage::FirstShow()
{
    GoToStep(Income);
    const QString month = MonthCaption(Declarations()->GetSDYF());
    m_ui->lblSDYF->setText(month);
    m_ui->lblSDYF2->setText(month);
    ShowReports();
    InitSchedules(false);
    ShowSchedules();
    const bool sentElsewhere = GlobalPlatformManager()->SubAppEnabled(QStringLiteral("22"));
    m_ui->btnSBBBS->setHidden(sentElsewhere);
    m_ui->btnSplt2->setHidden(sentElsewhere);

    if (ThisDeclaration().OnShown) {
        QMetaObject::invokeMethod(
            this, [] { Handle("TDeclarationPage.FormShow", ThisDeclaration().OnShown); }, Qt::QueuedConnection);
    }
}

void TDeclarationPage::GoToStep(TStep step)
{
    if (std::exchange(m_step, step) == step)
        return;
    for (const auto &[place, button] : m_steps)
        button->SetDown(place == step);
    m_ui->pnlMain->setCurrentIndex(step - Income);
    Handle("TDeclarationPage.GoToStep", [&] {
        Declarations()->ClearDeclareInfo(); // another window may have changed it
        if (step == Sending)
            DockSendingPage(m_ui->pnlSent, Id(), m_sending);
        else if (step == Schedules && CleanReductions() == TCleaning::Removed)
            ShowSchedules();
    });
}

void TDeclarationPage::ReloadData()
{
    Declarations()->ClearDeclareInfo();
    InitSchedules(true);
}

// A category with one report shows as that report.
void TDeclarationPage::ShowReports()
{
    std::vector<IBusinessObject *> rows;
    bool isTree = false;
    for (IKRV_CategoryItem *category : EnabledItems(Categories()->GetReportCategories())) {
        const bool single = category->GetReportItems()->GetCount() < 2;
        rows.push_back(single ? static_cast<IBusinessObject *>(category->GetReportItems()->GetItem(0)) : category);
        isTree = isTree || !single;
    }
    m_reports->SetShowTreeLines(isTree);
    m_reports->SetRows(rows);
    m_reports->Main()->expandAll();
}

void TDeclarationPage::ShowSchedules()
{
    std::vector<IBusinessObject *> rows;
    m_states.clear();
    bool complete = true;
    for (IKRV_CategoryItem *category : EnabledItems(Categories()->GetAnnexCategories())) {
        IKRV_ReportItem *const schedule = category->GetReportItems()->GetItem(0);
        const TScheduleState state = GetScheduleState(*schedule);
        complete = complete && state.IsComplete();
        m_states[schedule] = state;
        rows.push_back(schedule);
    }
    m_schedules->SetRows(rows);
    m_ui->btnTXFB->SetGuideStyleIndex(complete ? 1 : 0);
    m_ui->btnTXFB->SetTextEx(complete ? QString() : QStringLiteral("(有附表待完善)"));
}

QString TDeclarationPage::ReportText(const TVSTCell &cell) const
{
    auto *const report = As<IKRV_ReportItem>(cell.Row);
    if (!report) {
        const auto *const category = As<IKRV_CategoryItem>(cell.Row);
        return category && cell.Column == NameColumn ? category->GetName() : QStringLiteral("--");
    }
    if (cell.Column == NameColumn)
        return report->GetName();
    IIncomeItemManager *const manager = ManagerOf(*report);
    if (!manager)
        return {};
    const int persons = manager->GetCurrentRS();
    switch (cell.Column) {
    case StateColumn:
        return persons > 0 ? QStringLiteral("已填写") : QStringLiteral("未填写");
    case 2:
        return QString::number(persons);
    case 3:
        return manager->GetCurrentSRE().ToText();
    case 4:
        return manager->GetCurrentYNSE().ToText();
    case 5:
        return manager->GetCurrentYBTSE().ToText();
    default:
        return persons > 0 ? Fill + QStringLiteral("  ") + Clear : Fill;
    }
}

QString TDeclarationPage::ScheduleText(const TVSTCell &cell) const
{
    const auto *const schedule = As<IKRV_ReportItem>(cell.Row);
    const auto found = m_states.find(cell.Row);
    if (!schedule || found == m_states.end())
        return {};
    const TScheduleState &state = found->second;
    switch (cell.Column) {
    case NameColumn:
        return schedule->GetName();
    case StateColumn:
        return state.Caption();
    case 2:
        return state.Persons > 0 ? QString::number(state.Persons) : QString();
    default:
        return state.Caption().isEmpty() ? QString() : Fill;
    }
}

void TDeclarationPage::DoFillAction(IBusinessObject *row)
{
    Handle("TDeclarationPage.DoFillAction", [&] {
        if (const auto *const report = As<IKRV_ReportItem>(row))
            FillReport(report->GetNbFuncCode(), Id());
    });
}

void TDeclarationPage::DoDeleteAction(IBusinessObject *row)
{
    Handle("TDeclarationPage.DoDeleteAction", [&] {
        auto *const report = As<IKRV_ReportItem>(row);
        IIncomeItemManager *const manager = report ? ManagerOf(*report) : nullptr;
        if (!manager)
            return;
        if (Declarations()->IsDeclared()) {
            GlobalUIService()->ShowInfo(
                QStringLiteral("您本月[%1]数据已经申报，不能删除数据！").arg(Declarations()->GetSDYF()));
            return;
        }
        if (!GlobalUIService()->Confirm(QStringLiteral("确定删除该所得项目数据吗？")))
            return;
        if (manager->SaveObjects(manager->NewTaxItems().Get(), QStringLiteral("SAVETYPE=DELFFYF;"), nullptr) != 0) {
            GlobalUIService()->ShowInfo(manager->GetErrorInfo()->GetMessage());
            return;
        }
        PostViewMessage(Id(), dmDataChanged, 1);
    });
}
