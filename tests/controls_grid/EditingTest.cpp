/*
 * Checks editing in the cells of a grid: an editor is opened by click, key or EditCell(), typed
 * text goes to whatever has the focus, and the result is read from the rows of the panel. The
 * editable columns are 4, 6 and 8, with income, days and note. OnCreateEditor supplies the editor
 * and OnNewText can take over the storing. Return stores and opens the next editor, so tests often
 * press Escape before they go on.
 */
#include "GridPanel.h"
#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVSpeedButton.h"
#include "controls/grid/EditLink.h"
#include "fixtures/Driving.h"
#include "fixtures/TestSystem.h"

#include <QClipboard>

#include <gmock/gmock.h>

class EditingTest : public testing::Test {
protected:
    EditingTest()
    {
        panel.Fill(3);
        grid.SetEditable(true);
        // Asked when an editor opens, so a test can set type first and then get that kind of
        // editor in column 8.
        grid.OnCreateEditor = [this](const TVSTCell &cell) {
            const int column = cell.Column;
            return std::make_unique<TPropertyEditLink>(column == 4 ? etAmount : column == 6 ? etText : type);
        };
    }

    void Type(const QString &text)
    {
        // The focus is looked up again for each letter, as the first may open an editor that takes
        // the rest. The key stays unknown and the text alone counts, which allows Chinese letters
        // too.
        for (const QChar &letter : text)
            QTest::sendKeyEvent(QTest::Click, QApplication::focusWidget(), Qt::Key_unknown, letter, Qt::NoModifier);
    }
    // To be built right before use: the index and the row pointer belong to the rows that are
    // there now.
    TVSTCell Cell(int row, int column)
    {
        TVSTCell cell;
        cell.Row = grid.Row(row);
        cell.Column = column;
        cell.Index = grid.Main()->model()->index(row, column);
        return cell;
    }

    TestSystem system;
    GridPanel panel;
    TVSTGridViewer &grid = *panel.grid;
    TVSTEditorType type = etText;
};

// Return and Tab go from column 4 to 6 and 8 and then to column 4 of the next row; Backtab takes
// the same way back.
TEST_F(EditingTest, EnterAndTabWalkOverTheEditableCells)
{
    panel.Click(0, 4);
    ASSERT_TRUE(grid.IsEditing());
    SavePicture(panel, "grid-editing", true);
    Type("6200.5");
    panel.Press(Qt::Key_Return);
    EXPECT_EQ(panel.Row(0)->income, Money::FromDouble(6200.5));
    EXPECT_EQ(grid.GetFocusedCell().Column, 6);
    Type("12");
    panel.Press(Qt::Key_Tab);
    Type("补发");
    panel.Press(Qt::Key_Return); // on to the next row
    EXPECT_EQ(panel.Row(0)->days, 12);
    EXPECT_EQ(panel.Row(0)->note, QStringLiteral("补发"));
    EXPECT_EQ(grid.GetFocusedCell().Index.row(), 1);
    EXPECT_EQ(grid.GetFocusedCell().Column, 4);
    panel.Press(Qt::Key_Backtab);
    EXPECT_EQ(grid.GetFocusedCell().Column, 8);
    EXPECT_EQ(grid.GetFocusedCell().Index.row(), 0);

    Type("x");
    panel.Press(Qt::Key_Escape);
    EXPECT_FALSE(grid.IsEditing());
    EXPECT_EQ(panel.Row(0)->note, QStringLiteral("补发"));
    panel.Press(Qt::Key_F2); // the focus is in the list again
    EXPECT_TRUE(grid.IsEditing());
    // Unlike Return, Down opens no editor in the row it reaches.
    panel.Press(Qt::Key_Down);
    EXPECT_FALSE(grid.IsEditing());
    EXPECT_EQ(grid.GetFocusedCell().Index.row(), 1);
}

TEST_F(EditingTest, TypingOnAMarkedCellReplacesItsText)
{
    panel.Click(0, 4);
    // Closes the editor but leaves the cell marked, so the first letter opens it again and
    // replaces the text: 725 is stored, not the old amount with digits added.
    panel.Press(Qt::Key_Escape);
    Type("725");
    panel.Press(Qt::Key_Return);
    EXPECT_EQ(panel.Row(0)->income, Money(725));
    panel.Press(Qt::Key_Escape);
    panel.Click(1, 2); // a name, which can't be edited
    Type("1");
    EXPECT_FALSE(grid.IsEditing());
    // Nor may the letter start the search for a row that item views do on typing.
    EXPECT_EQ(grid.GetFocusedCell().Index.row(), 1);

    grid.OnCreateEditor = [](const TVSTCell &) {
        auto link = std::make_unique<TPropertyEditLink>(etList);
        link->OnComboPopup = [](TKRVComboBox &list, const TVSTCell &) { list.SetItems("正常\r\n离职\r\n"); };
        return link;
    };
    panel.Click(0, 8);
    EXPECT_TRUE(grid.IsEditing());
    const auto *const list = grid.findChild<TKRVComboBox *>();
    ASSERT_TRUE(list);
    EXPECT_TRUE(list->view()->isVisible()) << "one click opens the list";
}

