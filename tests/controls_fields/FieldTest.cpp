/*
 * Checks what the input fields have in common: how Enter moves the focus on, when the balloon with
 * an error shows and where, and which properties can be set by name. Most tests put fields into a
 * Form, show it and then move the focus, because a balloon depends on an error as well as on the
 * focus. Balloon looks the hint up afresh for each check, so it follows hints that come and go.
 */
#include "Form.h"
#include "controls/fields/GuideButton.h"
#include "controls/fields/KRVCheckBox.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVRadioButton.h"
#include "controls/fields/KRVSpeedButton.h"

#include <gtest/gtest.h>

namespace {

// Gives null for a balloon that was never made as well as for one that is hidden, so callers can't
// tell these apart. The balloon is a child object of its field.
TControlMsgHint *Balloon(QWidget *field)
{
    auto *balloon = field->findChild<TControlMsgHint *>();
    return balloon && balloon->isVisible() ? balloon : nullptr;
}

} // namespace

TEST(FieldTest, EnterMovesOnFromEveryFieldAfterTheFormSawIt)
{
    Form form;
    auto *edit = form.Add<TKRVEdit>("姓名");
    auto *combo = form.Add<TKRVComboBox>("性别");
    auto *check = form.Add<TKRVCheckBox>("残疾");
    auto *radio = form.Add<TKRVRadioButton>("境内");
    auto *last = form.Add<TKRVEdit>("备注");
    last->SetTabOnEnter(false);
    int entered = 0;
    QObject::connect(edit, &QLineEdit::returnPressed, [&] { ++entered; });
    form.Show();
    edit->setFocus();
    // Five presses for four moves: the last field has TabOnEnter off, so the fifth leaves the
    // focus where it is.
    for (QWidget *next : std::initializer_list<QWidget *>{combo, check, radio, last, last}) {
        QTest::keyClick(form.focusWidget(), Qt::Key_Return);
        // Lets a move of the focus that was queued take place before it is checked.
        QApplication::processEvents();
        EXPECT_EQ(form.focusWidget(), next);
    }
    EXPECT_EQ(entered, 1);
    // Return went through the check box on its way and must not have ticked it.
    EXPECT_FALSE(check->isChecked());
}

TEST(FieldTest, EnterInAFieldDoesNotPressTheDefaultButton)
{
    QDialog dialog;
    TKRVEdit edit(&dialog);
    QPushButton save("保存", &dialog);
    save.setDefault(true);
    int saved = 0;
    QObject::connect(&save, &QPushButton::clicked, [&] { ++saved; });
    dialog.show();
    edit.setFocus();
    QTest::keyClick(&edit, Qt::Key_Return);
    QApplication::processEvents();
    EXPECT_EQ(saved, 0);
    // The first Return only brought the focus to the button; it takes a second one to press it.
    EXPECT_EQ(dialog.focusWidget(), &save);
    QTest::keyClick(&save, Qt::Key_Return);
    EXPECT_EQ(saved, 1);
}

TEST(FieldTest, AnErrorShowsWhileTheFieldIsInUse)
{
    Form form;
    auto *edit = form.Add<TKRVEdit>("手机号码");
    auto *other = form.Add<TKRVEdit>("备注");
    edit->SetCustomedHintText("手机号码不正确");
    form.Show();
    // The field is marked as wrong even without the focus; only the balloon waits for it.
    EXPECT_TRUE(Look::HasError(edit));
    EXPECT_EQ(Balloon(edit), nullptr);

    edit->setFocus();
    // Asserted, since the next lines use the pointer.
    ASSERT_NE(Balloon(edit), nullptr);
    EXPECT_EQ(Balloon(edit)->Text(), "手机号码不正确");
    form.Save("field-error");
    const QPoint place = Balloon(edit)->pos();
    EXPECT_EQ(place, edit->mapToGlobal(QPoint(0, edit->height())));
    form.move(form.pos() + QPoint(30, 20));
    EXPECT_EQ(Balloon(edit)->pos(), place + QPoint(30, 20));

    // A new text reaches the balloon that is already open, without another change of focus.
    edit->SetCustomedHintText("手机号码应为 11 位数字");
    EXPECT_EQ(Balloon(edit)->Text(), "手机号码应为 11 位数字");
    other->setFocus();
    EXPECT_EQ(Balloon(edit), nullptr);
    edit->setFocus();
    // htNull takes away both the balloon and the error mark, although the field still has the
    // focus.
    edit->SetCustomedHintType(htNull);
    EXPECT_EQ(Balloon(edit), nullptr);
    EXPECT_FALSE(Look::HasError(edit));
}

