#include "Field.h"

#include "controls/style/Look.h"

#include <QApplication>
#include <QKeyEvent>

// The one event filter of all fields.
class TField::Watcher final : public QObject {
public:
    Watcher(TField *field, QWidget *control) : QObject(control), m_field(field) { control->installEventFilter(this); }

    bool eventFilter(QObject *control, QEvent *event) override
    {
        switch (event->type()) {
        case QEvent::KeyPress: {
            auto *key = static_cast<QKeyEvent *>(event);
            if (!m_field->m_tabOnEnter || (key->key() != Qt::Key_Return && key->key() != Qt::Key_Enter))
                return false;
            const QPointer<QObject> alive(control);
            control->event(event); // the control and its form see the key first
            if (alive)
                QCoreApplication::postEvent(control, new QKeyEvent(QEvent::KeyPress, Qt::Key_Tab, Qt::NoModifier));
            event->accept();
            return true;
        }
        case QEvent::FocusIn:
        case QEvent::FocusOut:
        case QEvent::Enter:
        case QEvent::Leave:
        case QEvent::EnabledChange:
            m_field->UpdateHint();
            return false;
        default:
            return false;
        }
    }

private:
    TField *m_field;
};

TField::TField(QWidget *control) : m_control(control), m_watcher(new Watcher(this, control)) { }

TField::~TField()
{
    delete m_watcher; // the control is still there: it is destroyed after its field
}

void TField::SetCustomedHintText(const QString &text)
{
    m_hintText = text;
    UpdateHint();
}

void TField::SetCustomedHintType(THintType type)
{
    m_hintType = type;
    UpdateHint();
}

void TField::UpdateHint()
{
    Look::SetError(m_control, HasError());
    const bool wanted = HasError() && m_control->isVisible() && m_control->isEnabled()
        && !QApplication::activePopupWidget() // a list has the place
        && (m_control->hasFocus() || m_control->underMouse());
    if (!wanted) {
        if (m_balloon)
            m_balloon->hide();
        return;
    }
    if (!m_balloon)
        m_balloon = new TControlMsgHint(m_control);
    if (!m_balloon->isVisible() || m_balloon->Text() != m_hintText)
        m_balloon->PopupFollowing(m_hintText, m_control, m_fixHint);
}
