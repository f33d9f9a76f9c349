#include "DropDown.h"

#include "controls/style/Look.h"

#include <QKeyEvent>
#include <QPainter>
#include <QScreen>

DropDown::DropDown(QWidget *field) : QFrame(field, Qt::Popup | Qt::FramelessWindowHint), m_field(field)
{
    setAttribute(Qt::WA_TranslucentBackground, Look::CanBlend()); // for the round corners
}

void DropDown::Open()
{
    setAttribute(Qt::WA_NoMouseReplay, false);
    m_cancelled = false;
    adjustSize();
    const QRect field(m_field->mapToGlobal(QPoint()), m_field->size());
    const QScreen *screen = QGuiApplication::screenAt(field.center());
    const QRect area = (screen ? screen : QGuiApplication::primaryScreen())->availableGeometry();
    const int left = qMax(area.left(), qMin(field.left(), area.right() + 1 - width()));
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
    setAttribute(Qt::WA_NoMouseReplay, onField); // else the field would open it again at once
    QFrame::mousePressEvent(event);
    if (onField)
        emit FieldPressed(position);
}

void DropDown::keyPressEvent(QKeyEvent *event)
{
    m_cancelled = event->matches(QKeySequence::Cancel);
    QFrame::keyPressEvent(event);
}

void DropDown::hideEvent(QHideEvent *event)
{
    QFrame::hideEvent(event);
    emit Closed(m_cancelled);
}
