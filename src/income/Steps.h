#pragma once

#include "interfaces/basefuncs/IProgressView.h"

// Shows how far a loop over many rows has come, in steps that cost nothing beside the work.
class Steps {
public:
    // The prompt names the step (%1) and their count (%2).
    Steps(IProgressView *view, const QString &prompt, int count) : m_view(view), m_prompt(prompt), m_count(count)
    {
        if (m_view)
            m_view->ShowProgress(m_prompt.arg(0).arg(count), count, QStringLiteral("进度"));
    }
    ~Steps()
    {
        if (m_view)
            m_view->Hide();
    }
    Q_DISABLE_COPY_MOVE(Steps)

    void MoveTo(int step)
    {
        if (!m_view || step % 100 != 0)
            return;
        m_view->SetPrompt(m_prompt.arg(step + 1).arg(m_count));
        m_view->SetPosition(step);
    }

private:
    IProgressView *m_view;
    QString m_prompt;
    int m_count;
};
