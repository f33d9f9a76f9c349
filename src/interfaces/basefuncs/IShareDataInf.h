#pragma once

#include "interfaces/frame/Interface.h"

#include <QRect>

class QIODevice;
class QWidget;

// The picture of what is on the screen, kept in shared memory for other programs of the desktop.
// Its JSON texts name these values.
enum ShareViewType { svtMainForm, svtModule, svtTip, svtConfirm, svtCustom, svtWinForm, svtInputForm };
enum ShareViewState { svsStarting, svsActive, svsStoping, svsStoped, svsBusy, svsReady };
enum ShareControlType { sctButton, sctLabel, sctEdit, sctComboBox, sctMemo, sctRadio, sctCheckBox, sctValue };

// A control of a window, as the picture lists it.
struct IControlDefInf : virtual IInterface {
    static constexpr char Guid[] = "{25C93D87-51B9-446A-BE72-FA8DE9162E5B}";

    virtual QString GetText() const = 0;
    virtual ShareControlType GetControlType() const = 0;
    virtual bool GetEnabled() const = 0;
    virtual int GetHandle() const = 0;
    virtual QString GetName() const = 0;
    virtual void SetText(const QString &text) = 0;
    virtual void SetControlType(ShareControlType type) = 0;
    virtual void SetEnabled(bool enabled) = 0;
    virtual void SetHandle(int handle) = 0;
    virtual void SetName(const QString &name) = 0;
    virtual void SetRect(int x, int y, int width, int height) = 0;
    virtual QRect GetRect() const = 0;
    // Takes the control's place on the screen 100 ms later, when its window has settled;
    // x and y are added to it, a width or height of 0 is the control's own.
    virtual void DelayedSetRect(QWidget *control, int x, int y, int width, int height) = 0;
    virtual void Assign(QWidget *control, ShareControlType type, const QString &text, int x, int y, int width,
                        int height) = 0;
    virtual void SetValueText(const QString &text) = 0;
};

// A window of the picture: the main window, the current page or the current pop-up.
struct IModuleViewDataInf : virtual IInterface {
    static constexpr char Guid[] = "{7C2BB4E1-9DEF-4E52-B0C1-3A8B3A16AD24}";

    virtual int GetHandle() const = 0;
    virtual QString GetName() const = 0;
    virtual void SetHandle(int handle) = 0;
    virtual void SetName(const QString &name) = 0;
    virtual ShareViewType GetViewType() const = 0;
    virtual void SetViewType(ShareViewType type) = 0;
    virtual bool GetVisible() const = 0;
    virtual void SetVisible(bool visible) = 0;
    virtual QString GetTitle() const = 0;
    virtual void SetTitle(const QString &title) = 0;
    virtual QString GetContent() const = 0;
    virtual void SetContent(const QString &content) = 0;
    virtual QString GetReturn() const = 0;
    virtual void SetReturn(const QString &value) = 0;
    virtual ShareViewState GetState() const = 0;
    virtual void SetState(ShareViewState state) = 0;
    virtual void ClearControls() = 0;
    virtual void SetRect(int left, int top, int width, int height) = 0;
    virtual QString ToJson() = 0; // "None" while the window is not visible
    virtual IControlDefInf *GetControl(const QString &name) = 0; // a new entry when there is none
    virtual IControlDefInf *AddControl(const QString &name, QWidget *control, ShareControlType type,
                                       const QString &text, int x, int y, int width, int height) = 0;
    virtual void SetRectFromControl(QWidget *control) = 0;
};

// One block of the picture: texts by key, in the order in which the keys came.
// Saving and the pop-up and state operations do nothing while the block is switched off.
struct IShareDataInf : virtual IInterface {
    static constexpr char Guid[] = "{8F9965AD-B605-4CAD-AF54-BEE518843FA5}";

    virtual void Clear() = 0;
    virtual QString GetItemValue(const QString &key) = 0; // adds an absent key
    virtual void SetItemValue(const QString &key, const QString &value) = 0;
    virtual void SaveToStream(QIODevice *stream) = 0;
    virtual bool LoadFromStream(QIODevice *stream) = 0;
    virtual bool SaveToShareMem(bool immediate) = 0; // else 200 ms after the last request
    virtual bool LoadFromShareMem() = 0;
    virtual int GetCount() const = 0;
    virtual IModuleViewDataInf *GetMainView() = 0;
    virtual IModuleViewDataInf *GetCurrentModule() = 0;
    virtual IModuleViewDataInf *GetCurrentPopup() = 0;
    virtual QWidget *FindControl(QWidget *parent, const QString &name) = 0;
    virtual bool IsInactive() = 0;
    virtual void WriteLog(const QString &message) = 0;
    virtual void OpenedPopup(int handle, const QString &name, const QString &title, ShareViewType type) = 0;
    virtual void ClosedPopup() = 0;
    virtual void BackupPopupView() = 0;
    virtual void RestorePopupView() = 0;
    virtual void SetModuleRunState(ShareViewState state) = 0;
    virtual void SetCheckTestDebug(bool check) = 0;
};