TEST_F(EditingTest, PasteAndDeleteWorkWithoutAnOpenEditor)
{
    panel.Click(0, 4);
    panel.Press(Qt::Key_Escape);
    // The line break and the thousands comma must be gone before the amount is read: 1250.5.
    QGuiApplication::clipboard()->setText(QStringLiteral("1,250.50\n")); // a cell of a sheet
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_V, Qt::ControlModifier);
    panel.Press(Qt::Key_Return);
    EXPECT_EQ(panel.Row(0)->income, Money::FromDouble(1250.5));
    panel.Click(0, 4);
    panel.Press(Qt::Key_Escape);
    panel.Press(Qt::Key_Delete);
    panel.Press(Qt::Key_Return);
    EXPECT_EQ(panel.Row(0)->income, Money());
    panel.Press(Qt::Key_Escape);

    // Nothing here ties the Delete key to the button; its caption and its place in the panel have
    // to be enough.
    TKRVSpeedButton remove(QStringLiteral("删除"), &panel);
    int removals = 0;
    QObject::connect(&remove, &QAbstractButton::clicked, [&] { ++removals; });
    remove.show();
    panel.Click(1, 2); // a name
    panel.Press(Qt::Key_Delete);
    EXPECT_EQ(removals, 1) << "beside the cells that take text it is the page's own command";
}

// Or a command for the ticked rows would go to the one that was edited last.
TEST_F(EditingTest, AColumnOfASheetIsNoNumber)
{
    QGuiApplication::clipboard()->setText(QStringLiteral("1200.50\n1300.00\n900.00\n"));
    const Money before = panel.Row(0)->income;
    grid.Select(grid.Row(0));
    grid.Main()->setCurrentIndex(grid.Main()->model()->index(0, 4));
    grid.Main()->setFocus();
    // Three lines are counted, so the break at the very end does not make a fourth.
    ModalDriver user{Says("复制的内容有3行，一次只能粘贴一个单元格。整列数据请通过【导入】录入。")};
    panel.Press(Qt::Key_V, Qt::ControlModifier);
    EXPECT_TRUE(user.Done());
    EXPECT_FALSE(grid.IsEditing());
    EXPECT_EQ(panel.Row(0)->income, before);
}

// Two kinds of selection are told apart: a row chosen in passing by a click or an arrow key is
// deselected once something was typed into it and stored, while a row ticked in its box stays
// selected.
TEST_F(EditingTest, AnEditedRowIsNotTickedByTheClickOrKeyThatLedToIt)
{
    const auto selected = [this] { return grid.GetSelectedList(); };
    const auto row = [this](int index) { return std::vector<IBusinessObject *>{grid.Row(index)}; };
    panel.Click(0, 4);
    EXPECT_EQ(selected(), row(0)) << "a plain click chooses its row";
    EXPECT_TRUE(grid.EndEdit());
    EXPECT_EQ(selected(), row(0)) << "nothing was edited";
    panel.Click(0, 4);
    Type("6200");
    panel.Click(1, 2); // a name ends the edit
    EXPECT_EQ(selected(), row(1));
    panel.Click(1, 8);
    Type("补发");
    EXPECT_TRUE(grid.EndEdit()); // as a command does
    EXPECT_TRUE(selected().empty());
    EXPECT_EQ(grid.GetFocusedCell().Index.row(), 1) << "it keeps the focus";

    panel.Click(0, 2);
    panel.Press(Qt::Key_Down);
    EXPECT_EQ(selected(), row(1));
    // Two steps from column 2 to 4, where the digit opens the editor. Three times Return then
    // leads over 6 and 8 to column 4 of row 2.
    panel.Press(Qt::Key_Right);
    panel.Press(Qt::Key_Right);
    Type("7");
    panel.Press(Qt::Key_Return);
    panel.Press(Qt::Key_Return);
    panel.Press(Qt::Key_Return);
    EXPECT_EQ(grid.GetFocusedCell().Index.row(), 2);
    EXPECT_TRUE(selected().empty()) << "nor the row that Enter went on to";
    panel.Press(Qt::Key_Escape);

    panel.Click(0, 0); // the box
    grid.EditCell(Cell(0, 4));
    Type("9");
    panel.Press(Qt::Key_Return);
    EXPECT_EQ(selected(), row(0)) << "what the user ticked stays";
}

