#include "PayPage.h"

#include "controls/forms/Handlers.h"
#include "controls/grid/FetchList.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "frame/Items.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QLabel>
#include <QTimer>

void ShowInfo(const QString &message)
{
    GlobalUIService()->ShowInfo(message);
}

IProgressView *ProgressWindow()
{
    return GlobalUIService()->GetProgressView();
}

Ref<IItems> SelectedRows(const TVSTGridViewer &grid)
{
    Ref<IItems> rows = MakeRef<TItems>();
    for (IBusinessObject *row : grid.GetSelectedList())
        rows->Add(row);
    return rows;
}

bool AskWhetherPaid(const QString &page)
{
    constexpr int paid = 1, copy = 2;
    int answer = copy;
    while (answer == copy) {
        answer = GlobalUIService()->ShowButtons(
            QStringLiteral("提示"),
            QStringLiteral(
                "请根据您银联支付的情况点击下面按钮。\n如果浏览器没有打开，请点击【复制链接】，粘贴到浏览器地址栏后"
                "缴款。"),
            QStringLiteral("支付完成;复制链接;支付未完成"));
        if (answer == copy)
            QGuiApplication::clipboard()->setText(page);
    }
    return answer == paid;
}

TPaymentPage::TPaymentPage(const char *className, const QString &moduleCode, const QString &month, const QString &title)
    : Tfrm_CustomedViewer(moduleCode), m_layout(new QVBoxLayout(this)), m_tools(new QHBoxLayout),
      m_className(className),
      m_nothing(month.isEmpty()
                    ? QStringLiteral("没有需要缴纳的税款。")
                    : QStringLiteral("%1没有需要缴纳的税款。如需缴纳其他月份的税款，请先在首页选择税款所属月份。")
                          .arg(MonthCaption(month)))
{
    m_layout->setContentsMargins(20, 16, 20, 16);
    m_layout->setSpacing(10);
    if (!month.isEmpty()) {
        auto *const heading = new QLabel(MonthCaption(month) + QStringLiteral("  ") + title);
        heading->setObjectName(QStringLiteral("lblSDYF"));
        heading->setFont(Look::Font(16, true));
        m_layout->addWidget(heading);
    }
    m_tools->setSpacing(Look::Gap);
    m_layout->addLayout(m_tools);
}

TKRVSpeedButton *TPaymentPage::AddTool(const char *name, const char *caption, std::function<void()> handler)
{
    return AddButton(m_tools, name, caption, m_tools->count() == 0, std::move(handler));
}

TKRVSpeedButton *TPaymentPage::AddButton(QBoxLayout *place, const char *name, const char *caption, bool isMain,
                                         std::function<void()> handler)
{
    auto *const button = new TKRVSpeedButton(QString::fromUtf8(caption));
    button->setObjectName(QLatin1String(name));
    if (!isMain)
        button->SetButtonKind(TKRVSpeedButton::mbkClose);
    connect(button, &QAbstractButton::clicked, this,
            [this, operation = QByteArray(name) + "Click", handler = std::move(handler)] {
                Run(operation.constData(), handler);
            });
    place->addWidget(button);
    return button;
}

void TPaymentPage::Run(const char *handler, const std::function<void()> &body)
{
    Handle((QByteArray(m_className) + '.' + handler).constData(), body);
}

void TPaymentPage::AddSearchPanel(QWidget *panel, QAbstractButton *query, QAbstractButton *clear)
{
    auto *const unfold = new TKRVSpeedButton(QStringLiteral("展开查询条件"));
    unfold->setObjectName(QStringLiteral("btnSearch"));
    unfold->SetButtonKind(TKRVSpeedButton::mbkClose);
    unfold->setCheckable(true);
    m_tools->addWidget(unfold);
    m_layout->addWidget(panel);
    ConnectSearch(panel, unfold, query, clear);
    unfold->setChecked(true);
}

TVSTGridViewer *TPaymentPage::AddGrid(QBoxLayout *place, const char *panel)
{
    auto *const parent = new QWidget;
    parent->setObjectName(QLatin1String(panel));
    place->addWidget(parent, 1);
    auto *const grid = new TVSTGridViewer(parent);
    TVstUtils::InitVst(grid, true, true);
    grid->SetShowSelectAll(false);
    grid->SetAllowSort(false);
    return grid;
}

bool TPaymentPage::FetchDue(TVSTGridViewer &grid, const IErrorInfo *error, const std::function<ResultCode()> &fetch,
                            std::function<void()> load)
{
    const bool isFetched = FetchList(grid, QStringLiteral("待缴税款"), m_nothing, error, fetch);
    if (!isFetched && !m_again)
        m_again = AddTool("btnAgain", "重试", std::move(load));
    if (m_again)
        m_again->setVisible(!isFetched);
    return isFetched;
}

TVSTColumn TPaymentPage::Column(const char *caption, const char *property, int width)
{
    return {.Caption = QString::fromUtf8(caption), .PropName = QLatin1String(property), .Width = width};
}

TVSTColumn TPaymentPage::AmountColumn(const char *caption, const char *property, int width)
{
    TVSTColumn column = Column(caption, property, width);
    column.Alignment = Qt::AlignRight;
    column.Footer = {smSum, QStringLiteral("#,##0.00;-#,##0.00"), Qt::AlignRight};
    return column;
}

void TPaymentPage::showEvent(QShowEvent *event)
{
    Tfrm_CustomedViewer::showEvent(event);
    if (!std::exchange(m_isOpened, true))
        QTimer::singleShot(1, this, [this] { Run("tmrInitTimer", [this] { Open(); }); });
}
