#include "LoginViewer.h"

#include "AccountPage.h"
#include "Banner.h"
#include "DeclarePage.h"
#include "OfflinePages.h"
#include "QRCodePage.h"
#include "SecurityTips.h"
#include "controls/style/Icons.h"
#include "controls/style/Look.h"
#include "frame/Ask.h"
#include "frame/Guarded.h"
#include "frame/ParamText.h"
#include "frame/services/CZYManager.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/HostKit.h"
#include "frame/services/IdentityManager.h"
#include "frame/services/PlatformManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/globals/IKjywrInfos.h"

#include <QBoxLayout>
#include <QLabel>
#include <QPainter>
#include <QStackedWidget>
#include <QTabBar>
#include <QToolButton>

namespace {

// The left half: what the program is.
class TBanner final : public QWidget {
protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        DrawBanner(painter, rect());
        painter.setPen(Qt::white);
        painter.setFont(Look::Font(32, true));
        const QRect text = rect().adjusted(Margin, height() / 2 - 70, -Margin, 0);
        painter.drawText(text, Qt::AlignLeft | Qt::AlignTop, QStringLiteral("Telquin"));
        painter.setFont(Look::Font(16));
        painter.drawText(text.adjusted(0, 56, 0, 0), Qt::AlignLeft | Qt::AlignTop | Qt::TextWordWrap,
                         QStringLiteral("个人所得税扣缴申报"));
    }

private:
    static constexpr int Margin = 40;
};

const QString TimeFormat = QStringLiteral("yyyy-MM-dd hh:mm:ss");

const QString OfflineHint =
    QStringLiteral("离线登录模式，只允许查看和维护本地数据，不能进行报送、下载等与税务局有交互的操作。");

// Months and deadlines follow from the date.
void CompareClocks()
{
    QDateTime there;
    {
        const Progress shown(GlobalUIService()->GetProgressView(), QStringLiteral("正在登录，请稍候..."));
        there = QDateTime::fromString(GetDKDJCompanyManager()->CurrentDateTime(), TimeFormat);
    }
    const QDateTime here = QDateTime::currentDateTime();
    constexpr int day = 24 * 60 * 60;
    if (there.isValid() && std::abs(here.secsTo(there)) >= day) {
        GlobalUIService()->ShowInfo(
            QStringLiteral(
                "本机时间为【%1】，税务局时间为【%2】，相差一天以上，请校准本机时间，否则会影响税款所属月份和"
                "申报期限的判断。")
                .arg(here.toString(TimeFormat), there.toString(TimeFormat)));
    }
}

const QString OnlineHint = QStringLiteral("在线登录模式，允许操作系统所有功能，包括报送、下载等与税务局交互的功能。");

} // namespace

Tfrm_LoginViewer::Tfrm_LoginViewer()
    : Tfrm_CustomedDlg(QStringLiteral("frm_LoginViewer")), m_tabs(new QTabBar),
      m_offlineTitle(new QLabel(QStringLiteral("离线登录"))), m_pages(new QStackedWidget),
      m_offlineLink(NewLink("lblOffLine", QStringLiteral("离线登录"), OfflineHint)),
      m_onlineLink(NewLink("lblOnLine", QStringLiteral("在线登录"), OnlineHint)), m_account(new TAccountPage),
      m_code(new TQRCodePage), m_declare(new TDeclarePage), m_offlineSettings(new TOfflineSettingsPage),
      m_offlineLogin(new TOfflineLoginPage)
{
    setObjectName(QStringLiteral("frm_LoginViewer"));
    setWindowTitle(QStringLiteral("登录"));
    SetTitleBarVisible(false);
    SetBodySize({800, 500});
    auto *layout = new QHBoxLayout(Body());
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(NewPicture(), 4);
    layout->addWidget(NewPages(), 5);

    m_offlineTitle->setFont(Look::Font(18, true));
    m_tabs->addTab(QStringLiteral("实名登录"));
    m_tabs->addTab(QStringLiteral("申报密码登录"));
    connect(m_tabs, &QTabBar::currentChanged, this, &Tfrm_LoginViewer::EnterOnline);
    connect(m_tabs, &QTabBar::tabBarClicked, this, [this](int tab) {
        if (tab == m_tabs->currentIndex() && m_pages->currentWidget() == m_code)
            Show(m_account); // both stand below the first tab
    });
    connect(m_onlineLink, &QAbstractButton::clicked, this, &Tfrm_LoginViewer::Begin);
    connect(m_offlineLink, &QAbstractButton::clicked, this, &Tfrm_LoginViewer::EnterOffline);
    connect(m_account, &TAccountPage::CodeWanted, this, [this] { Show(m_code); });
    connect(m_code, &TQRCodePage::AccountWanted, this, [this] { Show(m_account); });
    connect(m_offlineSettings, &TOfflineSettingsPage::PasswordSet, this, &Tfrm_LoginViewer::EnterOffline);
    for (TLoginPage *page :
         {static_cast<TLoginPage *>(m_account), static_cast<TLoginPage *>(m_code), static_cast<TLoginPage *>(m_declare),
          static_cast<TLoginPage *>(m_offlineSettings), static_cast<TLoginPage *>(m_offlineLogin)}) {
        m_pages->addWidget(page);
        connect(page, &TLoginPage::LoggedIn, this, [this] {
            if (GetDKDJCompanyManager()->LoginKind() != lkOffline)
                CompareClocks(); // as long as there is a window
            accept();
        });
    }
    setTabOrder(m_onlineLink, m_tabs); // the last stop is the one before the fields
}

