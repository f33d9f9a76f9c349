/*
 * Ticks entries in a field's drop-down list by mouse and keyboard and checks the comma-separated
 * text that results. Ticks show in the field at once, while the list is still open. Enter closes
 * the list and keeps them, whereas Esc goes back to the state at opening.
 */
#include "controls/fields/KRVCheckListEdit.h"
#include "Form.h"

#include <QListWidget>

#include <gtest/gtest.h>

TEST(KRVCheckListEditTest, ShowsWhatIsTickedAndTakesItBackOnEsc)
{
    Form form;
    auto *const edit = form.Add<TKRVCheckListEdit>("涉税事由");
    edit->SetItems({"任职受雇", "提供临时劳务", "转让财产"});
    // 不存在 is not among the items, so it drops out of the text. The rest follows the order of the
    // items, not that of ticking.
    edit->SetCheckedText("转让财产,不存在");
    form.Show();
    QTest::mouseClick(edit, Qt::LeftButton);
    auto *const list = edit->findChild<QListWidget *>();
    ASSERT_TRUE(list->isVisible());
    const auto click = [&](int row, int x) {
        const QRect line = list->visualItemRect(list->item(row));
        QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, {line.left() + x, line.center().y()});
    };
    click(0, 60); // the words
    EXPECT_EQ(edit->text(), "任职受雇,转让财产");
    SavePicture(*list->window(), "check-list");
    // The click made this row the current one, so Space unticks the same row.
    QTest::keyClick(list, Qt::Key_Space);
    EXPECT_EQ(edit->text(), "转让财产");
    QTest::keyClick(list, Qt::Key_Down);
    QTest::keyClick(list, Qt::Key_Space);
    EXPECT_EQ(edit->Checked(), QStringList({"提供临时劳务", "转让财产"}));
    QTest::keyClick(list->window(), Qt::Key_Escape);
    EXPECT_FALSE(list->isVisible());
    EXPECT_EQ(edit->text(), "转让财产");
}

// Space opens and ticks, Enter closes, and the next Enter goes on.
TEST(KRVCheckListEditTest, CanBeFilledByKeyboard)
{
    Form form;
    auto *const edit = form.Add<TKRVCheckListEdit>("涉税事由");
    auto *const next = form.Add<TKRVEdit>("姓名");
    edit->SetItems({"任职受雇", "提供临时劳务", "转让财产"});
    form.Show();
    edit->setFocus();
    QTest::keyClick(edit, Qt::Key_Space);
    auto *const list = edit->findChild<QListWidget *>();
    ASSERT_TRUE(list->isVisible());
    // The first Space ticks row 0, which must already be current when the list opens; two steps
    // down lead to row 2.
    for (const Qt::Key key : {Qt::Key_Space, Qt::Key_Down, Qt::Key_Down, Qt::Key_Space, Qt::Key_Return})
        QTest::keyClick(list, key);
    EXPECT_FALSE(list->isVisible());
    EXPECT_EQ(edit->text(), "任职受雇,转让财产");
    EXPECT_TRUE(edit->hasFocus());
    QTest::keyClick(edit, Qt::Key_Return);
    QCoreApplication::processEvents();
    EXPECT_EQ(form.focusWidget(), next);
}
