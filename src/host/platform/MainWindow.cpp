#include "MainWindow.h"

#include "Functions.h"
#include "MenuManager.h"
#include "Page.h"
#include "PlatformManager.h"
#include "controls/style/Look.h"
#include "frame/Module.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/UIService.h"
#include "interfaces/globals/IKjywrInfo.h"

#include <QCloseEvent>
#include <QHBoxLayout>
#include <QLabel>
#include <QMenuBar>
#include <QPointer>
#include <QScreen>
#include <QShortcut>
#include <QStackedWidget>
#include <QTreeWidget>

static constexpr int CodeRole = Qt::UserRole;
static constexpr int CompanyWidth = 420; // a longer name is cut, or it would push the commands aside

MainWindow::MainWindow(TPlatformManager &platform, TMenuManager &menu)
    : m_platform(platform), m_menuManager(menu), m_id(RegisterView(this)), m_menu(new QTreeWidget),
      m_pages(new QStackedWidget), m_company(new QLabel), m_status(new QLabel(this, Qt::SplashScreen))
{
    Look::Apply();
    setWindowTitle(QStringLiteral("Telquin"));
    resize(QSize(1200, 760).boundedTo(screen()->availableSize() * 0.94)); // with room for the system's frame

    m_menu->setHeaderHidden(true);
    m_menu->setRootIsDecorated(false);
    m_menu->setFixedWidth(200);
    connect(m_menu, &QTreeWidget::itemClicked, this,
            [this](const QTreeWidgetItem *item) { Run(item->data(0, CodeRole).toString()); });
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Enter}) {
        auto *open = new QShortcut(key, m_menu, nullptr, nullptr, Qt::WidgetShortcut);
        connect(open, &QShortcut::activated, this, [this] {
            if (const QTreeWidgetItem *item = m_menu->currentItem())
                Run(item->data(0, CodeRole).toString());
        });
    }

    auto *area = new QWidget;
    auto *layout = new QHBoxLayout(area);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(m_menu);
    layout->addWidget(m_pages, 1);
    setCentralWidget(area);

    m_company->setObjectName(QStringLiteral("company"));
    m_company->setContentsMargins(0, 2, 2 * Look::Gap, 0); // in line with the menu
    menuBar()->setCornerWidget(m_company);
    m_company->setTextFormat(Qt::RichText);
    connect(m_company, &QLabel::linkActivated, this, [this] {
        if (OnLoginState)
            OnLoginState();
    });

    m_status->setObjectName(QStringLiteral("status"));
    m_status->setTextFormat(Qt::PlainText);
    m_status->setAlignment(Qt::AlignCenter);
    m_status->setAutoFillBackground(true);
    m_status->setFrameShape(QFrame::Box);
    m_status->setMargin(24);
    m_status->hide();

    m_platform.SetFrame(this);
    UpdateMenu();
}

MainWindow::~MainWindow()
{
    m_platform.SetFrame(nullptr);
}

void MainWindow::AddCommand(const QString &title, const std::function<void()> &action,
                            const std::function<bool()> &condition)
{
    m_commands.push_back({menuBar()->addAction(title, this, action), condition});
}

void MainWindow::UpdateMenu()
{
    for (const Command &command : m_commands)
        command.action->setVisible(!command.condition || command.condition());
    ShowCompany();
    const FunctionArea *shown = Functions::Find(CurrentFunction());
    const QString current = shown ? Functions::FullCode(QString::fromLatin1(shown->first)) : QString();
    m_menu->clear();
    if (HomePage())
        new QTreeWidgetItem(m_menu, {QStringLiteral("首页")});
    for (const FunctionArea &area : Functions::Areas()) {
        const QString code = Functions::FullCode(QString::fromLatin1(area.first));
        if (m_menuManager.IsHidden(code))
            continue;
        QString title = QString::fromUtf8(area.title);
        if (const int unread = m_platform.Badge(QStringLiteral("KRV-ERVNU-MESSAGE")); area.dialogs && unread > 0)
            title += QStringLiteral("（%1）").arg(unread);
        auto *item = new QTreeWidgetItem(m_menu, {title});
        item->setData(0, CodeRole, code);
    }
    for (int row = 0; row < m_menu->topLevelItemCount(); ++row) {
        QTreeWidgetItem *item = m_menu->topLevelItem(row);
        if (item->data(0, CodeRole).toString() == current)
            m_menu->setCurrentItem(item);
    }
}

