#pragma once

#include "frame/BusinessObject.h"
#include "interfaces/basefuncs/IProgressView.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/IGlobalVars.h"

// What the hub hands out as the UI service: the same calls, but a message about a failed database
// statement goes to the hub's database error handler, and without a service every call has an answer.
class TUIServiceProxy final : public TBusinessObject, public IUIService {
public:
    // service may be null. hub may not be null when a service is given, because ShowInfo asks it
    // for the handler without a test.
    TUIServiceProxy(IGlobalVars *hub, IUIService *service) : m_hub(hub), m_service(service) { }

    // The one message call with a detour through the hub; new message calls are not diverted
    // unless they repeat its test.
    void ShowInfo(const QString &message, const QString &detail) override;
    void ShowWarning(const QString &message, const QString &detail) override;
    void ShowError(const QString &message, const QString &detail) override;
    bool Confirm(const QString &message, const QString &detail) override;
    int ConfirmYesNoCancel(const QString &message, const QString &detail) override;
    int ConfirmYesNo(const QString &message, const QString &detail) override;
    // The calls with a checked argument leave it alone when there is no service, so its starting
    // value is also the default answer.
    int ConfirmYesNoCancelCheck(const QString &message, bool &checked, const QString &checkCaption) override;
    int ConfirmYesNoCheck(const QString &message, bool &checked, const QString &checkCaption) override;
    int ConfirmOkCheck(const QString &message, bool &checked, const QString &checkCaption) override;
    bool SelectFolder(QString &folder, const QString &title, const QString &initialFolder) override;
    bool OpenFileDialog(QString &fileName, const QString &title, const QString &filter,
                        const QString &defaultExtension) override;
    bool SaveFileDialog(QString &fileName, const QString &title, const QString &filter,
                        const QString &defaultExtension) override;
    int ShowResultList(const QString &text, const QString &buttons, const QString &caption) override;
    int ShowResultListFromFile(const QString &fileName, const QString &buttons, const QString &caption) override;
    // May return null, as may GetSplashView; GetProgressView does not depend on the service for
    // its answer.
    IResultListView *GetResultListView() override;
    IProgressView *GetProgressView() override;
    ISplashView *GetSplashView() override;
    int SelectDialog(const QString &title, const QString &info, const QString &items, QString &selected) override;
    int ShowInfoCheck(const QString &title, const QString &message, bool &checked,
                      const QString &checkCaption) override;
    // A refusal, not a success, is the answer without a service.
    bool ShowGuideLayer(int kind, const QString &configFile, const QString &moduleName, const QRect &bounds,
                        QString &resultText, GuideCallback callback) override;
    bool InputDialog(const QString &title, QString &value, const QString &initialText, bool password) override;
    int ShowOpenChoice(const QString &message, const QString &detail) override;
    int ShowButtons(const QString &title, const QString &message, const QString &buttons) override;
    int ShowButton(const QString &title, const QString &message, const QString &caption) override;
    bool ConfirmAgree(const QString &message, const QString &checkCaption) override;
    bool InfoAgree(const QString &message, const QString &checkCaption) override;
    int ConfirmYesNoCheckConfirm(const QString &message, bool &checked, const QString &checkCaption,
                                 const QString &confirmText) override;

private:
    // A counted reference back to the owner would form a cycle, so this stays a plain pointer and
    // must not be used after the hub is gone.
    IGlobalVars *m_hub; // owns this object
    Ref<IUIService> m_service;
    // Stays empty while there is a service, and until GetProgressView is first called without one.
    Ref<IProgressView> m_silentProgress;
    // True just while the database error handler runs inside ShowInfo.
    bool m_handling = false;
};
