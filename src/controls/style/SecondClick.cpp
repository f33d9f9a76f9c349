#include "SecondClick.h"

#include <QApplication>
#include <QMouseEvent>
#include <QStyleHints>

// Newer versions of Qt don't take a click for the second one when it hits another window.
bool SecondClick::IsSecond(const Press &press) const
{
    const QPointF way = press.place - m_first.place;
    return press.button == m_first.button
        && press.time - m_first.time < static_cast<quint64>(QApplication::doubleClickInterval())
        && std::max(std::abs(way.x()), std::abs(way.y())) <= QGuiApplication::styleHints()->mouseDoubleClickDistance();
}

// The first click may have opened an editor in a cell, or closed it.
bool SecondClick::IsAtHome(const QWidget *target) const
{
    const QWidget *const first = m_first.target;
    return first && first->isVisible()
        && (!target || target == first || first->isAncestorOf(target) || target->isAncestorOf(first));
}

// Looks at windows, which get a click before their widgets do, and before the focus follows it.
bool SecondClick::eventFilter(QObject *watched, QEvent *event)
{
    if (!watched->isWindowType())
        return false;
    switch (event->type()) {
    case QEvent::MouseButtonPress: { // also sent before each double click
        const auto &mouse = *static_cast<QMouseEvent *>(event);
        const Press press{QApplication::widgetAt(mouse.globalPosition().toPoint()), mouse.globalPosition(),
                          mouse.timestamp(), mouse.button()};
        const bool isSecond = IsSecond(press);
        m_isStray = isSecond && !IsAtHome(press.target);
        m_first = isSecond ? Press() : press;
        return m_isStray;
    }
    case QEvent::MouseButtonDblClick:
        return m_isStray;
    case QEvent::MouseButtonRelease:
        return std::exchange(m_isStray, false);
    default:
        return false;
    }
}
