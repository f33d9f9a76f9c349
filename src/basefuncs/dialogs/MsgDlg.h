#pragma once

#include "BaseForm.h"

#include <array>

class QPlainTextEdit;
class QTextBrowser;
class TKRVCheckBox;

// The kinds of message boxes. What has a check box gets its caption with the call.
enum MsgKind {
    mkInfo,
    mkError,
    mkWarning,
    mkConfirm, // 确定, 取消
    mkYesNoCancel,
    mkYesNo,
    mkYesNoCancelCheck,
    mkYesNoCheck,
    mkOkCheck,
    mkOpenChoice, // 打开, 打开文件夹, 关闭
    mkPlain, // for buttons that the caller names
    mkConfirmAgree, // the check box must be ticked before 确定
    mkInfoAgree,
    mkYesNoCheckConfirm, // ticking the check box asks first
};

// The message box: a picture, a text, up to three buttons, and when given a detail text behind a button
// and a check box.
class Tfrm_MsgDlg final : public TfrmBase {
    Q_OBJECT

public:
    // A message "url=<text>hplSufix=<word>=<target>;..." is shown with these words, and all web addresses,
    // as links.
    Tfrm_MsgDlg(MsgKind kind, const QString &message, const QString &detail = {});

    void SetCheckBox(const QString &caption, bool checked, const QString &confirmText = {});
    bool IsChecked() const;
    // Left, centre and right; an empty one is left out.
    void SetButtons(const std::array<QString, 3> &captions);
    void OfferNetworkSettings(const QString &reason); // when that is a lost connection

    // 1 left, 2 centre, 3 right (2 without a centre button); a box closed otherwise gives what its
    // right button gives.
    int Run();

protected:
    bool UpdatePopupView() override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    void BuildMessage(const QString &picture, const QString &message);
    void BuildDetail(const QString &detail);
    void ToggleDetail();
    void CheckBoxClicked(bool checked);

    MsgKind m_kind;
    QString m_content;
    QTextBrowser *m_text = nullptr;
    QString m_confirmText;
    std::array<TKRVSpeedButton *, 3> m_buttons{};
    TKRVSpeedButton *m_detailButton = nullptr;
    QPlainTextEdit *m_detail = nullptr;
    TKRVCheckBox *m_check = nullptr;
    int m_buttonResult = 0;
};

// The boxes of the UI service. An empty message of the kinds mkInfo to mkWarning shows nothing and gives 1;
// "#3" in a message parts it from its detail.
int ShowMsgDlg(MsgKind kind, const QString &message, const QString &detail = {});
int ShowMsgDlgEx(const QString &title, MsgKind kind, const QString &message, bool &checked, const QString &checkCaption,
                 const QString &confirmText = {});
// With three captions separated by ";", or a single one; 3 when closed without a button.
int ShowMsgDlgButtons(const QString &title, const QString &message, const QString &buttons);
int ShowMsgDlgButton(const QString &title, const QString &message, const QString &caption);
