/*
 * Edits a date as text, with a calendar to pick from. m_date holds the date and the text shows it
 * in m_format; where the two differ, Read has to make a date of the text. Typing, short of
 * emptying the field, leaves m_date alone until TidyText runs on Return, on leaving or from
 * TakeRefused. That writes the date in the field's format, or empties the field and keeps the
 * typed text in m_refused. OpenCalendar hands the date to the calendar; CalendarClosed takes its
 * choice or restores the old text.
 */
#include "KRVDateEdit.h"

#include "KRVCalendarForm.h"
#include "controls/style/Icons.h"
#include "controls/style/Look.h"
#include "frame/Dates.h"
#include "frame/Guarded.h"
#include "frame/PlainText.h"
#include "frame/PropertyText.h"

#include <QAction>
#include <QKeyEvent>
#include <QRegularExpression>
#include <QStyleOptionFrame>

namespace {

// 24 is 2024, 80 is 1980; 0, which no date has, for what is no year.
int Year(const QString &digits)
{
    // Two digits fall in the hundred years that begin fifty years back: in 2025 that is 1975, so
    // 75 stays 1975 while 74 becomes 2074. Three digits, or more than four, give 0.
    int year = digits.toInt();
    if (digits.size() > 2)
        return digits.size() == 4 ? year : 0;
    const int oldest = QDate::currentDate().year() - 50;
    year += oldest / 100 * 100;
    return year < oldest ? year + 100 : year;
}

// Any run of other characters separates the numbers.
QDate ReadTyped(const QString &text, TCalendarMode mode)
{
    static const QRegularExpression other(QStringLiteral("[^0-9]+"));
    static const QRegularExpression time(QStringLiteral("\\s+[0-9]{1,2}(:[0-9]{2}){1,2}\\s*$")); // of a copied cell
    QStringList numbers = Narrow(text).remove(time).split(other, Qt::SkipEmptyParts);
    const int needed = mode == cmDays ? 3 : mode == cmMonths ? 2 : 1;
    // Digits without separators are four for the year and two for each further part: 8 for a day,
    // 6 for a month, 4 for a year.
    if (numbers.size() == 1 && numbers[0].size() == 2 + 2 * needed) { // 20190305
        const QString digits = numbers[0];
        numbers = {digits.left(4)};
        for (int i = 4; i < digits.size(); i += 2)
            numbers += digits.mid(i, 2);
    }
    if (numbers.size() != needed)
        return {};
    // Parts that the mode does not ask for become 1; 2019-02-30 or the year 0 yields an invalid
    // QDate.
    return QDate(Year(numbers[0]), numbers.value(1, QStringLiteral("1")).toInt(),
                 numbers.value(2, QStringLiteral("1")).toInt());
}

} // namespace

TKRVDateEdit::TKRVDateEdit(QWidget *parent)
    : QLineEdit(parent), TField(this), m_glyph(addAction(QIcon(), QLineEdit::TrailingPosition))
{
    setPlaceholderText(QStringLiteral("请选择日期"));
    SetFixHint(adBottom); // the calendar has the place below
    connect(m_glyph, &QAction::triggered, this, &TKRVDateEdit::GlyphClicked);
    connect(this, &QLineEdit::textChanged, this, [this](const QString &text) {
        m_refused.clear();
        // Date() returns m_date for an empty text, so it must be reset here.
        if (text.isEmpty())
            m_date = PropertyText::ClearedDate;
        UpdateGlyph();
    });
    connect(this, &QLineEdit::returnPressed, this, &TKRVDateEdit::TidyText);
    SetDate(QDate::currentDate());
}

QString TKRVDateEdit::Shown(const QDate &date) const
{
    return FormatCalendarDate(date, m_format);
}

std::optional<QDate> TKRVDateEdit::Read(const QString &text) const
{
    // The handler replaces the built-in reading whole: its date does not pass HasDate or Allows.
    if (OnStrToDate)
        return Guarded("TKRVDateEdit.OnStrToDate", nullptr, std::optional<QDate>(), [&] { return OnStrToDate(text); });
    const QDate date = ReadTyped(text, m_mode);
    return HasDate(date) && Allows(date) ? std::optional(date) : std::nullopt;
}

bool TKRVDateEdit::Allows(const QDate &date) const
{
    return !OnSelectDate || Guarded("TKRVDateEdit.OnSelectDate", nullptr, false, [&] { return OnSelectDate(date); });
}

QDate TKRVDateEdit::Date() const
{
    // The field's own text is not parsed again, since a format may order the parts in a way that
    // ReadTyped would misread. Typed text that is no date gives the last m_date.
    if (text().isEmpty() || text() == Shown(m_date))
        return m_date;
    return Read(text()).value_or(m_date);
}

void TKRVDateEdit::SetDate(const QDate &date)
{
    // Needed although textChanged does the same: setting a text that already stands there emits
    // nothing.
    m_refused.clear();
    if (!HasDate(date)) {
        clear();
        return;
    }
    // 2019-03-05 becomes 2019-03-01 for months and 2019-01-01 for years. Stored before setText, so
    // that slots of textChanged find text and date in step.
    m_date = QDate(date.year(), m_mode == cmYears ? 1 : date.month(), m_mode == cmDays ? date.day() : 1);
    setText(Shown(m_date));
}

void TKRVDateEdit::SetDateFmt(const QString &format)
{
    // Read before the format changes, or the text on display would no longer match Shown(m_date)
    // and would be parsed like a typed one.
    const QDate date = Date();
    m_format = format;
    SetDate(date);
}

