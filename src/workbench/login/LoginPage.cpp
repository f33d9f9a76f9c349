#include "LoginPage.h"

#include "VirtualKeyboard.h"
#include "controls/style/Icons.h"
#include "controls/style/Look.h"
#include "frame/ForThread.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/IdentityManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/IUserConfig.h"

#include <QAction>
#include <QBoxLayout>
#include <QHideEvent>
#include <QLabel>
#include <QThread>
#include <QToolButton>

static constexpr int FieldHeight = 40;

QPushButton *NewLink(const char *name, const QString &caption, const QString &hint)
{
    auto *link = new QPushButton(caption);
    link->setObjectName(QString::fromLatin1(name));
    link->setToolTip(hint);
    link->setCursor(Qt::PointingHandCursor);
    Look::SetButtonLook(link, Look::ButtonLook::Link);
    link->setFixedSize(link->fontMetrics().horizontalAdvance(caption) + Look::Gap, 28); // in line with the fields
    return link;
}

// Passwords

TPasswordEdit::TPasswordEdit(QWidget *parent)
    : TKRVEdit(parent), m_eye(addAction(Look::Icon(QStringLiteral("eye-off")), TrailingPosition))
{
    connect(m_eye, &QAction::triggered, this, [this] {
        SetOpen(echoMode() == Password);
        emit Toggled(echoMode() == Normal);
    });
    QAction *keyboard = addAction(Look::Icon(QStringLiteral("keyboard"), QColor(Look::TextMuted)), TrailingPosition);
    keyboard->setToolTip(QStringLiteral("虚拟键盘"));
    connect(keyboard, &QAction::triggered, this, [this] { TvirKeyboardForm::Toggle(this); });
    SetOpen(false);
}

void TPasswordEdit::SetOpen(bool open)
{
    setEchoMode(open ? Normal : Password);
    m_eye->setIcon(Look::Icon(open ? QStringLiteral("eye") : QStringLiteral("eye-off"), QColor(Look::TextMuted)));
    m_eye->setToolTip(open ? QStringLiteral("隐藏密码") : QStringLiteral("显示密码"));
}

// The picture

TCaptchaRow::TCaptchaRow(const char *editName)
    : m_edit(new TKRVEdit), m_picture(new QToolButton),
      m_fault(new QLabel(QStringLiteral("动态验证码获取失败，请确认网络是否正常。")))
{
    m_edit->setObjectName(QString::fromLatin1(editName));
    m_edit->setPlaceholderText(QStringLiteral("验证码"));
    m_edit->setMaxLength(15);
    m_edit->setMinimumHeight(FieldHeight);
    m_edit->SetTabOnEnter(false);
    m_picture->setFixedSize(120, FieldHeight);
    m_picture->setIconSize({116, 36});
    m_picture->setToolTip(QStringLiteral("看不清？点击更换"));
    m_picture->setCursor(Qt::PointingHandCursor);
    QPalette colours = m_fault->palette();
    colours.setColor(QPalette::WindowText, QColor(Look::ErrorText));
    m_fault->setPalette(colours);
    m_fault->setFont(Look::Font(12));
    m_fault->hide();
    auto *layout = new QGridLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setVerticalSpacing(2);
    layout->addWidget(m_edit, 0, 0);
    layout->addWidget(m_picture, 0, 1);
    layout->addWidget(m_fault, 1, 0, 1, 2);
    connect(m_picture, &QToolButton::clicked, this, &TCaptchaRow::Renew);
    hide();
}

TCaptchaRow::~TCaptchaRow()
{
    const auto threads = findChildren<QThread *>();
    for (QThread *thread : threads) {
        thread->requestInterruption();
        thread->wait();
    }
}

void TCaptchaRow::Restore(const QString &section, const QString &key)
{
    m_section = section;
    m_key = key;
    Show(GlobalUserConfig()->ReadValue(section, key, QStringLiteral("0")) == u"1");
}

void TCaptchaRow::Require(bool required)
{
    GlobalUserConfig()->WriteValue(m_section, m_key, required ? QStringLiteral("1") : QStringLiteral("0"));
    Show(required);
}

