#include "TopBar.h"

#include "controls/style/Icons.h"
#include "controls/style/Look.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <QStyleOptionButton>

namespace {

constexpr int Height = 52;
constexpr int PagesLeft = 241; // with the margin on the right

QLabel *NewPicture(const char *icon, int size, const QColor &colour = {})
{
    auto *picture = new QLabel;
    picture->setFixedSize(size, size);
    picture->setPixmap(Look::Icon(QString::fromLatin1(icon), colour).pixmap({size, size}, picture->devicePixelRatio()));
    return picture;
}

// A dot in the colour of the state.
QIcon Dot(QRgb colour)
{
    constexpr int size = 32; // scaled down
    QPixmap picture(size, size);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(colour));
    painter.drawEllipse(QRect(6, 6, size - 12, size - 12));
    return picture;
}

// Where there is little room, its picture says enough.
class BarButton final : public QPushButton {
public:
    using QPushButton::QPushButton;

    void SetShort(bool isShort)
    {
        if (std::exchange(m_isShort, isShort) == isShort)
            return;
        setToolTip(isShort ? text() : QString());
        updateGeometry();
        update();
    }
    QSize sizeHint() const override
    {
        const QSize whole = QPushButton::sizeHint();
        return m_isShort ? QSize(ShortWidth, whole.height()) : whole;
    }

protected:
    void initStyleOption(QStyleOptionButton *option) const override
    {
        QPushButton::initStyleOption(option);
        if (m_isShort)
            option->text.clear();
    }

private:
    static constexpr int ShortWidth = 40;
    bool m_isShort = false;
};

} // namespace

TopBar::TopBar() : m_layout(new QHBoxLayout(this)), m_company(new QLabel), m_login(new QPushButton)
{
    setFixedHeight(Height);
    auto *title = new QLabel(QStringLiteral("Telquin"));
    title->setFont(Look::Font(16, true));
    m_company->setObjectName(QStringLiteral("company"));
    m_company->setTextFormat(Qt::PlainText);
    m_company->setFont(Look::Font(14, true));
    m_company->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    m_login->setObjectName(QStringLiteral("login"));
    Look::SetButtonLook(m_login, Look::ButtonLook::Flat);
    m_login->hide();
    connect(m_login, &QPushButton::clicked, this,
            [this] { m_state == Unreachable ? emit SettingsWanted() : emit LoginWanted(); });

    m_layout->setContentsMargins(20, 0, 12, 1);
    m_layout->setSpacing(4);
    m_layout->addWidget(NewPicture("telquin", 24));
    m_layout->addSpacing(6);
    m_layout->addWidget(title);
    const int left = sizeHint().width(); // of what stands above the menu
    m_layout->addSpacing(qMax(0, PagesLeft - left));
    m_layout->addWidget(m_company, 1);
    m_layout->addWidget(m_login);
}

QPushButton *TopBar::AddCommand(const QString &title, const QString &icon, const std::function<void()> &action,
                                const std::function<bool()> &condition)
{
    auto *button = new BarButton(Look::Icon(icon, QColor(Look::TextMuted)), title);
    button->setFocusPolicy(Qt::TabFocus);
    Look::SetButtonLook(button, Look::ButtonLook::Flat);
    connect(button, &QPushButton::clicked, this, action);
    m_layout->insertWidget(m_layout->count() - 1, button);
    m_commands.push_back({button, condition});
    return button;
}

void TopBar::Update(const QString &company, Login login)
{
    for (const Command &command : m_commands)
        command.button->setVisible(!command.condition || command.condition());
    m_name = company;
    ShowCompany();
    m_state = login;
    m_login->setVisible(login != Unknown);
    m_login->setIcon(Dot(login == Online ? Look::Success : login == Unreachable ? Look::Error : Look::Warning));
    m_login->setText(login == Online            ? QStringLiteral("登录状态：在线")
                         : login == Unreachable ? QStringLiteral("网络连接中断")
                                                : QStringLiteral("登录状态：离线"));
    m_login->setToolTip(login == Online            ? QString()
                            : login == Unreachable ? QStringLiteral("点击打开网络设置")
                                                   : QStringLiteral("点击切换到在线登录"));
    m_login->setAttribute(Qt::WA_TransparentForMouseEvents, login == Online);
    m_login->setFocusPolicy(login == Online ? Qt::NoFocus : Qt::TabFocus);
}

// The company's name comes first: the commands give way to it, and only then it is cut.
void TopBar::ShowCompany()
{
    const int wanted = m_company->fontMetrics().horizontalAdvance(m_name) + 1;
    for (const bool isShort : {false, true}) {
        for (const Command &command : m_commands)
            static_cast<BarButton *>(command.button)->SetShort(isShort);
        m_layout->activate();
        if (m_company->width() >= wanted)
            break;
    }
    m_company->setText(m_company->fontMetrics().elidedText(m_name, Qt::ElideMiddle, m_company->width()));
    m_company->setToolTip(m_name);
}

void TopBar::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    m_layout->activate();
    ShowCompany();
}

void TopBar::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), QColor(Look::Surface));
    painter.fillRect(0, height() - 1, width(), 1, QColor(Look::Line));
}
