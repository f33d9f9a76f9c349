/*
 * Sends mouse, key and wheel events to buttons, a combo box, tabs and a notched panel, and checks
 * the state or signals that follow. Most tests build a Form, add controls, connect counters and
 * show it before any event goes in, since focus and popups need a visible window. Clicks whose
 * timing or late arrival matters are built by hand and sent straight to the control; the rest go
 * through QTest. Two tests look at pixels: one counts those in the accent colour, the other reads
 * a single point through ColourAt.
 */
#include "Form.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVPanelBorderEx.h"
#include "controls/fields/KRVSpeedButton.h"
#include "controls/fields/KRVTabControl.h"
#include "controls/fields/PopMenuControl.h"

#include <QAbstractItemView>
#include <QBoxLayout>
#include <QDialog>
#include <QLabel>
#include <QMenu>
#include <QTabBar>
#include <QWheelEvent>

#include <gtest/gtest.h>

namespace {

// Without DrawWindowBackground, a spot the widget doesn't paint keeps the white of the pixmap. A
// colour other than white therefore means that something was drawn there.
QColor ColourAt(QWidget &widget, const QPoint &position)
{
    QPixmap shown(widget.size());
    shown.fill(Qt::white);
    widget.render(&shown, QPoint(), QRegion(), QWidget::DrawChildren);
    return shown.toImage().pixelColor(position);
}

} // namespace

TEST(SpeedButtonTest, SizesAndGroups)
{
    QWidget panel;
    // The buttons are declared after their parent, so they are destroyed first and the panel
    // doesn't delete them a second time.
    TKRVSpeedButton button(&panel), first(&panel), second(&panel), stranger(&panel);
    button.SetButtonSize(TKRVSpeedButton::bsMedium);
    EXPECT_EQ(button.width(), 88);
    // 100 is neither the 88 of bsMedium nor the 144 of bsLarge, so a size set by hand has to turn
    // the kind into bsCustom.
    button.resize(100, 32);
    EXPECT_EQ(button.ButtonSize(), TKRVSpeedButton::bsCustom);
    button.SetButtonSize(TKRVSpeedButton::bsLarge);
    EXPECT_EQ(button.width(), 144);

    for (TKRVSpeedButton *member : {&first, &second})
        member->SetGroupIndex(1);
    stranger.SetGroupIndex(2);
    // Goes down before the others are clicked: if group 1 reached beyond its own members, the last
    // check of this block would find it up.
    stranger.setChecked(true);
    first.click();
    second.click();
    EXPECT_FALSE(first.isChecked());
    QTest::mouseClick(&first, Qt::LeftButton); // the mouse takes another way
    EXPECT_FALSE(second.isChecked());
    QTest::mouseClick(&second, Qt::LeftButton);
    EXPECT_FALSE(first.isChecked());
    // It is already down, and without AllowAllUp a click on the button that is down leaves it
    // down. With AllowAllUp, the same click below lets it up.
    second.click();
    EXPECT_TRUE(second.isChecked());
    second.AllowAllUp = true;
    second.click();
    EXPECT_FALSE(second.isChecked());
    EXPECT_TRUE(stranger.isChecked());

    TKRVSpeedButton alone; // such as one that unfolds conditions and folds them again
    alone.setCheckable(true);
    // Without a group there is nobody to take over from, so each click just toggles: down, up,
    // down.
    for (const bool isDown : {true, false, true}) {
        alone.click();
        EXPECT_EQ(alone.isChecked(), isDown);
    }
}

TEST(SpeedButtonTest, EnterAndSpaceClick)
{
    Form form;
    auto *button = form.Add<TKRVSpeedButton>("按钮");
    int clicks = 0;
    QObject::connect(button, &QPushButton::clicked, [&] { ++clicks; });
    form.Show();
    // keyClick sends press and release, so a button that reacted to both would count more than 3.
    // Key_Enter is the one on the keypad.
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Enter, Qt::Key_Space})
        QTest::keyClick(button, key);
    EXPECT_EQ(clicks, 3);
}

