#pragma once

#include "SplashForm.h"
#include "WindowPtr.h"
#include "frame/BusinessObject.h"
#include "interfaces/basefuncs/ISplashView.h"

class TDefalutSplashView final : public TBusinessObject, public ISplashView {
public:
    QString GetCaption() const override { return QStringLiteral("等待"); }
    bool GetShowBorder() const override { return m_form->HasSystemFrame(); }
    QString GetPrompt() const override { return m_form->Prompt(); }
    bool GetAnimateDots() const override { return m_form->AnimateDots(); }
    bool GetStayOnTop() const override { return false; }
    void SetCaption(const QString &text) override { m_form->setWindowTitle(text); }
    void SetShowBorder(bool show) override { m_form->SetSystemFrame(show); }
    void SetPrompt(const QString &text) override { m_form->SetPrompt(text); }
    void SetAnimateDots(bool animate) override { m_form->SetAnimateDots(animate); }
    void SetStayOnTop(bool) override { }
    void Show() override { m_form->ShowWindow(); }
    void ShowSplash(const QString &prompt) override
    {
        SetPrompt(prompt);
        Show();
    }
    void Hide() override { m_form->HideWindow(); }
    void ClearPrompt() override { m_form->ClearPrompt(); }

private:
    WindowPtr<TSplashForm> m_form;
};
