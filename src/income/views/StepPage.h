#pragma once

#include "controls/forms/CustomedViewer.h"

class TStepPage;

// One step of the declaration: a button in the guide at the top, and the page below it.
struct TDeclarationStep {
    const char *Button; // its name
    const char *Caption; // "1 收入及减除填写"
    // Made when the user first comes to the step. The view is that of the declaration, which is told of changes.
    TStepPage *(*NewPage)(ViewId declaration, QWidget *parent);
    // Before the step opens; false leaves the user where he is.
    bool (*Prepare)(ViewId declaration, bool byUser) = nullptr;
    QString (*Attention)() = nullptr; // what the step still asks for, or nothing
    bool IsSending = false; // left out where another part of the program sends
    const char *Code = nullptr; // for the tools that follow the user, if it isn't the button's
};

// The page of a step.
class TStepPage : public Tfrm_CustomedViewer {
public:
    using Tfrm_CustomedViewer::Tfrm_CustomedViewer;

    virtual void Enter(bool) { Refresh(); } // each time the step opens: by the user, or for another page
    virtual void Refresh() { } // rows or schedules changed
};

template <class Page>
TStepPage *NewStepPage(ViewId declaration, QWidget *parent)
{
    return new Page(declaration, parent);
}