TEST_F(EditingTest, TabTakesWhatWasChosenInAListAndGoesOnInTheGrid)
{
    panel.layout()->addWidget(new TKRVEdit); // a field of the form, which must not get the focus
    for (const TVSTEditorType kind : {etSearch, etList}) {
        SCOPED_TRACE(kind);
        grid.OnCreateEditor = [kind](const TVSTCell &cell) {
            auto link = std::make_unique<TPropertyEditLink>(cell.Column == 8 ? kind : etText);
            link->OnSearchPopup = [](TIntelligentSearch &search, const TVSTCell &) {
                // The longer name stands first, so taking the first entry that begins with the
                // typed text would store the wrong one.
                for (const char *name : {"李伟秀", "李伟"})
                    search.AddItem(QString::fromUtf8(name));
            };
            link->OnComboPopup = [](TKRVComboBox &list, const TVSTCell &) { list.SetItems("李伟秀\r\n李伟\r\n"); };
            return link;
        };
        // The first round has stored 李伟 here, with which the second could pass without choosing
        // anything.
        panel.Row(0)->note.clear();
        panel.Click(0, 8);
        QApplication::processEvents();
        QWidget *const list = QApplication::activePopupWidget();
        ASSERT_TRUE(list);
        // An open popup takes the keys instead of the grid, through its focused child if it has
        // one.
        QWidget *const target = list->focusWidget() ? list->focusWidget() : list;
        if (kind == etSearch) {
            for (const QChar letter : QStringLiteral("李伟"))
                QTest::sendKeyEvent(QTest::Click, target, Qt::Key_unknown, letter, {});
        } else {
            // No entry is chosen at first, so it takes the second press to reach 李伟.
            QTest::keyClick(target, Qt::Key_Down);
            QTest::keyClick(target, Qt::Key_Down);
        }
        QTest::keyClick(target, Qt::Key_Tab);
        QApplication::processEvents();
        EXPECT_EQ(panel.Row(0)->note, "李伟");
        EXPECT_TRUE(grid.IsEditing());
        EXPECT_EQ(grid.GetFocusedCell().Index.row(), 1);
        EXPECT_EQ(grid.GetFocusedCell().Column, 4);
        panel.Press(Qt::Key_Escape);
    }
}

TEST_F(EditingTest, WhatIsRefusedStaysInTheEditor)
{
    panel.Click(0, 6);
    // Column 6 has a plain text editor, so the letters get in and are refused only when they are
    // to be stored as days.
    Type("abc");
    ModalDriver user{[](QWidget &box) { QTest::keyClick(&box, Qt::Key_Escape); }};
    panel.Press(Qt::Key_Return);
    EXPECT_TRUE(user.Done());
    EXPECT_TRUE(grid.IsEditing());
    EXPECT_EQ(panel.Row(0)->days, 0);
    panel.activateWindow(); // as the desktop does
    QApplication::processEvents();
    panel.Press(Qt::Key_Escape);
    EXPECT_FALSE(grid.IsEditing());

    // The same when a click elsewhere ends the edit.
    grid.OnNewText = [](const TVSTCell &, const QString &) { return false; };
    panel.Click(0, 6);
    Type("5");
    panel.Click(2, 2);
    EXPECT_TRUE(grid.IsEditing());
    EXPECT_EQ(grid.GetFocusedCell().Index.row(), 0);
}

TEST_F(EditingTest, SurvivesNewRowsFromItsOwnSaving)
{
    QString saved;
    grid.OnNewText = [&](const TVSTCell &cell, const QString &text) {
        panel.Fill(3); // the form shows its rows anew
        // The row is read after the refill, so cell.Row must still be usable then: "1000" from GH
        // and the typed "5" give "10005".
        saved = cell.Row->GetPropValueByName("GH") + text;
        return true;
    };
    panel.Click(0, 6);
    Type("5");
    panel.Press(Qt::Key_Return);
    EXPECT_EQ(saved, "10005");
    EXPECT_EQ(grid.GetFocusedCell().Column, 8);
    EXPECT_TRUE(grid.IsEditing());
}

