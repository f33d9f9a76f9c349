#pragma once

#include "BaseForm.h"
#include "interfaces/basefuncs/IResultListView.h"

class QPlainTextEdit;

// The window with a long text and buttons named by the caller.
class TResultListForm final : public TfrmBase {
    Q_OBJECT

public:
    TResultListForm();

    int Result() const { return m_result; }
    int ButtonCount() const { return static_cast<int>(m_buttons.size()); }
    QString Buttons() const { return m_buttonList; }
    void SetButtons(const QString &list);
    QString Text() const { return m_text; }
    void SetText(const QString &text);
    bool LoadFile(const QString &fileName); // false when there is nothing to show

    void ShowWindow();
    void HideWindow();
    int RunModal();
    void Reset();

    IResultListView::ButtonHandler onButtonClick;
    QString saveFileName; // proposed to the user

protected:
    bool UpdatePopupView() override;

private:
    void Press(const QString &caption, int number);
    void Save();

    QPlainTextEdit *m_memo;
    std::vector<TKRVSpeedButton *> m_buttons;
    QString m_buttonList;
    QString m_text;
    int m_result = -1;
    int m_shown = 0;
};
