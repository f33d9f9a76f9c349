#pragma once

#include <QObject>
#include <QPointer>
#include <QWidget>

// Many people click twice where one click is enough. When the first click has opened or closed a window or a page, the
// second one would hit whatever lies in its place by then: it does nothing there.
class SecondClick final : public QObject {
public:
    using QObject::QObject;

    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    struct Press {
        QPointer<QWidget> target;
        QPointF place; // on the screen
        quint64 time = 0;
        Qt::MouseButton button = Qt::NoButton;
    };

    bool IsSecond(const Press &press) const;
    bool IsAtHome(const QWidget *target) const;

    Press m_first; // empty after the second
    bool m_isStray = false; // until the button is let go
};
