/*
 * Holds a view of another module inside a page of the host and ties their lifetimes together. The
 * view is known only by its id in m_view, which Embed sets and Release clears; Inner looks the
 * widget up anew each time, as it can vanish or move without this page. Messages replace the view,
 * or close the page when its view closes.
 */
#include "WarpedView.h"

#include <QVBoxLayout>

static constexpr int Goes = 2;

Tfrm_DKDJWarpedCustom::Tfrm_DKDJWarpedCustom(ViewId view)
{
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowTitle(QStringLiteral("代扣代缴封装窗体"));
    auto *const layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    Embed(view);
}

Tfrm_DKDJWarpedCustom::~Tfrm_DKDJWarpedCustom()
{
    // For a page destroyed without a close event; after one, m_view is already 0.
    Release();
}

QWidget *Tfrm_DKDJWarpedCustom::Inner() const
{
    auto *const widget = qobject_cast<QWidget *>(FindView(m_view));
    return widget && widget->parentWidget() == this ? widget : nullptr;
}

void Tfrm_DKDJWarpedCustom::Embed(ViewId view)
{
    m_view = view;
    // The size travels as text, "640,480" for instance. Inner finds the view only once its parent
    // is this page.
    SendViewMessage(view, vmAttachView, Id(), QStringLiteral("%1,%2").arg(width()).arg(height()));
}

// The view closes with this page. One that only hides stays with its module.
void Tfrm_DKDJWarpedCustom::Release()
{
    QWidget *const inner = Inner();
    // Cleared before the close, so that a vmViewClosing arriving meanwhile no longer refers to
    // this view.
    m_view = 0;
    if (!inner)
        return;
    // Asked before close(), since a view that deletes itself mustn't be touched afterwards.
    const bool remains = !inner->testAttribute(Qt::WA_DeleteOnClose);
    inner->close();
    if (remains)
        inner->setParent(nullptr);
}

bool Tfrm_DKDJWarpedCustom::CanClose()
{
    return !Inner() || SendViewMessage(m_view, vmCloseQuery) != ViewRefuses;
}

bool Tfrm_DKDJWarpedCustom::event(QEvent *event)
{
    const ViewMessage *const message = ViewMessage::From(event);
    if (message && message->message == vmReplaceView) {
        const auto view = static_cast<ViewId>(message->number);
        const auto *const widget = qobject_cast<QWidget *>(FindView(view));
        // A widget that contains this page can't also be its child. The old view is released only
        // when the new one is accepted.
        if (widget && view != m_view && !widget->isAncestorOf(this) && widget != this) {
            Release();
            Embed(view);
        }
        return true;
    }
    if (message && message->message == vmViewClosing) { // by itself, or because this page closes it
        if (QWidget *const inner = Inner()) {
            // Cleared first, or closeEvent would close the view a second time. Unless it Goes, it
            // is detached so that it outlives the page.
            m_view = 0;
            if (message->number != Goes)
                inner->setParent(nullptr);
            close();
        }
        return true;
    }
    const bool handled = Tfrm_CustomedViewer::event(event);
    if (message && message->message == vmRegisterModule)
        SendViewMessage(m_view, vmRegisterModule);
    return handled;
}

void Tfrm_DKDJWarpedCustom::closeEvent(QCloseEvent *event)
{
    Release();
    Tfrm_CustomedViewer::closeEvent(event);
}
