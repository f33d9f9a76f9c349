#include "Keyboard.h"

#include <QAbstractButton>
#include <QCheckBox>
#include <QCoreApplication>
#include <QDialog>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QToolButton>

// Others have an Enter of their own, such as a dialog's default button or the way to the next field.
static QAbstractButton *PressedByEnter(QObject *watched)
{
    auto *const button = qobject_cast<QAbstractButton *>(watched);
    if (!button)
        return nullptr;
    const auto *const push = qobject_cast<QPushButton *>(button);
    const bool isOther = (push && (push->autoDefault() || push->isDefault())) || button->inherits("TKRVSpeedButton")
        || qobject_cast<QCheckBox *>(button) || qobject_cast<QRadioButton *>(button);
    return isOther ? nullptr : button;
}

// Enter that is kept down starts nothing twice; it may only go on with arrows, as those of a calendar.
static bool IsStartedOnce(QObject *watched)
{
    return qobject_cast<QDialog *>(watched) || (PressedByEnter(watched) && !qobject_cast<QToolButton *>(watched));
}

// A text with links that gets the focus by Tab marks the first of them only with the next Tab: nobody would see where
// he is, and Enter would do nothing.
static void GoToLink(QObject *watched, Qt::FocusReason reason)
{
    auto *const label = qobject_cast<QLabel *>(watched);
    if (!label || (reason != Qt::TabFocusReason && reason != Qt::BacktabFocusReason)
        || !(label->textInteractionFlags() & Qt::LinksAccessibleByKeyboard)
        || !label->text().contains(QLatin1String("<a ")))
        return;
    const auto next = [label] {
        QKeyEvent tab(QEvent::KeyPress, Qt::Key_Tab, Qt::NoModifier);
        if (label->hasFocus())
            QCoreApplication::sendEvent(label, &tab);
    };
    QMetaObject::invokeMethod(label, next, Qt::QueuedConnection);
}

bool Keyboard::eventFilter(QObject *watched, QEvent *event)
{
    switch (event->type()) {
    case QEvent::KeyPress: {
        m_wasKey = true;
        const auto *const press = static_cast<QKeyEvent *>(event);
        const bool isEnter = press->key() == Qt::Key_Return || press->key() == Qt::Key_Enter;
        if (isEnter && press->isAutoRepeat() && IsStartedOnce(watched))
            return true;
        QAbstractButton *const button = isEnter ? PressedByEnter(watched) : nullptr;
        if (button)
            button->click();
        return button;
    }
    case QEvent::MouseButtonPress:
        m_wasKey = false;
        break;
    case QEvent::FocusIn:
        GoToLink(watched, static_cast<QFocusEvent *>(event)->reason());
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
