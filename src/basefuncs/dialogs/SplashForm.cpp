#include "SplashForm.h"

#include "controls/style/Icons.h"
#include "controls/style/Look.h"

#include <QApplication>
#include <QBoxLayout>
#include <QCloseEvent>
#include <QLabel>
#include <QScreen>

namespace {

constexpr QSize SmallestText(180, 22);

} // namespace

// Keeps the mouse and the keyboard from the windows that are open now, until the modal window takes over.
class TSplashForm::InputBlock final : public QObject {
public:
    InputBlock()
    {
        for (QWidget *window : QApplication::topLevelWidgets()) {
            if (window->isVisible())
                m_windows << window;
        }
        qApp->installEventFilter(this);
    }

    bool eventFilter(QObject *watched, QEvent *event) override
    {
        switch (event->type()) {
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonRelease:
        case QEvent::MouseButtonDblClick:
        case QEvent::KeyPress:
        case QEvent::KeyRelease:
        case QEvent::Shortcut:
        case QEvent::Wheel:
        case QEvent::Close: {
            auto *widget = qobject_cast<QWidget *>(watched);
            if (!widget || !event->spontaneous() || !m_windows.contains(widget->window()))
                return false;
            if (event->type() == QEvent::Close)
                event->ignore();
            return true;
        }
        default:
            return false;
        }
    }

private:
    QWidgetList m_windows;
};

TSplashForm::TSplashForm() : m_label(new QLabel)
{
    setWindowModality(Qt::ApplicationModal);
    SetTitleBarVisible(false);
    m_label->setObjectName(QStringLiteral("lblPrompt"));
    m_label->setTextFormat(Qt::PlainText);
    m_label->setMinimumSize(SmallestText);
    auto *picture = new QLabel;
    picture->setPixmap(
        Look::Icon(QStringLiteral("clock"), QColor(Look::Accent)).pixmap(QSize(24, 24), devicePixelRatioF()));
    auto *body = new QHBoxLayout(Body());
    body->setContentsMargins(Look::Margin, Look::Margin, Look::Margin, Look::Margin);
    body->setSpacing(12);
    body->addWidget(picture);
    body->addWidget(m_label);
    layout()->setSizeConstraint(QLayout::SetFixedSize);
    m_appear.setSingleShot(true);
    m_appear.setInterval(100);
    m_refresh.setInterval(500);
    connect(&m_appear, &QTimer::timeout, this, &TSplashForm::Appear);
    connect(&m_refresh, &QTimer::timeout, this, &TSplashForm::Refresh);
}

TSplashForm::~TSplashForm() = default;

// The window grows with its text and never shrinks, so that it stays calm while the text changes.
void TSplashForm::SetPrompt(const QString &prompt)
{
    const QString text = prompt.trimmed();
    if (text == m_prompt)
        return;
    m_prompt = text;
    const QSize needed = m_label->fontMetrics().size(0, text + QStringLiteral("...")) + QSize(2, 2);
    const QSize most = screen()->availableGeometry().size() - QSize(100, 100);
    m_label->setMinimumSize(needed.boundedTo(most).expandedTo(m_label->minimumSize()));
    Body()->layout()->activate();
    layout()->activate();
    QCoreApplication::processEvents();
}

void TSplashForm::ShowWindow()
{
    if (m_shown++ > 0)
        return;
    m_block = std::make_unique<InputBlock>();
    m_appear.start();
}

void TSplashForm::HideWindow()
{
    if (m_shown == 0 || --m_shown > 0)
        return;
    m_appear.stop();
    m_refresh.stop();
    QCoreApplication::processEvents(); // clicks made meanwhile go nowhere
    if (m_shown > 0)
        return;
    m_block.reset();
    hide();
}

void TSplashForm::closeEvent(QCloseEvent *event)
{
    event->ignore();
}

void TSplashForm::Appear()
{
    Refresh();
    show();
    m_block.reset();
    m_refresh.start();
}

void TSplashForm::Refresh()
{
    m_label->setText(m_prompt + QString(m_animateDots ? m_dots : 0, QLatin1Char('.')));
    if (m_animateDots)
        m_dots = (m_dots + 1) % 4;
}
