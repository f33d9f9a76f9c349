#pragma once

#include "CalendarInfo.h"
#include "DropDown.h"

#include <functional>

class QPainter;
class QToolButton;

// The calendar that drops from a date edit. The header's captions climb from days to months to years, a click on
// a cell climbs down again and picks at the finest level. Arrows, Page Up and Down, Enter and Esc do the same.
class TKRVCalendarForm final : public DropDown {
    Q_OBJECT

public:
    explicit TKRVCalendarForm(QWidget *field);

    TCalendarInfo *Calendar() { return &m_calendar; }

    std::function<bool(const QDate &)> CanSelect; // false keeps the calendar open
    std::function<bool(QPainter *, const QRect &, const TCalendarData &)> DrawCaption; // true when it drew the cell

signals:
    void Picked(const QDate &date);

private:
    class Grid;

    void Update();
    void Choose(const TCalendarData &cell);

    TCalendarInfo m_calendar;
    QToolButton *m_year;
    QToolButton *m_month;
    QWidget *m_monthArrows[2];
    QWidget *m_weekdays;
    Grid *m_grid;
};
