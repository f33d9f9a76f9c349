/*
 * Types, sets and picks dates in a date field and checks its text and its Date(). Typed text is
 * read as it is entered and brought into the field's format on leaving; what is no date leaves the
 * field empty and can be asked for once with TakeRefused. The calendar is a popup whose grid, its
 * focus proxy, takes the keys and the clicks on cells. The last test works on the calendar's data
 * alone, without a form.
 */
#include "controls/fields/KRVDateEdit.h"
#include "Form.h"
#include "controls/fields/KRVEdit.h"
#include "frame/PropertyText.h"

#include <QToolButton>

#include <gtest/gtest.h>

namespace {

// What Date() returns for a field without a date; SetDate takes it to clear the field.
const QDate Empty = PropertyText::ClearedDate;

QWidget *Popup()
{
    return QApplication::activePopupWidget();
}

// Needs an open popup. QTest sends a key straight to the widget it is given, so the focus proxy
// has to be looked up here.
void Press(Qt::Key key)
{
    QTest::keyClick(Popup()->focusProxy() ? Popup()->focusProxy() : Popup(), key);
}

} // namespace

TEST(KRVDateEditTest, ReadsWhatPeopleType)
{
    struct Case {
        TCalendarMode mode;
        const char *format, *typed, *shown;
        QDate date;
    };
    // The separators typed need not be those of the format, which decides how the date is shown.
    // 24 is read as 2024. Days that don't exist, the year 1850 and an oversized year give no date.
    // Where the field asks for a month or a year, the date is its first day: 2019.3 becomes 1
    // March 2019.
    const Case cases[] = {
        {cmDays, "yyyy.m.d", "2019.3.5", "2019.3.5", {2019, 3, 5}},
        {cmDays, "yyyy-mm-dd", "2019/3/5", "2019-03-05", {2019, 3, 5}},
        {cmDays, "yyyy-mm-dd", "２０１９0305", "2019-03-05", {2019, 3, 5}},
        {cmDays, "yyyy-mm-dd", "2019/3/5 0:00", "2019-03-05", {2019, 3, 5}},
        {cmDays, "yyyy-mm-dd", "2018年7月17日", "2018-07-17", {2018, 7, 17}},
        {cmDays, "yyyy.mm.dd", "20240229", "2024.02.29", {2024, 2, 29}},
        {cmDays, "yyyy.m.d", "24-1-5", "2024.1.5", {2024, 1, 5}},
        {cmDays, "yyyy.m.d", "2023.2.29", "", Empty},
        {cmDays, "yyyy.m.d", "2023.13.1", "", Empty},
        {cmDays, "yyyy.m.d", "abc", "", Empty},
        {cmDays, "yyyy.m.d", "1850.1.1", "", Empty},
        {cmDays, "yyyy.m.d", "99999999999.1.1", "", Empty},
        {cmMonths, "yyyy-mm", "2019.3", "2019-03", {2019, 3, 1}},
        {cmMonths, "yyyy-mm", "201912", "2019-12", {2019, 12, 1}},
        {cmYears, "yyyy", "2019年", "2019", {2019, 1, 1}},
    };
    Form form;
    auto *edit = form.Add<TKRVDateEdit>("日期");
    auto *next = form.Add<TKRVEdit>("备注");
    form.Show();
    EXPECT_EQ(edit->Date(), QDate::currentDate());
    for (const Case &sample : cases) {
        SCOPED_TRACE(sample.typed);
        edit->SetCalendarMode(sample.mode);
        edit->SetDateFmt(sample.format);
        // Emptied so that the sample isn't mixed with the text or date of the one before.
        edit->SetDate(QDate());
        edit->setFocus();
        for (const QChar character : QString::fromUtf8(sample.typed))
            QTest::sendKeyEvent(QTest::Click, edit, Qt::Key_unknown, QString(character), Qt::NoModifier);
        EXPECT_EQ(edit->Date(), sample.date) << "while typing";
        QTest::keyClick(edit, Qt::Key_Return);
        QApplication::processEvents();
        EXPECT_EQ(form.focusWidget(), next);
        EXPECT_EQ(edit->text(), QString::fromUtf8(sample.shown));
        EXPECT_EQ(edit->Date(), sample.date);
    }
}

