#pragma once

#include "ProgressForm.h"
#include "WindowPtr.h"
#include "frame/BusinessObject.h"
#include "interfaces/basefuncs/IProgressView.h"

// The progress window as managers see it. A bar outside the rows reads as nothing and takes nothing.
class TDefalutProgressView final : public TBusinessObject, public IProgressView {
public:
    int GetBarCount() const override;
    QString GetCaption() const override;
    int GetCurrentBar() const override;
    bool GetShowBorder() const override;
    bool GetShowRemainTime() const override;
    int GetMax() const override;
    int GetMin() const override;
    int GetPosition() const override;
    quint32 GetBarColor(int bar) const override;
    bool GetShowPercentage(int bar) const override;
    QString GetPosTextPrefix(int bar) const override;
    QString GetPosTextSuffix(int bar) const override;
    QString GetPrompt() const override;
    bool GetAnimateDots() const override;
    bool GetStayOnTop() const override { return false; }
    bool IsShowing() const override { return m_showing; }
    void SetCaption(const QString &text) override;
    void SetCurrentBar(int bar) override;
    void SetShowRemainTime(bool value) override;
    void SetMax(int value) override;
    void SetMin(int value) override;
    void SetPosition(int value) override;
    void SetBarColor(int bar, quint32 color) override;
    void SetShowPercentage(int bar, bool value) override;
    void SetPosTextPrefix(int bar, const QString &text) override;
    void SetPosTextSuffix(int bar, const QString &text) override;
    void SetPrompt(const QString &text) override;
    void SetShowBorder(bool value) override;
    void SetAnimateDots(bool value) override;
    void SetStayOnTop(bool) override { }
    void Show() override;
    void ShowProgress(const QString &prompt, int maximum, const QString &caption) override;
    void Hide() override;
    int AddBar() override;
    void DoNothing() override { }
    void ResetBars() override;
    void BeginSubRange(int fromPercent, int toPercent) override;
    void EndSubRange() override;
    bool MayWait() override { return m_form->MayWait(); }
    void GoOnWithoutAnswer() override { m_form->ForgetWait(); }

private:
    // What read gives for the row's bar, or nothing when there is no such row.
    template <class Read>
    auto Of(int bar, Read read) const
    {
        const TProgressForm::Row *row = m_form->RowAt(bar);
        return row ? read(*row) : decltype(read(*row))();
    }

    WindowPtr<TProgressForm> m_form;
    bool m_showing = false;
};
