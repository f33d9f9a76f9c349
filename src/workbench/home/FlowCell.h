#pragma once

#include "controls/style/Look.h"

#include <QRect>

#include <functional>
#include <vector>

class QPainter;

// One detail line of a cell.
struct TSubElement {
    // Of a line whose text changes: it is computed from Text at every refresh.
    std::function<QString(int index, const QString &text)> OnGetText;
    std::function<void(QPainter &painter, int state, const QRect &rect)> OnDrawMark;
    std::function<void()> OnClick;

    QString Text;
    QString DisplayText; // what is drawn
    bool Visible = true;
    bool Link = true; // reacts to the mouse by itself
    int MarkState = 0;
    bool MarkAfterText = false;
    QColor Color = Look::TextMuted;
    int Style = 0; // 1 underlined, 2 bold
    QRect HitRect; // where the text was drawn last
};

struct TSubList : std::vector<TSubElement> {
    bool RightAlign = false;
    bool Horizontal = false; // all on one line
};

// What a cell of the home page shows and does.
struct TFlowCell {
    QString IconName;
    QString Caption;
    TSubList Items;
    std::function<void(QPainter &painter, const QString &name, QRect &rect)> OnDrawIcon; // may narrow the box
    std::function<void()> OnClick;
    bool AutoRefresh = true;
    bool Clickable = true;
    bool Framed = true;
};
