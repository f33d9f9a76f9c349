#pragma once

#include "controls/Export.h"

#include <QScrollArea>

// A content area under a row of tabs; a notch in its top edge points up at the tab it belongs to. What doesn't
// fit scrolls sideways.
class CONTROLS_API TKRVPanelBorderEx : public QScrollArea {
    Q_OBJECT
    Q_PROPERTY(TSharpCornersSides SharpCornersSides READ SharpCornersSides WRITE SetSharpCornersSides)
    Q_PROPERTY(int SharpCornersOffset READ SharpCornersOffset WRITE SetSharpCornersOffset)

public:
    enum TSharpCornersSides { scsNone, scsLeft, scsRight }; // the edge that the offset counts from
    Q_ENUM(TSharpCornersSides)

    explicit TKRVPanelBorderEx(QWidget *parent = nullptr);

    TSharpCornersSides SharpCornersSides() const { return m_side; }
    void SetSharpCornersSides(TSharpCornersSides side);
    int SharpCornersOffset() const { return m_offset; }
    void SetSharpCornersOffset(int pixels); // to the notch's tip

protected:
    bool event(QEvent *event) override;

private:
    void PaintEdge();

    TSharpCornersSides m_side = scsRight;
    int m_offset = 86;
};
