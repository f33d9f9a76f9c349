/*
 * Paints one cell of the home page and passes clicks and keys to the callbacks stored in Cell. The
 * cell is filled first, then Init takes over its name and focus behaviour, and RefreshTexts
 * computes the changing texts and decides which lines show. Each paint runs Draw twice, once to
 * measure and once to draw in the middle. The drawing pass stores where each text landed in
 * HitRect, so the mouse handlers work with the positions of the last paint.
 */
#include "FlowGridCell.h"

#include <QMouseEvent>
#include <QPainter>
#include <QTextLayout>

namespace {

constexpr int Gap = 4;
constexpr int IconWidth = 48;
constexpr int MarkWidth = 16;
constexpr int WidePage = 1000;

int Pixels(int points)
{
    // 96 pixels to 72 points: 9 points give 12 pixels, 10 give 13 and 11 give 15.
    return qRound(points * 4 / 3.0);
}

// Wraps the text into the area and gives the place that it takes.
QRect DrawLines(QPainter &painter, const QRect &area, Qt::Alignment side, const QString &text, bool measure)
{
    QTextLayout layout(text, painter.font(), painter.device());
    QTextOption option(side);
    option.setWrapMode(QTextOption::WrapAnywhere);
    layout.setTextOption(option);
    layout.beginLayout();
    QRectF place;
    // Lines are created until the text is used up. The gap is added only to the next line's
    // position, so the returned place has none below the last line.
    for (qreal y = 0;;) {
        QTextLine line = layout.createLine();
        if (!line.isValid())
            break;
        line.setLineWidth(area.width());
        line.setPosition({0, y});
        place |= line.naturalTextRect();
        y += line.height() + Gap;
    }
    layout.endLayout();
    if (!measure)
        layout.draw(&painter, area.topLeft());
    return place.translated(area.topLeft()).toAlignedRect();
}

} // namespace

TFlowGridCell::TFlowGridCell(const QString &code, QWidget *parent) : QWidget(parent), m_code(code)
{
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored); // the grid gives all cells their share
    // Hover repaints the cell on entering and leaving, which the frame colour needs; tracking
    // delivers moves without a pressed button for the single lines.
    setAttribute(Qt::WA_Hover);
    setMouseTracking(true);
}

void TFlowGridCell::Init()
{
    setObjectName(m_code);
    setAccessibleName(Cell.Caption);
    if (Cell.Clickable) {
        setCursor(Qt::PointingHandCursor);
        setFocusPolicy(Qt::StrongFocus);
    }
}

// Counts show only while one of them isn't 0; the line before them only while all are.
void TFlowGridCell::RefreshTexts()
{
    bool counts = false;
    bool nothing = true;
    for (size_t index = 0; index < Cell.Items.size(); ++index) {
        TSubElement &line = Cell.Items[index];
        if (!line.OnGetText)
            continue;
        line.DisplayText = line.OnGetText(static_cast<int>(index), line.Text);
        counts = true;
        nothing &= line.DisplayText.isEmpty() || line.DisplayText.startsWith(QLatin1Char('0'));
    }
    // With "0" and "3" nothing is false, so both counted lines show and the fixed one hides; with
    // "0" and "0" it is the reverse. A cell without computed lines keeps its Visible flags.
    for (TSubElement &line : Cell.Items)
        line.Visible = counts ? nothing != bool(line.OnGetText) : line.Visible;
    update();
}

QFont TFlowGridCell::FontOf(const TSubElement &line) const
{
    const bool wide = parentWidget() && parentWidget()->width() > WidePage;
    QFont font = Look::Font(Pixels(Cell.Items.Horizontal ? 11 : wide ? 10 : 9), line.Style == 2);
    font.setUnderline(line.Style == 1);
    return font;
}

