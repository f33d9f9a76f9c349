/*
 * Drives a search field with a drop-down list by keyboard, mouse and program, and checks which
 * entry ends up in it. The fixture fills the field and gives it focus, which opens the list. While
 * open, the list is the active popup, so the helpers read it and send keys there instead of to the
 * field. Picks arrive through CompleteSelect and are gathered in m_picked as indexes from 0, so a
 * test can compare both the text and the picks. Focus changes settle in processEvents, which runs
 * before their outcome is checked.
 */
#include "controls/fields/IntelligentSearch.h"
#include "Form.h"
#include "controls/fields/KRVEdit.h"

#include <QAbstractItemView>
#include <QPushButton>

#include <gtest/gtest.h>

namespace {

// Gives an empty list both when no popup is open and when the popup has no rows, so tests that
// care about the difference ask activePopupWidget as well.
QStringList Listed()
{
    QStringList texts;
    if (auto *list = qobject_cast<QAbstractItemView *>(QApplication::activePopupWidget())) {
        for (int row = 0; row < list->model()->rowCount(); ++row)
            texts += list->model()->index(row, 0).data().toString();
    }
    return texts;
}

// Needs an open popup. The characters go out as text with Key_unknown, because those of 张三 have no
// key code of their own.
void Type(const QString &text)
{
    for (const QChar character : text)
        QTest::sendKeyEvent(QTest::Click, QApplication::activePopupWidget(), Qt::Key_unknown, character, {});
}

void Press(Qt::Key key)
{
    QTest::keyClick(QApplication::activePopupWidget(), key);
}

class IntelligentSearchTest : public testing::Test {
protected:
    IntelligentSearchTest()
    {
        m_search = m_form.Add<TIntelligentSearch>("姓名");
        m_next = m_form.Add<TKRVEdit>("备注");
        // The expected indexes rest on this order: 张三 is 0, 赵晓梅 is 4 and 北京 comes last with 5.
        for (const char *name : {"张三", "李四", "单位甲", "王小明", "赵晓梅"})
            m_search->AddItem(QString::fromUtf8(name));
        m_search->AddItemWithKey("北京", "BJ");
        // A blank text makes no entry, which is why seven additions give a list of six.
        m_search->AddItem("  ");
        QObject::connect(m_search, &TIntelligentSearch::CompleteSelect,
                         [this](IInterface *, int index) { m_picked += index; });
        m_form.Show();
        m_search->setFocus();
        QApplication::processEvents();
    }

    Form m_form;
    TIntelligentSearch *m_search;
    TKRVEdit *m_next;
    QList<int> m_picked;
};

} // namespace

TEST_F(IntelligentSearchTest, FindsByTextAndInitials)
{
    EXPECT_EQ(Listed().size(), 6);
    // 单位甲 can be read with d, c or s in front, so s finds it at the start of a reading. It
    // therefore comes before 张三 (zs) and 李四 (ls), where the s stands later. Capitals make no
    // difference.
    const std::pair<const char *, QStringList> cases[] = {
        {"zs", {"张三"}}, {"ZS", {"张三"}}, {"s", {"单位甲", "张三", "李四"}}, {"cw", {"单位甲"}}, {"bj", {"北京"}},
    };
    for (const auto &[typed, found] : cases) {
        SCOPED_TRACE(typed);
        Type(typed);
        EXPECT_EQ(Listed(), found);
        if (typed[0] == 's')
            m_form.Save("search-list");
        m_search->selectAll();
    }
    // Without a hit the arrows must not touch the text, and Enter picks nothing and leaves the
    // list open.
    Type("xyz");
    m_form.Save("search-nothing");
    Press(Qt::Key_Down);
    Press(Qt::Key_Down);
    EXPECT_EQ(m_search->text(), "xyz");
    Press(Qt::Key_Return);
    EXPECT_TRUE(m_picked.isEmpty());
    EXPECT_NE(QApplication::activePopupWidget(), nullptr);
}