TEST(KRVDateEditTest, TellsOnceWhatIsNoDate)
{
    Form form;
    auto *const edit = form.Add<TKRVDateEdit>("日期");
    // Gives Tab another field to go to.
    form.Add<TKRVEdit>("备注");
    form.Show();
    const auto leave = [&] { QTest::keyClick(edit, Qt::Key_Tab); };
    // In the first two cases the user hasn't yet seen the text vanish, so it is reported, even
    // while the field still has focus. In the others the user came back to the empty field or
    // deleted the text, or the form set the field anew, so nothing is left to tell.
    const struct {
        const char *name;
        std::function<void()> then;
        QString told;
    } cases[] = {
        {"left", leave, "2026-13-01"},
        {"still in use", [] {}, "2026-13-01"},
        {"seen to be empty", [&] { leave(), edit->setFocus(Qt::BacktabFocusReason), leave(); }, ""},
        {"emptied by the user", [&] { edit->selectAll(), QTest::keyClick(edit, Qt::Key_Delete), leave(); }, ""},
        {"emptied by the form", [&] { leave(), edit->SetDate({}); }, ""},
    };
    for (const auto &[name, then, told] : cases) {
        edit->setFocus();
        edit->clear();
        QTest::keyClicks(edit, "2026-13-01");
        then();
        EXPECT_EQ(edit->TakeRefused(), told) << name;
        // Asking takes the refused text away, so a second call finds none.
        EXPECT_EQ(edit->TakeRefused(), "") << name;
        EXPECT_EQ(edit->text(), "") << name;
    }
}

TEST(KRVDateEditTest, ADateSetByTheFormReplacesWhatWasTyped)
{
    Form form;
    auto *edit = form.Add<TKRVDateEdit>("日期");
    form.Show();
    edit->setFocus();
    edit->selectAll();
    QTest::keyClicks(edit, "2019.3.5");
    // The typed text hasn't been left yet and must not win over the date from the form.
    edit->SetDate(QDate(2020, 1, 31));
    EXPECT_EQ(edit->text(), "2020.1.31");
    EXPECT_EQ(edit->Date(), QDate(2020, 1, 31));
    edit->SetDate(Empty);
    EXPECT_EQ(edit->text(), "");
    EXPECT_EQ(edit->Date(), Empty);
    EXPECT_EQ(edit->ContentText(), "");
}

TEST(KRVDateEditTest, PicksInTheCalendarByKeyboard)
{
    Form form;
    auto *edit = form.Add<TKRVDateEdit>("日期");
    form.Show();
    edit->SetDate(QDate(2024, 1, 31));
    edit->setFocus();
    QTest::keyClick(edit, Qt::Key_Down);
    ASSERT_NE(Popup(), nullptr);
    // February has no 31st, so the day becomes the 29th, the last one in 2024, and Right then
    // leads to 1 March.
    Press(Qt::Key_PageDown);
    form.Save("date-days");
    Press(Qt::Key_Right);
    Press(Qt::Key_Return);
    EXPECT_EQ(Popup(), nullptr);
    EXPECT_EQ(edit->text(), "2024.3.1");
    EXPECT_EQ(form.focusWidget(), edit);

    QTest::keyClick(edit, Qt::Key_Down);
    Press(Qt::Key_PageDown);
    Press(Qt::Key_Escape);
    EXPECT_EQ(edit->text(), "2024.3.1");
}

