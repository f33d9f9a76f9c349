#pragma once

#include "interfaces/frame/IBusinessObject.h"

#include <functional>

// A window with a long text, typically the rows that failed a check, and buttons named by the caller.
// Button lists are captions separated by ";". The buttons "保存", "导出结果" and "保存提示" write the
// text to a file and leave the window open; any other button closes it.
struct IResultListView : virtual IBusinessObject {
    static constexpr char Guid[] = "{BC26DB80-C4D2-4795-A592-141062CF7193}";
    // Clearing allow keeps the window open.
    using ButtonHandler = std::function<void(const QString &caption, int index, bool &allow)>;

    virtual int GetResult() const = 0; // the pressed button, counted from 1; -1 when none
    virtual int GetButtonCount() const = 0;
    virtual QString GetButtons() const = 0;
    virtual QString GetText() const = 0;
    virtual QString GetCaption() const = 0;
    virtual bool GetStayOnTop() const = 0;
    virtual ButtonHandler GetOnButtonClick() const = 0;
    virtual void SetButtons(const QString &buttons) = 0;
    virtual void SetText(const QString &text) = 0;
    virtual void SetCaption(const QString &text) = 0;
    virtual void SetStayOnTop(bool stay) = 0;
    virtual void SetOnButtonClick(ButtonHandler handler) = 0;
    virtual void Show() = 0;
    virtual void Hide() = 0;
    virtual int ShowModal() = 0;
    // These show the window and give GetResult; an empty text or file gives 0 without a window.
    virtual int ShowText(const QString &text, const QString &buttons, const QString &caption) = 0;
    virtual int ShowFile(const QString &fileName, const QString &buttons, const QString &caption) = 0;
    virtual void Reset() = 0;
    virtual int ShowTextEx(const QString &text, const QString &buttons, const QString &caption,
                           const QString &saveFileName) = 0;
    virtual int ShowFileEx(const QString &fileName, const QString &buttons, const QString &caption,
                           const QString &saveFileName) = 0;
};
