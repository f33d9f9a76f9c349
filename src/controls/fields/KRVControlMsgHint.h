#pragma once

#include "controls/Export.h"

#include <QColor>
#include <QPainterPath>
#include <QPointer>
#include <QWidget>

// Where the arrow of a balloon sits: on its top edge when it hangs below a control, on its bottom edge when it
// stands above one.
enum TArrowDirection { adDefault, adTop, adBottom };

// The balloon that shows an error or a hint beside a control. It never takes the focus, keeps to its control while
// that moves or goes away, and makes room for the mouse.
class CONTROLS_API TControlMsgHint : public QWidget {
    Q_OBJECT

public:
    explicit TControlMsgHint(QWidget *owner);

    QColor BKColor;
    QColor FontColor;
    int FoneSize = 14;

    // shift moves the balloon to the left, gap away from its anchor.
    void Popup(const QRect &anchor, const QString &text, TArrowDirection direction = adDefault, int shift = 0,
               int gap = 0);
    void PopupFollowing(const QString &text, QWidget *anchor, TArrowDirection direction = adDefault, int shift = 0,
                        int gap = 0);
    QString Text() const { return m_text; }

protected:
    void paintEvent(QPaintEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void Place();
    QRectF Body() const; // without the arrow
    QPainterPath Outline() const;
    QFont HintFont() const;

    QString m_text;
    QRect m_anchor;
    QPointer<QWidget> m_followed;
    TArrowDirection m_direction = adDefault;
    int m_shift = 0;
    int m_gap = 0;
    int m_arrow = 0; // left corner of the arrow
    bool m_above = false;
};