TEST(KRVDateEditTest, PicksInTheCalendarByMouse)
{
    Form form;
    auto *edit = form.Add<TKRVDateEdit>("日期");
    edit->SetDate(QDate(2018, 7, 17));
    QDate refused(2017, 3, 18);
    // Returning false refuses the day, and the calendar stays open for another choice.
    edit->OnSelectDate = [&](const QDate &date) { return date != refused; };
    form.Show();
    auto *glyph = edit->findChild<QToolButton *>();
    QTest::mouseClick(glyph, Qt::LeftButton);
    ASSERT_NE(Popup(), nullptr);

    const auto clickCaption = [](const QString &caption) {
        for (auto *button : Popup()->findChildren<QToolButton *>()) {
            if (button->text() == caption)
                return QTest::mouseClick(button, Qt::LeftButton);
        }
        FAIL() << caption.toStdString();
    };
    // Clicks the middle of a cell counted from 0: column 2 of 4 lies at 5/8 of the width.
    // Multiplying before dividing keeps the integer arithmetic from rounding the fraction to 0.
    const auto clickCell = [](int column, int row, int columns, int rows) {
        QWidget *grid = Popup()->focusProxy();
        QTest::mouseClick(
            grid, Qt::LeftButton, {},
            QPoint(grid->width() * (2 * column + 1) / (2 * columns), grid->height() * (2 * row + 1) / (2 * rows)));
        QApplication::processEvents();
    };
    clickCaption("2018年");
    QApplication::processEvents();
    form.Save("date-years");
    // The twelve cells hold 2010 to 2019, so cell 7 is 2017 and cells 10 and 11 are empty. A click
    // on an empty one must leave the years on display.
    clickCell(3, 2, 4, 3); // one of the two cells that stay empty
    clickCell(3, 1, 4, 3); // 2017
    form.Save("date-months");
    clickCell(2, 0, 4, 3); // March
    // March 2017 starts on a Wednesday, so the grid begins with 26 February: cell 35 is 2 April,
    // cell 20 is 18 March and cell 21 is 19 March. A day of the neighbouring month must not close
    // the calendar.
    clickCell(0, 5, 7, 6); // a day of April
    ASSERT_NE(Popup(), nullptr);
    clickCell(6, 2, 7, 6); // the 18th is refused
    ASSERT_NE(Popup(), nullptr);
    clickCell(0, 3, 7, 6);
    EXPECT_EQ(Popup(), nullptr);
    EXPECT_EQ(edit->text(), "2017.3.19");

    QTest::mouseClick(glyph, Qt::LeftButton); // in a field in use it clears
    EXPECT_EQ(edit->text(), "");
    EXPECT_EQ(edit->Date(), Empty);
    // In an empty field the same button enters today's date and opens the calendar.
    QTest::mouseClick(glyph, Qt::LeftButton);
    EXPECT_EQ(edit->Date(), QDate::currentDate());
    QTest::mouseClick(Popup(), Qt::LeftButton, {}, QPoint(-5, -5));
    EXPECT_EQ(Popup(), nullptr);

    edit->setReadOnly(true);
    edit->OpenCalendar();
    EXPECT_EQ(Popup(), nullptr);
}

TEST(KRVDateEditTest, TheCalendarStaysOnTheScreen)
{
    Form form;
    auto *edit = form.Add<TKRVDateEdit>("日期");
    const QRect screen = QGuiApplication::primaryScreen()->availableGeometry();
    form.Show();
    // In the bottom right corner there is no room below the field, so the calendar has to open
    // above it.
    form.move(screen.right() - form.width(), screen.bottom() - form.height());
    edit->OpenCalendar();
    EXPECT_TRUE(screen.contains(Popup()->geometry()));
    EXPECT_LT(Popup()->geometry().bottom(), edit->mapToGlobal(QPoint()).y());
    Popup()->hide();
}

TEST(CalendarInfoTest, MarksTodayOnlyWhereItIs)
{
    const QDate today = QDate::currentDate();
    const auto marked = [](const TCalendarInfo &calendar) {
        QList<QDate> days;
        for (const TCalendarData &cell : calendar.Cells()) {
            if (cell.Today)
                days += cell.Date;
        }
        return days;
    };
    TCalendarInfo calendar;
    EXPECT_EQ(marked(calendar), QList<QDate>{today});
    // Three months on and not one, since a grid also shows days of the neighbouring months and
    // today could be among them.
    calendar.SetDate(today.addMonths(3));
    EXPECT_TRUE(marked(calendar).isEmpty());
    calendar.SetViewMode(cmMonths);
    calendar.SetDate(today.addYears(-1));
    EXPECT_TRUE(marked(calendar).isEmpty());
    calendar.NextYear();
    EXPECT_EQ(marked(calendar).size(), 1);

    calendar.SetViewMode(cmDays);
    calendar.SetDate(QDate(2023, 10, 20)); // begins on a Sunday: a whole week of September leads
    EXPECT_EQ(calendar.Cells()[0].Date, QDate(2023, 9, 24));
    // 1 November 2023 is a Wednesday, so three days of October lead.
    calendar.SetDate(QDate(2023, 11, 20));
    EXPECT_EQ(calendar.Cells()[0].Date, QDate(2023, 10, 29));
}
