#pragma once

#include "interfaces/frame/IBusinessObject.h"

// The small waiting window for work that reports no progress. Show and Hide nest; the window
// appears only when the work lasts longer than a moment.
struct ISplashView : virtual IBusinessObject {
    static constexpr char Guid[] = "{7F01898E-E5AE-40D1-BD37-61E57D67C1E4}";

    virtual QString GetCaption() const = 0;
    virtual bool GetShowBorder() const = 0;
    virtual QString GetPrompt() const = 0;
    virtual bool GetAnimateDots() const = 0;
    virtual bool GetStayOnTop() const = 0;
    virtual void SetCaption(const QString &text) = 0;
    virtual void SetShowBorder(bool show) = 0;
    virtual void SetPrompt(const QString &text) = 0;
    virtual void SetAnimateDots(bool animate) = 0;
    virtual void SetStayOnTop(bool stay) = 0;
    virtual void Show() = 0;
    virtual void ShowSplash(const QString &prompt) = 0;
    virtual void Hide() = 0;
    virtual void ClearPrompt() = 0;
};