TEST_F(EditingTest, EditorsByType)
{
    struct Case {
        TVSTEditorType type;
        const char *cell;
        const char *typed; // null: left as it is
        const char *stored;
    };
    // The note takes any of these texts, so the stored value shows what the editor made of it.
    // Amounts are rounded to two decimals and rates to six. The month editors add a day even when
    // nothing was typed, 29 for February 2024 as a leap year. An empty date stays empty instead of
    // becoming today's.
    const Case cases[] = {
        {etText, "旧", "新", "新"},
        {etWideText, "旧", "𠮷", "𠮷"},
        {etAmount, "5", "12.345", "12.35"},
        {etRate, "0", "0.0312345", "0.031235"},
        {etDate, "2024-02-03", nullptr, "2024-02-03"},
        {etDate, "2024-02-03", "2024年7月1日", "2024-07-01"},
        {etDate, "", nullptr, ""},
        {etDate, "", "2024-13-01", "2024-13-01"}, // for the property to refuse
        {etMonthStart, "2024-02", nullptr, "2024-02-01"},
        {etMonthEnd, "2024-02", nullptr, "2024-02-29"},
        {etMonthEnd, "2024-02", "202306", "2023-06-30"},
    };
    for (const Case &sample : cases) {
        panel.Row(0)->note = QString::fromUtf8(sample.cell);
        type = sample.type;
        ASSERT_TRUE(grid.EditCell(Cell(0, 8)));
        if (sample.typed) {
            auto *edit = qobject_cast<QLineEdit *>(QApplication::focusWidget());
            edit->selectAll();
            edit->insert(QString::fromUtf8(sample.typed));
        }
        EXPECT_TRUE(grid.EndEdit());
        EXPECT_EQ(panel.Row(0)->note, QString::fromUtf8(sample.stored));
    }

    grid.OnCreateEditor = [](const TVSTCell &) {
        auto link = std::make_unique<TPropertyEditLink>(etList);
        link->OnComboPopup = [](TKRVComboBox &list, const TVSTCell &) {
            list.SetItems("正常\r\n离职\r\n");
            list.setCurrentIndex(0);
        };
        return link;
    };
    ASSERT_TRUE(grid.EditCell(Cell(0, 8)));
    SavePicture(panel, "grid-editing-list", true);
    panel.Press(Qt::Key_Down);
    panel.Press(Qt::Key_Return);
    EXPECT_EQ(panel.Row(0)->note, QStringLiteral("离职"));

    panel.Press(Qt::Key_Escape); // the next cell
    ASSERT_TRUE(grid.EditCell(Cell(1, 8)));
    auto *const list = qobject_cast<TKRVComboBox *>(QApplication::focusWidget());
    QTest::mouseClick(list, Qt::LeftButton); // drops the entries, which take the focus
    // The entries have taken the focus from the editor, which must not count as the end of the
    // edit.
    ASSERT_TRUE(grid.IsEditing());
    QTest::keyClick(list->view(), Qt::Key_Down);
    QTest::keyClick(list->view(), Qt::Key_Return);
    EXPECT_TRUE(grid.EndEdit());
    EXPECT_EQ(panel.Row(1)->note, QStringLiteral("离职"));
}

TEST_F(EditingTest, WithoutAnEditorTheTextCanOnlyBeRead)
{
    // Without this handler a click still opens an editor, but typing leaves the note as it was. A
    // double click lands on that editor instead of the list and must still reach OnDblClick with
    // the cell.
    grid.OnCreateEditor = nullptr;
    panel.Row(0)->note = "备注";
    TVSTCell opened;
    grid.OnDblClick = [&](const TVSTCell &cell) { opened = cell; };
    panel.Click(0, 8);
    ASSERT_TRUE(grid.IsEditing());
    grid.Main()->setCurrentIndex(Cell(0, 1).Index); // no key may look for a row now
    Type("1");
    panel.Press(Qt::Key_PageDown);
    EXPECT_EQ(grid.GetFocusedCell().Index.row(), 0);
    QTest::mouseDClick(QApplication::focusWidget(), Qt::LeftButton);
    EXPECT_EQ(opened.Row, grid.Row(0));
    EXPECT_EQ(panel.Row(0)->note, QStringLiteral("备注"));
    panel.Click(0, 5); // not an editable column
    EXPECT_FALSE(grid.IsEditing());
    // A refusal here keeps the editor closed even in an editable column.
    grid.OnEditing = [](const TVSTCell &) { return false; };
    panel.Click(1, 8);
    EXPECT_FALSE(grid.IsEditing());
}
