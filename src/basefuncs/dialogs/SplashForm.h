#pragma once

#include "BaseForm.h"

#include <QTimer>

#include <memory>

class QLabel;

// The waiting window. It comes up 100 ms after the first Show, so that quick work never flashes it; the
// other windows take no clicks from the start.
class TSplashForm final : public TfrmBase {
    Q_OBJECT

public:
    TSplashForm();
    ~TSplashForm() override;

    QString Prompt() const { return m_prompt; }
    void SetPrompt(const QString &prompt);
    void ClearPrompt() { m_prompt.clear(); }
    bool AnimateDots() const { return m_animateDots; }
    void SetAnimateDots(bool animate) { m_animateDots = animate; }

    void ShowWindow();
    void HideWindow();

    void reject() override { } // only HideWindow ends it

protected:
    void closeEvent(QCloseEvent *event) override;

private:
    class InputBlock;

    void Appear();
    void Refresh();

    QLabel *m_label;
    QString m_prompt;
    QTimer m_appear;
    QTimer m_refresh;
    std::unique_ptr<InputBlock> m_block;
    int m_shown = 0;
    int m_dots = 0;
    bool m_animateDots = true;
};
