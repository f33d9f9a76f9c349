/*
 * Shows a calendar below a field and turns clicks and keys either into a step to a finer view or
 * into a picked date. The calendar object m_calendar holds the date, the view and the cells; the
 * grid keeps only the hovered index and reads the rest from there on each paint and hit test.
 * Arrows, header buttons and keys change that object, and its Changed signal runs Update, which
 * refreshes captions, visible parts and the grid. Mouse and keyboard both pick through Choose.
 */
#include "KRVCalendarForm.h"

#include "controls/style/Icons.h"
#include "controls/style/Look.h"

#include <QBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPainter>
#include <QToolButton>

namespace {

// Divides evenly by the seven weekday labels, 39 pixels each, so they line up with the day columns
// below.
constexpr int GridWidth = 273;
constexpr int RowHeight = 30;
constexpr int CellMargin = 1;

QToolButton *MakeButton(QWidget *parent, const char *icon, const QString &tip)
{
    auto *button = new QToolButton(parent);
    button->setAutoRaise(true);
    button->setCursor(Qt::PointingHandCursor);
    button->setFocusPolicy(Qt::NoFocus); // the keyboard stays with the days
    button->setToolTip(tip);
    // The year and month buttons pass null: they show a text, which Update sets.
    if (icon)
        button->setIcon(Look::Icon(QString::fromLatin1(icon), QColor(Look::TextMuted)));
    return button;
}

} // namespace

class TKRVCalendarForm::Grid final : public QWidget {
public:
    explicit Grid(TKRVCalendarForm *form) : QWidget(form), m_form(form)
    {
        // Without tracking, moves arrive only while a button is held, and no cell would light up
        // under the mouse.
        setMouseTracking(true);
        setFocusPolicy(Qt::StrongFocus);
        // A month can touch six weeks: 31 days that start in the last column need 6 + 31 = 37
        // cells, more than five rows hold.
        setFixedSize(GridWidth, 6 * RowHeight);
    }

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setFont(Look::Font(13));
        const std::vector<TCalendarData> &cells = m_form->m_calendar.Cells();
        for (size_t i = 0; i < cells.size(); ++i) {
            // Cells without a valid date stay blank, and CellAt passes over them too, so they can
            // be neither hovered nor clicked.
            if (cells[i].Date.isValid())
                PaintCell(&painter, CellRect(int(i)), cells[i], int(i) == m_hovered);
        }
    }

    void mouseMoveEvent(QMouseEvent *event) override { Hover(CellAt(event->position().toPoint())); }
    void leaveEvent(QEvent *) override { Hover(-1); }

    void mouseReleaseEvent(QMouseEvent *event) override
    {
        const int cell = CellAt(event->position().toPoint());
        // Choose still reads the cell's date after it has switched the view. The copy keeps that
        // date valid even if the switch rebuilds the list of cells.
        if (event->button() == Qt::LeftButton && cell >= 0)
            m_form->Choose(TCalendarData(m_form->m_calendar.Cells()[cell]));
    }

    void keyPressEvent(QKeyEvent *event) override
    {
        TCalendarInfo &calendar = m_form->m_calendar;
        switch (event->key()) {
        case Qt::Key_Left:
            return Step(-1);
        case Qt::Key_Right:
            return Step(1);
        case Qt::Key_Up:
            return Step(-calendar.ColCount());
        case Qt::Key_Down:
            return Step(calendar.ColCount());
        case Qt::Key_PageUp:
            // Months and years views both page by a year; only the days view pages by a month.
            return calendar.ViewMode() == cmDays ? calendar.PrevMonth() : calendar.PrevYear();
        case Qt::Key_PageDown:
            return calendar.ViewMode() == cmDays ? calendar.NextMonth() : calendar.NextYear();
        case Qt::Key_Home:
            return calendar.SetDate(QDate::currentDate());
        case Qt::Key_Return:
        case Qt::Key_Enter:
        case Qt::Key_Space:
            // Walks a copy for the same reason as the mouse handler: Choose may change the
            // calendar's cells while it still uses its argument.
            for (const TCalendarData &cell : std::vector(calendar.Cells())) {
                if (cell.Selected)
                    return m_form->Choose(cell);
            }
            return;
        default:
            // The base class ignores the key, so it travels on to the parent widget.
            QWidget::keyPressEvent(event);
        }
    }

