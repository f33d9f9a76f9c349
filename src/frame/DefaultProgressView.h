#pragma once

#include "InterfacedObject.h"
#include "interfaces/basefuncs/IProgressView.h"

// Shows nothing; for long work whose caller gives no progress window.
class TDefaultProgressView final : public TInterfacedObject, public IProgressView {
public:
    // clang-format off
    int GetBarCount() const override { return 0; }
    QString GetCaption() const override { return {}; }
    int GetCurrentBar() const override { return 0; }
    bool GetShowBorder() const override { return false; }
    bool GetShowRemainTime() const override { return false; }
    int GetMax() const override { return 0; }
    int GetMin() const override { return 0; }
    int GetPosition() const override { return 0; }
    quint32 GetBarColor(int) const override { return 0; }
    bool GetShowPercentage(int) const override { return false; }
    QString GetPosTextPrefix(int) const override { return {}; }
    QString GetPosTextSuffix(int) const override { return {}; }
    QString GetPrompt() const override { return {}; }
    bool GetAnimateDots() const override { return false; }
    bool GetStayOnTop() const override { return false; }
    bool IsShowing() const override { return false; }
    void SetCaption(const QString &) override { }
    void SetCurrentBar(int) override { }
    void SetShowRemainTime(bool) override { }
    void SetMax(int) override { }
    void SetMin(int) override { }
    void SetPosition(int) override { }
    void SetBarColor(int, quint32) override { }
    void SetShowPercentage(int, bool) override { }
    void SetPosTextPrefix(int, const QString &) override { }
    void SetPosTextSuffix(int, const QString &) override { }
    void SetPrompt(const QString &) override { }
    void SetShowBorder(bool) override { }
    void SetAnimateDots(bool) override { }
    void SetStayOnTop(bool) override { }
    void Show() override { }
    void ShowProgress(const QString &, int, const QString &) override { }
    void Hide() override { }
    int AddBar() override { return -1; }
    void DoNothing() override { }
    void ResetBars() override { }
    void BeginSubRange(int, int) override { }
    void EndSubRange() override { }
    bool MayWait() override { return true; }
    void GoOnWithoutAnswer() override { }
    // clang-format on
};
