#pragma once

#include "KRVControlMsgHint.h"

#include <memory>

enum THintType { htNull, htErr };

// What every input control of a form can have: a tag of the form's own, Enter that moves on to the next
// control, and an error text that turns its frame red and shows in a balloon.
class CONTROLS_API TField {
public:
    virtual ~TField();
    Q_DISABLE_COPY_MOVE(TField)

    // What the user entered, for a form that wants to know whether anything changed.
    virtual QString ContentText() const = 0;

    QString ExtraTag() const { return m_extraTag; }
    void SetExtraTag(const QString &tag) { m_extraTag = tag; }
    bool TabOnEnter() const { return m_tabOnEnter; }
    void SetTabOnEnter(bool on) { m_tabOnEnter = on; }

    QString CustomedHintText() const { return m_hintText; }
    void SetCustomedHintText(const QString &text);
    void SetCustomedHintType(THintType type);
    void SetFixHint(TArrowDirection direction) { m_fixHint = direction; }
    bool HasError() const { return m_hintType == htErr && !m_hintText.isEmpty(); }

protected:
    explicit TField(QWidget *control);

private:
    class Watcher;

    void UpdateHint();

    QWidget *m_control;
    Watcher *m_watcher; // belongs to the control
    QPointer<TControlMsgHint> m_balloon;
    QString m_extraTag;
    QString m_hintText;
    THintType m_hintType = htErr;
    TArrowDirection m_fixHint = adDefault;
    bool m_tabOnEnter = true;
};

// What a form file can set of any field.
#define FIELD_PROPERTIES                                                                                               \
    Q_PROPERTY(QString ExtraTag READ ExtraTag WRITE SetExtraTag)                                                       \
    Q_PROPERTY(bool TabOnEnter READ TabOnEnter WRITE SetTabOnEnter)                                                    \
    Q_PROPERTY(QString CustomedHintText READ CustomedHintText WRITE SetCustomedHintText)
