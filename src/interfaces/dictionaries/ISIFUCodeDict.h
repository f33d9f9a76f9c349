#pragma once

#include "ICodeDict.h"

// Between the texts 是 and 否 and their values.
struct ISIFUCodeDict : virtual ICodeDict {
    static constexpr char Guid[] = "{AB95B6E4-2AE3-4ACF-ADBD-F2A83A5046B5}";

    virtual QString GetPrompt() const = 0; // －请选择－
    virtual QString GetYesText() const = 0;
    virtual QString GetNoText() const = 0;
    virtual QString GetDictTitle() const = 0;
    virtual QString GetYesNoList() const = 0;
    virtual signed char ParseYesNo(const QString &text) const = 0; // 1 yes, 0 no, -1 neither
    virtual int ParseYesNoInt(const QString &text) const = 0;
    virtual QString GetTextOfValue(quint8 value) const = 0; // the prompt for what is neither 0 nor 1
    virtual QString GetTextOfCode(const QString &code) const = 0; // null for an empty code
    virtual QString GetValueList() const = 0; // -1, 1, 0
    virtual QString GetTextList() const = 0; // prompt, yes, no
    virtual void SetPrompt(const QString &text) = 0;
    virtual void SetYesText(const QString &text) = 0;
    virtual void SetNoText(const QString &text) = 0;
};
