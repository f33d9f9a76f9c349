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
    bool IsAtHome(const QWidget *target) const;

    QPointer<QWidget> m_first, m_last; // what the last two presses hit
    bool m_isStray = false; // until the button is let go
};