QWidget *Tfrm_LoginViewer::NewPicture()
{
    auto *banner = new TBanner;
    DragBy(banner);
    return banner;
}

QWidget *Tfrm_LoginViewer::NewPages()
{
    auto *area = new QWidget;
    auto *close = new QToolButton(area);
    close->setObjectName(QStringLiteral("btnClose"));
    close->setIcon(Look::Icon(QStringLiteral("close"), QColor(Look::TextMuted)));
    close->setIconSize({18, 18});
    close->setFixedSize(30, 30);
    close->setAutoRaise(true);
    close->setFocusPolicy(Qt::NoFocus);
    close->setToolTip(QStringLiteral("关闭"));
    connect(close, &QToolButton::clicked, this, &QDialog::reject);
    QPushButton *network = NewLink("lbl_NetConfig", QStringLiteral("网络设置"));
    connect(network, &QAbstractButton::clicked, this, [this] {
        GetPlatformManager()->ShowNetworkSettings();
        if (m_pages->currentWidget() == m_code)
            return Show(m_code);
        if (auto *captcha = m_pages->currentWidget()->findChild<TCaptchaRow *>())
            captcha->Retry();
        m_pages->currentWidget()->findChild<QLineEdit *>()->setFocus(); // or Enter would open the settings again
    });

    auto *links = new QHBoxLayout;
    links->addWidget(network);
    links->addStretch();
    links->addWidget(m_offlineLink);
    links->addWidget(m_onlineLink);

    auto *layout = new QVBoxLayout;
    layout->setContentsMargins(44, 0, 44, 8);
    layout->setSpacing(0);
    layout->addWidget(m_tabs);
    layout->addWidget(m_offlineTitle);
    layout->addSpacing(Look::Margin);
    layout->addWidget(m_pages, 1);
    layout->addLayout(links);
    auto *column = new QVBoxLayout(area);
    column->setContentsMargins(12, 12, 12, 12);
    column->addWidget(close, 0, Qt::AlignRight);
    column->addLayout(layout);
    return area;
}

// Pages

void Tfrm_LoginViewer::Show(TLoginPage *page)
{
    const bool offline = page == m_offlineSettings || page == m_offlineLogin;
    m_tabs->setVisible(!offline);
    m_offlineTitle->setVisible(offline);
    m_offlineLink->setVisible(!offline);
    m_onlineLink->setVisible(offline);
    m_pages->setCurrentWidget(page);
    if (QPushButton *login = page->LoginButton())
        login->setDefault(true);
    page->Enter(m_preselected.Get());
}

void Tfrm_LoginViewer::Begin()
{
    if (m_tabs->currentIndex() == 0)
        EnterOnline();
    else
        m_tabs->setCurrentIndex(0);
}

void Tfrm_LoginViewer::EnterOnline()
{
    Show(m_tabs->currentIndex() == 0 ? static_cast<TLoginPage *>(m_account) : m_declare);
}

void Tfrm_LoginViewer::EnterOffline()
{
    ICZYManager *operators = GetCZYManager();
    const bool locked = operators->HasPassword();
    const bool free = !locked && operators->QuestionAnswered() != 0;
    if (free && !ConfirmOffline())
        return;
    GetDKDJCompanyManager()->SetLoginKind(lkOffline);
    if (free)
        accept();
    else
        Show(locked ? static_cast<TLoginPage *>(m_offlineLogin) : m_offlineSettings);
}

// The company manager's side

bool Tfrm_LoginViewer::ShowLongin(const QString &parameters)
{
    Ref<IKjywrInfo> company;
    return ShowLogin(company, parameters) == 0;
}

int Tfrm_LoginViewer::ShowLogin(Ref<IKjywrInfo> &company, const QString &parameters)
{
    return Guarded("Tfrm_LoginViewer.ShowLogin", nullptr, -1, [&] {
        HostKit()->CloseSplash();
        m_preselected = company ? company.Get() : FindCompany(parameters);
        Begin();
        QMetaObject::invokeMethod(this, &ShowSecurityTips, Qt::QueuedConnection); // above this window
        if (ShowModal() != mrOk)
            return -1;
        const TLoginKind kind = GetDKDJCompanyManager()->LoginKind();
        if (kind == lkOffline)
            GetIdentityManager()->DropAccount(); // of an earlier login
        company = kind == lkDeclarePassword ? m_declare->Company() : m_preselected;
        return 0;
    });
}

IKjywrInfo *Tfrm_LoginViewer::FindCompany(const QString &parameters) const
{
    const QString code = GetParamText(parameters, QStringLiteral("KJYWRBM"));
    return code.isEmpty() ? nullptr : GetDKDJCompanyManager()->Companies()->FindByCode(code);
}

void Tfrm_LoginViewer::done(int result)
{
    if (result != mrOk) // it opens again by itself
        GlobalDKDJMechanism()->Database()->SetOpen(false);
    Tfrm_CustomedDlg::done(result);
}
