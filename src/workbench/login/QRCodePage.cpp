/*
 * Shows a QR code and turns the outcome of its scan into a login, a message or another attempt.
 * Start creates a TQRCodeQueryThread, whose signals bring the picture to ShowCode and the outcome
 * to End. While the page is hidden the thread is paused, so that Enter can take up the same code
 * again. m_thread is the shared state: it is set from Start to End, and each use outside them must
 * allow for null. Failures are told once, until a code arrives or the user clicks for a new one.
 */
#include "QRCodePage.h"

#include "DownloadApp.h"
#include "controls/style/Icons.h"
#include "controls/style/Look.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/IdentityManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"

#include <QBoxLayout>
#include <QHideEvent>
#include <QLabel>
#include <QToolButton>

TQRCodePage::TQRCodePage() : m_picture(new QToolButton)
{
    constexpr int side = 190;
    m_picture->setObjectName(QStringLiteral("imgQRCode"));
    m_picture->setFixedSize(side + 10, side + 10);
    m_picture->setIconSize({side, side});
    m_picture->setAutoRaise(true);
    // A click is a request by the user, so its failure has to be told even if an earlier one was.
    // The retry timer calls Start without this reset and therefore fails silently.
    connect(m_picture, &QToolButton::clicked, this, [this] {
        m_toldFailure = false;
        Start();
    });
    // Fires once, ten seconds after End has started it. Each further attempt without a code starts
    // it again.
    m_retry.setSingleShot(true);
    m_retry.setInterval(10000);
    connect(&m_retry, &QTimer::timeout, this, &TQRCodePage::Start);
    Column()->addWidget(m_picture, 0, Qt::AlignHCenter);
    auto *hint = new QLabel(QStringLiteral("请使用税务局手机端扫描二维码登录"));
    Column()->addWidget(hint, 0, Qt::AlignHCenter);
    QPushButton *account = NewLink("imgAccountTip", QStringLiteral("账号密码登录"));
    connect(account, &QAbstractButton::clicked, this, &TQRCodePage::AccountWanted);
    QPushButton *application = NewLink("lblDownloadApp", QStringLiteral("手机端下载"));
    // Polling rests while the dialog is open. The pointer is tested again afterwards because the
    // dialog runs its own event loop, in which End may have released the thread.
    connect(application, &QAbstractButton::clicked, this, [this] {
        if (m_thread)
            m_thread->SetPaused(true);
        ShowDownloadAppView(window());
        if (m_thread)
            m_thread->SetPaused(false);
    });
    auto *links = new QHBoxLayout;
    links->addStretch();
    links->addWidget(account);
    links->addSpacing(Look::Margin);
    links->addWidget(application);
    links->addStretch();
    Column()->addLayout(links);
    Column()->addStretch();
}

// Resumes a paused thread, and with it the code on display. A thread that hideEvent has asked to
// stop cannot be resumed, so it is replaced by a new one.
void TQRCodePage::Enter(IKjywrInfo *)
{
    GetDKDJCompanyManager()->SetLoginKind(lkQRCode);
    if (m_thread && !m_thread->isInterruptionRequested())
        m_thread->SetPaused(false);
    else
        Start();
}

void TQRCodePage::hideEvent(QHideEvent *event)
{
    TLoginPage::hideEvent(event);
    // A spontaneous event comes from the window system, as on minimising; the user is then still
    // on this page and retries go on. On a real change of page they stop.
    if (!event->spontaneous())
        m_retry.stop();
    if (!m_thread || event->spontaneous()) // or just minimised
        return;
    m_thread->SetPaused(true);
    // Start empties the icon and ShowCode fills it, so an empty one here means that there is no
    // code to come back to. Otherwise the thread is just paused and the code kept.
    if (m_picture->icon().isNull()) // an authority that keeps silent must not hold up another login
        m_thread->requestInterruption();
}

// Assigning m_thread destroys an earlier thread, whose destructor waits for it. If that one is
// inside a request, the interface stands still until the request returns.
void TQRCodePage::Start()
{
    m_retry.stop();
    AllowRefresh(false);
    m_picture->setIcon({});
    m_thread = std::make_unique<TQRCodeQueryThread>(GetIdentityManager()->NewQRParam());
    connect(m_thread.get(), &TQRCodeQueryThread::CodeFetched, this, &TQRCodePage::ShowCode);
    connect(m_thread.get(), &TQRCodeQueryThread::Over, this, &TQRCodePage::End);
    m_thread->start();
}

// Runs in the interface thread, since a signal from another thread is queued to it. Data that
// cannot be loaded leaves an empty pixmap and so a blank button.
void TQRCodePage::ShowCode(const QByteArray &picture)
{
    QPixmap code;
    if (!code.loadFromData(picture))
        LogMessage(QStringLiteral("[TQRCodePage.ShowCode]加载二维码图片失败。"));
    m_picture->setIcon(code);
    m_toldFailure = false;
}

// A valid code stays; still it isn't drawn as a disabled button.
void TQRCodePage::AllowRefresh(bool allowed)
{
    // Mouse and keyboard are shut out separately: ignoring the mouse alone would still let the
    // space bar press a focused button.
    m_picture->setAttribute(Qt::WA_TransparentForMouseEvents, !allowed);
    m_picture->setFocusPolicy(allowed ? Qt::StrongFocus : Qt::NoFocus);
    m_picture->setToolTip(allowed ? QStringLiteral("点击刷新二维码") : QString());
}

void TQRCodePage::End(int outcome)
{
    if (sender() != m_thread.get())
        return; // the last word of an earlier one
    // The reference must be taken before the thread is released, because the thread holds the
    // parameter. It keeps the login data alive for AcceptQRLogin below.
    const Ref<IIdentityParam> login = m_thread->Login();
    m_thread.reset();
    AllowRefresh(true);
    if (outcome != TQRCodeQueryThread::Ended)
        m_picture->setIcon(Look::Icon(QStringLiteral("refresh"), QColor(Look::TextMuted)));
    // Everything above has to happen on a hidden page too, so that the next Enter starts afresh. A
    // login confirmed while the page is hidden is not accepted.
    if (!isVisible())
        return; // the user logs in another way by now
    if (outcome == TQRCodeQueryThread::LoggedIn) {
        GetIdentityManager()->AcceptQRLogin(login.Get());
        LogMessage(QStringLiteral("二维码扫码登录成功。"));
        emit LoggedIn();
    } else if (outcome == TQRCodeQueryThread::Cancelled) {
        GlobalUIService()->ShowInfo(QStringLiteral("用户已取消扫码登录。"));
    } else if (outcome == TQRCodeQueryThread::NoCode || outcome == TQRCodeQueryThread::Refused) {
        // Just the lack of a code is retried by timer. After Refused the user has to click.
        if (outcome == TQRCodeQueryThread::NoCode)
            m_retry.start();
        // std::exchange returns the old value while setting the flag: the first failure finds
        // false and is shown, the next finds true and ends here.
        if (std::exchange(m_toldFailure, true))
            return;
        const QString reason = GetIdentityManager()->ErrorInfo()->GetMessage();
        // The service's own text is shown if it speaks of maintenance or, for Refused, of a wrong
        // computer clock, as a click on refresh would not help there. Other reasons get the
        // general advice to try again.
        const bool told = reason.contains(QStringLiteral("正在升级维护"))
            || (outcome == TQRCodeQueryThread::Refused && reason.contains(QStringLiteral("当前电脑时间与服务器时间")));
        GlobalUIService()->ShowInfo(told ? reason : QStringLiteral("获取二维码失败，请点击刷新进行重试。"));
    }
}
