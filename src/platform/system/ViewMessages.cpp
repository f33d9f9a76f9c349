#include "ViewMessages.h"

#include <QCoreApplication>
#include <QHash>
#include <QMutex>

namespace {

struct Views {
    QMutex mutex;
    QHash<ViewId, QObject *> objects;
    QHash<QObject *, ViewId> ids;
    ViewId last = 0;
};

// Never destroyed: views may go after everything else.
Views &Registry()
{
    static auto *views = new Views;
    return *views;
}

QEvent::Type MessageType()
{
    static const int type = QEvent::registerEventType();
    return static_cast<QEvent::Type>(type);
}

} // namespace

ViewId RegisterView(QObject *view)
{
    if (!view)
        return 0;
    Views &views = Registry();
    const QMutexLocker lock(&views.mutex);
    ViewId &id = views.ids[view];
    if (id == 0) {
        id = ++views.last;
        views.objects.insert(id, view);
        QObject::connect(view, &QObject::destroyed, [view] {
            Views &views = Registry();
            const QMutexLocker lock(&views.mutex);
            views.objects.remove(views.ids.take(view));
        });
    }
    return id;
}

QObject *FindView(ViewId id)
{
    Views &views = Registry();
    const QMutexLocker lock(&views.mutex);
    return views.objects.value(id);
}

ViewMessage::ViewMessage(int message, qint64 number, const QString &text)
    : QEvent(MessageType()), message(message), number(number), text(text)
{ }

ViewMessage *ViewMessage::From(QEvent *event)
{
    return event->type() == MessageType() ? static_cast<ViewMessage *>(event) : nullptr;
}

bool PostViewMessage(ViewId id, int message, qint64 number, const QString &text)
{
    Views &views = Registry();
    const QMutexLocker lock(&views.mutex); // keeps the view from going before the event is queued
    QObject *view = views.objects.value(id);
    if (view)
        QCoreApplication::postEvent(view, new ViewMessage(message, number, text));
    return view != nullptr;
}

qint64 SendViewMessage(ViewId id, int message, qint64 number, const QString &text)
{
    QObject *view = FindView(id);
    if (!view)
        return 0;
    ViewMessage event(message, number, text);
    QCoreApplication::sendEvent(view, &event);
    return event.answer;
}