TEST(FieldTest, TheBalloonGivesWayToAList)
{
    Form form;
    auto *combo = form.Add<TKRVComboBox>("性别");
    combo->SetItems("男\r\n女\r\n");
    combo->SetCustomedHintText("请选择性别");
    form.Show();
    combo->setFocus();
    EXPECT_NE(Balloon(combo), nullptr);
    combo->showPopup();
    EXPECT_EQ(Balloon(combo), nullptr);
    combo->hidePopup();
    EXPECT_NE(Balloon(combo), nullptr);
}

TEST(FieldTest, TheBalloonMakesRoomForTheMouse)
{
    Form form;
    auto *edit = form.Add<TKRVEdit>("手机号码");
    edit->SetCustomedHintText("手机号码不正确");
    form.Show();
    edit->setFocus();
    ASSERT_NE(Balloon(edit), nullptr);
    QMouseEvent move(QEvent::MouseMove, QPointF(40, 20), QPointF(), Qt::NoButton, {}, {}); // to the field below
    QApplication::sendEvent(Balloon(edit), &move);
    EXPECT_EQ(Balloon(edit), nullptr);
}

TEST(FieldTest, TheBalloonFindsItsPlaceOnTheScreen)
{
    const QRect screen = QGuiApplication::primaryScreen()->availableGeometry();
    QWidget owner;
    TControlMsgHint hint(&owner);
    hint.Popup(QRect(100, 100, 200, 32), "错误");
    // Directly below the field: 100 + 32 = 132. The hint is 292 wide though the field has only
    // 200, while the 400 of the next field widens it to 400.
    EXPECT_EQ(hint.geometry().topLeft(), QPoint(100, 132));
    EXPECT_EQ(hint.width(), 292);
    hint.Popup(QRect(100, 100, 400, 32), "错误", adBottom, 2, 8);
    EXPECT_EQ(hint.width(), 400);
    // Now it is above the field: 2 to the left gives 98, and a gap of 8 ends it before 92.
    // QRect::bottom() is the last row inside, hence 91.
    EXPECT_EQ(hint.geometry().bottomLeft(), QPoint(98, 91));
    // In the lower right corner there is room neither below nor to the right, so it moves left and
    // ends above the top of the field.
    hint.Popup(QRect(screen.right() - 50, screen.bottom() - 40, 50, 32), "错误");
    EXPECT_LE(hint.geometry().right(), screen.right());
    EXPECT_LT(hint.geometry().bottom(), screen.bottom() - 40);
    // The height with a single line of text. 200 characters have to wrap, which makes it more than
    // three times as high.
    const int lines = hint.height();
    hint.Popup(QRect(100, 100, 200, 32), QString(200, u'错'));
    EXPECT_GT(hint.height(), 3 * lines);
}

TEST(FieldTest, SpaceTogglesACheckBoxOnce)
{
    Form form;
    auto *check = form.Add<TKRVCheckBox>("残疾");
    form.Show();
    check->setFocus();
    // Press and release together count once; toggling on both would leave the box unticked.
    QTest::keyClick(check, Qt::Key_Space);
    EXPECT_TRUE(check->isChecked());
    EXPECT_EQ(check->ContentText(), "是");
    QTest::keyClick(check, Qt::Key_Space);
    EXPECT_FALSE(check->isChecked());
}

// Form files set these by name and number; a property that doesn't exist would be lost without a word.
TEST(FieldTest, FormFilesCanSetWhatFormsNeed)
{
    TKRVEdit edit;
    TKRVDateEdit date;
    TKRVSpeedButton button;
    TGuideButton step;
    struct Case {
        QObject *control;
        const char *name;
        QVariant value;
    };
    const Case cases[] = {
        {&edit, "ExtraTag", "XM"},
        {&edit, "TabOnEnter", false},
        {&edit, "InputStyle", TKRVEdit::ISNumber},
        {&edit, "DecimalLength", 2},
        {&edit, "SideLines", int(TKRVEdit::SL_TOP | TKRVEdit::SL_LEFT)},
        {&date, "CalendarMode", cmMonths},
        {&date, "DateFmt", "yyyy-mm"},
        {&button, "ButtonKind", TKRVSpeedButton::mbkCancel},
        {&button, "ButtonSize", TKRVSpeedButton::bsMedium},
        {&step, "GuideStyleIndex", 0},
    };
    for (const Case &sample : cases)
        EXPECT_TRUE(sample.control->setProperty(sample.name, sample.value)) << sample.name;
    // The edit was never given a text: number style and two decimals alone make it show \"0.00\".
    EXPECT_EQ(edit.text(), "0.00");
    EXPECT_EQ(edit.SideLines(), TKRVEdit::SL_TOP | TKRVEdit::SL_LEFT);
    EXPECT_EQ(date.CalendarMode(), cmMonths);
    EXPECT_EQ(button.ButtonKind(), TKRVSpeedButton::mbkCancel);
    EXPECT_EQ(button.width(), 88);
}
