#pragma once

#include "FlowCell.h"

#include <QWidget>

// Draws a cell: icon, caption and detail lines in the middle of its height. A click, or Enter and Space on the
// focused cell, opens what it stands for.
class TFlowGridCell final : public QWidget {
    Q_OBJECT

public:
    explicit TFlowGridCell(const QString &code = {}, QWidget *parent = nullptr);

    void Init(); // after the cell was filled
    void RefreshTexts();
    QString Code() const { return m_code; } // such as RYXXCJ; empty for a cell without function

    TFlowCell Cell;

protected:
    void paintEvent(QPaintEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void leaveEvent(QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    int Draw(QPainter &painter, QRect area, bool measure);
    QFont FontOf(const TSubElement &line) const;
    const TSubElement *LineAt(const QPoint &point) const;

    QString m_code;
    const TSubElement *m_hovered = nullptr;
};