void TKRVDateEdit::SetCalendarMode(TCalendarMode mode)
{
    if (mode == m_mode)
        return;
    const QDate date = Date();
    m_mode = mode;
    m_format = mode == cmDays ? QStringLiteral("yyyy.m.d")
        : mode == cmMonths    ? QStringLiteral("yyyy.m")
                              : QStringLiteral("yyyy");
    SetDate(date);
}

QString TKRVDateEdit::ContentText() const
{
    return text().isEmpty() ? QString() : Date().toString(QStringLiteral("yyyyMMdd"));
}

QSize TKRVDateEdit::sizeHint() const
{
    return {130, QLineEdit::sizeHint().height()};
}

void TKRVDateEdit::TidyText()
{
    if (isReadOnly() || text().isEmpty() || text() == Shown(m_date))
        return;
    const QString typed = text();
    const std::optional<QDate> date = Read(typed);
    SetDate(date.value_or(QDate()));
    // Filled last, because SetDate and the text change it causes clear it. The field is empty by
    // then, so a second TidyText returns early and keeps it.
    if (!date)
        m_refused = typed;
}

QString TKRVDateEdit::TakeRefused()
{
    TidyText(); // the field may still be in use
    return std::exchange(m_refused, {});
}

void TKRVDateEdit::focusInEvent(QFocusEvent *event)
{
    QLineEdit::focusInEvent(event);
    // Stays set when the click that brought the focus hit the glyph; mousePressEvent drops it when
    // the click hit the text.
    m_entering = event->reason() == Qt::MouseFocusReason;
    if (event->reason() != Qt::ActiveWindowFocusReason)
        m_refused.clear(); // whoever comes back sees that the field is empty
    UpdateGlyph();
}

void TKRVDateEdit::focusOutEvent(QFocusEvent *event)
{
    // A popup such as the context menu borrows the focus; half-typed text must survive that.
    if (event->reason() != Qt::PopupFocusReason)
        TidyText();
    QLineEdit::focusOutEvent(event);
    UpdateGlyph();
}

void TKRVDateEdit::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Down || event->key() == Qt::Key_F4)
        OpenCalendar();
    else
        QLineEdit::keyPressEvent(event);
}

void TKRVDateEdit::mousePressEvent(QMouseEvent *event)
{
    m_entering = false; // the click went into the text
    UpdateGlyph();
    QLineEdit::mousePressEvent(event);
}

void TKRVDateEdit::changeEvent(QEvent *event)
{
    QLineEdit::changeEvent(event);
    if (event->type() == QEvent::ReadOnlyChange)
        m_glyph->setVisible(!isReadOnly());
}

void TKRVDateEdit::initStyleOption(QStyleOptionFrame *option) const
{
    QLineEdit::initStyleOption(option);
    if (m_calendar && m_calendar->isVisible())
        option->state |= QStyle::State_HasFocus;
}

void TKRVDateEdit::UpdateGlyph()
{
    const bool clears = hasFocus() && !m_entering && !text().isEmpty();
    m_glyph->setIcon(
        Look::Icon(clears ? QStringLiteral("clear") : QStringLiteral("calendar"), QColor(Look::TextMuted)));
    m_glyph->setToolTip(clears ? QStringLiteral("清空") : QStringLiteral("选择日期"));
}

void TKRVDateEdit::GlyphClicked()
{
    // The click that enters the field by its glyph opens the calendar; exchange drops the mark, so
    // that a further click can clear the text.
    if (hasFocus() && !std::exchange(m_entering, false) && !text().isEmpty())
        clear();
    else
        OpenCalendar();
}

void TKRVDateEdit::OpenCalendar()
{
    if (isReadOnly() || !isEnabled())
        return;
    if (!m_calendar) {
        m_calendar = new TKRVCalendarForm(this);
        m_calendar->CanSelect = [this](const QDate &date) { return Allows(date); };
        m_calendar->DrawCaption = [this](QPainter *painter, const QRect &rect, const TCalendarData &cell) {
            return OnDrawDateCaption && Guarded("TKRVDateEdit.OnDrawDateCaption", nullptr, false, [&] {
                       return OnDrawDateCaption(painter, rect, cell);
                   });
        };
        connect(m_calendar, &DropDown::Closed, this, &TKRVDateEdit::CalendarClosed);
    }
    // Kept before SetDate rewrites the text, since cancelling must bring back even an empty or
    // half-typed one.
    m_textBefore = text();
    SetDate(text().isEmpty()              ? QDate::currentDate()
                : text() == Shown(m_date) ? m_date
                                          : Read(text()).value_or(QDate::currentDate()));
    m_calendar->Calendar()->SetCalendarMode(m_mode);
    m_calendar->Calendar()->SetDate(m_date);
    m_calendar->Open();
    m_calendar->setFocus();
}

void TKRVDateEdit::CalendarClosed(bool cancelled)
{
    const QDate date = m_calendar->Calendar()->Date();
    // With OnCalendarFormHide the picked date goes to the handler alone; the field keeps the date
    // it opened with unless the handler sets another.
    if (cancelled)
        setText(m_textBefore);
    else if (OnCalendarFormHide)
        Guarded("TKRVDateEdit.OnCalendarFormHide", nullptr, false, [&] { return OnCalendarFormHide(date), true; });
    else
        SetDate(date);
    setFocus();
}
