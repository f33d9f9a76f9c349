#include "KRVSpeedButton.h"

#include "controls/style/Look.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPointer>
#include <QShortcut>

using Look::ButtonLook;

TKRVSpeedButton::TKRVSpeedButton(const QString &caption, QWidget *parent) : QPushButton(caption, parent)
{
    setAutoDefault(false); // Enter in a field must not press whatever button comes first
    SetButtonKind(mbkNormal);
}

void TKRVSpeedButton::SetButtonKind(TModalButtonKind kind)
{
    m_kind = kind;
    Look::SetButtonLook(this,
                        kind == mbkCancel      ? ButtonLook::Accent
                            : kind == mbkClose ? ButtonLook::Plain
                            : kind == mbkNext  ? ButtonLook::Accent
                                               : ButtonLook::Primary);
    if (kind == mbkNext) {
        constexpr QRgb orange = 0xffe85d00;
        QPalette colours = palette();
        colours.setColor(QPalette::Active, QPalette::Mid, orange);
        colours.setColor(QPalette::Inactive, QPalette::Mid, orange);
        colours.setColor(QPalette::Active, QPalette::ButtonText, orange);
        colours.setColor(QPalette::Inactive, QPalette::ButtonText, orange);
        colours.setColor(QPalette::Midlight, 0xfffff0e6);
        colours.setColor(QPalette::Dark, 0xffffe0cc);
        setPalette(colours);
    }
}

void TKRVSpeedButton::SetButtonSize(TKRVSpeedButtonSize size)
{
    m_size = size;
    setSizePolicy(size == bsCustom ? QSizePolicy::Minimum : QSizePolicy::Fixed, QSizePolicy::Fixed);
    updateGeometry();
    if (size != bsCustom)
        resize(size, height());
}

QSize TKRVSpeedButton::sizeHint() const
{
    const QSize natural = QPushButton::sizeHint();
    return m_size == bsCustom ? natural : QSize(m_size, natural.height());
}

// The focus of a button that is disabled or hidden would go to the next one, where one more Enter does something that
// nobody wants. It rests on what the button stands on, and comes back as soon as the button works again.
bool TKRVSpeedButton::focusNextPrevChild(bool next)
{
    QWidget *const ground = parentWidget();
    if ((isEnabled() && isVisible()) || !ground || !ground->isEnabled())
        return QPushButton::focusNextPrevChild(next);
    m_gaveFocus = true;
    ground->setFocus();
    return true;
}

void TKRVSpeedButton::changeEvent(QEvent *event)
{
    QPushButton::changeEvent(event);
    if (event->type() == QEvent::EnabledChange && isEnabled() && std::exchange(m_gaveFocus, false)
        && window()->focusWidget() == parentWidget())
        setFocus();
}

// Every 保存 is pressed by Ctrl+S, and the user goes on where he was.
void TKRVSpeedButton::showEvent(QShowEvent *event)
{
    QPushButton::showEvent(event);
    if (text() != QStringLiteral("保存") || findChild<QShortcut *>())
        return;
    connect(new QShortcut(QKeySequence::Save, this), &QShortcut::activated, this, [this] {
        const QPointer<TKRVSpeedButton> alive(this);
        const QPointer<QWidget> field = window()->focusWidget();
        setFocus(); // a field takes over what was typed when it is left
        click();
        // After a question the window may not be active yet, and a button that went grey has handed its focus on.
        const QWidget *const focused = alive ? window()->focusWidget() : nullptr;
        if (focused && field && (focused == this || focused == parentWidget()))
            field->setFocus();
    });
}

void TKRVSpeedButton::keyPressEvent(QKeyEvent *event)
{
    if (event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter)
        QPushButton::keyPressEvent(event);
    else if (IsStepper || !event->isAutoRepeat())
        click();
}

// Clicks that follow at once belong to the same wish, also when the work of the first one is done by then.
void TKRVSpeedButton::mousePressEvent(QMouseEvent *event)
{
    const quint64 before = std::exchange(m_lastPress, event->timestamp());
    const bool follows = event->type() == QEvent::MouseButtonDblClick
        || (before && event->timestamp() - before < static_cast<quint64>(QApplication::doubleClickInterval()));
    if (IsStepper || !follows)
        QPushButton::mousePressEvent(event);
}

void TKRVSpeedButton::SetGroupIndex(int index)
{
    m_group = index;
    setCheckable(index != 0);
}

// A click tells nobody but this function.
void TKRVSpeedButton::nextCheckState()
{
    setChecked(isCheckable() && (!isChecked() || (m_group != 0 && !AllowAllUp)));
    checkStateSet();
}

void TKRVSpeedButton::checkStateSet()
{
    QPushButton::checkStateSet();
    if (!isChecked() || !m_group || !parentWidget())
        return;
    for (auto *other : parentWidget()->findChildren<TKRVSpeedButton *>(Qt::FindDirectChildrenOnly)) {
        if (other != this && other->m_group == m_group)
            other->setChecked(false);
    }
}
