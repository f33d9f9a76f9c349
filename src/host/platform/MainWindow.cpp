#include "MainWindow.h"

#include "Functions.h"
#include "MenuManager.h"
#include "PlatformManager.h"
#include "frame/Module.h"

#include <QCloseEvent>
#include <QHBoxLayout>
#include <QLabel>
#include <QMessageBox>
#include <QStackedWidget>
#include <QTreeWidget>

namespace {

constexpr int CodeRole = Qt::UserRole;
constexpr int Refused = 999;

} // namespace

// The place of one view. It goes with its view.
class MainWindow::Page final : public QWidget {
public:
    explicit Page(const QString &code) : code(code) { new QHBoxLayout(this); }

    const QString code;
    ViewId view = 0;

protected:
    bool event(QEvent *event) override
    {
        const ViewMessage *message = ViewMessage::From(event);
        if (message && message->message == vmViewClosing)
            deleteLater();
        return message || QWidget::event(event);
    }
};

MainWindow::MainWindow(TPlatformManager &platform, TMenuManager &menu)
    : m_platform(platform), m_menuManager(menu), m_id(RegisterView(this)), m_menu(new QTreeWidget),
      m_pages(new QStackedWidget), m_status(new QLabel(this))
{
    setWindowTitle(QStringLiteral("Telquin"));
    resize(1200, 760);

    m_menu->setHeaderHidden(true);
    m_menu->setRootIsDecorated(false);
    m_menu->setFixedWidth(200);
    connect(m_menu, &QTreeWidget::itemClicked, this,
            [this](const QTreeWidgetItem *item) { Run(item->data(0, CodeRole).toString()); });

    auto *area = new QWidget;
    auto *layout = new QHBoxLayout(area);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(m_menu);
    layout->addWidget(m_pages, 1);
    setCentralWidget(area);

    m_status->setObjectName(QStringLiteral("status"));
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

void MainWindow::UpdateMenu()
{
    const QString current = CurrentFunction();
    m_menu->clear();
    for (const FunctionArea &area : Functions::Areas()) {
        const QString code = Functions::FullCode(QString::fromLatin1(area.first));
        if (m_menuManager.IsHidden(code))
            continue;
        QString title = QString::fromUtf8(area.title);
        if (const int unread = m_platform.Badge(QStringLiteral("KRV-ERVNU-MESSAGE")); area.dialogs && unread > 0)
            title += QStringLiteral("（%1）").arg(unread);
        auto *item = new QTreeWidgetItem(m_menu, {title});
        item->setData(0, CodeRole, code);
        if (code == current)
            m_menu->setCurrentItem(item);
    }
}

void MainWindow::Run(const QString &code)
{
    QString parameters;
    if (!m_platform.RunFunction(code, parameters))
        QMessageBox::information(this, QStringLiteral("提示"),
                                 GetParamValue(parameters, QStringLiteral("ExecuteMsg")));
}

void MainWindow::ShowView(ViewId view, const QString &code, bool closeOld)
{
    auto *old = static_cast<Page *>(m_pages->currentWidget());
    auto *page = new Page(code);
    page->view = view;
    m_pages->addWidget(page);
    m_pages->setCurrentWidget(page);
    SendViewMessage(view, vmAttachView, RegisterView(page));
    // The old view is often the one that asked for the new one, and still at work.
    if (old && (closeOld || old->code == code))
        QMetaObject::invokeMethod(old, [this, old] { Close(old); }, Qt::QueuedConnection);
    UpdateMenu();
}

bool MainWindow::Close(Page *page)
{
    if (SendViewMessage(page->view, vmCloseQuery) == Refused)
        return false;
    if (auto *view = qobject_cast<QWidget *>(FindView(page->view)))
        view->close();
    page->deleteLater();
    return true;
}

QString MainWindow::CurrentFunction() const
{
    const auto *page = static_cast<const Page *>(m_pages->currentWidget());
    return page ? page->code : QString();
}

void MainWindow::CloseOtherViews()
{
    for (int index = m_pages->count() - 1; index >= 0; --index) {
        auto *page = static_cast<Page *>(m_pages->widget(index));
        if (!page->code.isEmpty())
            Close(page);
    }
}

void MainWindow::ShowStatusText(const QString &text)
{
    m_status->setVisible(!text.isEmpty());
    m_status->setText(text);
    m_status->adjustSize();
    m_status->move(rect().center() - m_status->rect().center());
    m_status->raise();
    m_status->repaint(); // long work often follows at once
}

void MainWindow::closeEvent(QCloseEvent *event)
{
    for (int index = m_pages->count() - 1; index >= 0; --index) {
        if (!Close(static_cast<Page *>(m_pages->widget(index))))
            return event->ignore();
    }
    event->accept();
}
