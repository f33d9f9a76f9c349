/*
 * Holds the state behind a calendar: the date it stands on, the level shown and the cells to draw.
 * An accepted change of date or view rebuilds all cells in FillCells, which then emits Changed, so
 * listeners find date, view and cells in agreement. Calls that change nothing emit nothing.
 */
#include "CalendarInfo.h"

#include "controls/style/Look.h"

#include <QLocale>

// Qt reads m as minutes and M as months, hence the swap after lowering: "YYYY-MM-DD" becomes
// "yyyy-MM-dd".
QString FormatCalendarDate(const QDate &date, const QString &format)
{
    return QLocale::c().toString(date, format.toLower().replace(u'm', u'M'));
}

TCalendarInfo::TCalendarInfo(QObject *parent) : QObject(parent), m_date(QDate::currentDate())
{
    FillCells();
}

void TCalendarInfo::SetDate(const QDate &date)
{
    // In the month view 17 May 2024 becomes 1 May, in the year view 1 January. An invalid date
    // fails the check below and leaves the state as it was.
    const QDate day = m_view == cmDays ? date : QDate(date.year(), m_view == cmMonths ? date.month() : 1, 1);
    if (!day.isValid() || day.year() < 1 || day.year() > 9999 || day == m_date)
        return;
    m_date = day;
    FillCells();
}

void TCalendarInfo::SetCalendarMode(TCalendarMode mode)
{
    m_mode = mode;
    SetViewMode(mode);
}

void TCalendarInfo::SetViewMode(TCalendarMode view)
{
    if (view == m_view)
        return;
    // The date keeps its day here; it goes to the first only with the next SetDate.
    m_view = view;
    FillCells();
}

QString TCalendarInfo::GetYearCaption() const
{
    if (m_view != cmYears)
        return QStringLiteral("%1年").arg(m_date.year());
    // Integer division drops the last digit: 2024 gives 2020, and the caption runs to 2029.
    const int first = m_date.year() / 10 * 10;
    return QStringLiteral("%1年 － %2年").arg(first).arg(first + 9);
}

QString TCalendarInfo::GetMonthCaption() const
{
    return QStringLiteral("%1月").arg(m_date.month());
}

void TCalendarInfo::FillCells()
{
    m_cells.assign(ColCount() * RowCount(), {});
    if (m_view == cmDays)
        FillDays();
    else if (m_view == cmMonths)
        FillMonths();
    else
        FillYears();
    emit Changed();
}

void TCalendarInfo::FillDays()
{
    // dayOfWeek runs from 1 for Monday to 7 for Sunday. 1 May 2024, a Wednesday, gives 28 April; a
    // first on a Sunday goes back a whole week. At most 7 + 31 = 38 of the 42 cells are needed.
    const QDate first(m_date.year(), m_date.month(), 1);
    // The grid begins on a Sunday before the first of the month.
    QDate day = first.addDays(-first.dayOfWeek());
    const QDate today = QDate::currentDate();
    for (TCalendarData &cell : m_cells) {
        cell.Caption = QString::number(day.day());
        cell.Date = day;
        cell.Selected = day == m_date;
        cell.Selectable = day.month() == m_date.month();
        cell.Today = day == today;
        cell.Weekend = day.dayOfWeek() >= Qt::Saturday;
        cell.FontColor = QColor(cell.Selectable ? Look::Text : Look::TextDisabled);
        day = day.addDays(1);
    }
}

void TCalendarInfo::FillMonths()
{
    const QDate today = QDate::currentDate();
    for (int month = 1; month <= 12; ++month) {
        // addMonths shortens the day where needed: from 31 January 2024 the cell for February gets
        // the 29th.
        const QDate date = m_date.addMonths(month - m_date.month());
        m_cells[month - 1] = {.Caption = QStringLiteral("%1月").arg(month),
                              .Date = date,
                              .Selected = month == m_date.month(),
                              .Selectable = true,
                              .Today = month == today.month() && date.year() == today.year(),
                              .FontColor = QColor(Look::Text)};
    }
}

void TCalendarInfo::FillYears()
{
    const int first = m_date.year() / 10 * 10;
    // Ten of the twelve cells are filled; the last two keep an invalid date and can't be selected.
    for (int i = 0; i < 10; ++i) {
        const QDate date = m_date.addYears(first + i - m_date.year());
        m_cells[i] = {.Caption = QString::number(first + i),
                      .Date = date,
                      .Selected = date == m_date,
                      .Selectable = date.isValid(),
                      .Today = date.year() == QDate::currentDate().year(),
                      .FontColor = QColor(Look::Text)};
    }
}