int TFlowGridCell::Draw(QPainter &painter, QRect area, bool measure)
{
    const int top = area.top();
    int bottom = top;
    if (!Cell.Caption.isEmpty()) {
        painter.setFont(Look::Font(Pixels(12), true));
        painter.setPen(QColor(Look::Text));
        bottom = DrawLines(painter, area, Qt::AlignLeft, Cell.Caption, measure).bottom() + 1;
        area.setTop(bottom + Gap);
    }
    const bool flow = Cell.Items.Horizontal;
    const bool trailing = flow && Cell.Caption.isEmpty(); // stands at the right end, its mark behind it
    for (TSubElement &line : Cell.Items) {
        if (!line.Visible)
            continue;
        painter.setFont(FontOf(line));
        painter.setPen(line.Color);
        const int height = painter.fontMetrics().height();
        // Checked only while drawing, so the measured height includes lines that will not fit. The
        // 1 makes up for QRect::bottom, which is top + height - 1. An empty HitRect keeps the
        // dropped line from being hit.
        if (!measure && line.OnDrawMark && area.top() + height > area.bottom() + 1) {
            line.HitRect = {};
            break;
        }
        const int indent = line.OnDrawMark ? MarkWidth + Gap : 0;
        const bool markAfter = trailing || line.MarkAfterText;
        const Qt::Alignment side = trailing || (Cell.Items.RightAlign && !markAfter) ? Qt::AlignRight : Qt::AlignLeft;
        // The box gives up 20 pixels, mark plus gap, on the side where the mark goes. With text
        // starting at x = 50 a leading mark stands at 30 and ends before 46.
        const QRect box = markAfter ? area.adjusted(0, 0, -indent, 0) : area.adjusted(indent, 0, 0, 0);
        const QRect text = DrawLines(painter, box, side, line.DisplayText, measure);
        if (!measure) {
            line.HitRect = text;
            const int x = markAfter ? text.right() + 1 + Gap : text.left() - indent;
            if (line.OnDrawMark)
                line.OnDrawMark(painter, line.MarkState, {x, text.top(), MarkWidth, height});
            if (&line == m_hovered)
                painter.drawRect(text.adjusted(-1, -1, 1, 1));
        }
        bottom = std::max(bottom, text.bottom() + 1);
        if (flow)
            area.setLeft(text.right() + 1 + (markAfter ? indent : 0) + Gap);
        else
            area.setTop(text.bottom() + 1 + Gap);
        // Lines on one row use up the width as they go; what has no room left is not drawn.
        if (area.width() < 2)
            break;
    }
    return bottom - top;
}

void TFlowGridCell::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    QRect area = rect().adjusted(Gap, Gap, -Gap, -Gap);
    if (Cell.Framed) {
        const bool hot = underMouse() || hasFocus();
        painter.setPen(QPen(QColor(hot ? Look::Accent : Look::Line), hasFocus() ? 2 : 1));
        painter.setBrush(QColor(Look::Surface));
        painter.drawRoundedRect(QRectF(area).adjusted(0.5, 0.5, -0.5, -0.5), 5, 5);
        // Otherwise the rectangle around a hovered line would be filled and cover its text.
        painter.setBrush(Qt::NoBrush);
    }
    area.adjust(Gap, Cell.Framed ? Gap : 0, -Gap, Cell.Framed ? -Gap : 0);
    if (Cell.OnDrawIcon) {
        QRect box(area.left(), area.top(), IconWidth, area.height());
        Cell.OnDrawIcon(painter, Cell.IconName, box);
        area.setLeft(area.left() + box.width());
    }
    area.setLeft(area.left() + 2 * Gap);
    if (area.width() <= 0)
        return;
    // If 60 of 100 pixels are needed, 40 are free and the text starts 20 lower. Text that is too
    // high starts at the top, because free never drops below 0.
    const int free = std::max(0, area.height() - Draw(painter, area, true));
    Draw(painter, area.adjusted(0, free / 2, 0, 0), false);
}

const TSubElement *TFlowGridCell::LineAt(const QPoint &point) const
{
    for (const TSubElement &line : Cell.Items) {
        if (line.Link && line.Visible && line.HitRect.adjusted(-1, -1, 1, 1).contains(point))
            return &line;
    }
    return nullptr;
}

void TFlowGridCell::mouseMoveEvent(QMouseEvent *event)
{
    const TSubElement *line = LineAt(event->position().toPoint());
    if (line == m_hovered)
        return;
    // Points into Cell.Items but is only compared with addresses, never read through.
    m_hovered = line;
    setCursor(line || Cell.Clickable ? Qt::PointingHandCursor : Qt::ArrowCursor);
    update();
}

void TFlowGridCell::leaveEvent(QEvent *)
{
    m_hovered = nullptr;
    update();
}

void TFlowGridCell::mouseReleaseEvent(QMouseEvent *event)
{
    const QPoint point = event->position().toPoint();
    // Releasing the button outside the cell cancels the click.
    if (event->button() != Qt::LeftButton || !rect().contains(point))
        return;
    // An action of the whole cell goes before those of its lines, which are reached only without
    // it.
    if (Cell.OnClick)
        return Cell.OnClick();
    for (const TSubElement &line : Cell.Items) {
        if (line.HitRect.contains(point) && line.OnClick)
            return line.OnClick();
    }
}

void TFlowGridCell::keyPressEvent(QKeyEvent *event)
{
    const bool opens = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter || event->key() == Qt::Key_Space;
    if (opens && Cell.OnClick)
        Cell.OnClick();
    else
        QWidget::keyPressEvent(event);
}
