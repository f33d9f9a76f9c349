/*
 * Passes each call on to m_service and supplies a fixed answer when there is none, so callers need
 * no test of their own. Yes-or-no calls then mostly answer true, calls with a numbered answer give
 * 0, and views are null apart from the progress view. ShowInfo is the one call that may be
 * diverted, to the hub's database error handler.
 */
#include "UIServiceProxy.h"

#include "frame/DefaultProgressView.h"

#include <QScopedValueRollback>

void TUIServiceProxy::ShowInfo(const QString &message, const QString &detail)
{
    // Comes first, so without a service even a database message ends here and the handler is not
    // asked.
    if (!m_service)
        return;
    const auto handler = m_hub->GetDBErrorHandler();
    // The text is looked for anywhere in the message, but not in the detail. Rewording it where
    // such messages are built would stop the diversion.
    if (handler && !m_handling && message.contains(QStringLiteral("执行数据库操作失败"))) {
        // The handler may itself end up in ShowInfo. With the flag set, that inner message goes to
        // the service instead of calling the handler again without end. The rollback restores the
        // flag on every way out, an exception included.
        const QScopedValueRollback handling(m_handling, true);
        QString text;
        handler(text, 0);
        return;
    }
    m_service->ShowInfo(message, detail);
}

void TUIServiceProxy::ShowWarning(const QString &message, const QString &detail)
{
    // Warnings, like errors, are not searched for the database text; without a service they are
    // dropped.
    if (m_service)
        m_service->ShowWarning(message, detail);
}

void TUIServiceProxy::ShowError(const QString &message, const QString &detail)
{
    if (m_service)
        m_service->ShowError(message, detail);
}

bool TUIServiceProxy::Confirm(const QString &message, const QString &detail)
{
    // Without a service the question counts as confirmed, so unattended work goes on.
    return !m_service || m_service->Confirm(message, detail);
}

int TUIServiceProxy::ConfirmYesNoCancel(const QString &message, const QString &detail)
{
    // 0 is the answer without a service here and in the other calls that return a number, so a
    // caller has to be able to deal with it.
    return m_service ? m_service->ConfirmYesNoCancel(message, detail) : 0;
}

int TUIServiceProxy::ConfirmYesNo(const QString &message, const QString &detail)
{
    return m_service ? m_service->ConfirmYesNo(message, detail) : 0;
}

int TUIServiceProxy::ConfirmYesNoCancelCheck(const QString &message, bool &checked, const QString &checkCaption)
{
    // Without a service checked keeps the value that the caller put in.
    return m_service ? m_service->ConfirmYesNoCancelCheck(message, checked, checkCaption) : 0;
}

int TUIServiceProxy::ConfirmYesNoCheck(const QString &message, bool &checked, const QString &checkCaption)
{
    return m_service ? m_service->ConfirmYesNoCheck(message, checked, checkCaption) : 0;
}

int TUIServiceProxy::ConfirmOkCheck(const QString &message, bool &checked, const QString &checkCaption)
{
    return m_service ? m_service->ConfirmOkCheck(message, checked, checkCaption) : 0;
}

bool TUIServiceProxy::SelectFolder(QString &folder, const QString &title, const QString &initialFolder)
{
    // True without a service does not mean that a folder was chosen: folder is left as it came in,
    // so the caller should fill it beforehand. The two file dialogs below behave alike with
    // fileName.
    return !m_service || m_service->SelectFolder(folder, title, initialFolder);
}

bool TUIServiceProxy::OpenFileDialog(QString &fileName, const QString &title, const QString &filter,
                                     const QString &defaultExtension)
{
    return !m_service || m_service->OpenFileDialog(fileName, title, filter, defaultExtension);
}

bool TUIServiceProxy::SaveFileDialog(QString &fileName, const QString &title, const QString &filter,
                                     const QString &defaultExtension)
{
    return !m_service || m_service->SaveFileDialog(fileName, title, filter, defaultExtension);
}

int TUIServiceProxy::ShowResultList(const QString &text, const QString &buttons, const QString &caption)
{
    return m_service ? m_service->ShowResultList(text, buttons, caption) : 0;
}

int TUIServiceProxy::ShowResultListFromFile(const QString &fileName, const QString &buttons, const QString &caption)
{
    return m_service ? m_service->ShowResultListFromFile(fileName, buttons, caption) : 0;
}

IResultListView *TUIServiceProxy::GetResultListView()
{
    // Callers have to expect null when there is no service.
    return m_service ? m_service->GetResultListView() : nullptr;
}

IProgressView *TUIServiceProxy::GetProgressView()
{
    if (m_service)
        return m_service->GetProgressView();
    // Created at the first request without a service and kept, so later requests get the same view
    // and the plain pointer stays valid as long as the proxy holds it.
    if (!m_silentProgress)
        m_silentProgress = MakeRef<TDefaultProgressView>();
    return m_silentProgress.Get();
}

ISplashView *TUIServiceProxy::GetSplashView()
{
    return m_service ? m_service->GetSplashView() : nullptr;
}

int TUIServiceProxy::SelectDialog(const QString &title, const QString &info, const QString &items, QString &selected)
{
    // selected is not touched without a service.
    return m_service ? m_service->SelectDialog(title, info, items, selected) : 0;
}

int TUIServiceProxy::ShowInfoCheck(const QString &title, const QString &message, bool &checked,
                                   const QString &checkCaption)
{
    return m_service ? m_service->ShowInfoCheck(title, message, checked, checkCaption) : 0;
}

bool TUIServiceProxy::ShowGuideLayer(int kind, const QString &configFile, const QString &moduleName,
                                     const QRect &bounds, QString &resultText, GuideCallback callback)
{
    // Unlike the other calls that return bool, this one answers false without a service. The
    // callback is then neither moved on nor called, and resultText stays as it was.
    return m_service
        && m_service->ShowGuideLayer(kind, configFile, moduleName, bounds, resultText, std::move(callback));
}

bool TUIServiceProxy::InputDialog(const QString &title, QString &value, const QString &initialText, bool password)
{
    // Without a service this reports success while value keeps its old content; initialText is not
    // copied into it.
    return !m_service || m_service->InputDialog(title, value, initialText, password);
}

int TUIServiceProxy::ShowOpenChoice(const QString &message, const QString &detail)
{
    return m_service ? m_service->ShowOpenChoice(message, detail) : 0;
}

int TUIServiceProxy::ShowButtons(const QString &title, const QString &message, const QString &buttons)
{
    return m_service ? m_service->ShowButtons(title, message, buttons) : 0;
}

int TUIServiceProxy::ShowButton(const QString &title, const QString &message, const QString &caption)
{
    return m_service ? m_service->ShowButton(title, message, caption) : 0;
}

bool TUIServiceProxy::ConfirmAgree(const QString &message, const QString &checkCaption)
{
    // Agreement is taken as given without a service, as in InfoAgree below.
    return !m_service || m_service->ConfirmAgree(message, checkCaption);
}

bool TUIServiceProxy::InfoAgree(const QString &message, const QString &checkCaption)
{
    return !m_service || m_service->InfoAgree(message, checkCaption);
}

int TUIServiceProxy::ConfirmYesNoCheckConfirm(const QString &message, bool &checked, const QString &checkCaption,
                                              const QString &confirmText)
{
    return m_service ? m_service->ConfirmYesNoCheckConfirm(message, checked, checkCaption, confirmText) : 0;
}
