/*
 * Enters amounts and texts by key, paste and input method and checks what the field makes of them.
 * In number fields keys are filtered one by one, whereas a paste is accepted or refused as a
 * whole. Losing focus turns the plain number into its finished form with decimals and sign, and
 * gaining it takes the sign off again. A validator set on the field limits further what can be
 * typed.
 */
#include "controls/fields/KRVEdit.h"
#include "Form.h"

#include <QClipboard>
#include <QRegularExpressionValidator>

#include <gtest/gtest.h>

namespace {

// Sends the characters as separate keys, so the filter sees them one after another. Key_unknown
// with a text also carries characters such as 一.
void Retype(QWidget *edit, const QString &text)
{
    QTest::keyClick(edit, Qt::Key_A, Qt::ControlModifier);
    QTest::keyClick(edit, Qt::Key_Delete);
    for (const QChar character : text)
        QTest::sendKeyEvent(QTest::Click, edit, Qt::Key_unknown, QString(character), Qt::NoModifier);
}

} // namespace

TEST(KRVEditTest, NumbersAreFilteredWhileTypedAndFormattedOnLeaving)
{
    struct Case {
        TKRVEdit::TInputStyle style;
        const char *typed, *left, *entered;
        double value;
    };
    // ISNumber drops the minus, letters and a second point, so -1a2.3.4一 becomes 12.34, and it
    // stops after 14 digits before the point. Rounding is decimal: 1.005 gives 1.01, although the
    // nearest double lies just below it. IsFloat takes a minus at the start, and -0.001 becomes
    // 0.00 without a sign.
    const Case cases[] = {
        {TKRVEdit::ISNumber, "1234.5", "1234.50", "1234.50", 1234.5},
        {TKRVEdit::ISNumber, "1.005", "1.01", "1.01", 1.01},
        {TKRVEdit::ISNumber, "-1a2.3.4一", "12.34", "12.34", 12.34},
        {TKRVEdit::ISNumber, "1234567890123.45", "1234567890123.45", "1234567890123.45", 1234567890123.45},
        {TKRVEdit::ISNumber, "99999999999999.97", "99999999999999.97", "99999999999999.97", 99999999999999.97},
        {TKRVEdit::ISNumber, "99999999999999.995", "100000000000000.00", "100000000000000.00", 1e14},
        {TKRVEdit::ISNumber, "6222021001999999999", "62220210019999.00", "62220210019999.00", 62220210019999},
        {TKRVEdit::IsCurrency, "12", "￥12.00", "12.00", 12},
        {TKRVEdit::ISPercent, "", "0.00%", "0.00", 0},
        {TKRVEdit::ISPercent, "7.125", "7.13%", "7.13", 7.13},
        {TKRVEdit::IsFloat, "-5-.5", "-5.50", "-5.50", -5.5},
        {TKRVEdit::IsFloat, "-0.001", "0.00", "0.00", 0},
        {TKRVEdit::IsFloat, "-", "0.00", "0.00", 0},
    };
    Form form;
    auto *edit = form.Add<TKRVEdit>("金额");
    auto *next = form.Add<TKRVEdit>("备注");
    form.Show();
    for (const Case &sample : cases) {
        SCOPED_TRACE(sample.typed);
        // Neighbouring samples often share a style; the way through ISText gives each of them a
        // real change of style.
        edit->SetInputStyle(TKRVEdit::ISText);
        edit->SetInputStyle(sample.style);
        edit->SetDecimalLength(2);
        edit->setFocus();
        Retype(edit, QString::fromUtf8(sample.typed));
        next->setFocus();
        EXPECT_EQ(edit->text(), QString::fromUtf8(sample.left));
        // Value() is the rounded number on display, 7.13 for 7.125, not the one typed.
        EXPECT_DOUBLE_EQ(edit->Value(), sample.value);
        edit->setFocus();
        EXPECT_EQ(edit->text(), QString::fromUtf8(sample.entered));
    }
}

