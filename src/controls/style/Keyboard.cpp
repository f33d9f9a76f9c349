#include "Keyboard.h"

#include <QAbstractButton>
#include <QCheckBox>
#include <QKeyEvent>
#include <QPushButton>
#include <QRadioButton>

// Others have an Enter of their own, such as a dialog's default button or the way to the next field.
static QAbstractButton *PressedByEnter(QObject *watched)
{
    auto *const button = qobject_cast<QAbstractButton *>(watched);
    const bool isOther = qobject_cast<QPushButton *>(button) || qobject_cast<QCheckBox *>(button)
        || qobject_cast<QRadioButton *>(button);
    return button && !isOther ? button : nullptr;
}

bool Keyboard::eventFilter(QObject *watched, QEvent *event)
{
    switch (event->type()) {
    case QEvent::KeyPress: {
        m_wasKey = true;
        const int key = static_cast<QKeyEvent *>(event)->key();
        QAbstractButton *const button =
            key == Qt::Key_Return || key == Qt::Key_Enter ? PressedByEnter(watched) : nullptr;
        if (button)
            button->click();
        return button;
    }
    case QEvent::MouseButtonPress:
        m_wasKey = false;
        break;
    case QEvent::Show:
        if (auto *const window = qobject_cast<QWidget *>(watched); m_wasKey && window && window->isWindow())
            window->setAttribute(Qt::WA_KeyboardFocusChange);
        break;
    default:
        break;
    }
    return false;
}