void TCaptchaRow::Retry()
{
    if (IsRequired() && !m_loaded)
        Renew();
}

void TCaptchaRow::Show(bool required)
{
    m_edit->clear();
    setVisible(required);
    if (m_before)
        m_before->SetTabOnEnter(required);
    if (required)
        Renew();
}

void TCaptchaRow::hideEvent(QHideEvent *event)
{
    QWidget::hideEvent(event);
    if (!event->spontaneous()) // not just minimised
        StopFetching();
}

void TCaptchaRow::StopFetching()
{
    if (m_fetching)
        m_fetching->requestInterruption();
}

void TCaptchaRow::Renew()
{
    StopFetching();
    m_loaded = false;
    m_picture->setIcon({});
    m_picture->setEnabled(false);
    m_fault->hide();
    QThread *const fetching = QThread::create(ForThread([] { GetIdentityManager()->FetchCaptcha(); }));
    fetching->setParent(this);
    connect(fetching, &QThread::finished, this, [this, fetching] {
        fetching->deleteLater();
        if (fetching == m_fetching)
            Load();
    });
    m_fetching = fetching;
    fetching->start();
}

void TCaptchaRow::Load()
{
    m_fetching = nullptr;
    m_picture->setEnabled(true);
    const QPixmap picture(GetIdentityManager()->CaptchaFile());
    m_loaded = !picture.isNull();
    m_picture->setIcon(m_loaded ? QIcon(picture) : Look::Icon(QStringLiteral("refresh"), QColor(Look::TextMuted)));
    m_fault->setVisible(!m_loaded);
}

// Pages

TLoginPage::TLoginPage() : m_column(new QVBoxLayout(this))
{
    m_column->setContentsMargins(0, 0, 0, 0);
    m_column->setSpacing(2 * Look::Gap);
}

void TLoginPage::Add(QWidget *widget, const char *name)
{
    if (name)
        widget->setObjectName(QString::fromLatin1(name));
    if (auto *edit = qobject_cast<QLineEdit *>(widget)) {
        edit->setMinimumHeight(FieldHeight);
        connect(edit, &QLineEdit::textChanged, edit, [edit] { Look::SetError(edit, false); });
    }
    m_column->addWidget(widget);
}

TKRVEdit *TLoginPage::AddEdit(const char *name, const QString &placeholder, int maxLength)
{
    auto *edit = new TKRVEdit;
    edit->setPlaceholderText(placeholder);
    edit->setMaxLength(maxLength);
    Add(edit, name);
    return edit;
}

TPasswordEdit *TLoginPage::AddPassword(const char *name, const QString &placeholder, int maxLength)
{
    auto *edit = new TPasswordEdit;
    edit->setPlaceholderText(placeholder);
    edit->setMaxLength(maxLength);
    edit->SetTabOnEnter(false);
    Add(edit, name);
    return edit;
}

void TLoginPage::AddLogin(const char *name, const QString &caption, const std::function<void()> &action)
{
    m_login = new TKRVSpeedButton(caption);
    m_login->setMinimumHeight(FieldHeight);
    m_login->setFont(Look::Font(15));
    Add(m_login, name);
    connect(m_login, &QAbstractButton::clicked, this, [this, action] {
        m_login->setEnabled(false);
        try {
            action();
        } catch (const std::exception &exception) {
            LogMessage(QStringLiteral("[Tfrm_LoginViewer.%1]").arg(m_login->objectName())
                       + QString::fromUtf8(exception.what()));
            GlobalUIService()->ShowError(QString::fromUtf8(exception.what()));
        }
        AllowLogin();
    });
}

void TLoginPage::Refuse(QWidget *field, const QString &message)
{
    Look::SetError(field, true);
    GlobalUIService()->ShowInfo(message);
    field->setFocus();
}

bool TLoginPage::CaptchaGiven(const TCaptchaRow &row) const
{
    if (!row.IsRequired())
        return true;
    if (row.Edit()->text().trimmed().isEmpty())
        Refuse(row.Edit(), QStringLiteral("请输入验证码。"));
    else if (!row.IsLoaded())
        GlobalUIService()->ShowInfo(QStringLiteral("请获取验证码。"));
    else
        return true;
    return false;
}