TEST_F(IntelligentSearchTest, PicksByKeyboard)
{
    Type("zs");
    Press(Qt::Key_Return);
    EXPECT_EQ(QApplication::activePopupWidget(), nullptr);
    EXPECT_EQ(m_search->text(), "张三");
    EXPECT_EQ(m_picked, QList<int>{0});
    EXPECT_EQ(m_form.focusWidget(), m_search);

    QTest::keyClick(m_search, Qt::Key_Down); // all entries again, though the field holds a name
    EXPECT_EQ(Listed().size(), 6);
    // The arrows show the marked name in the field as a preview: it doesn't filter the list, no
    // pick is signalled, and Esc brings 张三 back.
    Press(Qt::Key_Down);
    Press(Qt::Key_Down);
    EXPECT_EQ(m_search->text(), "李四");
    EXPECT_EQ(Listed().size(), 6);
    Press(Qt::Key_Escape);
    EXPECT_EQ(m_search->text(), "张三");
    EXPECT_EQ(m_picked.size(), 1);

    QTest::keyClick(m_search, Qt::Key_Return);
    QApplication::processEvents();
    EXPECT_EQ(m_form.focusWidget(), m_next);
}

TEST_F(IntelligentSearchTest, AnExactMatchComesBeforeALongerOne)
{
    // Each longer name is added before the shorter one it contains, so taking the first hit in
    // list order would turn 李伟 into 李伟秀. A suffix in brackets doesn't spoil an exact match, so 李伟
    // means 李伟[3].
    for (const char *name : {"李伟秀", "李伟[3]", "美国本土外小岛屿", "美国", "南苏丹", "苏丹"})
        m_search->AddItem(QString::fromUtf8(name));
    const std::pair<const char *, const char *> cases[] = {
        {"李伟", "李伟[3]"}, {"lw", "李伟[3]"}, {"美国", "美国"}, {"苏丹", "苏丹"}, {"李伟秀", "李伟秀"}};
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Tab}) {
        for (const auto &[typed, picked] : cases) {
            if (key == Qt::Key_Tab && typed[0] == 'l')
                continue; // initials name nobody
            SCOPED_TRACE(typed);
            m_next->setFocus();
            m_search->clear();
            m_search->setFocus();
            QApplication::processEvents();
            Type(QString::fromUtf8(typed));
            Press(key);
            QApplication::processEvents();
            EXPECT_EQ(m_search->ContentText(), QString::fromUtf8(picked));
            // Enter picks and stays in the field, while Tab picks and moves on.
            EXPECT_EQ(m_form.focusWidget(), key == Qt::Key_Tab ? m_next : static_cast<QWidget *>(m_search));
        }
    }
}

TEST_F(IntelligentSearchTest, TabTakesWhatLeavesNoDoubtAndElseStays)
{
    m_search->AddItem("李四[7]");
    m_search->AddItem("李四[8]");
    m_search->AddItem("张三丰");
    // Returns the content if focus reached the next field, otherwise the text with a prefix, so
    // one comparison checks both where focus went and what the field holds.
    const auto leave = [this](const QString &typed, int down, Qt::Key key = Qt::Key_Tab) {
        m_next->setFocus();
        m_search->clear();
        m_search->setFocus();
        QApplication::processEvents();
        Type(typed);
        for (; down > 0; --down)
            Press(Qt::Key_Down);
        Press(key);
        QApplication::processEvents();
        return m_form.focusWidget() == m_next ? m_search->ContentText()
                                              : QStringLiteral("stays with ") + m_search->text();
    };
    EXPECT_EQ(leave("xm", 0), "stays with xm"); // two fit
    EXPECT_FALSE(Listed().isEmpty());
    // Typing has already marked the first hit, 王小明, so a single Down reaches the second.
    EXPECT_EQ(leave("xm", 1), "赵晓梅"); // chosen by arrow
    EXPECT_EQ(leave("xyz", 0), "stays with xyz"); // nobody
    EXPECT_EQ(leave("cw", 0), "单位甲"); // the only one
    EXPECT_EQ(leave("张三", 0), "张三");
    EXPECT_EQ(leave("张", 0), "stays with 张");
    EXPECT_EQ(leave("李四", 0), "stays with 李四"); // three of that name
    // The new entry has index 0, the same number as 张三, which was picked last, and the pick must
    // still be signalled.
    m_search->ClearItems();
    m_search->AddItem("王芳");
    m_picked.clear();
    EXPECT_EQ(leave("王芳", 0), "王芳");
    EXPECT_EQ(m_picked, QList<int>{0});
}

