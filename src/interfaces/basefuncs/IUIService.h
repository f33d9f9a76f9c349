#pragma once

#include "interfaces/frame/IBusinessObject.h"

#include <QRect>

#include <functional>

struct IProgressView;
struct IResultListView;
struct ISplashView;

// How every module talks to the user outside its own forms. All windows are modal.
//
// An int result is the pressed button: 1 left, 2 centre, 3 right, or 2 when no centre button is shown.
// A box closed by Esc or its close button gives what its right button gives; with buttons named by the
// caller always 3.
struct IUIService : virtual IBusinessObject {
    static constexpr char Guid[] = "{48E1C55B-0026-4FB0-9DCB-174156FD2DF5}";
    using GuideCallback = std::function<void(const QString &functionCode)>;

    // An empty message shows nothing. "\n" written out as two characters breaks the line in ShowInfo only.
    virtual void ShowInfo(const QString &message, const QString &detail = {}) = 0;
    virtual void ShowWarning(const QString &message, const QString &detail = {}) = 0;
    virtual void ShowError(const QString &message, const QString &detail = {}) = 0;

    virtual bool Confirm(const QString &message, const QString &detail = {}) = 0; // 确定, 取消
    virtual int ConfirmYesNoCancel(const QString &message, const QString &detail = {}) = 0;
    virtual int ConfirmYesNo(const QString &message, const QString &detail = {}) = 0;
    virtual int ConfirmYesNoCancelCheck(const QString &message, bool &checked, const QString &checkCaption) = 0;
    virtual int ConfirmYesNoCheck(const QString &message, bool &checked, const QString &checkCaption) = 0;
    virtual int ConfirmOkCheck(const QString &message, bool &checked, const QString &checkCaption) = 0;

    // True with the choice in the first argument, which a cancelled dialog leaves alone.
    virtual bool SelectFolder(QString &folder, const QString &title, const QString &initialFolder = {}) = 0;
    // The filter is pairs of description and pattern joined by "|".
    virtual bool OpenFileDialog(QString &fileName, const QString &title, const QString &filter,
                                const QString &defaultExtension = {}) = 0;
    virtual bool SaveFileDialog(QString &fileName, const QString &title, const QString &filter,
                                const QString &defaultExtension = {}) = 0;

    // In a window of their own; results as in IResultListView.
    virtual int ShowResultList(const QString &text, const QString &buttons, const QString &caption) = 0;
    virtual int ShowResultListFromFile(const QString &fileName, const QString &buttons, const QString &caption) = 0;

    // One of each in the process.
    virtual IResultListView *GetResultListView() = 0;
    virtual IProgressView *GetProgressView() = 0;
    virtual ISplashView *GetSplashView() = 0;

    // Items are separated by commas; 0 when confirmed, else -1.
    virtual int SelectDialog(const QString &title, const QString &info, const QString &items, QString &selected) = 0;
    virtual int ShowInfoCheck(const QString &title, const QString &message, bool &checked,
                              const QString &checkCaption) = 0;
    // True when the guide layer was shown.
    virtual bool ShowGuideLayer(int kind, const QString &configFile, const QString &moduleName, const QRect &bounds,
                                QString &resultText, GuideCallback callback = {}) = 0;
    virtual bool InputDialog(const QString &title, QString &value, const QString &initialText = {},
                             bool password = false) = 0;
    virtual int ShowOpenChoice(const QString &message, const QString &detail = {}) = 0; // 打开, 打开文件夹, 关闭

    // Exactly three captions separated by ";", an empty one hides its button.
    virtual int ShowButtons(const QString &title, const QString &message, const QString &buttons) = 0;
    virtual int ShowButton(const QString &title, const QString &message, const QString &caption) = 0;
    // The check box must be ticked before 确定 can be pressed; the first has 取消 as well.
    virtual bool ConfirmAgree(const QString &message, const QString &checkCaption) = 0;
    virtual bool InfoAgree(const QString &message, const QString &checkCaption) = 0;
    // Ticking the box asks confirmText first.
    virtual int ConfirmYesNoCheckConfirm(const QString &message, bool &checked, const QString &checkCaption,
                                         const QString &confirmText) = 0;
};
