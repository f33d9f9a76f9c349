/*
 * A popup frame that opens at its field and reports how it was closed. Since a popup takes all
 * mouse presses, one outside it is passed on: on the field as the signal FieldPressed, elsewhere
 * in the same form through PressBelow.
 */
#include "DropDown.h"

#include "controls/style/Look.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QPointer>
#include <QScreen>

void PressBelow(const QMouseEvent &press, QWidget *form)
{
    const QWidget *const below = QApplication::widgetAt(press.globalPosition().toPoint());
    if (!below || below->window() != form) // others may be blocked
        return;
    const QPointF position = form->mapFromGlobal(press.globalPosition());
    // Of a double click, too: Qt would give that back to the list again and again.
    QMouseEvent same(QEvent::MouseButtonPress, position, position, press.globalPosition(), press.button(),
                     press.buttons(), press.modifiers());
    same.setTimestamp(press.timestamp());
    // Goes to the native window, so that Qt itself finds the widget under the pointer.
    QCoreApplication::sendEvent(form->windowHandle(), &same);
}

DropDown::DropDown(QWidget *field) : QFrame(field, Qt::Popup | Qt::FramelessWindowHint), m_field(field)
{
    setAttribute(Qt::WA_TranslucentBackground, Look::CanBlend()); // for the round corners
    // Qt would otherwise repeat the closing press itself, in addition to PressBelow.
    setAttribute(Qt::WA_NoMouseReplay);
}

void DropDown::Open()
{
    // Clears an Escape from the last time, which Closed would report again.
    m_cancelled = false;
    adjustSize();
    const QRect field(m_field->mapToGlobal(QPoint()), m_field->size());
    const QScreen *screen = QGuiApplication::screenAt(field.center());
    const QRect area = (screen ? screen : QGuiApplication::primaryScreen())->availableGeometry();
    // Keeps the frame on the screen: with a field at 1800, a width of 300 and a screen 1920 wide
    // it starts at 1620.
    const int left = qMax(area.left(), qMin(field.left(), area.right() + 1 - width()));
    // Opens above only if there is no room below and enough above.
    const bool fitsBelow = field.bottom() + 2 + height() <= area.bottom() + 1;
    const int above = field.top() - height() - 1;
    move(left, fitsBelow || above < area.top() ? field.bottom() + 2 : above);
    show();
}

void DropDown::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    Look::DrawFrame(&painter, rect(), Look::FrameState::Normal, Look::Surface);
}

void DropDown::mousePressEvent(QMouseEvent *event)
{
    const QPoint position = m_field->mapFromGlobal(event->globalPosition().toPoint());
    const bool onField = m_field->rect().contains(position);
    const bool isOutside = !rect().contains(event->position().toPoint());
    // Taken before the base handler, which closes the popup on a press outside; the pointer turns
    // null if the form is destroyed meanwhile.
    const QPointer<QWidget> form = m_field->window();
    QFrame::mousePressEvent(event);
    if (onField)
        emit FieldPressed(position);
    else if (isOutside && form)
        PressBelow(*event, form);
}

void DropDown::keyPressEvent(QKeyEvent *event)
{
    // Must be set first, since the base handler closes the popup on Escape and hideEvent then
    // reads it.
    m_cancelled = event->matches(QKeySequence::Cancel);
    QFrame::keyPressEvent(event);
}

void DropDown::hideEvent(QHideEvent *event)
{
    QFrame::hideEvent(event);
    emit Closed(m_cancelled);
}
