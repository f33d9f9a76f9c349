#include "BaseGlobalVar.h"

#include "frame/ErrorInfo.h"
#include "frame/Guarded.h"

TBaseGlobalVar::TBaseGlobalVar() : m_error(MakeRef<TErrorInfo>()) { }

QList<TBaseGlobalVar::Subscriber>::iterator TBaseGlobalVar::FindSubscriber(const QString &name)
{
    return std::find_if(m_subscribers.begin(), m_subscribers.end(),
                        [&](const Subscriber &known) { return known.name.compare(name, Qt::CaseInsensitive) == 0; });
}

void TBaseGlobalVar::RegisterChangeNotify(const QString &name, ChangeNotify callback)
{
    const QString trimmed = name.trimmed();
    if (trimmed.isEmpty())
        return;
    if (const auto known = FindSubscriber(trimmed); known != m_subscribers.end())
        known->callback = std::move(callback);
    else
        m_subscribers.append({trimmed, std::move(callback)});
}

void TBaseGlobalVar::UnregisterChangeNotify(const QString &name)
{
    if (const auto known = FindSubscriber(name.trimmed()); known != m_subscribers.end())
        m_subscribers.erase(known);
}

void TBaseGlobalVar::BeginUpdate()
{
    m_updating = true;
    m_pending.clear();
}

void TBaseGlobalVar::EndUpdate()
{
    if (!m_updating)
        return;
    DoChangeNotify();
    for (const PendingChange &pending : std::as_const(m_pending))
        pending.store();
    CancelUpdate();
}

void TBaseGlobalVar::CancelUpdate()
{
    m_updating = false;
    m_pending.clear();
}

void TBaseGlobalVar::DoChangeNotify()
{
    Guarded("TBaseGlobalVar.DoChangeNotify", nullptr, false, [&] {
        QList<PropertyChange> changes;
        for (const PendingChange &pending : std::as_const(m_pending))
            changes.append(pending.change);
        const QList<Subscriber> subscribers = m_subscribers; // a callback may register or leave
        for (const Subscriber &subscriber : subscribers)
            subscriber.callback(changes);
        return true;
    });
}

void TBaseGlobalVar::Record(const PropertyChange &change, std::function<void()> store)
{
    InOneBatch([&] {
        const auto same = std::find_if(m_pending.begin(), m_pending.end(),
                                       [&](const PendingChange &known) { return known.change.name == change.name; });
        if (same != m_pending.end())
            *same = {change, std::move(store)};
        else
            m_pending.append({change, std::move(store)});
    });
}

void TBaseGlobalVar::InOneBatch(const std::function<void()> &body)
{
    if (m_updating)
        return body();
    BeginUpdate();
    try {
        body();
    } catch (...) {
        CancelUpdate();
        throw;
    }
    EndUpdate();
}

void TBaseGlobalVar::AssignFrom(IBusinessObject *source)
{
    InOneBatch([&] { TBusinessObject::AssignFrom(source); });
}

void TBaseGlobalVar::Clear()
{
    Guarded("TBaseGlobalVar.Clear", nullptr, false, [&] {
        InOneBatch([&] { TBusinessObject::Clear(); });
        return true;
    });
}
