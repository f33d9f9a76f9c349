#pragma once

#include "controls/Export.h"

#include <QObject>
#include <QPointer>

class QWidget;
class TControlMsgHint;

// Explains the fields of a form: resting the mouse on a field's label shows a balloon with its help text.
// The text is found by the control's name ("lbl_SRE" asks for "SRE") or, for other names, by its caption.
//
//   m_help.BindForm(QStringLiteral("NSGLRY"), this);
class CONTROLS_API TFollowHintMgr final : public QObject {
    Q_OBJECT

public:
    using QObject::QObject;

    // Every label of the form but those with the property Tag set to 1, unless all are asked for.
    void BindForm(const QString &moduleCode, QWidget *form, bool allLabels = false);
    // One label, button or picture.
    void ExchangeControl(QWidget *control);
    // With a text that the form has found itself.
    void Explain(QWidget *control, const QString &text);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void ShowBalloon(QWidget *control);

    QString m_moduleCode;
    QPointer<TControlMsgHint> m_balloon;
};

// What a caption is looked up by: the pinyin initials of its Chinese characters, its digits and Latin letters.
CONTROLS_API QString HelpKeyOfCaption(const QString &caption);

// The help text of a key in a module; empty when there is none.
CONTROLS_API QString FollowHelpText(const QString &key, const QString &moduleCode);