// Whose work this is, and whether the tax authority can be reached.
void MainWindow::ShowCompany()
{
    const IKjywrInfo *company = OnLeave ? GlobalKjywrInfo() : nullptr; // nobody has come in before
    const QString name = company ? company->KJYWRMC() : QString();
    const QString icon = m_platform.NavigationIcon(QStringLiteral("Tavo-ZXZT"));
    QString state;
    if (icon.contains(QLatin1String("login_on")))
        state = QStringLiteral("登录状态：在线");
    else if (!icon.isEmpty())
        state = QStringLiteral("<a href=\"#\">登录状态：离线</a>"); // leads to an online login
    const QString shown = m_company->fontMetrics().elidedText(name, Qt::ElideMiddle, qMin(CompanyWidth, width() / 3));
    m_company->setText(shown.toHtmlEscaped()
                       + (state.isEmpty() ? state : QStringLiteral("&nbsp;&nbsp;&nbsp;") + state));
    m_company->setToolTip(name);
    m_company->adjustSize();
    menuBar()->setCornerWidget(m_company); // gives it the new width
}

void MainWindow::Run(const QString &code)
{
    if (code.isEmpty())
        return ShowView(HomePage()->view, {}, false);
    QString parameters;
    if (!m_platform.RunFunction(code, parameters))
        GetUIService()->ShowInfo(GetParamValue(parameters, QStringLiteral("ExecuteMsg")));
    UpdateMenu(); // what was only a window, or nothing, is not the page that is shown
}

Page *MainWindow::At(int index) const
{
    return static_cast<Page *>(m_pages->widget(index));
}

Page *MainWindow::Current() const
{
    return At(m_pages->currentIndex());
}

Page *MainWindow::HomePage() const
{
    for (int index = 0; index < m_pages->count(); ++index) {
        if (At(index)->code.isEmpty())
            return At(index);
    }
    return nullptr;
}

void MainWindow::ShowView(ViewId view, const QString &code, bool closeOld)
{
    QPointer<Page> old = closeOld ? Current() : nullptr;
    for (int index = 0; index < m_pages->count(); ++index) {
        if (At(index)->view == view) { // as the home page, which is shown again and again
            m_pages->setCurrentIndex(index);
            return UpdateMenu();
        }
        if (At(index)->code == code)
            old = At(index);
    }
    m_pages->setCurrentIndex(m_pages->addWidget(new Page(view, code)));
    // The old view is often the one that asked for the new one, and still at work.
    QMetaObject::invokeMethod(
        this, [old] { old ? old->Close() : false; }, Qt::QueuedConnection);
    UpdateMenu();
}

QString MainWindow::CurrentFunction() const
{
    const Page *page = Current();
    return page ? page->code : QString();
}

bool MainWindow::CloseOtherViews()
{
    for (int index = m_pages->count() - 1; index >= 0; --index) {
        if (!At(index)->code.isEmpty() && !At(index)->Close())
            return false;
    }
    return true;
}

void MainWindow::ShowStatusText(const QString &text)
{
    m_status->setVisible(!text.isEmpty());
    m_status->setText(text);
    m_status->adjustSize();
    const QRect area = isVisible() ? geometry() : screen()->availableGeometry();
    m_status->move(area.center() - m_status->rect().center());
    m_status->repaint(); // long work often follows at once
}

bool MainWindow::event(QEvent *event)
{
    ViewMessage *message = ViewMessage::From(event);
    if (!message)
        return QMainWindow::event(event);
    if (message->message == vmResizeModule)
        m_menu->setVisible(message->text != QLatin1String("max"));
    else if (message->message == vmLeaveViews)
        message->answer = CloseOtherViews() ? 0 : 999;
    else if (message->message == vmShowHelp && OnHelp)
        OnHelp();
    return true;
}

void MainWindow::closeEvent(QCloseEvent *event)
{
    const bool leaves = CloseOtherViews() && (!OnLeave || OnLeave());
    event->setAccepted(leaves);
    if (!leaves)
        return m_platform.StayOpen();
    for (int index = m_pages->count() - 1; index >= 0; --index)
        At(index)->Close();
}
