#include "CornerPopup.h"

#include "BaseForm.h"
#include "controls/style/Icons.h"
#include "controls/style/Look.h"

#include <QBoxLayout>
#include <QLabel>
#include <QPlainTextEdit>
#include <QToolButton>
#include <QVariantAnimation>

namespace {

constexpr QSize UsualSize(400, 208);
constexpr QSize LeastSize(200, 104);
constexpr int Distance = 10; // from the corner
constexpr int SlideTime = 500; // milliseconds

} // namespace

TfrmCornerPopup *TfrmCornerPopup::Current()
{
    QWidget *window = MainWindow();
    if (!window)
        return nullptr;
    auto *popup = window->findChild<TfrmCornerPopup *>({}, Qt::FindDirectChildrenOnly);
    return popup ? popup : new TfrmCornerPopup(window);
}

TfrmCornerPopup::TfrmCornerPopup(QWidget *window)
    : QFrame(window), m_slide(new QVariantAnimation(this)), m_title(new QLabel), m_content(new QLabel),
      m_ignore(new QPushButton)
{
    setObjectName(QStringLiteral("frmCornerPopup"));
    setFrameShape(QFrame::StyledPanel);
    setAutoFillBackground(true);
    setCursor(Qt::PointingHandCursor);
    hide();

    auto *icon = new QLabel;
    icon->setPixmap(
        Look::Icon(QStringLiteral("bell"), QColor(Look::Accent)).pixmap(QSize(22, 22), devicePixelRatioF()));
    auto *close = new QToolButton;
    close->setObjectName(QStringLiteral("btn_Close"));
    close->setIcon(Look::Icon(QStringLiteral("close"), QColor(Look::TextMuted)));
    close->setToolTip(QStringLiteral("关闭"));
    auto *view = new QPushButton(QStringLiteral("查看>>"));
    view->setObjectName(QStringLiteral("lblView"));
    m_ignore->setObjectName(QStringLiteral("lblIgio"));
    m_title->setObjectName(QStringLiteral("lblTitle"));
    m_title->setFont(Look::Font(14, true));
    m_content->setObjectName(QStringLiteral("rchContent"));
    m_content->setWordWrap(true);
    m_content->setAlignment(Qt::AlignLeft | Qt::AlignTop);
    for (QLabel *text : {m_title, m_content}) {
        text->setTextFormat(Qt::PlainText);
        text->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    }
    for (QAbstractButton *button : {static_cast<QAbstractButton *>(close), static_cast<QAbstractButton *>(view),
                                    static_cast<QAbstractButton *>(m_ignore)})
        button->setFocusPolicy(Qt::NoFocus);
    for (QPushButton *button : {view, m_ignore})
        Look::SetButtonLook(button, Look::ButtonLook::Link);

    auto *head = new QHBoxLayout;
    head->setSpacing(Look::Gap);
    head->addWidget(icon);
    head->addWidget(m_title, 1);
    head->addWidget(close);
    auto *bottom = new QHBoxLayout;
    bottom->addWidget(m_ignore);
    bottom->addStretch();
    bottom->addWidget(view);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(2 * Look::Gap, Look::Gap, Look::Gap, Look::Gap);
    layout->addLayout(head);
    layout->addWidget(m_content, 1);
    layout->addLayout(bottom);

    connect(close, &QAbstractButton::clicked, this, &TfrmCornerPopup::CloseAll);
    connect(view, &QAbstractButton::clicked, this, [this] { CloseCurrent(false); });
    connect(m_ignore, &QAbstractButton::clicked, this, [this] { CloseCurrent(true); });
    m_second.setInterval(1000);
    connect(&m_second, &QTimer::timeout, this, &TfrmCornerPopup::CountDown);
    m_slide->setDuration(SlideTime);
    m_slide->setStartValue(0);
    connect(m_slide, &QVariantAnimation::valueChanged, this, &TfrmCornerPopup::Place);
    window->installEventFilter(this);
}

void TfrmCornerPopup::AddItem(ViewId view, int parameter, const QString &title, const QString &content, int seconds,
                              int width, int height)
{
    m_size = QSize(width ? width : UsualSize.width(), height ? height : UsualSize.height()).expandedTo(LeastSize);
    m_notices.push_back({view, parameter, title, content, seconds});
    ShowItem(m_notices.size() - 1);
    if (isVisible())
        return Place();
    m_slide->setEndValue(m_size.height() + Distance);
    m_slide->start();
    Place();
    show();
    raise();
}

void TfrmCornerPopup::ShowItem(size_t index)
{
    m_shown = index;
    const Notice &notice = m_notices[index];
    const int room = m_size.width() - 100; // beside the icon and the close button
    m_title->setText(m_title->fontMetrics().elidedText(notice.title, Qt::ElideRight, room));
    m_content->setText(notice.content);
    m_seconds = notice.seconds;
    m_ignore->setText(m_seconds < 1 ? QStringLiteral("忽略<<") : QStringLiteral("忽略(%1s)").arg(m_seconds));
    if (m_seconds < 1)
        m_second.stop();
    else
        m_second.start();
}

void TfrmCornerPopup::CountDown()
{
    if (m_seconds < 1)
        return CloseCurrent(true);
    m_ignore->setText(QStringLiteral("忽略(%1s)").arg(--m_seconds));
}

void TfrmCornerPopup::CloseCurrent(bool ignored)
{
    const Notice notice = m_notices[m_shown];
    m_notices.erase(m_notices.begin() + static_cast<std::ptrdiff_t>(m_shown));
    if (m_notices.empty())
        CloseAll();
    else
        ShowItem(qMin(m_shown, m_notices.size() - 1));
    if (ignored)
        return;
    if (notice.view)
        SendViewMessage(notice.view, vmViewNotice, notice.parameter);
    else
        ShowPopupMessage(notice.title, notice.content);
}

void TfrmCornerPopup::CloseAll()
{
    m_second.stop();
    m_notices.clear();
    hide();
}

// In the corner, or on its way there from below the window's edge.
void TfrmCornerPopup::Place()
{
    const bool slides = m_slide->state() == QAbstractAnimation::Running;
    const int risen = slides ? m_slide->currentValue().toInt() : m_size.height() + Distance;
    const QSize window = parentWidget()->size();
    setGeometry({{window.width() - m_size.width() - Distance, window.height() - risen}, m_size});
}

bool TfrmCornerPopup::eventFilter(QObject *watched, QEvent *event)
{
    if (watched == parentWidget() && event->type() == QEvent::Resize)
        Place();
    return QFrame::eventFilter(watched, event);
}

void TfrmCornerPopup::mousePressEvent(QMouseEvent *)
{
    CloseCurrent(false);
}

void ShowPopupMessage(const QString &title, const QString &content)
{
    TfrmBase dialog(QStringLiteral("frmPopupMsg"));
    dialog.setWindowTitle(title.isEmpty() ? QStringLiteral("消息提醒") : title);
    auto *text = new QPlainTextEdit(content);
    text->setObjectName(QStringLiteral("moInfo"));
    text->setReadOnly(true);
    text->setFrameShape(QFrame::NoFrame);
    auto *layout = new QVBoxLayout(dialog.Body());
    layout->setContentsMargins(13, 13, 13, 13);
    layout->addWidget(text);
    QObject::connect(dialog.AddButton("btnClose", QStringLiteral("关闭"), TKRVSpeedButton::mbkClose),
                     &QAbstractButton::clicked, &dialog, &QDialog::reject);
    dialog.SetBodySize({600, 300});
    dialog.ShowModal();
}