// Quick clicks and a key that is kept down are one wish, except where they go through pages or rows.
TEST(SpeedButtonTest, StartsItsWorkOnce)
{
    for (const bool isStepper : {false, true}) {
        Form form;
        auto *button = form.Add<TKRVSpeedButton>("报送");
        button->IsStepper = isStepper;
        int starts = 0;
        QObject::connect(button, &QPushButton::clicked, [&] { ++starts; });
        form.Show();
        // Built by hand so that each click carries a chosen timestamp; the test needs no real
        // waiting. The type of the press is a parameter because Qt delivers the second press of a
        // quick pair as MouseButtonDblClick.
        const auto click = [&](QEvent::Type press, quint64 time) {
            const QPointF place = button->rect().center();
            for (const QEvent::Type type : {press, QEvent::MouseButtonRelease}) {
                QMouseEvent event(type, place, button->mapToGlobal(place), Qt::LeftButton,
                                  type == press ? Qt::LeftButton : Qt::NoButton, Qt::NoModifier);
                event.setTimestamp(time);
                QApplication::sendEvent(button, &event);
            }
        };
        // The three clicks are 150 ms apart and start the work once, or three times for a stepper.
        // The one at 8000 comes 2700 ms after the last and counts for both.
        click(QEvent::MouseButtonPress, 5000);
        click(QEvent::MouseButtonDblClick, 5150);
        click(QEvent::MouseButtonPress, 5300); // the third of an impatient hand
        EXPECT_EQ(starts, isStepper ? 3 : 1);
        click(QEvent::MouseButtonPress, 8000);
        EXPECT_EQ(starts, isStepper ? 4 : 2) << "a later click is a new wish";

        starts = 0;
        button->setFocus();
        // One real press, then two that the keyboard repeats while the key is down. An ordinary
        // button starts once, a stepper three times.
        for (const bool isRepeated : {false, true, true}) {
            QKeyEvent event(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier, QStringLiteral("\r"), isRepeated);
            QApplication::sendEvent(button, &event);
        }
        EXPECT_EQ(starts, isStepper ? 3 : 1);
    }
}

// One more Enter must not press the button beside it.
TEST(SpeedButtonTest, KeepsTheFocusFromItsNeighbourWhileItWorks)
{
    Form form;
    auto *const button = form.Add<TKRVSpeedButton>("查询");
    auto *const other = form.Add<TKRVSpeedButton>("重置");
    auto *const field = form.Add<TKRVEdit>("姓名");
    int presses = 0;
    QObject::connect(other, &QPushButton::clicked, [&] { ++presses; });
    form.Show();
    // Plays one piece of work: the button has the focus, is disabled, Return is pressed wherever
    // the focus is now, something happens meanwhile, and the button is enabled again. The result
    // is the widget that has the focus afterwards.
    const auto work = [&](const std::function<void()> &meanwhile) {
        button->setFocus();
        // Left to itself, Qt passes the focus of a disabled widget on to the next one in the tab
        // order, here the neighbour, and the Return below would press it.
        button->setEnabled(false);
        QTest::keyClick(form.focusWidget() ? form.focusWidget() : &form, Qt::Key_Return);
        meanwhile();
        button->setEnabled(true);
        return form.focusWidget();
    };
    // If nothing happened meanwhile, the focus comes back to the button. In the two rounds after
    // this one it has been moved on purpose and must stay where it was put.
    EXPECT_EQ(work([] {}), button);
    EXPECT_EQ(work([&] { field->setFocus(); }), field) << "the work has led on";
    EXPECT_EQ(work([&] { QTest::keyClick(form.focusWidget(), Qt::Key_Tab); }), other) << "the user went on";
    EXPECT_EQ(presses, 0);

    button->setFocus();
    // Hiding a focused widget makes Qt look for a successor too, and that must not be the
    // neighbour either.
    button->hide();
    EXPECT_NE(form.focusWidget(), other);
}

TEST(PopControlTest, HandsOutTheChosenEntry)
{
    Form form;
    auto *const query = form.Add<QPushButton>(""); // above, since the menu hides what lies below
    auto *button = form.Add<TPopControl>("");
    button->setText("导出申报表");
    button->SetButtonKind(TPopControl::bkUnUsually);
    EXPECT_EQ(button->menu(), nullptr); // there is nothing to drop
    button->AddItem({"标准表样", "export_standard_form"});
    button->AddItem({"大厅申报表样", "export_hall_form", true, false});
    button->AddItem({"隐藏", "hidden", false});
    button->AddItem({"A&B", "ab"});
    QStringList chosen;
    QObject::connect(button, &TPopControl::PopSelect, [&](const TPopRec &item) { chosen += item.Code; });
    form.Show();
    // Opens the menu with a real press and runs the given steps while it is open. The press may
    // not return before the menu has closed, so the steps have to come from a timer that fires
    // inside the menu's own event loop.
    const auto openMenu = [&](auto &&use) {
        QTimer opens;
        opens.callOnTimeout([&] {
            if (auto *const menu = qobject_cast<QMenu *>(QApplication::activePopupWidget())) {
                // Stopped before the steps run: they may process events, and the timer would then
                // start them again.
                opens.stop();
                use(menu);
            }
        });
        opens.start();
        QTest::mousePress(button, Qt::LeftButton); // returns when the menu has closed, or at once
        EXPECT_TRUE(QTest::qWaitFor([&] { return !opens.isActive(); }));
        QTest::mouseRelease(button, Qt::LeftButton);
    };
    openMenu([&](QMenu *menu) {
        form.Save("pop-menu");
        // The second Down already lands on the fourth entry, \"ab\": the two between it and the
        // first are passed over, one hidden and one shown but not to be chosen.
        for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Down, Qt::Key_Return})
            QTest::keyClick(menu, key);
    });
    EXPECT_EQ(chosen, QStringList{"ab"});
    int asked = 0; // by a click beside the open menu
    QObject::connect(query, &QPushButton::clicked, [&] { ++asked; });
    // Sent to the window and not to the button, so that it passes through Qt's handling of popups.
    // This one click must both close the menu and reach the button beside it.
    openMenu([&](QMenu *) { QTest::mouseClick(form.windowHandle(), Qt::LeftButton, {}, query->geometry().center()); });
    EXPECT_EQ(QApplication::activePopupWidget(), nullptr);
    EXPECT_EQ(asked, 1);

    // From here on a click runs the handler and adds \"custom\", although the menu still has
    // entries.
    button->SetOnCustomClick([&] { chosen += "custom"; });
    QTest::mouseClick(button, Qt::LeftButton);
    // The exception must not leave the click. The list below stays as it was, and the test gets
    // that far only if the exception was caught.
    button->SetOnCustomClick([]() -> void { throw std::runtime_error("broken"); });
    QTest::mouseClick(button, Qt::LeftButton);
    EXPECT_EQ(chosen, (QStringList{"ab", "custom"}));
}