TEST(KRVEditTest, ARefusedPasteChangesNeitherTheFieldNorTheClipboard)
{
    struct Case {
        QString pasted, result;
    };
    // Commas go where they group thousands, so 12,345.6 is a number, but 1,5 is refused and
    // doesn't become 15. Blanks and line ends around the number and wide digits are accepted. A
    // refused paste leaves the 7.00 set before it.
    const Case cases[] = {
        {"12a", "7.00"},         {"三十", "7.00"},   {"1.2.3", "7.00"},         {QString(10'000, u'9'), "7.00"},
        {" 1234.5\n", "1234.5"}, {"-3.25", "-3.25"}, {"12,345.6\n", "12345.6"}, {"1,5", "7.00"},
        {"１２．５", "12.5"},
    };
    Form form;
    auto *edit = form.Add<TKRVEdit>("金额");
    edit->SetInputStyle(TKRVEdit::IsFloat);
    edit->SetDecimalLength(2);
    form.Show();
    edit->setFocus();
    for (const Case &sample : cases) {
        SCOPED_TRACE(sample.pasted.left(20).toStdString());
        edit->SetValue(7);
        edit->selectAll();
        QApplication::clipboard()->setText(sample.pasted);
        QTest::keyClick(edit, Qt::Key_V, Qt::ControlModifier);
        EXPECT_EQ(edit->text(), sample.result);
        EXPECT_EQ(QApplication::clipboard()->text(), sample.pasted);
    }
    // A percent or yuan sign is taken off, even in IsFloat, which shows none itself.
    const std::pair<TKRVEdit::TInputStyle, const char *> withSign[] = {
        {TKRVEdit::ISPercent, "7.5%"}, {TKRVEdit::IsCurrency, "￥7.5"}, {TKRVEdit::IsFloat, "¥7.5"}};
    for (const auto &[style, pasted] : withSign) {
        edit->SetInputStyle(style);
        edit->selectAll();
        QApplication::clipboard()->setText(QString::fromUtf8(pasted));
        QTest::keyClick(edit, Qt::Key_V, Qt::ControlModifier);
        EXPECT_EQ(edit->text(), "7.5");
    }
    edit->SetValue(7);
    // Composed text arrives as an input method event and not as keys, so it has to be checked on
    // that way too.
    QInputMethodEvent composed;
    composed.setCommitString("三十");
    QApplication::sendEvent(edit, &composed);
    EXPECT_EQ(edit->text(), "7.00");

    edit->SetInputStyle(TKRVEdit::ISText);
    edit->setMaxLength(250);
    // Plain text that is too long isn't refused but cut to the 250 characters allowed.
    QApplication::clipboard()->setText(QString(10'000, u'税'));
    QTest::keyClick(edit, Qt::Key_V, Qt::ControlModifier);
    EXPECT_EQ(edit->text(), QString(250, u'税'));
    edit->clear();
    QApplication::clipboard()->setText("6222 0200\n"); // a cell of a sheet
    // The line end goes, while the blank inside stays.
    edit->paste();
    EXPECT_EQ(edit->text(), "6222 0200");
}

TEST(KRVEditTest, ReadOnlyAmountsStayAsTheFormWroteThem)
{
    Form form;
    auto *edit = form.Add<TKRVEdit>("小计");
    edit->SetInputStyle(TKRVEdit::IsCurrency);
    edit->setReadOnly(true);
    edit->setText("￥1,234.50");
    form.Show();
    // Entering and leaving would reformat an editable amount; here the comma must survive both,
    // and the paste must do nothing.
    edit->setFocus();
    QApplication::clipboard()->setText("5");
    QTest::keyClick(edit, Qt::Key_V, Qt::ControlModifier);
    form.Add<TKRVEdit>("备注")->setFocus();
    EXPECT_EQ(edit->text(), "￥1,234.50");
}

TEST(KRVEditTest, TheFirstClickSelectsAllAndTheNextOnePlacesTheCursor)
{
    Form form;
    auto *edit = form.Add<TKRVEdit>("金额");
    auto *next = form.Add<TKRVEdit>("备注");
    edit->setText("1234.50");
    form.Show();
    // In the second round the form has already focused the field and selected its text. The first
    // click must still leave everything selected, where an ordinary line edit would drop the
    // selection.
    for (const bool byForm : {false, true}) {
        if (byForm) {
            edit->setFocus(); // as a form does that leads on to the amount
            edit->selectAll();
        }
        QTest::mouseClick(edit, Qt::LeftButton, {}, QPoint(20, 16));
        EXPECT_EQ(edit->selectedText(), "1234.50");
        QTest::mouseClick(edit, Qt::LeftButton, {}, QPoint(20, 16));
        EXPECT_FALSE(edit->hasSelectedText());
        next->setFocus();
    }
}

TEST(KRVEditTest, AnAmountTypedBeforeTheOldOneKeepsItsDecimals)
{
    struct Case {
        const char *old;
        int place;
        const char *typed, *value;
    };
    // A point typed before the old one starts new decimals, and the old rest goes: 5000.5 in front
    // of 88.99 gives 5000.50. Digits typed behind the point take the place of old ones, so 33 at
    // place 2 of 0.00 gives 0.33. A point at the end of 1234.50 changes nothing, and 。 counts as a
    // point.
    const Case cases[] = {
        {"0.00", 0, "5000.33", "5000.33"}, {"0.00", 1, "5000.33", "5000.33"}, {"88.99", 0, "5000.5", "5000.50"},
        {"0.00", 2, "33", "0.33"},         {"1234.50", 7, ".", "1234.50"},    {"0.00", 0, "5000。33", "5000.33"},
        {"1234.56", 6, "7", "1234.57"},
    };
    Form form;
    auto *edit = form.Add<TKRVEdit>("收入");
    edit->SetInputStyle(TKRVEdit::ISNumber);
    edit->SetDecimalLength(2);
    form.Show();
    const QRegularExpressionValidator twoDecimals(QRegularExpression("[0-9]{0,14}(\\.[0-9]{0,2})?"));
    const QRegularExpressionValidator manyDecimals(QRegularExpression("[0-9]{0,14}(\\.[0-9]{0,15})?"));
    for (const QValidator *validator : {&twoDecimals, &manyDecimals}) {
        edit->setValidator(validator);
        for (const Case &sample : cases) {
            if (validator == &manyDecimals && sample.place > 2)
                continue; // one more decimal only rounds
            SCOPED_TRACE(std::string(sample.old) + " " + sample.typed);
            edit->SetNumberText(sample.old);
            edit->setFocus();
            edit->setCursorPosition(sample.place);
            for (const QChar character : QString::fromUtf8(sample.typed))
                QTest::sendKeyEvent(QTest::Click, edit, Qt::Key_unknown, QString(character), Qt::NoModifier);
            // Read while the field still has focus, so the two decimals don't depend on leaving
            // it.
            EXPECT_EQ(edit->NumberText(), sample.value);
            edit->clearFocus();
        }
    }
    edit->setFocus();
    edit->selectAll();
    for (const char *committed : {"５０", "。", "３"}) { // by an input method, in its wide form
        QInputMethodEvent composed;
        composed.setCommitString(QString::fromUtf8(committed));
        QApplication::sendEvent(edit, &composed);
    }
    EXPECT_EQ(edit->NumberText(), "50.30");
    QTest::mouseDClick(edit, Qt::LeftButton);
    EXPECT_EQ(edit->selectedText(), edit->text());
}

TEST(KRVEditTest, AFieldOfWholeNumbersTakesNoDecimals)
{
    Form form;
    auto *edit = form.Add<TKRVEdit>("天数");
    edit->SetInputStyle(TKRVEdit::ISNumber);
    edit->setValidator(new QRegularExpressionValidator(QRegularExpression("[0-9]{0,3}"), edit));
    form.Show();
    edit->setFocus();
    edit->selectAll();
    // The refused point voids the digit after it as well; otherwise 12.5 would become 125, which
    // the validator's three digits allow. Backspace ends this, so the next 5 counts again and
    // gives 15.
    QTest::keyClicks(edit, "12.5");
    EXPECT_EQ(edit->text(), "12") << "not 125";
    QTest::keyClick(edit, Qt::Key_Backspace);
    QTest::keyClicks(edit, "5");
    EXPECT_EQ(edit->text(), "15");
    edit->selectAll();
    // The same holds when an input method commits the characters one by one.
    for (const char *committed : {"１", "。", "３"}) {
        QInputMethodEvent composed;
        composed.setCommitString(QString::fromUtf8(committed));
        QApplication::sendEvent(edit, &composed);
    }
    EXPECT_EQ(edit->text(), "1");
}