private:
    // Moves the date by cells of the current view, so one row up among the days is addDays(-7)
    // with seven columns. QDate keeps the result valid when a month is shorter: 31 January plus
    // one month gives the last day of February.
    void Step(int cells)
    {
        TCalendarInfo &calendar = m_form->m_calendar;
        const QDate date = calendar.Date();
        calendar.SetDate(calendar.ViewMode() == cmDays         ? date.addDays(cells)
                             : calendar.ViewMode() == cmMonths ? date.addMonths(cells)
                                                               : date.addYears(cells));
    }

    // Computes both edges from the full size instead of multiplying a rounded cell width, so
    // neighbours touch and the last column ends at the border. With four columns in 273 pixels the
    // edges are 0, 68, 136, 204 and 273. The -1 is there because a QRect built from two points
    // includes the second one.
    QRect CellRect(int index) const
    {
        const int columns = m_form->m_calendar.ColCount();
        const int rows = m_form->m_calendar.RowCount();
        const int column = index % columns;
        const int row = index / columns;
        return QRect(QPoint(width() * column / columns, height() * row / rows),
                     QPoint(width() * (column + 1) / columns - 1, height() * (row + 1) / rows - 1));
    }

    // Searches through the same CellRect that painting uses, so what is hit is what is seen. Gives
    // -1 outside every dated cell.
    int CellAt(const QPoint &position) const
    {
        const std::vector<TCalendarData> &cells = m_form->m_calendar.Cells();
        for (size_t i = 0; i < cells.size(); ++i) {
            if (cells[i].Date.isValid() && CellRect(int(i)).contains(position))
                return int(i);
        }
        return -1;
    }

    void Hover(int cell)
    {
        if (cell >= 0 && !m_form->m_calendar.Cells()[cell].Selectable)
            cell = -1;
        // Repaints only when the mouse enters another cell, not on every move within one.
        if (cell != m_hovered) {
            m_hovered = cell;
            update();
        }
    }

    // Takes the cell by value so that the hover state can be set on it for DrawCaption without
    // touching the calendar. When DrawCaption returns true, nothing more is drawn here.
    void PaintCell(QPainter *painter, const QRect &rect, TCalendarData cell, bool hovered)
    {
        cell.Hover = hovered;
        if (m_form->DrawCaption && m_form->DrawCaption(painter, rect, cell))
            return;
        QColor text = cell.FontColor;
        if (cell.Selected || hovered || cell.Today) {
            const bool days = m_form->m_calendar.ViewMode() == cmDays;
            const int height = RowHeight - 2 * CellMargin;
            // In the days view the mark is 28 by 28 with a radius of 14, a circle; otherwise it is
            // a pill 56 wide.
            QRectF mark(0, 0, days ? height : 56, height);
            mark.moveCenter(QRectF(rect).center());
            painter->setPen(cell.Today ? QColor(Look::Accent) : QColor(Qt::transparent));
            // Selection wins over hovering. Today adds only the outline, so it stays visible with
            // either fill or with none.
            painter->setBrush(cell.Selected ? QColor(Look::Accent)
                                  : hovered ? QColor(Look::AccentSoft)
                                            : QColor(Qt::transparent));
            painter->drawRoundedRect(mark, height / 2.0, height / 2.0);
            text = QColor(cell.Selected ? Look::Surface : Look::Accent);
        }
        painter->setPen(text);
        painter->drawText(rect, Qt::AlignCenter, cell.Caption);
    }

    TKRVCalendarForm *m_form;
    int m_hovered = -1;
};

