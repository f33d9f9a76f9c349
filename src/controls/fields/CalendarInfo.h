#pragma once

#include "controls/Export.h"

#include <QColor>
#include <QDate>
#include <QObject>

#include <vector>

// Both what a date edit picks at its finest and the level that its calendar shows.
enum TCalendarMode { cmDays, cmMonths, cmYears };

// One cell of the calendar, as the drawing handler of a form gets it.
struct TCalendarData {
    QString Caption;
    QDate Date; // invalid for a cell that stays empty
    bool Selected = false;
    bool Hover = false;
    bool Selectable = false;
    bool Today = false;
    bool Weekend = false;
    QColor FontColor;
};

// The date a calendar stands on and the cells that show it: a month in days, a year in months or ten years.
class CONTROLS_API TCalendarInfo : public QObject {
    Q_OBJECT

public:
    explicit TCalendarInfo(QObject *parent = nullptr);

    QDate Date() const { return m_date; }
    void SetDate(const QDate &date); // goes to the first day of the month or year in the coarser views
    // The finest level that can be picked; the view follows it.
    TCalendarMode CalendarMode() const { return m_mode; }
    void SetCalendarMode(TCalendarMode mode);
    TCalendarMode ViewMode() const { return m_view; }
    void SetViewMode(TCalendarMode view);

    void NextMonth() { SetDate(m_date.addMonths(1)); }
    void PrevMonth() { SetDate(m_date.addMonths(-1)); }
    void NextYear() { SetDate(m_date.addYears(m_view == cmYears ? 10 : 1)); }
    void PrevYear() { SetDate(m_date.addYears(m_view == cmYears ? -10 : -1)); }

    QString GetYearCaption() const;
    QString GetMonthCaption() const;

    int ColCount() const { return m_view == cmDays ? 7 : 4; }
    int RowCount() const { return m_view == cmDays ? 6 : 3; }
    const std::vector<TCalendarData> &Cells() const { return m_cells; } // row by row

signals:
    void Changed();

private:
    void FillCells();
    void FillDays();
    void FillMonths();
    void FillYears();

    QDate m_date;
    TCalendarMode m_mode = cmDays;
    TCalendarMode m_view = cmDays;
    std::vector<TCalendarData> m_cells;
};

// A date as text; the format has the letters y, m and d, in any case, such as "yyyy.m.d" or "yyyy-mm-dd".
CONTROLS_API QString FormatCalendarDate(const QDate &date, const QString &format);
