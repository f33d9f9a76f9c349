#pragma once

#include "platform/system/ViewMessages.h"

// What the host's services want of the main window. There may be none, as in tests of the services.
class HostFrame {
public:
    virtual ~HostFrame() = default;

    virtual ViewId Id() const = 0;
    virtual void ShowView(ViewId view, const QString &code, bool closeOld) = 0;
    // A function that is opened again begins anew. When its old page refuses to close, as with a form that the user
    // wants to keep, that one is shown: false.
    virtual bool LeavePage(const QString &code) = 0;
    virtual QString CurrentFunction() const = 0; // its full code, empty on the home page
    virtual bool CloseOtherViews(ViewId except = 0) = 0; // all but the home page; false when one refuses
    virtual void ShowStatusText(const QString &text) = 0; // empty hides it
    virtual void UpdateMenu() = 0; // also badges and icons
};