// What an impatient hand clicks while the program works arrives when the first choice is being carried out.
TEST(PopControlTest, TakesNoClickOnceItHasClosedOrBelowAQuestion)
{
    Form form;
    auto *const button = form.Add<TPopControl>("更多操作");
    button->AddItem({"删除", "delete"});
    QMenu *const menu = button->menu();
    // Sends press and release straight to the menu, whether it is still open or not, as clicks do
    // that were queued while the program was busy.
    const auto click = [&] {
        const QPointF place = menu->actionGeometry(menu->actions().first()).center();
        for (const QEvent::Type type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
            QMouseEvent event(type, place, menu->mapToGlobal(place), Qt::LeftButton,
                              type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton, Qt::NoModifier);
            QApplication::sendEvent(menu, &event);
        }
    };
    int chosen = 0;
    QObject::connect(button, &TPopControl::PopSelect, [&] {
        // Clicks again from within the first choice. The count is raised before it is compared, so
        // a click that was wrongly taken would make it 2 and not recurse without end.
        if (++chosen == 1)
            click();
    });
    form.Show();
    QTest::mouseMove(form.windowHandle(), button->pos()); // Qt wants to see that the mouse goes on to the entry
    // popup() returns at once, unlike exec(), so the test can go on clicking. The first click
    // chooses; the one inside its handler and the one after it must not.
    menu->popup(button->mapToGlobal(QPoint(0, button->height())));
    click();
    click();
    EXPECT_EQ(chosen, 1);

    menu->popup(button->mapToGlobal(QPoint(0, button->height())));
    // The question is modal but only shown, not executed, so the test keeps control. A click on
    // the menu below it must choose nothing and leave the menu closed.
    QDialog question(&form);
    question.setModal(true);
    question.show();
    click();
    EXPECT_EQ(chosen, 1);
    EXPECT_FALSE(menu->isVisible());
}

TEST(ComboBoxTest, KeepsCodesBesideTextsAndIgnoresTheWheel)
{
    Form form;
    auto *combo = form.Add<TKRVComboBox>("学历");
    // The line break at the end adds no empty fourth entry. Nothing is chosen after filling,
    // whereas a plain QComboBox would go to its first entry.
    combo->SetItems("研究生\r\n大学本科\r\n一个特别特别特别特别特别特别长的学历名称\r\n");
    // Codes belong to texts by position: \"20\" is the second line, so findData gives index 1 and
    // the text is the second one.
    combo->SetRelateItems("10\r\n20\r\n30\r\n");
    EXPECT_EQ(combo->currentIndex(), -1);
    EXPECT_EQ(combo->count(), 3);
    combo->setCurrentIndex(combo->findData("20"));
    EXPECT_EQ(combo->ContentText(), "大学本科");
    combo->ShowRelateItems = true;
    combo->ItemsHeaderWord = "名称";
    combo->RelateItemsHeaderWord = "代码";
    EXPECT_EQ(combo->HintOfItem(1), "名称[大学本科]    代码[20]");

    form.Show();
    combo->setFocus();
    // One notch down, which would take a plain combo box from index 1 to 2. It is ignored even
    // though the field has the focus.
    QWheelEvent wheel(QPointF(5, 5), combo->mapToGlobal(QPointF(5, 5)), {}, QPoint(0, -120), Qt::NoButton, {},
                      Qt::NoScrollPhase, false);
    QApplication::sendEvent(combo, &wheel);
    EXPECT_EQ(combo->currentIndex(), 1);

    combo->showPopup();
    EXPECT_GT(combo->view()->width(), combo->width());
    form.Save("combo-list");
    combo->hidePopup();
}