TEST_F(IntelligentSearchTest, AClickElsewhereKeepsWhatWasNamedOrMarked)
{
    // An open popup receives the mouse, so a click elsewhere is sent to it with a point outside
    // its own area.
    const auto leaveByMouse = [this] {
        auto *const list = QApplication::activePopupWidget();
        QTest::mouseClick(list, Qt::LeftButton, {}, QPoint(-50, -200));
        QApplication::processEvents();
        return m_search->ContentText();
    };
    Type("张三");
    EXPECT_EQ(leaveByMouse(), "张三");
    m_search->ShowPopup();
    Press(Qt::Key_Down);
    Press(Qt::Key_Down);
    EXPECT_EQ(leaveByMouse(), "李四");
    EXPECT_EQ(m_picked, (QList<int>{0, 1}));
    // Esc drops the mark, whereas the click outside just before took it.
    m_search->ShowPopup();
    Press(Qt::Key_Down);
    Press(Qt::Key_Escape);
    QApplication::processEvents();
    EXPECT_EQ(m_search->ContentText(), "李四");
    EXPECT_EQ(m_picked.size(), 2);
}

// The click that closes the list must also reach the button, and the pick has to be complete by
// then, because the button's handler reads ContentText.
TEST_F(IntelligentSearchTest, AClickBesideTheListAlsoDoesWhatItWasMeantFor)
{
    auto *const query = new QPushButton("查询");
    static_cast<QFormLayout *>(m_form.layout())->insertRow(0, query); // the list hides what lies below
    QString asked;
    QObject::connect(query, &QPushButton::clicked, [&] { asked += m_search->ContentText() + u';'; });
    QApplication::processEvents();
    m_search->AddItem("李四[07]");
    // 07 is just the part in brackets, yet enough to name 李四[07].
    for (const char *typed : {"张三", "07"}) {
        m_search->setFocus();
        QApplication::processEvents();
        m_search->selectAll();
        Type(typed);
        // Sent to the window and not to the button, so that the click passes through Qt's handling
        // of open popups.
        QTest::mouseClick(m_form.windowHandle(), Qt::LeftButton, {}, query->geometry().center());
        QApplication::processEvents();
        EXPECT_EQ(QApplication::activePopupWidget(), nullptr);
    }
    EXPECT_EQ(asked, "张三;李四[07];");
}

TEST_F(IntelligentSearchTest, EnterAndTabPassThroughWithoutPicking)
{
    // Passing through an empty field must not take the first entry, although Enter does so once a
    // fitting text is typed.
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Tab}) {
        m_search->setFocus();
        QApplication::processEvents();
        ASSERT_FALSE(Listed().isEmpty());
        Press(key);
        QApplication::processEvents();
        EXPECT_EQ(m_form.focusWidget(), m_next);
        EXPECT_EQ(QApplication::activePopupWidget(), nullptr);
        EXPECT_EQ(m_search->text(), "");
    }
    EXPECT_TRUE(m_picked.isEmpty());
}

