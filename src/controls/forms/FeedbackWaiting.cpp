#include "FeedbackWaiting.h"

#include "CustomedDlg.h"
#include "controls/style/Icons.h"
#include "controls/style/Look.h"
#include "frame/Guarded.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISysConfig.h"

#include <QBoxLayout>
#include <QLabel>
#include <QProgressBar>
#include <QTimer>
#include <QToolButton>

namespace {

class Tfrm_FeedbackWaiting final : public Tfrm_CustomedDlg {
public:
    Tfrm_FeedbackWaiting(int seconds, const QString &declarationId, const QString &actionName);

    void reject() override;

private:
    void ShowSeconds();
    void Tick();

    QLabel *m_text = new QLabel;
    QTimer m_timer;
    int m_seconds;
    QString m_declarationId;
};

Tfrm_FeedbackWaiting::Tfrm_FeedbackWaiting(int seconds, const QString &declarationId, const QString &actionName)
    : m_seconds(seconds), m_declarationId(declarationId)
{
    SetTitleBarVisible(false);
    DragBy(Body());
    auto *icon = new QLabel;
    icon->setPixmap(Look::Icon(QStringLiteral("info")).pixmap(QSize(24, 24), devicePixelRatioF()));
    auto *hint = new QLabel(QStringLiteral("您也可以通过%1按钮手动获取申报结果。")
                                .arg(actionName.isEmpty() ? QStringLiteral("【获取反馈】") : actionName));
    m_text->setObjectName(QStringLiteral("lblTimes"));
    m_text->setTextFormat(Qt::RichText);
    m_text->setTextInteractionFlags(Qt::NoTextInteraction); // or it would keep the mouse from dragging
    hint->setObjectName(QStringLiteral("lbl4"));
    auto *layout = new QGridLayout(Body());
    layout->setContentsMargins(Look::Margin, Look::Margin, Look::Margin, 20);
    layout->setHorizontalSpacing(12);
    layout->setVerticalSpacing(8);
    layout->addWidget(icon, 0, 0);
    layout->addWidget(m_text, 0, 1);
    layout->addWidget(hint, 1, 1);
    ShowSeconds();

    connect(AddButton("btnFeedback", QStringLiteral("立即获取")), &QAbstractButton::clicked, this,
            [this] { done(fcFetchNow); });
    connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked, this,
            &QDialog::reject);
    connect(&m_timer, &QTimer::timeout, this, &Tfrm_FeedbackWaiting::Tick);
    m_timer.start(1000);
}

void Tfrm_FeedbackWaiting::ShowSeconds()
{
    m_text->setText(QStringLiteral("系统将在<b style=\"color:%1\"> %2 </b>秒后自动获取申报结果，请您耐心等待。")
                        .arg(QColor(Look::Accent).name())
                        .arg(qMax(0, m_seconds)));
}

void Tfrm_FeedbackWaiting::Tick()
{
    --m_seconds;
    ShowSeconds();
    if (m_seconds <= 0)
        done(fcTimeIsUp);
}

void Tfrm_FeedbackWaiting::reject()
{
    m_timer.stop();
    Guarded("Tfrm_FeedbackWaiting.btnCancelClick", nullptr, false, [&] {
        GetGlobalVars()->WriteDKDJLog(
            QStringLiteral("用户在报表申报后弹出的自动反馈界面点击了取消按钮，对应申报唯一识别号或异步流水号：%1。")
                .arg(m_declarationId));
        return true;
    });
    done(fcCancelled);
}

class Tfrm_AutoFeedback final : public Tfrm_CustomedDlg {
public:
    Tfrm_AutoFeedback(int seconds, const QString &message, const QString &prompt) : m_seconds(seconds), m_prompt(prompt)
    {
        setWindowTitle(QStringLiteral("提示"));
        CloseButton()->hide();
        SetBodySize({520, 150});
        auto *const rows = new QVBoxLayout(Body());
        rows->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
        rows->addWidget(new QLabel(QStringLiteral("税务局答复：")));
        rows->addWidget(new QLabel(message));
        m_bar->setTextVisible(false);
        rows->addWidget(m_bar);
        m_text->setObjectName(QStringLiteral("lbl3"));
        rows->addWidget(m_text);
        ShowPercent(0);
        connect(&m_timer, &QTimer::timeout, this, [this] {
            const int percent = m_tick++ * 100 / m_seconds;
            ShowPercent(percent);
            if (percent > 99)
                done(mrOk);
        });
        m_timer.start(1000);
    }
    void reject() override { } // ends by itself

private:
    void ShowPercent(int percent)
    {
        m_bar->setValue(percent);
        m_text->setText(m_prompt + QStringLiteral("（%1%）").arg(percent));
    }

    const int m_seconds;
    const QString m_prompt;
    int m_tick = 0;
    QTimer m_timer;
    QProgressBar *m_bar = new QProgressBar;
    QLabel *m_text = new QLabel;
};

} // namespace

void WaitForFeedback(const QString &message, const QString &prompt)
{
    if (const int seconds = GlobalSysConfig()->AutoFeedbackTime(); seconds > 0)
        Tfrm_AutoFeedback(seconds, message, prompt).ShowModal();
}

int ShowFeedbackWaiting(const QString &declarationId, const QString &actionName)
{
    return Guarded("ShowFeedbackWaiting", nullptr, static_cast<int>(fcCancelled), [&]() -> int {
        const ISysConfig *settings = GlobalSysConfig();
        if (!settings->IfAutoGetFeedback())
            return fcTimeIsUp;
        return Tfrm_FeedbackWaiting(settings->AutoGetFeedbackWaittingTime(), declarationId, actionName).ShowModal();
    });
}
