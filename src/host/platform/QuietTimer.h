#pragma once

#include <QApplication>
#include <QEvent>
#include <QTimer>

#include <functional>

// Fires once nobody has clicked or typed for some seconds, and no work is shown. What stops the windows for a moment
// belongs there, such as giving back the memory of pages that have closed.
class QuietTimer final : public QTimer {
public:
    QuietTimer()
    {
        constexpr int quiet = 5000; // milliseconds
        setSingleShot(true);
        setInterval(quiet);
        connect(this, &QTimer::timeout, this, [this] {
            if (QApplication::activeModalWidget())
                start();
            else
                OnQuiet();
        });
        qApp->installEventFilter(this);
    }

    bool eventFilter(QObject *, QEvent *event) override
    {
        const QEvent::Type type = event->type();
        if (type == QEvent::MouseButtonPress || type == QEvent::KeyPress || type == QEvent::Wheel)
            start();
        return false;
    }

    std::function<void()> OnQuiet;
};