TEST_F(IntelligentSearchTest, PicksByMouseAndDropsWhatWasOnlyTyped)
{
    Type("xm");
    auto *list = qobject_cast<QAbstractItemView *>(QApplication::activePopupWidget());
    ASSERT_EQ(Listed(), (QStringList{"王小明", "赵晓梅"}));
    QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, list->visualRect(list->model()->index(1, 0)).center());
    EXPECT_EQ(m_search->text(), "赵晓梅");
    EXPECT_EQ(m_picked, QList<int>{4});

    QTest::mouseClick(m_search, Qt::LeftButton);
    // The l finds 李四 because it replaces the name in the field; appended to 赵晓梅 it would fit
    // nothing.
    Type("l");
    ASSERT_EQ(Listed(), QStringList{"李四"});
    // a click into the field keeps the list and what was typed
    list = qobject_cast<QAbstractItemView *>(QApplication::activePopupWidget());
    // The popup gets this click too, so the point in the field is converted to the popup's
    // coordinates.
    QTest::mouseClick(list, Qt::LeftButton, {}, list->mapFromGlobal(m_search->mapToGlobal(QPoint(20, 10))));
    EXPECT_EQ(Listed(), QStringList{"李四"});
    // A click outside doesn't accept initials: the field returns to the last pick, even though l
    // fits exactly one entry. Tab does take a single hit, as cw shows in the test for Tab.
    QTest::mouseClick(list, Qt::LeftButton, {}, QPoint(-50, -200));
    EXPECT_EQ(QApplication::activePopupWidget(), nullptr);
    EXPECT_EQ(m_search->text(), "赵晓梅");
    EXPECT_EQ(m_picked.size(), 1);
}

TEST_F(IntelligentSearchTest, AnEmptiedFieldHoldsNoEntry)
{
    m_search->Pick("李四");
    // Deletes the whole text while the list is open, then presses the given key: Esc restores 李四,
    // Tab accepts the empty field and signals -1.
    const auto empty = [this](Qt::Key last) {
        m_search->setFocus();
        m_search->ShowPopup();
        m_search->selectAll();
        Press(Qt::Key_Delete);
        Press(last);
        QApplication::processEvents();
    };
    empty(Qt::Key_Escape);
    EXPECT_EQ(m_search->text(), "李四");
    empty(Qt::Key_Tab);
    EXPECT_EQ(m_search->ContentText(), "");
    EXPECT_EQ(m_picked, (QList<int>{1, -1}));

    m_search->Pick("李四");
    // Clearing by the program signals no -1 and also forgets the entry, so Esc can't bring 李四
    // back.
    m_search->clear(); // by the form, which knows
    m_search->ShowPopup();
    Press(Qt::Key_Escape);
    EXPECT_EQ(m_search->text(), "");
    EXPECT_EQ(m_picked, (QList<int>{1, -1, 1}));
}

TEST_F(IntelligentSearchTest, FindsEveryEntryOfALongList)
{
    QApplication::activePopupWidget()->hide();
    m_search->ClearItems();
    for (int i = 0; i < 1500; ++i)
        m_search->AddItem(QStringLiteral("职工%1").arg(i));
    m_search->AddItem("欧阳锋");
    m_search->AddItemWithKey("上海市财政局第一分局直属机关服务中心", "SH");
    m_search->ShowPopup();
    // The list stops at 1000 of the 1502 entries, but typing searches beyond that: 欧阳锋 is number
    // 1501.
    EXPECT_EQ(Listed().size(), 1000);
    Type("oyf");
    EXPECT_EQ(Listed(), QStringList{"欧阳锋"});
    m_search->selectAll();
    Type("sh");
    EXPECT_EQ(Listed().size(), 1);
    EXPECT_GT(QApplication::activePopupWidget()->width(), m_search->width());
    m_form.Save("search-wide");
}

TEST_F(IntelligentSearchTest, IsPickedByTheProgram)
{
    // Pick counts from 1 and the signal from 0, so Pick(3) gives 单位甲 and index 2. With six
    // entries, 0 and 7 lie outside, and a text must match as a whole, so 李 is refused. A refused
    // pick changes neither the text nor m_picked.
    EXPECT_TRUE(m_search->Pick(3));
    EXPECT_EQ(m_search->text(), "单位甲");
    EXPECT_TRUE(m_search->Pick("李四"));
    EXPECT_FALSE(m_search->Pick("李"));
    EXPECT_FALSE(m_search->Pick(0));
    EXPECT_FALSE(m_search->Pick(7));
    EXPECT_EQ(m_search->text(), "李四");
    EXPECT_EQ(m_picked, (QList<int>{2, 1}));
    // A text that fits no entry survives closing the list if the program has set it.
    m_search->setText("外部人员");
    m_search->ShowPopup();
    Press(Qt::Key_Escape);
    EXPECT_EQ(m_search->text(), "外部人员");
}
