#pragma once

#include "interfaces/frame/Interface.h"

// The progress window of long work. It has one bar or several; what names no bar means the current one.
// Colours are 0xRRGGBB.
struct IProgressView : virtual IInterface {
    static constexpr char Guid[] = "{561CB6B8-48AF-45E4-8D55-826A5F8A4BF3}";

    virtual int GetBarCount() const = 0;
    virtual QString GetCaption() const = 0;
    virtual int GetCurrentBar() const = 0;
    virtual bool GetShowBorder() const = 0;
    virtual bool GetShowRemainTime() const = 0;
    virtual int GetMax() const = 0;
    virtual int GetMin() const = 0;
    virtual int GetPosition() const = 0;
    virtual quint32 GetBarColor(int bar) const = 0;
    virtual bool GetShowPercentage(int bar) const = 0;
    virtual QString GetPosTextPrefix(int bar) const = 0;
    virtual QString GetPosTextSuffix(int bar) const = 0;
    virtual QString GetPrompt() const = 0;
    virtual bool GetAnimateDots() const = 0;
    virtual bool GetStayOnTop() const = 0;
    virtual bool IsShowing() const = 0;
    virtual void SetCaption(const QString &text) = 0;
    virtual void SetCurrentBar(int bar) = 0;
    virtual void SetShowRemainTime(bool value) = 0;
    virtual void SetMax(int value) = 0;
    virtual void SetMin(int value) = 0;
    virtual void SetPosition(int value) = 0;
    virtual void SetBarColor(int bar, quint32 color) = 0;
    virtual void SetShowPercentage(int bar, bool value) = 0;
    virtual void SetPosTextPrefix(int bar, const QString &text) = 0;
    virtual void SetPosTextSuffix(int bar, const QString &text) = 0;
    virtual void SetPrompt(const QString &text) = 0;
    virtual void SetShowBorder(bool value) = 0;
    virtual void SetAnimateDots(bool value) = 0;
    virtual void SetStayOnTop(bool value) = 0;
    virtual void Show() = 0;
    virtual void ShowProgress(const QString &prompt, int maximum, const QString &caption) = 0;
    virtual void Hide() = 0;
    virtual int AddBar() = 0; // its index, which becomes the current one; -1 when there can be no more
    virtual void DoNothing() = 0;
    virtual void ResetBars() = 0;
    // Until EndSubRange, positions run from 0 to 100 within this part of the current range.
    virtual void BeginSubRange(int fromPercent, int toPercent) = 0;
    virtual void EndSubRange() = 0;
    virtual bool MayWait() = 0; // of frame/Waiting.h
    virtual void GoOnWithoutAnswer() = 0;
};
