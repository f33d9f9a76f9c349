#include "ImageButtons.h"

#include <QContextMenuEvent>
#include <QMenu>
#include <QPainter>
#include <qdrawutil.h>

TPictureControl::TPictureControl(QWidget *parent) : QAbstractButton(parent)
{
    setFocusPolicy(Qt::NoFocus);
    resize(50, 50);
}

QSize TPictureControl::sizeHint() const
{
    return IsUsable(Normal) ? m_pictures[Normal].deviceIndependentSize().toSize() : QSize(50, 50);
}

void TPictureControl::SetPicture(Role role, const QPixmap &picture)
{
    m_pictures[role] = picture;
    if (picture.isNull() && role == m_current)
        m_current = Normal;
    if (AutoSize && !picture.isNull() && (role == Normal || role == State2 || role == State3)) {
        updateGeometry();
        resize(picture.deviceIndependentSize().toSize());
    }
    update();
}

bool TPictureControl::ShowPicture(Role role)
{
    if (!IsUsable(role))
        return false;
    Change(m_current, role);
    return true;
}

void TPictureControl::SetIcon(const QPixmap &icon)
{
    m_icon = icon;
    update();
}

void TPictureControl::paintEvent(QPaintEvent *)
{
    const bool ownDisabled = !isEnabled() && IsUsable(Disabled);
    const QPixmap &picture = m_pictures[ownDisabled ? Disabled : m_current];
    QPainter painter(this);
    if (picture.isNull()) {
        painter.setPen(QPen(Qt::black, 1, Qt::DashLine));
        painter.drawRect(rect().adjusted(0, 0, -1, -1));
        return;
    }
    if (!isEnabled() && !ownDisabled)
        painter.setOpacity(DisabledOpacity());
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    const QSize size = picture.deviceIndependentSize().toSize();
    if (m_tile) {
        painter.drawTiledPixmap(rect(), picture);
    } else if (m_stretch) {
        const int across = 2 * m_fixed.width() < width() ? m_fixed.width() : 0;
        const int down = 2 * m_fixed.height() < height() ? m_fixed.height() : 0;
        qDrawBorderPixmap(&painter, rect(), QMargins(across, down, across, down), picture);
    } else {
        painter.drawPixmap(qMax(width() - size.width() + 1, 0) / 2, qMax(height() - size.height() + 1, 0) / 2, picture);
    }
    painter.setOpacity(1);
    if (!m_icon.isNull()) {
        const QSize icon = m_icon.deviceIndependentSize().toSize();
        painter.drawPixmap(QPoint((width() - icon.width()) / 2, (height() - icon.height()) / 2), m_icon);
    }
}

void TImageButton::SetPopupMenu(QMenu *menu)
{
    m_menu = menu;
    update();
}

void TImageButton::mousePressEvent(QMouseEvent *event)
{
    if (event->button() == Qt::LeftButton)
        ShowPicture(Pressed);
    TPictureControl::mousePressEvent(event);
}

void TImageButton::mouseReleaseEvent(QMouseEvent *event)
{
    if (event->button() == Qt::LeftButton && !IsHeldDown()) {
        const bool shown = ShowPicture(Released) || (underMouse() && ShowPicture(Over));
        if (!shown)
            ShowPicture(Normal);
    }
    TPictureControl::mouseReleaseEvent(event);
}

void TImageButton::enterEvent(QEnterEvent *event)
{
    if (isEnabled() && !IsHeldDown())
        ShowPicture(Over);
    TPictureControl::enterEvent(event);
}

void TImageButton::leaveEvent(QEvent *event)
{
    if (isEnabled() && !IsHeldDown())
        ShowPicture(Normal);
    TPictureControl::leaveEvent(event);
}

void TImageButton::changeEvent(QEvent *event)
{
    if (event->type() == QEvent::EnabledChange && !IsHeldDown())
        ShowPicture(Normal);
    TPictureControl::changeEvent(event);
}

void TImageButton::contextMenuEvent(QContextMenuEvent *event)
{
    if (m_menu)
        m_menu->popup(event->globalPos());
    else
        event->ignore();
}

void TPNGImageButton::SetPopupArrow(const QPixmap &arrow)
{
    m_arrow = arrow;
    update();
}

void TPNGImageButton::paintEvent(QPaintEvent *event)
{
    TImageButton::paintEvent(event);
    if (!isEnabled() || !PopupMenu() || m_arrow.isNull())
        return;
    const QSize arrow = m_arrow.deviceIndependentSize().toSize();
    QPainter(this).drawPixmap(QPoint(width() - arrow.width() - 5, (height() - arrow.height()) / 2), m_arrow);
}

void TPNGImageButtonEx::SetDown(bool down)
{
    if (down == m_down)
        return;
    m_down = down;
    ShowPicture(down && IsUsable(Pressed) ? Pressed : Normal);
    if (!down || !GroupIndex || !parentWidget())
        return;
    for (auto *other : parentWidget()->findChildren<TPNGImageButtonEx *>(Qt::FindDirectChildrenOnly)) {
        if (other != this && other->GroupIndex == GroupIndex)
            other->SetDown(false);
    }
}

void TPNGImageButtonEx::mousePressEvent(QMouseEvent *event)
{
    TPNGImageButton::mousePressEvent(event);
    if (event->button() == Qt::LeftButton && GroupIndex && IsUsable(Pressed))
        SetDown(true);
}

void TPNGImageButtonEx::paintEvent(QPaintEvent *event)
{
    TPNGImageButton::paintEvent(event);
    QPainter painter(this);
    painter.setPen(palette().color(isEnabled() ? QPalette::Active : QPalette::Disabled, QPalette::WindowText));
    painter.drawText(rect().adjusted(2, 0, -2, 0), m_alignment | Qt::AlignVCenter, text());
}

void TPNGImageState::SetStateIndex(int index)
{
    if (index != 2 && index != 3)
        index = 1;
    if (ShowPicture(index == 2 ? State2 : index == 3 ? State3 : Normal))
        m_state = index;
}
