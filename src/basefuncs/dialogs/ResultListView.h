#pragma once

#include "ResultListForm.h"
#include "WindowPtr.h"
#include "frame/BusinessObject.h"

class TDefalutResultListView final : public TBusinessObject, public IResultListView {
public:
    int GetResult() const override { return m_form->Result(); }
    int GetButtonCount() const override { return m_form->ButtonCount(); }
    QString GetButtons() const override { return m_form->Buttons(); }
    QString GetText() const override { return m_form->Text(); }
    QString GetCaption() const override { return QStringLiteral("结果"); }
    bool GetStayOnTop() const override { return false; }
    ButtonHandler GetOnButtonClick() const override { return m_form->onButtonClick; }
    void SetButtons(const QString &buttons) override { m_form->SetButtons(buttons); }
    void SetText(const QString &text) override { m_form->SetText(text); }
    void SetCaption(const QString &text) override { m_form->setWindowTitle(text); }
    void SetStayOnTop(bool) override { }
    void SetOnButtonClick(ButtonHandler handler) override { m_form->onButtonClick = std::move(handler); }
    void Show() override { m_form->ShowWindow(); }
    void Hide() override { m_form->HideWindow(); }
    int ShowModal() override { return m_form->RunModal(); }
    int ShowText(const QString &text, const QString &buttons, const QString &caption) override;
    int ShowFile(const QString &fileName, const QString &buttons, const QString &caption) override;
    void Reset() override { m_form->Reset(); }
    int ShowTextEx(const QString &text, const QString &buttons, const QString &caption,
                   const QString &saveFileName) override;
    int ShowFileEx(const QString &fileName, const QString &buttons, const QString &caption,
                   const QString &saveFileName) override;

private:
    int Run(const QString &buttons, const QString &caption, const QString &saveFileName);

    WindowPtr<TResultListForm> m_form;
};
