#pragma once

#include "controls/Export.h"

#include <QAbstractButton>

// One step of a step guide, such as "1 收入及减除填写": a main text, a smaller second one, and a down state for
// the step the user is at.
class CONTROLS_API TGuideButton : public QAbstractButton {
    Q_OBJECT
    Q_PROPERTY(QString TextEx READ TextEx WRITE SetTextEx)
    Q_PROPERTY(bool Down READ Down WRITE SetDown)
    Q_PROPERTY(int GuideStyleIndex READ GuideStyleIndex WRITE SetGuideStyleIndex)

public:
    explicit TGuideButton(QWidget *parent = nullptr);

    QString TextEx() const { return m_textEx; }
    void SetTextEx(const QString &text);
    bool Down() const { return m_down; }
    void SetDown(bool down);
    // 0 calls for attention, 1 is the normal look, 2 looks the same up and down.
    int GuideStyleIndex() const { return m_style; }
    void SetGuideStyleIndex(int index);

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override; // the second text is cut first

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QFont TextFont() const;
    QFont TextExFont() const;

    QString m_textEx;
    int m_style = 1;
    bool m_down = false;
};
