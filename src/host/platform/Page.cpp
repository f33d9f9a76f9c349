#include "Page.h"

#include <QApplication>
#include <QHBoxLayout>
#include <QPointer>
#include <QScrollArea>

namespace {

constexpr int Goes = 2;

// A wrapped text makes a view tell its usual height, with all its lists, as the one that it needs.
class LeastHeight final : public QHBoxLayout {
public:
    using QHBoxLayout::QHBoxLayout;

    bool hasHeightForWidth() const override { return false; }
};

} // namespace

Page::Page(ViewId view, const QString &code) : view(view), code(code)
{
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    m_age.start();
    SendViewMessage(view, vmAttachView, RegisterView(this));
    ScrollView();
}

// On a small screen the page scrolls; the window would grow beyond it.
void Page::ScrollView()
{
    auto *const widget = qobject_cast<QWidget *>(FindView(view));
    if (!widget || widget->parentWidget() != this)
        return;
    const QPointer<QWidget> focused = widget->focusWidget(); // a widget that moves loses the focus
    auto *const area = new QScrollArea;
    area->setFrameShape(QFrame::NoFrame);
    area->setFocusPolicy(Qt::NoFocus);
    area->setWidgetResizable(true);
    delete layout()->replaceWidget(widget, area);
    auto *const content = new QWidget;
    auto *const place = new LeastHeight(content);
    place->setContentsMargins(0, 0, 0, 0);
    place->addWidget(widget);
    area->setWidget(content);
    widget->show();
    if (focused)
        focused->setFocus();
}

bool Page::Shows(ViewId id) const
{
    const auto *const widget = qobject_cast<QWidget *>(FindView(id));
    return view == id || (widget && isAncestorOf(widget));
}

bool Page::Close()
{
    if (m_isClosed) // it has asked its user, and only waits to be deleted
        return true;
    if (m_asks)
        return false;
    auto *const widget = qobject_cast<QWidget *>(FindView(view));
    const bool isHere = widget && isAncestorOf(widget); // another page may have taken it over
    const QPointer<Page> here(this);
    m_asks = true;
    const bool refuses = isHere && SendViewMessage(view, vmCloseQuery) == ViewRefuses;
    if (!here) // it went while the user was asked
        return true;
    m_asks = false;
    if (refuses)
        return false;
    if (isHere && FindView(view))
        widget->close();
    m_isClosed = true;
    deleteLater();
    return true;
}

bool Page::IsAtWork() const
{
    return SendViewMessage(view, vmWorkQuery) != 0;
}

void Page::CloseAfterWork()
{
    m_closes = IsAtWork();
    if (!m_closes)
        Close();
}

bool Page::IsNew() const
{
    return !m_age.hasExpired(QApplication::doubleClickInterval());
}

void Page::TakeFocus()
{
    setFocus();
    focusNextChild();
}

bool Page::event(QEvent *event)
{
    // A view may close in the middle of its own work.
    if (event->type() == QEvent::DeferredDelete && IsAtWork()) {
        m_goes = true;
        return true;
    }
    const ViewMessage *message = ViewMessage::From(event);
    if (!message)
        return QWidget::event(event);
    if (message->message == vmViewClosing) {
        auto *widget = qobject_cast<QWidget *>(FindView(view));
        if (widget && message->number != Goes)
            widget->setParent(nullptr);
        deleteLater();
    } else if (message->message == vmWorkEnded && m_goes) {
        QMetaObject::invokeMethod(
            qApp, [page = QPointer<Page>(this)] { delete page; }, Qt::QueuedConnection);
    } else if (message->message == vmWorkEnded) {
        if (m_closes)
            CloseAfterWork();
        if (OnWorkEnded)
            OnWorkEnded();
    }
    return true;
}
