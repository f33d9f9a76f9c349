#include "MainWindow.h"

#include "Functions.h"
#include "HostSettings.h"
#include "MenuManager.h"
#include "Navigation.h"
#include "Page.h"
#include "PlatformManager.h"
#include "TopBar.h"
#include "controls/import/ShowExcelContent.h"
#include "controls/style/Icons.h"
#include "controls/style/Look.h"
#include "frame/Guarded.h"
#include "frame/Module.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/UIService.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "platform/system/Machine.h"

#include <QApplication>
#include <QCloseEvent>
#include <QDialog>
#include <QHBoxLayout>
#include <QLabel>
#include <QPointer>
#include <QScopedValueRollback>
#include <QScreen>
#include <QStackedWidget>

// Some desktops ask for certain sizes.
static QIcon ProgramIcon()
{
    QIcon icon;
    for (const int size : {16, 24, 32, 48, 64, 128})
        icon.addPixmap(Look::Icon(QStringLiteral("telquin")).pixmap(size));
    return icon;
}

static const QString GeometryKey = QStringLiteral("MainWindow");

static QString IncomeMonth()
{
    try {
        return GlobalSystemBusinessInfo()->SDYF();
    } catch (...) { // before a login there is none
        return {};
    }
}

MainWindow::MainWindow(TPlatformManager &platform, TMenuManager &menu)
    : m_platform(platform), m_menuManager(menu), m_id(RegisterView(this)), m_menu(new Navigation), m_bar(new TopBar),
      m_pages(new QStackedWidget), m_status(new QLabel(this, Qt::SplashScreen))
{
    Look::Apply();
    QApplication::setWindowIcon(ProgramIcon());
    setWindowTitle(QStringLiteral("Telquin"));
    resize(QSize(1200, 760).boundedTo(screen()->availableSize() * 0.94)); // with room for the system's frame
    if (restoreGeometry(HostSettings().value(GeometryKey).toByteArray()))
        FitScreen();

    setMenuWidget(m_bar);
    connect(m_menu, &Navigation::Chosen, this, &MainWindow::Run);
    connect(m_bar, &TopBar::SettingsWanted, this, [this] { m_platform.ShowNetworkSettings(); });
    connect(m_bar, &TopBar::LoginWanted, this, [this] {
        if (OnLoginState)
            OnLoginState();
    });

    auto *area = new QWidget;
    auto *layout = new QHBoxLayout(area);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(m_menu);
    auto *line = new QFrame;
    line->setFixedWidth(1);
    line->setAutoFillBackground(true);
    QPalette colours = line->palette();
    colours.setColor(QPalette::Window, QColor(Look::Line));
    line->setPalette(colours);
    layout->addWidget(line);
    layout->addWidget(m_pages, 1);
    setCentralWidget(area);
    // The page below one that closed goes on where it was left; the menu would begin it anew.
    connect(m_pages, &QStackedWidget::currentChanged, this, [this] {
        UpdateMenu();
        const Page *const page = Current(); // one that went meanwhile has moved the others
        if (QWidget *const last = page ? page->focusWidget() : nullptr)
            last->setFocus();
        if (page && !page->code.isEmpty() && !page->IsClosed() && page->month != IncomeMonth())
            QMetaObject::invokeMethod(
                this, [this, code = page->code] { LeaveMonth(code); }, Qt::QueuedConnection);
    });

    m_status->setObjectName(QStringLiteral("status"));
    m_status->setTextFormat(Qt::PlainText);
    m_status->setAlignment(Qt::AlignCenter);
    m_status->setAutoFillBackground(true);
    m_status->setFrameShape(QFrame::Box);
    m_status->setMargin(24);
    m_status->hide();

    const auto messages = [] { return Functions::FullCode(QStringLiteral("12-01-02-00")); };
    m_messages = m_bar->AddCommand(
        {}, {}, [this, messages] { Run(messages()); },
        [this, messages] { return !m_menuManager.IsHidden(messages()); });

    m_quiet.OnQuiet = [] {
        Guarded("MainWindow.OnQuiet", nullptr, false, [] {
            GlobalDKDJMechanism()->Database()->Rest(); // raises when there is none to be had
            Machine::GiveBackMemory();
            return true;
        });
    };
    m_platform.SetFrame(this);
    UpdateMenu();
    m_menu->setFocus(); // not the bar, which comes first
}

// It may have been closed on a larger screen, or with a smaller type.
void MainWindow::FitScreen()
{
    QRect area = screen()->availableGeometry();
    QRect place = geometry();
    if (isMaximized() || isFullScreen() || area.contains(place))
        return;
    area.setTop(area.top() + style()->pixelMetric(QStyle::PM_TitleBarHeight));
    place.setSize(place.size().boundedTo(area.size()));
    place.moveTo(std::clamp(place.left(), area.left(), area.right() + 1 - place.width()),
                 std::clamp(place.top(), area.top(), area.bottom() + 1 - place.height()));
    setGeometry(place); // move() would count the frame, and the window wander with each start
}

