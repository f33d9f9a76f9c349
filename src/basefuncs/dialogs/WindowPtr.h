#pragma once

#include <QApplication>
#include <QPointer>

#include <memory>

// Owns a window that a service keeps. When the application has ended before the service, the window is
// left alone: nothing of it can be drawn or freed any more.
template <class Window>
class WindowPtr {
public:
    WindowPtr() : m_window(new Window) { }
    ~WindowPtr()
    {
        if (qApp)
            delete m_window.data();
    }
    Q_DISABLE_COPY_MOVE(WindowPtr)

    Window *operator->() const { return m_window; }
    Window *Get() const { return m_window; }

private:
    QPointer<Window> m_window;
};
