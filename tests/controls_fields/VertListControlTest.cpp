/*
 * Chooses a path of regions in a control that opens one list column per level. A choice asks
 * OnListClick for the entries of the next level; an empty answer means that the path is complete,
 * so the lists close and the text is set. The helpers find the columns on display in the active
 * popup and click entries by their text.
 */
#include "controls/fields/VertListControl.h"
#include "Form.h"

#include <QListView>

#include <gtest/gtest.h>

namespace {

// Leaves out hidden columns, so the size is the number of levels on display, and 0 without a
// popup.
QList<QListView *> Columns()
{
    QList<QListView *> shown;
    if (QWidget *popup = QApplication::activePopupWidget()) {
        for (auto *column : popup->findChildren<QListView *>()) {
            if (column->isVisible())
                shown += column;
        }
    }
    return shown;
}

void Click(int column, const QString &entry)
{
    QListView *list = Columns().at(column);
    for (int row = 0; row < list->model()->rowCount(); ++row) {
        const QModelIndex index = list->model()->index(row, 0);
        if (index.data().toString() != entry)
            continue;
        // An entry out of view can't be clicked at its rectangle until it has been scrolled in.
        list->scrollTo(index);
        QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, list->visualRect(index).center());
        return;
    }
    FAIL() << entry.toStdString();
}

class VertListControlTest : public testing::Test {
protected:
    VertListControlTest()
    {
        m_region = m_form.Add<TVertListControl>("联系地址");
        m_region->setPlaceholderText("请选择省市区");
        // The path joined with / is the key, so an empty path yields the provinces. A path not in
        // the table, such as 湖北省, gives an empty string and so no further level, while 四川省 throws.
        m_region->OnListClick = [](const QStringList &chosen) -> QString {
            static const QHash<QString, QString> entries = {
                {"",
                 "浙江省\r\n上海市\r\n北京市\r\n江苏省\r\n广东省\r\n四川省\r\n湖北省\r\n湖南省\r\n新疆维吾尔自治区\r"
                 "\n"},
                {"上海市", "黄浦区\r\n浦东新区\r\n崇明区\r\n"},
                {"上海市/浦东新区", "陆家嘴街道\r\n周家渡街道\r\n"},
                {"浙江省", "杭州市\r\n"},
            };
            if (chosen == QStringList{"四川省"})
                throw std::runtime_error("no regions");
            return entries.value(chosen.join('/'));
        };
        QObject::connect(m_region, &TVertListControl::ValueChanged, [this] { ++m_changes; });
        m_form.Show();
        m_region->setFocus();
    }

    Form m_form;
    TVertListControl *m_region;
    int m_changes = 0;
};

} // namespace

TEST_F(VertListControlTest, PicksLevelByLevel)
{
    QTest::mouseClick(m_region, Qt::LeftButton);
    ASSERT_EQ(Columns().size(), 1);
    // The source names 浙江省 first, so the control puts the entries in an order of its own.
    EXPECT_EQ(Columns()[0]->model()->index(0, 0).data().toString(), "北京市");
    Click(0, "浙江省");
    EXPECT_EQ(Columns().size(), 2);
    // Choosing again in the first column replaces the second one, and the text stays empty until
    // the last level is chosen.
    Click(0, "上海市");
    Click(1, "浦东新区");
    EXPECT_EQ(Columns().size(), 3);
    m_form.Save("region-lists");
    EXPECT_EQ(m_region->Text(), "");
    Click(2, "周家渡街道");
    EXPECT_TRUE(Columns().isEmpty());
    EXPECT_EQ(m_region->Text(), "上海市/浦东新区/周家渡街道");
    EXPECT_EQ(m_changes, 1);

    QTest::mouseClick(m_region, Qt::LeftButton); // comes back to where it was
    ASSERT_EQ(Columns().size(), 3);
    EXPECT_EQ(Columns()[2]->currentIndex().data().toString(), "周家渡街道");
    Click(0, "湖北省"); // has no further level
    EXPECT_EQ(m_region->Text(), "湖北省");
}

TEST_F(VertListControlTest, IsUsedByKeyboard)
{
    QTest::keyClick(m_region, Qt::Key_Down);
    // Focus moves on to the next column, so the widget that has it is looked up for each key.
    const auto press = [](Qt::Key key) { QTest::keyClick(QApplication::activePopupWidget()->focusWidget(), key); };
    // End goes to 浙江省, the last entry as shown; the first Enter opens its column with 杭州市 and the
    // second picks that.
    for (const Qt::Key key : {Qt::Key_Home, Qt::Key_End, Qt::Key_Return, Qt::Key_Return})
        press(key);
    EXPECT_EQ(m_region->Text(), "浙江省/杭州市");
    QTest::keyClick(m_region, Qt::Key_Down);
    press(Qt::Key_Escape);
    EXPECT_EQ(m_region->Text(), "浙江省/杭州市");
    QTest::keyClick(m_region, Qt::Key_Delete);
    EXPECT_EQ(m_region->Text(), "");
}

TEST_F(VertListControlTest, TheMarkClearsOnlyWhileTheListsAreOpen)
{
    m_region->SetLevelText(1, "上海市");
    const QPoint mark(m_region->width() - 14, m_region->height() / 2);
    QTest::mouseClick(m_region, Qt::LeftButton, {}, mark);
    ASSERT_FALSE(Columns().isEmpty());
    EXPECT_EQ(m_region->Text(), "上海市");
    m_form.Save("region-clear");
    QWidget *popup = QApplication::activePopupWidget();
    // The open popup gets the mouse, so the point is converted to its coordinates. The place that
    // opened the lists before now clears the field.
    QTest::mouseClick(popup, Qt::LeftButton, {}, popup->mapFromGlobal(m_region->mapToGlobal(mark)));
    EXPECT_TRUE(Columns().isEmpty());
    EXPECT_EQ(m_region->Text(), "");
}

TEST_F(VertListControlTest, AFailingSourceCompletesNothing)
{
    // An error is not an empty answer: 四川省 must not be taken for a complete path as 湖北省 is.
    QTest::mouseClick(m_region, Qt::LeftButton);
    Click(0, "四川省");
    EXPECT_EQ(Columns().size(), 1);
    EXPECT_EQ(m_region->Text(), "");
}