MainWindow::~MainWindow()
{
    m_platform.SetFrame(nullptr);
}

void MainWindow::AddCommand(const QString &title, const QString &icon, const std::function<void()> &action,
                            const std::function<bool()> &condition)
{
    m_bar->AddCommand(title, icon, action, condition);
}

void MainWindow::UpdateMenu()
{
    ShowCompany();
    const int unread = m_platform.Badge(QStringLiteral("KRV-ERVNU-MESSAGE"));
    m_messages->setText(unread > 0 ? QStringLiteral("消息中心（%1）").arg(unread) : QStringLiteral("消息中心"));
    m_messages->setIcon(Look::Icon(QStringLiteral("bell"), QColor(unread > 0 ? Look::ErrorText : Look::TextMuted)));
    m_menu->clear();
    if (HomePage())
        m_menu->AddEntry(QStringLiteral("首页"), QStringLiteral("home"), {});
    QString group;
    QString heading; // the last one
    for (const FunctionArea &area : Functions::Areas()) {
        if (*area.group)
            group = QString::fromUtf8(area.group);
        const QString code = Functions::FullCode(QString::fromLatin1(area.first));
        if (!*area.title || area.dialogs || m_menuManager.IsHidden(code) || !Functions::IsOffered(area))
            continue;
        if (group != heading)
            m_menu->AddHeading(heading = group);
        m_menu->AddEntry(QString::fromUtf8(area.title), QString::fromLatin1(area.icon), code);
    }
    const FunctionArea *shown = Functions::Find(CurrentFunction());
    m_menu->Mark(shown ? Functions::FullCode(QString::fromLatin1(shown->first)) : QString());
}

// Whose work this is, and whether the tax authority can be reached.
void MainWindow::ShowCompany()
{
    const IKjywrInfo *company = OnLeave ? GlobalKjywrInfo() : nullptr; // nobody has come in before
    QString name = company ? company->KJYWRMC() : QString();
    if (company && company->FBMSBSFQY()) // one of several that declare apart
        name += QStringLiteral("（%1）").arg(company->BMMC().isEmpty() ? company->BMBH() : company->BMMC());
    const QString icon = m_platform.NavigationIcon(QStringLiteral("Tavo-ZXZT"));
    const bool isLost = !m_platform.NavigationIcon(QStringLiteral("Connection")).isEmpty();
    m_bar->Update(name,
                  icon.isEmpty()                                  ? TopBar::Unknown
                      : !icon.contains(QLatin1String("login_on")) ? TopBar::Offline
                      : isLost                                    ? TopBar::Unreachable
                                                                  : TopBar::Online);
    setWindowTitle(name.isEmpty() ? QStringLiteral("Telquin") : name + QStringLiteral(" - Telquin"));
}

void MainWindow::Run(const QString &code)
{
    // Behind another page an import would be forgotten; a dialog goes and leaves it in sight.
    const FunctionArea *const area = Functions::Find(code);
    for (auto *const import : m_pages->findChildren<TfrmShowExcelContent *>()) {
        if ((!area || !area->dialogs) && import->isVisible() && !import->Leave())
            return UpdateMenu();
    }
    if (code.isEmpty())
        return ShowView(HomePage()->view, {}, false);
    if (m_running == code)
        return;
    if (Page *const page = PageOf(code); page && (page->IsNew() || page->IsAtWork())) {
        m_pages->setCurrentWidget(page);
        return UpdateMenu();
    }
    const QScopedValueRollback running(m_running, code);
    if (ReturnTo(code) || !LeaveArea(code))
        return UpdateMenu();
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
    return PageOf({});
}

Page *MainWindow::PageOf(const QString &code) const
{
    for (int index = 0; index < m_pages->count(); ++index) {
        if (At(index)->code == code && !At(index)->IsClosed())
            return At(index);
    }
    return nullptr;
}

bool MainWindow::IsAtWork() const
{
    for (int index = 0; index < m_pages->count(); ++index) {
        if (At(index)->IsAtWork())
            return true;
    }
    return false;
}

void MainWindow::ShowView(ViewId view, const QString &code, bool closeOld)
{
    QPointer<Page> old = closeOld ? Current() : nullptr;
    for (int index = 0; index < m_pages->count(); ++index) {
        if (At(index)->IsClosed())
            continue;
        if (At(index)->view == view) { // as the home page, which is shown again and again
            m_pages->setCurrentIndex(index);
            return;
        }
        if (At(index)->code == code)
            old = At(index);
    }
    auto *const page = new Page(view, code);
    page->month = IncomeMonth();
    page->OnWorkEnded = [this] {
        if (m_leaves && !IsAtWork())
            close();
    };
    m_pages->setCurrentIndex(m_pages->addWidget(page));
    if (!code.isEmpty() && !page->focusWidget())
        page->TakeFocus();
    // The old view is often the one that asked for the new one, and still at work.
    QMetaObject::invokeMethod(
        this,
        [old] {
            if (old)
                old->CloseAfterWork();
        },
        Qt::QueuedConnection);
}