TEST(SpeedButtonTest, CtrlSSaves)
{
    Form form;
    auto *const name = form.Add<TKRVEdit>("姓名");
    auto *const save = form.Add<TKRVSpeedButton>("");
    save->setText("保存");
    int entered = 0, saves = 0;
    QObject::connect(name, &QLineEdit::editingFinished, [&] { ++entered; });
    // Adds 1 only if editingFinished came before the click. Had the save run first, it would have
    // added 0 and missed the last input.
    QObject::connect(save, &QAbstractButton::clicked, [&] { saves += entered; }); // with what was typed last
    form.Show();
    name->setFocus();
    QTest::keyClicks(name, "a");
    QTest::keyClick(name, Qt::Key_S, Qt::ControlModifier);
    EXPECT_EQ(saves, 1);
    EXPECT_EQ(form.focusWidget(), name);
}

TEST(TabControlTest, ExcludesItsGroup)
{
    QWidget panel;
    TKRVTabControl first("汇总", &panel), second("综合所得", &panel), alone("其他", &panel);
    first.Group = second.Group = 1;
    // The one without a group becomes active between the two of group 1, so it would lose its
    // state if the last activation reached beyond its group.
    for (TKRVTabControl *tab : {&first, &alone, &second})
        tab->SetActive(true);
    EXPECT_FALSE(first.Active());
    EXPECT_TRUE(second.Active());
    EXPECT_TRUE(alone.Active());
}

// Whoever goes by Tab sees where he is.
TEST(FocusTest, RingsLinksAndTabs)
{
    Look::Apply();
    QWidget window;
    auto *const tab = new TKRVTabControl(QStringLiteral("综合所得"));
    auto *const tabs = new QTabBar;
    tabs->addTab(QStringLiteral("收入"));
    tabs->addTab(QStringLiteral("支出"));
    auto *const link = new QLabel(QStringLiteral("\u200B<a href=\"#\">获取税务局申报记录</a>"));
    link->setTextFormat(Qt::RichText);
    link->setTextInteractionFlags(Qt::LinksAccessibleByMouse | Qt::LinksAccessibleByKeyboard);
    auto *const column = new QVBoxLayout(&window);
    auto *const field = new QLineEdit;
    column->addWidget(field);
    // In the order of the layout, which is also the order in which Tab reaches them from the field
    // above.
    const QWidgetList stops{tab, tabs, link};
    for (QWidget *const stop : stops)
        column->addWidget(stop);
    window.show();
    window.activateWindow();
    QApplication::processEvents();
    field->setFocus();
    // Counts the pixels that have exactly the accent colour; blended edges don't count.
    const auto accent = [](QWidget *widget) {
        const QImage shown = widget->grab().toImage();
        int pixels = 0;
        for (int y = 0; y < shown.height(); ++y) {
            for (int x = 0; x < shown.width(); ++x)
                pixels += shown.pixelColor(x, y).rgb() == Look::Accent;
        }
        return pixels;
    };
    bool isOpened = false;
    QObject::connect(link, &QLabel::linkActivated, [&] { isOpened = true; });
    for (QWidget *const widget : stops) {
        // Taken while the focus is still on the stop before, so that accent colour the widget
        // shows anyway isn't mistaken for the ring.
        const int before = accent(widget);
        QTest::keyClick(window.focusWidget(), Qt::Key_Tab);
        QApplication::processEvents();
        ASSERT_EQ(window.focusWidget(), widget);
        EXPECT_GT(accent(widget), before + 60) << widget->metaObject()->className();
        SavePicture(window, QStringLiteral("focus-") + widget->metaObject()->className());
    }
    QTest::keyClick(link, Qt::Key_Return);
    EXPECT_TRUE(isOpened);
}

TEST(PanelBorderTest, TheNotchPointsAtItsTab)
{
    Look::Apply();
    TKRVPanelBorderEx panel;
    panel.resize(400, 120);
    panel.SetSharpCornersOffset(82);
    auto *content = new QWidget;
    content->setMinimumWidth(500); // wider than the panel
    panel.setWidget(content);
    panel.show();
    SavePicture(panel, "notched-panel", true);
    // The offset counts from the right edge: 400 - 82 = 318. The outline of the notch has to pass
    // there, in the second row of pixels.
    EXPECT_NE(ColourAt(panel, QPoint(400 - 82, 1)), Qt::white);
    EXPECT_EQ(panel.widget()->width(), 500);
}
