#include "SecondClick.h"

#include <QApplication>
#include <QMouseEvent>

// The first click may have opened an editor in a cell, or closed it.
bool SecondClick::IsAtHome(const QWidget *target) const
{
    return m_first && m_first->isVisible()
        && (!target || target == m_first || m_first->isAncestorOf(target) || target->isAncestorOf(m_first));
}

// Looks at windows, which get a click before their widgets do, and before the focus follows it.
bool SecondClick::eventFilter(QObject *watched, QEvent *event)
{
    const auto target = [event] {
        return QApplication::widgetAt(static_cast<QMouseEvent *>(event)->globalPosition().toPoint());
    };
    if (!watched->isWindowType())
        return false;
    switch (event->type()) {
    case QEvent::MouseButtonPress: // also sent before each double click, which only windows see
        m_first = std::exchange(m_last, target());
        m_isStray = false;
        return false;
    case QEvent::MouseButtonDblClick:
        m_isStray = !IsAtHome(target());
        return m_isStray;
    case QEvent::MouseButtonRelease:
        return std::exchange(m_isStray, false);
    default:
        return false;
    }
}
