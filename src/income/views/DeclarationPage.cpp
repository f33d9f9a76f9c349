#include "DeclarationPage.h"

#include "Declaration.h"
#include "LaterMonths.h"
#include "Pages.h"
#include "controls/fields/GuideButton.h"
#include "controls/style/Icons.h"
#include "controls/style/Look.h"
#include "frame/Painting.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/host/IPlatformManager.h"

#include <QBoxLayout>
#include <QLabel>
#include <QStackedWidget>

int ShowDeclarationPage(ViewId)
{
    return OpenView<TDeclarationPage>("ShowDeclarationPage");
}

TDeclarationPage::TDeclarationPage() : m_pages(new QStackedWidget)
{
    setObjectName(QStringLiteral("DeclarationPage"));
    setWindowTitle(ThisDeclaration().Title);
    auto *const page = new QVBoxLayout(this);
    page->setContentsMargins({});
    page->setSpacing(0);
    auto *const guide = new QWidget;
    guide->setObjectName(QStringLiteral("pnlTop"));
    AddSteps(guide);
    page->addWidget(guide);
    m_pages->setObjectName(QStringLiteral("pnlMain"));
    page->addWidget(m_pages, 1);
    (void)Categories()->ReSet();
}

void TDeclarationPage::AddSteps(QWidget *guide)
{
    auto *const line = new QHBoxLayout(guide);
    line->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, Look::Margin - Look::Gap);
    line->setSpacing(Look::Gap);
    for (const TDeclarationStep &info : ThisDeclaration().Steps) {
        TStep step{&info, nullptr, new TGuideButton, {}};
        if (!m_steps.empty()) {
            step.Arrow = new QLabel;
            step.Arrow->setPixmap(Look::Icon(QStringLiteral("chevron-right"), QColor(Look::TextMuted))
                                      .pixmap(QSize(16, 16), devicePixelRatioF()));
            line->addWidget(step.Arrow);
        }
        step.Button->setObjectName(QString::fromLatin1(info.Button));
        step.Button->setText(QString::fromUtf8(info.Caption));
        line->addWidget(step.Button, 1);
        m_steps.push_back(step);
        connect(step.Button, &QAbstractButton::clicked, this,
                [this, number = m_steps.size()] { GoToStep(number, true); });
    }
}

bool TDeclarationPage::event(QEvent *event)
{
    if (const ViewMessage *message = ViewMessage::From(event)) {
        if (message->message == dmDataChanged) {
            m_stale = m_stale || message->number == 1 || !isVisible();
            if (isVisible())
                Handle("TDeclarationPage.DataChanged", [this] { DataChanged(); });
        } else if (message->message == dmGoToStep) {
            GoToStep(static_cast<size_t>(message->number), false);
        } else if (message->message == dmStateChanged) {
            Handle("TDeclarationPage.StateChanged", [this] { ShowAttention(); });
        }
    }
    return Tfrm_CustomedViewer::event(event);
}

void TDeclarationPage::showEvent(QShowEvent *event)
{
    Tfrm_CustomedViewer::showEvent(event);
    // What looks through a month lets the windows paint, which none survives that is being shown.
    const auto load = [this] {
        if (!std::exchange(m_shown, true))
            Handle("TDeclarationPage.FormShow", [this] { FirstShow(); });
        else if (m_stale)
            Handle("TDeclarationPage.DataChanged", [this] { DataChanged(); });
    };
    QMetaObject::invokeMethod(this, load, Qt::QueuedConnection);
}

void TDeclarationPage::FirstShow()
{
    if (ThisDeclaration().Load)
        ThisDeclaration().Load(false);
    PaintWindows(); // both look through the rows of the month
    GoToStep(1, true);
    const bool sentElsewhere = GlobalPlatformManager()->SubAppEnabled(QStringLiteral("22"));
    for (const TStep &step : m_steps) {
        if (step.Info->IsSending) {
            step.Button->setHidden(sentElsewhere);
            step.Arrow->setHidden(sentElsewhere);
        }
    }
    QMetaObject::invokeMethod(
        this, [this] { Handle("TDeclarationPage.FormShow", [this] { Shown(); }); }, Qt::QueuedConnection);
}

void TDeclarationPage::Shown()
{
    if (ThisDeclaration().OnShown)
        ThisDeclaration().OnShown();
    // Another computer may have declared the month, which nobody has to enter again then, or amended an earlier one.
    if (!AskDeclaredOnOpening())
        return;
    for (const TStep &step : m_steps) {
        if (step.Page)
            step.Page->Refresh();
    }
}

void TDeclarationPage::GoToStep(size_t number, bool byUser)
{
    if (number < 1 || number > m_steps.size())
        return;
    if (number == m_step) {
        if (byUser && number == m_steps.size()) // whoever clicks the sending again wants to know what is new
            Handle("TDeclarationPage.GoToStep", [&] { m_steps.back().Page->Enter(byUser); });
        return;
    }
    Handle("TDeclarationPage.GoToStep", [&] {
        TStep &step = m_steps[number - 1];
        Declarations()->ClearDeclareInfo(); // another window may have changed it
        if (step.Info->Prepare && !step.Info->Prepare(Id(), byUser))
            return;
        if (!step.Page) {
            step.Page = step.Info->NewPage(Id(), m_pages);
            m_pages->addWidget(step.Page);
        }
        m_step = number;
        for (const TStep &other : m_steps)
            other.Button->SetDown(other.Button == step.Button);
        m_pages->setCurrentWidget(step.Page);
        step.Page->Enter(byUser);
        ShowAttention();
    });
}

void TDeclarationPage::DataChanged()
{
    if (std::exchange(m_stale, false)) {
        Declarations()->ClearDeclareInfo();
        if (ThisDeclaration().Load)
            ThisDeclaration().Load(true);
    }
    for (const TStep &step : m_steps) {
        if (step.Page)
            step.Page->Refresh();
    }
    ShowAttention();
}

void TDeclarationPage::ShowAttention()
{
    for (const TStep &step : m_steps) {
        const QString text = step.Info->Attention ? step.Info->Attention() : QString();
        step.Button->SetGuideStyleIndex(text.isEmpty() ? 1 : 0);
        step.Button->SetTextEx(text);
    }
}
