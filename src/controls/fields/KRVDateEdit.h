#pragma once

#include "CalendarInfo.h"
#include "Field.h"

#include <QLineEdit>

#include <functional>
#include <optional>

class QPainter;
class TKRVCalendarForm;

// Asks for a day, a month or a year. People type it as they like (2019.3.5, 2019/03/05, 20190305, 2019年3月5日)
// or pick it from the calendar; an empty text is the empty date.
class CONTROLS_API TKRVDateEdit : public QLineEdit, public TField {
    Q_OBJECT
    FIELD_PROPERTIES
    Q_PROPERTY(TCalendarMode CalendarMode READ CalendarMode WRITE SetCalendarMode)
    Q_PROPERTY(QString DateFmt READ DateFmt WRITE SetDateFmt)
    Q_PROPERTY(QDate Date READ Date WRITE SetDate)

public:
    explicit TKRVDateEdit(QWidget *parent = nullptr);

    QDate Date() const; // 0100-01-01, the empty date of all records, when the text is empty
    void SetDate(const QDate &date);
    QString DateFmt() const { return m_format; }
    void SetDateFmt(const QString &format); // such as "yyyy.m.d"
    TCalendarMode CalendarMode() const { return m_mode; }
    void SetCalendarMode(TCalendarMode mode); // also sets the format
    std::optional<QDate> Read(const QString &text) const; // as if it were typed; none when it is no date

    // What was typed but is no date; the field is empty since it was left. Told once.
    QString TakeRefused();

    void OpenCalendar();

    // Reads what was typed in place of the built-in rules.
    std::function<std::optional<QDate>(const QString &)> OnStrToDate;
    // May refuse a day, typed or picked in the calendar, which then stays open.
    std::function<bool(const QDate &)> OnSelectDate;
    // Draws a cell of the calendar; false leaves it to the calendar.
    std::function<bool(QPainter *, const QRect &, const TCalendarData &)> OnDrawDateCaption;
    // Called when the calendar closes, in place of taking its date over.
    std::function<void(const QDate &)> OnCalendarFormHide;

    QString ContentText() const override;
    QSize sizeHint() const override;

protected:
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void changeEvent(QEvent *event) override;
    void initStyleOption(QStyleOptionFrame *option) const override;

private:
    QString Shown(const QDate &date) const;
    bool Allows(const QDate &date) const;
    void TidyText();
    void UpdateGlyph();
    void GlyphClicked();
    void CalendarClosed(bool cancelled);

    QDate m_date; // of the text, as long as the text was not changed by hand
    QString m_format = QStringLiteral("yyyy.m.d");
    QString m_textBefore; // the calendar opened
    QString m_refused;
    TCalendarMode m_mode = cmDays;
    TKRVCalendarForm *m_calendar = nullptr;
    QAction *m_glyph; // opens the calendar; in a field in use it clears the text
    bool m_entering = false; // by the click that is under way
};
