#include "CustomedViewer.h"

#include "IMEAutoSet.h"
#include "SharedPicture.h"
#include "controls/style/Look.h"

#include <QApplication>
#include <QCloseEvent>
#include <QLayout>

Tfrm_CustomedViewer::Tfrm_CustomedViewer(const QString &moduleCode, QWidget *parent)
    : QWidget(parent), m_moduleCode(moduleCode), m_id(RegisterView(this))
{
    Look::Apply();
    TIMEAutoSet::Start();
    setAutoFillBackground(true);
}

Tfrm_CustomedViewer::~Tfrm_CustomedViewer()
{
    Tfrm_CustomedViewer::ExitCurrentModule();
    PostViewMessage(m_returnView, vmRegisterModule);
}

Tfrm_CustomedViewer::Work::Work(Tfrm_CustomedViewer *page)
{
    for (QWidget *widget = page; widget; widget = widget->parentWidget()) {
        if (auto *const around = qobject_cast<Tfrm_CustomedViewer *>(widget)) {
            ++around->m_work;
            m_pages.emplace_back(around);
        }
    }
}

Tfrm_CustomedViewer::Work::~Work()
{
    for (const QPointer<Tfrm_CustomedViewer> &page : m_pages) {
        if (!page || --page->m_work > 0)
            continue;
        PostViewMessage(page->m_frame, vmWorkEnded);
        if (page->m_goes)
            QMetaObject::invokeMethod(
                qApp, [page] { delete page; }, Qt::QueuedConnection);
    }
}

bool Tfrm_CustomedViewer::IsClosed() const
{
    for (const QWidget *widget = this; widget; widget = widget->parentWidget()) {
        if (const auto *const page = qobject_cast<const Tfrm_CustomedViewer *>(widget); page && page->m_isClosed)
            return true;
    }
    return false;
}

void Tfrm_CustomedViewer::Log(const char *text) const
{
    WriteSharedLog(QStringLiteral("%1[%2] %3")
                       .arg(QString::fromLatin1(metaObject()->className()), m_moduleCode, QString::fromUtf8(text)));
}

bool Tfrm_CustomedViewer::event(QEvent *event)
{
    if (event->type() == QEvent::DeferredDelete && m_work > 0)
        return m_goes = true;
    if (ViewMessage *message = ViewMessage::From(event)) {
        switch (message->message) {
        case vmAttachView:
            Attach(static_cast<ViewId>(message->number), message->text);
            return true;
        case vmRegisterModule:
            UpdateCurrentModule();
            return true;
        case vmWorkQuery:
            message->answer = m_work > 0;
            return true;
        case vmCloseQuery:
            message->answer = CanClose() ? 0 : ViewRefuses;
            return true;
        }
    }
    const bool handled = QWidget::event(event);
    if (event->type() == QEvent::WindowActivate && isVisible()) {
        Log("FormActivate in");
        UpdateCurrentModule();
        Log(" FormActivate Out");
    }
    return handled;
}

void Tfrm_CustomedViewer::Attach(ViewId frame, const QString &size)
{
    auto *host = qobject_cast<QWidget *>(FindView(frame));
    if (!host)
        return;
    m_frame = frame;
    setParent(host);
    const QStringList sides = size.split(QLatin1Char(','));
    if (sides.size() == 2)
        resize(sides[0].toInt(), sides[1].toInt());
    if (host->layout())
        host->layout()->addWidget(this);
    else if (!host->size().isEmpty())
        setGeometry(host->rect());
    show();
}

void Tfrm_CustomedViewer::showEvent(QShowEvent *event)
{
    QWidget::showEvent(event);
    m_isClosed = false;
    UpdateCurrentModule();
}

void Tfrm_CustomedViewer::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    if (!isVisible())
        return;
    Log(" FormResize in");
    UpdateCurrentModule();
    Log(" FormResize Out");
}

void Tfrm_CustomedViewer::closeEvent(QCloseEvent *event)
{
    event->accept();
    m_isClosed = true;
    const int action = testAttribute(Qt::WA_DeleteOnClose) ? 2 : 1;
    SendViewMessage(m_frame, vmViewClosing, action);
    Log("FormClose In");
    ExitCurrentModule();
    PostViewMessage(m_returnView, vmRegisterModule);
    Log("FormClose Out");
}

bool Tfrm_CustomedViewer::NotifyParentView(const QString &className)
{
    for (QWidget *widget = parentWidget(); widget; widget = widget->parentWidget()) {
        auto *view = qobject_cast<Tfrm_CustomedViewer *>(widget);
        if (view && className.compare(QLatin1String(view->metaObject()->className()), Qt::CaseInsensitive) == 0) {
            view->SetSubModuleCode(m_moduleCode);
            return true;
        }
    }
    return false;
}

bool Tfrm_CustomedViewer::UpdateCurrentModule()
{
    IShareDataInf *picture = m_moduleCode.isEmpty() ? nullptr : ActiveSharedPicture();
    if (!picture)
        return true;
    IModuleViewDataInf *module = picture->GetCurrentModule();
    module->SetName(m_moduleCode);
    module->SetHandle(m_id);
    module->SetRectFromControl(this);
    module->SetState(svsReady);
    module->SetVisible(true);
    module->ClearControls();
    return false;
}

bool Tfrm_CustomedViewer::ExitCurrentModule()
{
    IShareDataInf *picture = m_moduleCode.isEmpty() && m_subModuleCode.isEmpty() ? nullptr : ActiveSharedPicture();
    if (!picture)
        return true;
    IModuleViewDataInf *module = picture->GetCurrentModule();
    const QString name = module->GetName();
    const QString self = QString::fromLatin1(metaObject()->className());
    if (name != m_moduleCode && name != m_subModuleCode) {
        picture->WriteLog(QStringLiteral("%1 ExitCurrentModule 已被其它模块[%2]替换，忽略本次更新").arg(self, name));
        return true;
    }
    picture->WriteLog(QStringLiteral("%1[%2,%3] ExitCurrentModule in").arg(self, m_moduleCode, m_subModuleCode));
    module->SetVisible(false);
    picture->GetCurrentPopup()->SetVisible(false);
    module->SetState(svsReady);
    if (!picture->SaveToShareMem(false))
        picture->WriteLog(QStringLiteral("ExitCurrentModule 失败"));
    picture->WriteLog(QStringLiteral("%1[%2] ExitCurrentModule out").arg(self, m_moduleCode));
    return false;
}
