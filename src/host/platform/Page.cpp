#include "Page.h"

#include <QHBoxLayout>

namespace {

constexpr int Refused = 999;
constexpr int Goes = 2;

} // namespace

Page::Page(ViewId view, const QString &code) : view(view), code(code)
{
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    SendViewMessage(view, vmAttachView, RegisterView(this));
}

bool Page::Close()
{
    if (SendViewMessage(view, vmCloseQuery) == Refused)
        return false;
    if (auto *widget = qobject_cast<QWidget *>(FindView(view)))
        widget->close();
    deleteLater();
    return true;
}

bool Page::event(QEvent *event)
{
    const ViewMessage *message = ViewMessage::From(event);
    if (!message)
        return QWidget::event(event);
    if (message->message == vmViewClosing) {
        auto *widget = qobject_cast<QWidget *>(FindView(view));
        if (widget && message->number != Goes)
            widget->setParent(nullptr);
        deleteLater();
    }
    return true;
}