bool MainWindow::LeavePage(const QString &code)
{
    Page *const page = PageOf(code);
    if (!page || page->IsAtWork() || Close(page))
        return true;
    m_pages->setCurrentWidget(page);
    return false;
}

// The user sees the page that asks him whether to save.
bool MainWindow::Close(Page *page)
{
    class Question final : public QObject {
    public:
        std::function<void()> OnShown;

    private:
        bool eventFilter(QObject *watched, QEvent *event) override
        {
            if (event->type() == QEvent::Show && qobject_cast<QDialog *>(watched))
                OnShown();
            return false;
        }
    };
    Question question;
    question.OnShown = [this, page = QPointer<Page>(page)] {
        if (page)
            m_pages->setCurrentWidget(page);
    };
    qApp->installEventFilter(&question);
    return page->Close();
}

// Who has looked something up elsewhere goes on with what he had opened from the function, as he left it; one more
// click leads to the function itself. The pages that it was opened from come next again.
bool MainWindow::ReturnTo(const QString &code)
{
    const FunctionArea *const area = Functions::Find(code);
    std::vector<Page *> pages;
    for (int index = 0; index < m_pages->count(); ++index) {
        if (Page *const page = At(index);
            !page->code.isEmpty() && !page->IsClosed() && Functions::Find(page->code) == area)
            pages.push_back(page);
    }
    if (Functions::Find(CurrentFunction()) == area || pages.empty() || pages.back()->code == code)
        return false;
    {
        const QSignalBlocker quiet(m_pages); // none of them is the current one
        for (Page *const page : pages) {
            m_pages->removeWidget(page);
            m_pages->addWidget(page);
        }
    }
    m_pages->setCurrentWidget(pages.back());
    return true;
}

// What was opened from a function is only reached from there.
bool MainWindow::LeaveArea(const QString &code)
{
    for (int index = m_pages->count() - 1; index >= 0; --index) {
        Page *const page = At(index);
        if (!page || page->code.isEmpty() || page->code == code || page->IsClosed()
            || Functions::Find(page->code) != Functions::Find(code))
            continue;
        if (!LeavePage(page->code))
            return false;
    }
    return true;
}

// The month has changed since: what the menu offers begins anew, what was opened from there goes.
void MainWindow::LeaveMonth(const QString &code)
{
    const FunctionArea *const area = Functions::Find(code);
    if (area && Functions::FullCode(QString::fromLatin1(area->first)) == code)
        Run(code);
    else
        LeavePage(code);
}

QString MainWindow::CurrentFunction() const
{
    const Page *page = Current();
    return page ? page->code : QString();
}

bool MainWindow::CloseOtherViews(ViewId except)
{
    bool closed = true;
    for (int index = m_pages->count() - 1; index >= 0; --index) {
        Page *const page = At(index); // the answers to those before may have closed it
        if (!page || page->code.isEmpty() || page->Shows(except))
            continue;
        if (page->IsAtWork()) {
            page->CloseAfterWork();
            closed = false;
        } else if (!Close(page)) {
            return false;
        }
    }
    return closed;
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
        message->answer = LeaveViews(static_cast<ViewId>(message->number)) ? 0 : ViewRefuses;
    else if (message->message == vmShowHelp && OnHelp)
        OnHelp();
    return true;
}

// For another month or company.
bool MainWindow::LeaveViews(ViewId except)
{
    bool waits = false;
    for (int index = 0; index < m_pages->count(); ++index) {
        const Page *const page = At(index);
        waits |= !page->code.isEmpty() && !page->Shows(except) && page->IsAtWork();
    }
    const bool left = CloseOtherViews(except);
    if (!left && waits)
        GetUIService()->ShowInfo(QStringLiteral("还有页面正在处理数据，请在处理完成后再试。"));
    return left;
}

void MainWindow::closeEvent(QCloseEvent *event)
{
    m_leaves = IsAtWork();
    if (m_leaves)
        return event->ignore();
    const bool leaves = CloseOtherViews() && (!OnLeave || OnLeave());
    event->setAccepted(leaves);
    if (!leaves)
        return m_platform.StayOpen();
    HostSettings().setValue(GeometryKey, saveGeometry());
    for (int index = m_pages->count() - 1; index >= 0; --index)
        At(index)->Close(); // which goes with a later event
}