TKRVCalendarForm::TKRVCalendarForm(QWidget *field) : DropDown(field)
{
    auto *header = new QHBoxLayout;
    auto *prevYear = MakeButton(this, "double-left", QString());
    auto *prevMonth = MakeButton(this, "chevron-left", QStringLiteral("上个月"));
    auto *nextMonth = MakeButton(this, "chevron-right", QStringLiteral("下个月"));
    auto *nextYear = MakeButton(this, "double-right", QString());
    // Only the month arrows are kept, as Update hides them outside the days view; the year arrows
    // are always shown.
    m_monthArrows[0] = prevMonth;
    m_monthArrows[1] = nextMonth;
    m_year = MakeButton(this, nullptr, QStringLiteral("选择年份"));
    m_month = MakeButton(this, nullptr, QStringLiteral("选择月份"));
    for (QWidget *part : {prevYear, prevMonth})
        header->addWidget(part);
    header->addStretch();
    header->addWidget(m_year);
    header->addWidget(m_month);
    header->addStretch();
    for (QWidget *part : {nextMonth, nextYear})
        header->addWidget(part);

    m_weekdays = new QWidget(this);
    m_weekdays->setFixedSize(GridWidth, RowHeight);
    auto *days = new QHBoxLayout(m_weekdays);
    days->setContentsMargins(0, 0, 0, 0);
    days->setSpacing(0);
    for (const char16_t day : u"日一二三四五六") {
        // A range-for over a string literal also visits its terminating zero, which must not
        // become an eighth label.
        if (!day)
            break;
        auto *label = new QLabel(QString(QChar(day)), m_weekdays);
        label->setAlignment(Qt::AlignCenter);
        label->setFont(Look::Font(13));
        label->setForegroundRole(QPalette::PlaceholderText);
        days->addWidget(label, 1);
    }

    m_grid = new Grid(this);
    // Focus given to the form lands on the days, where the keys are handled.
    setFocusProxy(m_grid);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(20, 12, 20, 14);
    layout->setSpacing(4);
    layout->addLayout(header);
    layout->addWidget(m_weekdays);
    layout->addWidget(m_grid);
    // Lets the window shrink and grow with its content when Update hides the weekday row and
    // changes the grid's height.
    layout->setSizeConstraint(QLayout::SetFixedSize);

    connect(prevYear, &QToolButton::clicked, &m_calendar, &TCalendarInfo::PrevYear);
    connect(prevMonth, &QToolButton::clicked, &m_calendar, &TCalendarInfo::PrevMonth);
    connect(nextMonth, &QToolButton::clicked, &m_calendar, &TCalendarInfo::NextMonth);
    connect(nextYear, &QToolButton::clicked, &m_calendar, &TCalendarInfo::NextYear);
    connect(m_year, &QToolButton::clicked, this, [this] { m_calendar.SetViewMode(cmYears); });
    connect(m_month, &QToolButton::clicked, this, [this] { m_calendar.SetViewMode(cmMonths); });
    connect(&m_calendar, &TCalendarInfo::Changed, this, &TKRVCalendarForm::Update);
    // No change has been signalled yet, so the first captions and sizes are set by hand.
    Update();
}

void TKRVCalendarForm::Update()
{
    const bool days = m_calendar.ViewMode() == cmDays;
    m_year->setText(m_calendar.GetYearCaption());
    m_month->setText(m_calendar.GetMonthCaption());
    for (QWidget *part : {static_cast<QWidget *>(m_month), m_monthArrows[0], m_monthArrows[1], m_weekdays})
        part->setVisible(days);
    // 180 pixels for the days, 132 for months and years. CellRect shares out whichever height
    // applies among the rows.
    m_grid->setFixedHeight(days ? 6 * RowHeight : 3 * 44);
    m_grid->update();
}

// Climbs down one level while the view is coarser than CalendarMode(), and picks once that level
// is reached. With a calendar of days opened on years, the first click leads to months, the second
// to days and the third picks. This relies on the modes being numbered from fine to coarse without
// gaps.
void TKRVCalendarForm::Choose(const TCalendarData &cell)
{
    const TCalendarMode view = m_calendar.ViewMode();
    if (view > m_calendar.CalendarMode()) {
        m_calendar.SetViewMode(TCalendarMode(view - 1));
        m_calendar.SetDate(cell.Date);
        return;
    }
    // Checked only at the picking level; a coarser cell can be entered even when it is not
    // selectable itself.
    if (!cell.Selectable || (CanSelect && !CanSelect(cell.Date)))
        return;
    // The date is set before the signal, so a receiver that asks the calendar finds the new date
    // there.
    m_calendar.SetDate(cell.Date);
    emit Picked(cell.Date);
    close();
}
